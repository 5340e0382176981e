// How a creature looks: its clips, the side to which it faces, its height, its colours, its shadow.
#pragma once

#include "data/types/UnitTypes.h"
#include "engine/core/Event.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"
#include "engine/sprites/AnimationLibrary.h"

class Animator;
class ShaderInput;
class Sprite;
class Unit;

class UnitVisual : public Component
{
public:
    static const ShaderInput HueShiftAmount;

    static void Describe(Fields& field);
    // Each level above the stage's own turns its hue.
    virtual void Init(const Unit& owner, int hueShiftLevel, int sortingOrderOffset);

    // In its present look. Blows have variants, one of which is picked by chance.
    virtual void Play(UnitAnimation animation);
    void PlayClip(std::string_view clip); // one of its own; without it, nothing changes
    bool Has(UnitAnimation animation) const;
    bool IsPlaying(UnitAnimation animation) const;
    void SetWalkSpeed(float share); // the legs go with the steps
    void FitClip(float seconds);    // the one that plays now takes so long
    void SetLook(int look);
    int Look() const { return _look; }

    void Blink();                 // it was hurt
    void SetBaseTint(Color tint); // added to its own colours
    void SetBuffTint(Color tint);
    void SetTransparent(bool isTransparent);
    void SetOutlineVisibility(bool isVisible); // for a moment; whoever wants it asks in every frame
    void SetScale(float scale) { _scale = scale; }
    void SetHover(float units) { _hover = units; } // only seen: his height stays the same
    void Petrify(const UnitVisual& original);      // becomes its statue
    void SetFalling(bool isFalling);               // casts no shadow, loses what sat on it

    Sprite& Body() const { return *_body; }
    const Animator& BodyAnimator() const { return *_animator; }
    Vec2 BodyPosition() const; // in the world, above its feet
    Event<const AnimationClip::Frame&>& FrameEvent();
    Event<> ClipEnded; // of a clip that doesn't repeat

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    void ApplyTint();
    void ShowHeight(float height);
    void ShowThrow();

    Ref<Animator> _animator;
    Ref<Object> _shadow;

    Ref<const Unit> _owner;
    Ref<Sprite> _body;
    int _look = 0;
    float _walkSpeed = 1, _scale = 1, _alpha = 1;
    Color _baseTint = {0, 0, 0, 1}, _buffTint = {0, 0, 0, 1};
    float _blinkTime = 0, _outlineTime = 0; // seconds, the latter of real time
    double _nextBlink = 0;                  // game time
    float _shownHeight = 0, _shownScale = 1;
    float _hover = 0;             // units
    float _lean = 0, _squash = 0; // of who is thrown, in degrees; of who lands, 1 at first
    bool _isThrown = false;
    Vec2 _place; // of the body above the feet
};
