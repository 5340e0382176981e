// A panel that pops up and shrinks away, for a word in between: no queue, no keys, no focus.
#pragma once

#include "engine/scene/Component.h"

class Renderer;

class PopupDialog : public Component
{
public:
    // None while it comes or goes. It comes in a pause as well; it goes with the game's time.
    Running Show();
    Running Hide();
    bool IsVisible() const;

    static void Describe(Fields& field);

protected:
    void OnDisable() override { _isAnimating = false; }
    virtual void OnShow() {} // when it stands
    virtual void OnHide() {} // when it has shrunk, before it is off

private:
    void Scale(float scale);
    Routine Coroutine_Show();
    Routine Coroutine_HidePauseMenu();
    Routine Coroutine_ShowCover();
    Routine Coroutine_HideCover();

    Ref<Object> _dialogTransform;
    Ref<Renderer> _blackCoverSprite; // its object is on only while the dialog is
    bool _isAnimating = false;
};
