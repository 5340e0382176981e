// Moves one property of an object along a curve. Templates set it up; code or the object's coming
// on plays it.
#pragma once

#include "engine/scene/Component.h"
#include "ui/framework/TweeningFunctions.h"

#include <functional>

class SimpleAnimator : public Component
{
public:
    MEMBER_ENUM(PlayType, Once, Loop, PingPong, GoAndBack);
    MEMBER_ENUM(ValueType, Absolute, Relative);

    PlayType PlayMode = PlayType::Once;
    float Duration = 1;         // seconds of one pass
    float GoAndBackRatio = 0.5; // the share of it that goes, when it comes back
    TweeningFunctions::TweenType TweenType = TweeningFunctions::TweenType::Linear;
    bool UseUnscaledTime = false;
    bool AutoPlayWhenEnabled = false, ResetWhenDisabled = false;
    bool HideWhenFinished = false; // when played once

    // Told when it has been played once, in either direction. The other ways never end by
    // themselves.
    using Callback = std::function<void()>;
    void Play(Callback callback = {});
    void PlayReverse(Callback callback = {});
    void Stop(bool reset = false); // back to the beginning, or where it is

    bool IsPlaying() const { return _timer >= 0; }
    float Progress() const { return _progress; } // 0 to 1, after the play mode
    void SetProgress(float progress);
    float TweenProgress() const; // on its curve; some curves swing beyond the ends

    static void Describe(Fields& field);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    virtual void UpdateProgress() {} // shows it

private:
    void Apply(float progress);
    void Finish();

    float _timer = -1; // seconds; negative: it doesn't play
    bool _isReverse = false;
    float _progress = 0;
    Callback _callback;
};
