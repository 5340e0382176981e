// A button with a face for each of its states.
#pragma once

#include "engine/ui/UIItem.h"

#include <functional>

class UIButton : public UIItem
{
public:
    // Otherwise it shows its disabled face and can't be pressed; hovering is still told.
    bool IsInteractable() const { return _isInteractable; }
    void SetInteractable(bool isInteractable);

    // How far the button has turned to its hovered look, 0 to 1.
    float HoverShare() const { return _hoverShare; }
    void FinishHover() { _hoverShare = IsOver() ? 1.f : 0.f; } // at once

    // Shows 0 to 1, or back from 1 to 0, in real time, and then calls `done`. The next one ends it.
    void Animate(float seconds, bool isForward, std::function<void(float)> show,
                 std::function<void()> done = {});

    static void Describe(Fields& field);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    bool CanBePressed() const override { return _isInteractable; }
    bool ClicksOnRelease() const override { return !_repeats; }

private:
    struct Animation
    {
        float Seconds = 0, Passed = 0;
        bool IsForward = true;
        std::function<void(float)> Show;
        std::function<void()> Done;
    };

    void ShowFace();
    void Sink(bool isDown);
    void Repeat();
    void StepAnimation();

    // Given by the template. Faces are children; all but the first may be missing.
    Ref<Object> _up, _down, _hover, _disabled;
    Ref<Object> _label;       // sinks when the button is pressed
    float _sink = 1.3333f;    // base pixels
    float _hoverTime = 0.08f; // seconds from one look to the other
    bool _repeats = false;    // it clicks when pressed, and again and again while it is held

    bool _isInteractable = true;
    bool _isSunk = false;
    bool _wasPressed = false;
    float _hoverShare = 0;
    double _nextRepeat = 0;
    float _repeatInterval = 0; // seconds
    Animation _animation;
};
