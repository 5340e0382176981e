// Moves one property of an object along a curve. Templates set it up; code or the object's coming
// on plays it.
#pragma once

#include "engine/core/Color.h"
#include "engine/scene/Component.h"
#include "engine/sprites/SerializedSprite.h"
#include "ui/framework/TweeningFunctions.h"

#include <functional>

class Line;
class Sprite;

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

class SimpleAnimator_Blink : public SimpleAnimator
{
public:
    static void Describe(Fields& field);

protected:
    void UpdateProgress() override;

private:
    Ref<Sprite> _targetSprite;
    Color _startColor, _endColor;
};

class SimpleAnimator_Color : public SimpleAnimator
{
public:
    static void Describe(Fields& field);

protected:
    void UpdateProgress() override;

private:
    Ref<Sprite> _targetSprite;
    Ref<Line> _targetLineRenderer;
    Color _startColor, _endColor;
};

// It stops at its ends, whatever the curve does.
class SimpleAnimator_Position : public SimpleAnimator
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override;
    void UpdateProgress() override;

private:
    Ref<Object> _targetTransform;
    ValueType _valueType = ValueType::Absolute;
    Vec2 _startPosition, _endPosition; // units
    Vec2 _positionOffset;              // from where it stands, if relative
};

class SimpleAnimator_Scale : public SimpleAnimator
{
public:
    static void Describe(Fields& field);

protected:
    void UpdateProgress() override;

private:
    Ref<Object> _targetTransform;
    float _startScale = 1, _endScale = 1;
};

// One picture after the other, each for its time. Together they take the duration.
class SimpleAnimator_Sprite : public SimpleAnimator
{
public:
    struct SpriteFrameInfo
    {
        SerializedSprite Sprite;
        float Duration = 0; // seconds
        static void Describe(Fields& field);
    };
    static void Describe(Fields& field);

protected:
    void Awake() override;
    void UpdateProgress() override;

private:
    Ref<Sprite> _targetImage;
    std::vector<SpriteFrameInfo> _frameInfos;
};
