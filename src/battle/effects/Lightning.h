// A bolt between two ends that flickers for a moment and follows both while they are there.
#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"

class HittableObject;
class Sprite;

class Lightning : public Component
{
public:
    static void Describe(Fields& field);

    struct End
    {
        Vec2 Place;
        Ref<const Component> Who = nullptr; // none: it stays
    };
    void Init(End from, End to);

protected:
    void Update() override;

private:
    void Stretch(); // from one end to the other
    void Flicker();

    Ref<Sprite> _bigSprite, _mediumSprite, _smallSprite, _lightSprite;
    float _lifeTime = 0.3f; // seconds
    Color _tint;
    End _from, _to;
    float _scale = 1, _untilFlicker = 0;
};
