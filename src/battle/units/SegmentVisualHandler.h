// Tints all pictures below its object together, and lets them blink: for creatures of several
// parts.
#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"

#include <vector>

class Sprite;

class SegmentVisualHandler : public Component
{
public:
    void Initialize(Color baseTint);
    void SetColor(Color baseTint); // from now on
    void Blink();                  // it was hurt

protected:
    void LateUpdate() override;

private:
    void Apply(Color tint);

    std::vector<Ref<Sprite>> _sprites;
    Color _baseTint = {0, 0, 0, 1};
    float _blinkTime = 0; // seconds
};
