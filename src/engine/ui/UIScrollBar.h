// A knob on a track: the place in a list, or a volume. The player drags the knob or points at the
// track.
#pragma once

#include "engine/ui/UISteered.h"
#include "engine/ui/UIToggle.h"

class UIProgressBar;

class UIScrollBar : public UIItem, public UISteered
{
public:
    Event<float> Changed;

    float Value() const { return _value; } // 0 to 1
    void SetValue(float value, Notify notify = Notify::Yes);
    // Of a list: how long the track is, in base pixels, and which share of the list is seen. The
    // knob is as long as that share; without need, the bar is gone.
    void Fit(float track, float seenShare);
    void ScrollByStep(int steps) { SetValue(_value + _step * static_cast<float>(steps)); }

    bool Steer(Vec2 direction) override; // a step along the track

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void OnEnable() override;
    void Update() override;
    bool IsDragged() const override { return true; }

private:
    void PlaceKnob();
    float ValueAtPointer() const;

    Ref<Object> _knob;
    Ref<UIItem> _back, _forward; // buttons that go a step
    Ref<UIProgressBar> _fill;    // the part of the track behind the knob
    float _length = 100;         // base pixels that the knob can go, around the middle of the track
    bool _isVertical = false;    // then 0 is at the top
    float _step = 0.1f;
    float _value = 0;
    float _grip = 0; // from the pointer to the knob, as a share
};
