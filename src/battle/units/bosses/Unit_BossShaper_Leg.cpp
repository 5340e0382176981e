/*
 * Carries one leg of a boss through its steps and its wounds. TryStartStep fixes both ends of a
 * step, Update moves the foot between them on game time, and Land ends the step and strikes what
 * lies below; UpdateIK lays the bones between the foot and the body position it is given. The
 * inherited hit points show the parent's pool, while _hp belongs to the leg and only decides when
 * it breaks. Each blow lowers _hp and goes on to the parent as well. Once the leg is broken, or
 * the parent dead or gone, Update leaves the foot alone.
 */
#include "battle/units/bosses/Unit_BossShaper_Leg.h"

#include "battle/control/hits/Hits.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/SegmentVisualHandler.h"
#include "battle/units/bosses/Unit_BossShaper.h"
#include "data/options/OptionManager.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/CircleCollider.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Unit_BossShaper_Leg, HittableObject, _foot, _upper, _lower, _knee, _upperLength,
          _lowerLength, _visualHandler);

static constexpr float DegreesPerRadian = 180 / std::numbers::pi_v<float>;

void Unit_BossShaper_Leg::Init(Unit_BossShaper* parent, float hp, Vec2 anchorOffset)
{
    _parent = parent;
    _hp = hp;
    _anchorOffset = anchorOffset;
    SetSide(parent->Side());
    // Reads the side that the line above has just set, so the two must stay in this order.
    GetObject().GetComponent<CircleCollider>()->SetEnemySide(Side() == SideType::Enemy);
    SetPosition(Position());
    ShowPool(parent->HP(), parent->MaxHP());
    _visualHandler->Initialize({0, 0, 0, 1});
}

// -------------------------------------------------------------------------------------- its steps

bool Unit_BossShaper_Leg::TryStartStep(Vec2 target, float speed)
{
    constexpr float Shortest = 0.05f; // seconds
    if (_isStepping || _isDestroyed)
        return false;
    IsAnchored = false;
    _isStepping = true;
    _lastStepTime = Time::Game.Now;
    _from = Position();
    _to = target;
    _stepTime = 0;
    // At 2 units a second, 1 unit takes 0.5 seconds. A step on the spot would take 0, and the
    // lower bound keeps Update from dividing by that.
    _stepDuration = std::max(Distance(_from, _to) / speed, Shortest);
    _fromTurn = _foot->GetTransform().Rotation();
    // Away from the body as it stands now; its moves during the step don't change this. The bones
    // in UpdateIK get the same 90 degrees.
    _toTurn = (target - _parent->Position()).Angle() + 90;

    // The foot goes in an arc towards the body.
    const Vec2 way = (_to - _from).Normalized(),
               inwards = _parent->Position() - Lerp(_from, _to, 0.5f);
    // At right angles to the way, on the body's side. From (0, 0) to (1, 0) this is (0, 1); with
    // the body at (0.5, -1) the dot product is -1 and the lift turns to (0, -1). A step on the
    // spot has no direction and takes +Y.
    _lift = way == Vec2{} ? Vec2{0, 1} : Vec2{-way.Y, way.X};
    if (way != Vec2{} && Dot(_lift, inwards) < 0)
        _lift = -_lift;
    return true;
}

float Unit_BossShaper_Leg::SinceLastStep() const
{
    // Counts from the start of a step while it lasts and from the landing afterwards, as both set
    // the time. The subtraction is done in double, before the cast can cost precision.
    return static_cast<float>(Time::Game.Now - _lastStepTime);
}

void Unit_BossShaper_Leg::Update()
{
    constexpr float LiftHeight = 0.12f; // units
    if (!_isStepping || IsDead())
        return;
    _stepTime += Time::Game.Delta;
    const float share = std::min(_stepTime / _stepDuration, 1.0f);
    // Land puts the foot exactly on its target, however far the last frame overshot the time.
    if (share >= 1)
        return Land();
    // The square makes the foot start slowly and come down fast: after half the time it has gone a
    // quarter of the way. The sine is highest just then and 0 at both ends, so the arc doesn't
    // shift them.
    SetPosition(Lerp(_from, _to, share * share) +
                _lift * (LiftHeight * std::sin(std::numbers::pi_v<float> * share)));
    // The remainder picks the shorter turn: from 350 to 10 degrees the difference of -340 becomes
    // 20.
    _foot->GetTransform().SetRotation(_fromTurn +
                                      std::remainder(_toTurn - _fromTurn, 360.0f) * share);
}

void Unit_BossShaper_Leg::Land()
{
    SetPosition(_to);
    _foot->GetTransform().SetRotation(_toTurn);
    _isStepping = false;
    IsAnchored = true;
    _lastStepTime = Time::Game.Now;

    Random& chance = Looks::Random();
    EffectManager::SpawnRadialSmoke(_to, 10, 0.08f);
    EffectManager::ShakeCamera(0.015f, 0.006f);
    EffectManager::SpawnStoneFragments(_to, 2, 2.5f, false);
    EffectManager::SpawnDistortionRing(_to, {0.5f, 1.5f, 0.4f, 5, 9});
    Sound::Play("boulder_smash", _to, chance.Range(0.2f, 0.3f), chance.Range(1.8f, 2.2f));
    Stamp();
}

// Whatever is below the foot, its own brood too.
void Unit_BossShaper_Leg::Stamp()
{
    constexpr float Reach = 0.16f, StampDamage = 1000;
    // The mask has all its bits set, so no layer is left out. The hand and its legs have to be
    // skipped by hand, or a step would hurt the boss through TakeDamage.
    for (HittableObject& object :
         Hits<HittableObject>(Physics::InCircle(Position(), Reach, ~LayerMask{0})))
        if (&object != _parent.Get() && !dynamic_cast<const Unit_BossShaper_Leg*>(&object))
            object.Damage({.Damage = StampDamage,
                           .HitPosition = object.Position(),
                           .DamageSourceIndex = _parent ? _parent->DamageSourceIndex() : -1});
}

// Two bones between a foot that stands and a body that moves. The knee bends to the same side
// always; what is out of reach stretches the lower bone.
void Unit_BossShaper_Leg::UpdateIK(Vec2 body)
{
    constexpr float Margin = 0.001f; // units
    const float a = _upperLength, b = _lowerLength;
    const Vec2 foot = Position(), way = foot - body;
    // The bones must form a triangle: with 0.3 and 0.4 the distance is held between 0.101 and
    // 0.699. That also keeps the division below away from 0.
    const float d = std::clamp(way.Length(), std::abs(a - b) + Margin, a + b - Margin);
    const float cosine = std::clamp((a * a + d * d - b * b) / (2 * a * d), -1.0f, 1.0f);
    // Law of cosines, for the angle at the body. A distance of 0.5 gives (0.09 + 0.25 - 0.16) /
    // 0.3 = 0.6, or about 53 degrees. It is always subtracted, which keeps the knee on one side.
    const float angle = way.Angle() - std::acos(cosine) * DegreesPerRadian;
    const Vec2 knee = body + Vec2{a, 0}.Turned(angle);

    const auto lay = [](const Ref<Object>& bone, Vec2 from, Vec2 to, float length) {
        Transform& place = bone->GetTransform();
        place.SetPosition(Lerp(from, to, 0.5f));
        place.SetRotation((to - from).Angle() + 90);
        // With the foot 1 unit away, the upper bone keeps its 0.3 and the lower one spans about
        // 0.7, a scale of 1.75.
        place.SetLocalScale({1, Distance(from, to) / length});
    };
    lay(_upper, body, knee, a);
    lay(_lower, knee, foot, b);
    _knee->GetTransform().SetPosition(knee);
    _knee->GetTransform().SetRotation((knee - body).Angle() + 90);
}

// ---------------------------------------------------------------------------------- it can be hurt

const HittableObject& Unit_BossShaper_Leg::Whole() const
{
    return _parent ? static_cast<const HittableObject&>(*_parent) : *this;
}

bool Unit_BossShaper_Leg::IsDead() const { return _isDestroyed || !_parent || _parent->IsDead(); }

bool Unit_BossShaper_Leg::IsTargettable() const { return !IsDead(); }

void Unit_BossShaper_Leg::ShowPool(float hp, float maxHP)
{
    SetMaxHP(maxHP);
    RestoreHP(hp);
}

void Unit_BossShaper_Leg::TakeDamage(const DamageInfo& damage)
{
    // Asked before the parent gets the blow, so the answer belongs to the state before it.
    const bool canBreak = _parent->CanLoseLeg();
    _hp -= damage.Damage;
    if (damage.Kind == DamageType::Once && damage.Damage > 0 && OptionManager::ShowDamage())
        EmitDamageText(damage.Damage, damage.HitPosition);
    _parent->OnLegDamaged(damage);
    if (IsDead()) // the whole hand is
        return;
    if (_hp <= 0 && canBreak)
        return Break();
    // A leg that may not break yet stays at 1 or more: 3 less 10 is -7 and becomes 1. A later blow
    // of 1 can then break it, as soon as the parent allows it.
    _hp = std::max(_hp, 1.0f);
    _visualHandler->Blink();
}

// The object stays and only its collider and sprites go off. The parent is told last, when
// IsDestroyed already answers true.
void Unit_BossShaper_Leg::Break()
{
    _isDestroyed = true;
    _isStepping = false;
    ShowDeathEffect();
    GetObject().GetComponent<CircleCollider>()->SetEnabled(false);
    for (Sprite* sprite : GetObject().GetAllInChildren<Sprite>())
        sprite->SetEnabled(false);
    _parent->OnLegDestroyed();
}

void Unit_BossShaper_Leg::ShowDeathEffect() const
{
    if (!_foot->IsActive())
        return;
    for (const Ref<Object>& part : {_foot, _knee, _upper, _lower})
    {
        const Vec2 place = part->GetTransform().Position();
        EffectManager::SpawnStoneFragments(place, 6, 2, false);
        EffectManager::SpawnBloodExplosion(place, {1, 12, part != _foot});
        EffectManager::SpawnSimpleSmoke(place, 4);
    }
}
