// Lets bright things shine into their surroundings. Stands beside a camera that draws a picture.
#pragma once

#include "engine/render/gpu/RenderTexture.h"
#include "engine/scene/Component.h"

#include <memory>

class Bloom : public Component
{
public:
    void SetThreshold(float brightness) { _threshold = brightness; } // 0 ... 1: what shines

    void Apply(RenderTexture& picture); // for the camera
    static void Describe(Fields& field);

private:
    float _threshold = 0.6f, _intensity = 0.8f;
    std::unique_ptr<RenderTexture> _bright, _blurred; // a quarter as wide and high
};
