// Lets a camera draw into a picture, which is shown wherever it is wanted.
#pragma once

#include "engine/render/Camera.h"
#include "engine/render/TextureRenderer.h"

class GalleryPicture : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Ref<Camera> _camera;
    Vec2 _size = {320, 180}; // pixels of the picture
    std::vector<Ref<TextureRenderer>> _shownOn;
};
