// Shows the hit points of what it hangs on, for a while after they have changed.
#pragma once

#include "engine/scene/Component.h"

class HittableObject;
class SlicedSprite;

class ObjectHPBar : public Component
{
public:
    void Show();
    bool AlwaysShow() const { return _alwaysShow; }
    void SetAlwaysShow(bool isShown) { _alwaysShow = isShown; }
    float Value() const { return _value; } // share that is filled
    float Alpha() const { return _alpha; }

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<SlicedSprite> _background, _bar;
    float _showTime = 1; // seconds of game time

    Ref<const HittableObject> _owner;
    float _value = 1, _alpha = 0, _width = 0;
    float _timeLeft = 0;
    bool _alwaysShow = false;
};
