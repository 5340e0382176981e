// A bar that fills. Its fill is a sliced sprite, which grows, or a clipped one, which shows more.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "engine/ui/UIToggle.h"

class Sprite;

class UIProgressBar : public Component
{
public:
    Event<float> Changed;

    float Value() const { return _value; } // 0 to 1
    void SetValue(float value, Notify notify = Notify::Yes);

    static void Describe(Fields& field);

protected:
    void Awake() override { Show(); }

private:
    void Show();

    Ref<Sprite> _fill;
    Ref<Object> _head;        // stands at the end of the fill; narrower while that is shorter
    float _length = 100;      // base pixels of the full bar
    float _headLength = 0;    // base pixels
    bool _isVertical = false; // then it fills upwards
    float _value = 0;
};
