// A window over all else. Hidden, its object is off; it comes in with a short transition that
// swings a little too far, also in a pause. The widget Window has its frame, name, close button and
// cover: a kind extends that, and fills the window in the hooks below.
#pragma once

#include "engine/core/Enum.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "ui/framework/input/IControllerWindow.h"

class Renderer;
class SizedSprite;
class UIItem;

ENUM(UITransitionType, None, Scale, Slide);

class UIWindow : public Component, public IControllerWindow
{
public:
    void ShowWindow(bool useBlackCover = true) { ShowWindow(0, useBlackCover); }
    void ShowWindow(float delay, bool useBlackCover = true); // seconds of game time
    void HideWindow();                                       // does nothing while it comes or goes
    // At once, and from then on always, unless the transition is to be recovered.
    void ShowWithoutTransition(bool recover = false);
    void HideWindowWithoutTransition(bool recover = false);

    bool IsWindowVisible() const; // from ShowWindow until it is gone
    bool IsAnimating() const override { return _isAnimating; }
    bool TryHandleBack() override; // hides it; a kind may first close what is open inside

    Object* ContentsWindow() const { return _contentsWindow.Get(); }
    void SetSize(Vec2 size); // base pixels; frame, name and close button follow

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void OnDisable() override;

    virtual void OnInitialize(bool /*isFirstTime*/) {} // before each showing: fill it here
    virtual void OnShowStarted() {}
    virtual void OnShowFinished() {}
    virtual void OnHideStarted() {}
    virtual void OnHideFinished() {}
    virtual void OnClickBlackCover(); // hides it, if the button came up well inside the screen

private:
    struct Way // of the contents: their height, or their scale
    {
        float Start, Target;
    };
    void InitWindow();
    void SetAnimating(bool isAnimating); // nothing on it can be pressed meanwhile
    void FinishHide();
    void Apply(float value);
    void FadeCover(float from, float to, float delay);
    float Delta() const; // seconds
    Routine Coroutine_BlackCover(float startAlpha, float targetAlpha, float duration, float delay);
    Routine Coroutine_ShowContentsWindow(Way way, float duration, float delay);
    Routine Coroutine_HideContentsWindow(Way way, float duration);

    // Given by the template.
    Ref<Object> _contentsWindow;
    Ref<Renderer> _blackCover; // only its alpha changes
    Ref<SizedSprite> _frame;
    Ref<Object> _plaque;
    Ref<UIItem> _closeButton;
    Vec2 _size; // 0: whoever draws the parts places them
    UITransitionType _transitionType = UITransitionType::None;
    float _transitionTime = 0.4f; // seconds
    float _bounceBackTime = 0.1f; // of them, from the far end of the swing back
    float _slideOverRatio = 0.1f; // how far it swings, as a share of the way
    bool _ignoreTimeScale = true;
    bool _closeOnOutsideClick = true;
    std::string _showSound, _hideSound;

    bool _isAnimating = false;
    bool _shouldUseBlackCover = true;
    bool _isWindowInitialized = false;
    float _windowTargetY = 0; // units
};
