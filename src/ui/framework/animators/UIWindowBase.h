// A panel that comes and goes by the small animations it is given, played backwards on its way out.
// It lies in its scene like any other part; what covers the scene is a UIWindow.
#pragma once

#include "engine/scene/Component.h"

class SimpleAnimator;

class UIWindowBase : public Component
{
public:
    void Show(); // both do nothing while it comes or goes
    void Hide();
    bool IsAnimating() const { return _isAnimating; }

    static void Describe(Fields& field);

protected:
    void OnDisable() override { _isAnimating = false; }

    virtual void OnShowStarted() {}
    virtual void OnShowFinished() {}
    virtual void OnHideStarted() {}
    virtual void OnHideFinished() {} // before it is off
    virtual void OnClickBlackCover() { Hide(); }

private:
    bool IsAnyPlaying() const;
    Routine Coroutine_Show();
    Routine Coroutine_Hide();

    std::vector<Ref<SimpleAnimator>> _transitionAnimators;
    bool _isAnimating = false;
};
