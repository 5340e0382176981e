#include "scenes/gallery/GalleryPicture.h"

#include "engine/scene/Template.h"

COMPONENT(GalleryPicture, Component, _camera, _size, _shownOn);

void GalleryPicture::Awake()
{
    const auto picture =
        std::make_shared<RenderTexture>(static_cast<int>(_size.X), static_cast<int>(_size.Y));
    _camera->SetTarget(picture);
    for (const auto& screen : _shownOn)
        screen->SetTexture(picture);
}
