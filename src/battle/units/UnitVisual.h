// How a creature looks: its clips, the side to which it faces, its tint, its shadow.
#pragma once

#include "data/UnitTypes.h"
#include "engine/core/Color.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "engine/sprites/AnimationLibrary.h"

class Animator;
class Sprite;

class UnitVisual : public Component
{
public:
    static void Describe(Fields& field);

    void Play(UnitAnimation animation); // in its present look
    bool Has(UnitAnimation animation) const;
    void Face(Vec2 front);
    void SetLook(int look) { _look = look; }
    int Look() const { return _look; }
    void SetTint(Color colour);
    void Blink();                   // it was hurt
    void SetHeight(float height);   // the body rises, the shadow stays
    void SetWalkSpeed(float share); // the legs go with the steps

    const Animator& BodyAnimator() const { return *_animator; }
    Event<const AnimationClip::Frame&>& FrameEvent();
    Event<> ClipEnded; // of a clip that doesn't repeat

protected:
    void Awake() override;
    void Update() override;

private:
    Ref<Animator> _animator;
    Ref<Sprite> _shadow;
    int _look = 0;
    Color _tint = {1, 1, 1, 0};
    float _blinkTime = 0;
    Vec2 _place; // of the body above the feet
};
