// Shows a part of something longer, which the player drags, flings and turns with the wheel. A
// ClipArea around the content cuts off what lies beside the visible part. The widget List has all
// of it, and needs only a size.
#pragma once

#include "engine/core/Enum.h"
#include "engine/core/Event.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "engine/ui/UIDraggable.h"
#include "engine/ui/UIToggle.h"

class UILayoutGroup;
class UIScrollBar;

class UIScrollArea : public Component, public UIDraggable
{
public:
    MEMBER_ENUM(Axis, Vertical, Horizontal);

    Event<> Scrolled;

    // Base pixels. Content that fits in stands still.
    void SetContentLength(float length);
    void TakeLengthOf(const UILayoutGroup& rows); // they call this

    // How far it is scrolled: 0 shows the beginning, 1 the end. The content may be moved by others;
    // then this follows.
    float Value() const;
    void SetValue(float value, Notify notify = Notify::Yes);
    // Scrolls just as far as it takes to see the whole row in which an object stands.
    void Show(const Object& object);

    Object* Content() const { return _content.Get(); }

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;

private:
    bool IsDrag(Vec2 way) const override;
    void Hold(Vec2 pixel) override;
    void DragTo(Vec2 pixel) override;
    void LetGo() override { _isHeld = false; }
    bool IsUnderWheel() const;
    void LayOut();
    void FitBar();

    float Room() const; // how far the content can move
    float Offset() const;
    void SetOffset(float offset, Notify notify);
    float Along(Vec2 pixel) const; // base pixels, in the direction in which the content moves

    Ref<Object> _content;
    Ref<UIScrollBar> _scrollBar;
    Axis _axis = Axis::Vertical;
    float _contentLength = 0, _visibleLength = 100;
    float _wheelStep = 26; // base pixels for each notch
    Vec2 _size;            // base pixels; set, it lays out all parts, and rows tell their length

    Vec2 _start; // of the content, when it shows its beginning
    bool _isHeld = false;
    float _heldAt = 0;
    float _speed = 0; // base pixels a second, after the content was flung
};
