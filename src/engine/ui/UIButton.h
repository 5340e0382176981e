// A button that looks different when it is pressed, pointed at or of no use now.
#pragma once

#include "engine/math/Color.h"
#include "engine/sprites/SerializedSprite.h"
#include "engine/ui/UIItem.h"

#include <functional>
#include <optional>

class Renderer;
class Sprite;

class UIButton : public UIItem
{
public:
    // Otherwise it looks disabled and can't be pressed; hovering is still told.
    bool IsInteractable() const { return _isInteractable; }
    void SetInteractable(bool isInteractable);

    // Shows 0 to 1, or back from 1 to 0, in real time, and then calls `done`. The next one ends it.
    void Animate(float seconds, bool isForward, std::function<void(float)> show,
                 std::function<void()> done = {});

    void SetSize(Vec2 size); // base pixels; of face and ring, if they are sliced

    // What stands on it: a text or a key of one, which is drawn smaller if it is too wide, or a
    // picture.
    void SetText(std::string text);
    void SetIcon(const SerializedSprite& icon);
    void SetFace(const SerializedSprite& up); // when nothing else is the case
    virtual const SerializedSprite& UpFace() const { return _up; }
    void LookLike(const UIButton& other); // as the golden one, or no longer

    static void Describe(Fields& field);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    bool CanBePressed() const override { return _isInteractable; }
    bool ClicksOnRelease() const override { return !_repeats; }

    void ShowState();
    void SetLabelColor(Color color); // unless it looks disabled

private:
    struct Animation
    {
        float Seconds = 0, Passed = 0;
        bool IsForward = true;
        std::function<void(float)> Show;
        std::function<void()> Done;
    };

    void Sink(bool isDown);
    void FitLabel();
    void Repeat();
    void StepAnimation();

    // Given by the template. Whatever is missing is left as it is.
    Ref<Sprite> _face;
    SerializedSprite _up, _down, _hover, _disabled;
    Ref<Renderer> _label;
    std::optional<Color> _disabledLabel;
    std::string _text;
    SerializedSprite _icon;
    Vec2 _size;               // base pixels; 0: as face and ring are
    float _labelWidth = 0;    // of them, beside what else lies on it; 0: all but the edges
    float _sink = 1.3333f;    // base pixels that the label goes down when pressed
    float _hoverTime = 0.08f; // seconds from one look to the other
    bool _repeats = false;    // it clicks when pressed, and again and again while it is held

    bool _isInteractable = true;
    bool _isSunk = false;
    bool _wasPressed = false;
    std::optional<Color> _labelBefore; // while it looks disabled
    float _hoverShare = 0;             // how far it has turned to its hovered look
    double _nextRepeat = 0;
    float _repeatInterval = 0; // seconds
    Animation _animation;
};
