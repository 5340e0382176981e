#include "engine/render/Camera.h"
#include "engine/render/TextureRenderer.h"
#include "engine/scene/Template.h"

// Lets a camera draw into a picture, which is shown wherever it is wanted.
class GalleryPicture : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override
    {
        const auto picture =
            std::make_shared<RenderTexture>(static_cast<int>(_size.X), static_cast<int>(_size.Y));
        _camera->SetTarget(picture);
        for (const auto& screen : _shownOn)
            screen->SetTexture(picture);
    }

private:
    Ref<Camera> _camera;
    Vec2 _size = {320, 180}; // pixels of the picture
    std::vector<Ref<TextureRenderer>> _shownOn;
};
COMPONENT(GalleryPicture, Component, _camera, _size, _shownOn);
