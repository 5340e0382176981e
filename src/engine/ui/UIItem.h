// Something on the screen that can be pressed. Its place is that of the hit areas on it and below
// it.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

#include <string>

class Renderer;

class UIItem : public Component
{
public:
    Event<> Pressed;      // the left button, or a finger, went down over it
    Event<> ReleasedOver; // and came up over it
    Event<> Clicked;      // which makes a click
    Event<> Released;     // it came up anywhere, or the press was called off
    Event<> HoverBegan, HoverEnded;
    Event<> SecondClicked; // the right button went down over it
    Event<float> Wheeled;  // by so many notches; then no list around it takes the wheel

    std::string PressSound, HoverSound; // by name; empty: it is silent

    bool HoverDisabled = false;       // it hears nothing of a pointer that only passes
    bool MobileHoverDisabled = false; // nor of one that follows a finger
    bool IsReachedByKeys = true;      // on a UIPanel
    bool IsMain = false;              // Return presses it there while nothing has the focus
    // A finger's first tap only hovers it, so that it is explained; the second one clicks.
    bool ExplainsFirst = false;

    bool IsPressed() const { return _isPressed; } // now
    bool IsOver() const { return _isOver; }
    void Click(); // as if the player had clicked it; an item that is off hears nothing

    void CallOff() { Release(false); } // the press, as when a drag takes over

    static void Describe(Fields& field);

protected:
    void OnEnable() override { ShowRing(0); }
    void OnDisable() override;
    void ShowRing(float alpha); // which tells that it is pointed at, or chosen by keys
    virtual bool CanBePressed() const { return true; }    // it hides what lies behind all the same
    virtual bool ClicksOnRelease() const { return true; } // else when it is pressed
    virtual bool IsDragged() const { return false; }      // then no list around it takes the drag

    Ref<Renderer> _ring;

private:
    friend class UIPanel;
    friend class UIPointer;
    bool HearsClicks() const;
    void Press();
    void Release(bool isOver);
    void SetOver(bool isOver);

    bool _isPressed = false, _isOver = false;
};
