/*
 * Shows a unit's state on its sprite without changing the unit. Calls from outside pick clips and
 * store tints, scale and hover; LateUpdate then reads the owner once a frame, runs down the timers
 * for blink and outline, and sets rotation, lean, height and squash. Init must have given it an
 * owner, or LateUpdate does nothing. Base tint and blink share one shader colour, so the blink has
 * precedence until its time is up.
 */
#include "battle/units/UnitVisual.h"

#include "battle/effects/EffectManager.h"
#include "battle/effects/particles/ParticleManager.h"
#include "battle/grid/Tile.h"
#include "battle/units/Unit.h"
#include "data/GameConstants.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

COMPONENT(UnitVisual, Component, _animator, _shadow);

static const ShaderInput TintColor("_TintColor"), BuffColor("_BuffColor"),
    OutlineThickness("_OutlineThickness");
const ShaderInput UnitVisual::HueShiftAmount("_HueShiftAmount");

void UnitVisual::Awake()
{
    _body = _animator->GetSprite();
    // The authored place is the zero point for ShowHeight, which would otherwise add one offset to
    // another.
    _place = _animator->GetTransform().LocalPosition();
    _animator->Completed.Add(this, [this] { ClipEnded.Raise(); });
}

void UnitVisual::Init(const Unit& owner, int hueShiftLevel, int sortingOrderOffset)
{
    // Of a full turn. Further, all kinds would look alike.
    constexpr float HuePerLevel = 0.02f, MostHue = 0.1f;
    _owner = &owner;
    // Level 3 shifts the hue by 0.06; from level 5 on it stays at 0.1.
    if (hueShiftLevel > 0)
        _body->GetLook().Set(HueShiftAmount,
                             std::min(static_cast<float>(hueShiftLevel) * HuePerLevel, MostHue));
    _body->SetOrder(_body->Order() + sortingOrderOffset);

    // Broad ones stand on broad shadows, further down.
    constexpr float PlainRadius = 0.06f, PerRadius = 0.5f;
    // A radius of 0.12 is twice the plain one: the shadow doubles in size and moves to 1.5 times
    // its offset. Smaller bodies keep the authored shadow.
    if (const float size = owner.BodyRadius() / PlainRadius; _shadow && size > 1)
    {
        Transform& shadow = _shadow->GetTransform();
        shadow.SetLocalScale(size);
        shadow.SetLocalPosition(shadow.LocalPosition() * (1 + (size - 1) * PerRadius));
    }
}

// ------------------------------------------------------------------------------------------ clips

Event<const AnimationClip::Frame&>& UnitVisual::FrameEvent() { return _animator->FrameEvent; }

bool UnitVisual::Has(UnitAnimation animation) const
{
    return animation != UnitAnimation::Count &&
           _animator->Has(GameConstants::AnimationName(_look, animation).front());
}

bool UnitVisual::IsPlaying(UnitAnimation animation) const
{
    return _animator->IsPlaying(GameConstants::AnimationName(_look, animation).front());
}

void UnitVisual::Play(UnitAnimation animation)
{
    const std::span<const std::string> clips = GameConstants::AnimationName(_look, animation);
    if (animation == UnitAnimation::Walk)
    {
        _animator->Play(clips.front());
        // The walk clip needs its rate again, since the speed may have changed while another clip
        // was playing.
        return SetWalkSpeed(_walkSpeed);
    }
    // The last name decides whether the library holds the variants; if not, the first one serves
    // for all.
    const bool hasVariants = clips.size() > 1 && _animator->Has(clips.back());
    const std::string& clip = hasVariants ? Looks::Random().Item(clips) : clips.front();
    if (!_animator->Has(clip))
        return;
    // A cast starts over even if its clip is already playing, so that casts in a row each show
    // from the first frame.
    if (animation >= UnitAnimation::Cast0 && animation <= UnitAnimation::Cast3)
        _animator->PlayFromStart(clip);
    else
        _animator->Play(clip);
}

void UnitVisual::PlayClip(std::string_view clip) { _animator->PlayFromStart(clip); }

void UnitVisual::SetWalkSpeed(float share)
{
    constexpr float Slowest = 0.5f, Fastest = 1.5f;
    _walkSpeed = share;
    // Starts from the clip's own rate and not the present one, so repeated calls don't multiply.
    // The share is kept for the next walk if another clip is playing.
    if (IsPlaying(UnitAnimation::Walk))
        _animator->SetRate(_animator->RateOf(_animator->CurrentClip()) *
                           std::clamp(share, Slowest, Fastest));
}

void UnitVisual::FitClip(float seconds)
{
    const AnimationClip* clip = _animator->Library()->Closest(_animator->CurrentClip());
    // A clip of 12 frames that is to take 0.5 seconds runs at 24 frames a second.
    if (clip && seconds > 0)
        _animator->SetRate(static_cast<float>(clip->Frames.size()) / seconds);
}

void UnitVisual::SetLook(int look)
{
    _look = look;
    _animator->Play(GameConstants::AnimationName(look, UnitAnimation::Walk).front());
}

void UnitVisual::Petrify(const UnitVisual& original)
{
    constexpr Color Stone = {-0.25f, -0.25f, -0.25f, 1};
    _look = original._look;
    // The library must come before the clip that is looked up in it, and the pause after the clip
    // has begun, so the statue holds the idle pose.
    _animator->SetLibrary(original._animator->Library());
    _animator->Play(GameConstants::AnimationName(_look, UnitAnimation::Idle).front());
    _animator->SetPaused(true);
    _body->SetFlippedX(original._body->IsFlippedX());
    SetBaseTint(Stone);
}

// ---------------------------------------------------------------------------------------- colours

void UnitVisual::Blink()
{
    constexpr float Seconds = 0.08f, Rest = 0.3f; // who burns would be white all the time
    constexpr Color Grey = {0.5f, 0.5f, 0.5f, 1};
    // Blows within 0.3 seconds of the last blink are passed over, which leaves 0.22 seconds of its
    // own colour between two blinks.
    if (Time::Game.Now < _nextBlink)
        return;
    _nextBlink = Time::Game.Now + Rest;
    if (_blinkTime <= 0)
        _body->GetLook().Set(TintColor, Grey);
    _blinkTime = Seconds;
}

void UnitVisual::SetBaseTint(Color tint)
{
    _baseTint = tint;
    ApplyTint();
}

// However many colours he wears, he is still to be known.
void UnitVisual::SetBuffTint(Color tint)
{
    constexpr float Share = 0.4f, Whole = 0.15f; // a sum from which on it is seen whole
    if (tint == _buffTint)
        return;
    _buffTint = tint;
    // The smallest value keeps black from dividing by zero.
    const float most = std::max({tint.R, tint.G, tint.B, 0.001f});
    const Color hue = {tint.R / most, tint.G / most, tint.B / most};
    // Brightness is taken out of the hue and decides the strength instead: a sum of (0.3, 0, 0)
    // gives full red at 0.4, one of (0.05, 0, 0) the same red at about 0.13.
    _body->GetLook().Set(BuffColor, Lerp(Color{}, hue, Share * std::min(most / Whole, 1.0f)));
}

void UnitVisual::ApplyTint()
{
    // During a blink the tint is only stored; LateUpdate applies it when the blink is over.
    if (_blinkTime <= 0)
        _body->GetLook().Set(TintColor, Color{_baseTint.R, _baseTint.G, _baseTint.B, 1});
}

void UnitVisual::SetTransparent(bool isTransparent)
{
    _alpha = isTransparent ? 0.5f : 1;
    _body->SetAlpha(_alpha);
}

void UnitVisual::SetOutlineVisibility(bool isVisible)
{
    constexpr float Seconds = 0.1f;
    // The shader is touched only on a change, while each request renews the time. When the
    // requests stop, LateUpdate takes the outline away after 0.1 seconds, even in a paused game.
    if (isVisible != (_outlineTime > 0))
        _body->GetLook().Set(OutlineThickness, isVisible ? 1.0f : 0.0f);
    _outlineTime = isVisible ? Seconds : 0;
}

// ---------------------------------------------------------------------------------- where it looks

Vec2 UnitVisual::BodyPosition() const { return _animator->Position(); }

void UnitVisual::SetFalling(bool isFalling)
{
    if (_shadow)
        _shadow->SetActive(!isFalling);
    if (ParticleManager* particles = isFalling ? ParticleManager::Instance() : nullptr)
        particles->EndOn(*_animator);
}

void UnitVisual::LateUpdate()
{
    if (!_owner)
        return;
    if (_outlineTime > 0 && (_outlineTime -= Time::Real.Delta) <= 0)
        _body->GetLook().Set(OutlineThickness, 0.0f);
    if (_blinkTime > 0 && (_blinkTime -= Time::Game.Delta) <= 0)
        ApplyTint();

    // Figures stand upright and look to one side; only in a fall they tumble.
    constexpr float Least = 0.15f;
    const Vec2 front = _owner->FrontVector();
    if (_owner->IsFalling())
        _animator->GetTransform().SetLocalRotation(front.Angle() + 90);
    else if (std::abs(front.X) > Least && !_owner->IsRotationFixed)
        _body->SetFlippedX(front.X < 0);
    // Must come before ShowHeight, which draws with the squash that is set here.
    ShowThrow();
    const float height = _owner->Height() + _hover;
    if (height != _shownHeight || _scale != _shownScale || _squash > 0)
        ShowHeight(height);
}

// Who flies lags behind with his head, and arrives with his feet.
void UnitVisual::ShowThrow()
{
    constexpr float PerSpeed = 16, Steepest = 32, LeastSpeed = 0.4f, Haste = 14, Landing = 0.18f;
    constexpr float Upright = 0.5f; // degrees
    const bool isThrown = _owner->State() == Unit::UnitState::Knockback && !_owner->IsFalling();
    if (!isThrown && !_isThrown && _lean == 0 && _squash <= 0)
        return;
    const Vec2 way = _owner->GetBody().Velocity();
    // True in the one frame in which a throw ends on the ground. A throw that goes over into a
    // fall raises no dust.
    if (std::exchange(_isThrown, isThrown) && !isThrown && !_owner->IsFalling())
    {
        _squash = 1;
        EffectManager::SpawnDust(_owner->Position(), 0.4f);
    }
    _squash = std::max(_squash - Time::Game.Delta / Landing, 0.0f);
    // Half of the upward or downward speed counts too, so a throw straight up still leans: a speed
    // of 1 gives 8 degrees. A way of (-1, 1) gives -24, and 2 sideways reaches the limit of 32.
    const float across = way.X + (way.X < 0 ? -0.5f : 0.5f) * std::abs(way.Y);
    const float wanted = isThrown && way.Length() > LeastSpeed
                             ? std::clamp(across * PerSpeed, -Steepest, Steepest)
                             : 0;
    // Closes 28 percent of the gap in a frame of 0.02 seconds; the cap at 1 keeps long frames from
    // swinging past it.
    _lean += (wanted - _lean) * std::min(Haste * Time::Game.Delta, 1.0f);
    // The approach alone would never quite reach 0, and the early return above needs exactly 0.
    if (wanted == 0 && std::abs(_lean) < Upright)
        _lean = 0;
    if (!_owner->IsFalling())
        _animator->GetTransform().SetLocalRotation(_lean);
}

// Who rises leaves his shadow behind. Who falls is drawn towards the middle of the pit, and grows
// smaller until he is gone.
void UnitVisual::ShowHeight(float height)
{
    _shownHeight = height;
    _shownScale = _scale;
    Vec2 offset = {0, std::max(height, 0.0f)};
    // Below 0 the tile gives the offset, as it knows where the middle of its pit lies.
    if (height < 0 && _owner->CurrentTile())
        offset = _owner->CurrentTile()->CalcFallProjectionOffset(_owner->Position(), height);
    Transform& transform = _animator->GetTransform();
    transform.SetLocalPosition(_place + offset);
    constexpr Vec2 Squashed = {0.14f, -0.2f};
    // At a height of -0.25 three quarters of the size are left, at -1 nothing. A full squash makes
    // it 14 percent broader and 20 percent lower.
    transform.SetLocalScale((Vec2{1, 1} + Squashed * _squash) *
                            (std::clamp(1 + std::min(height, 0.0f), 0.0f, 1.0f) * _scale));
}
