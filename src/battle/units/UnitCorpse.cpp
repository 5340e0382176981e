/*
 * Leaves a body where a unit died, lets it slide and dissolves it in a manner set by the attack
 * that killed it. Init copies looks and motion from the unit, Update ages the corpse through a
 * wait and then a dissolve, and Linger adds particles during the latter. A blast or spikes can
 * burst it at any point before that.
 */
#include "battle/units/UnitCorpse.h"

#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

COMPONENT(UnitCorpse, HittableObject, _animator);

static const ShaderInput DissolveProgress("_DissolveProgress"),
    DissolveBorderWidth("_DissolveBorderWidth"), DissolveBorderColor("_DissolveBorderColor");

UnitCorpse* UnitCorpse::Spawn(const Unit& unit)
{
    return ::SpawnAt<UnitCorpse>("UnitCorpse", unit.Position(), Battle::Instance()->GetObject(),
                                 &unit);
}

namespace
{
// How the dead of one kind of attack vanish.
struct Vanishing
{
    // Wait passes before dissolving begins; Duration is the time progress takes from 0 to 1. It
    // must not be 0, as Update divides by it.
    float Wait, Duration; // seconds
    float BorderWidth;
    Color Border;
    float Damping;
};

Vanishing VanishingOf(AttackType attack)
{
    Random& chance = Looks::Random();
    switch (attack)
    {
    case AttackType::Magic:
        return {0, 0.2f, 0.2f, {chance.Range(0.8f, 1), 0.25f, chance.Range(0.8f, 1), 1}, 0.5f};
    case AttackType::Lightning:
        return {0, 1, 0.2f, {0.5f, 0.5f, 1, 1}, 0.5f};
    case AttackType::Poison:
        return {0, 2, 0.2f, {0, 0.5f, 0, 1}, 2.5f};
    case AttackType::Beam:
        return {0, 0.3f, 0.3f, {1, chance.Range(0.3f, 0.5f), 0.3f, 1}, 0.5f};
    case AttackType::Fire:
        return {0, 1, 0.3f, {1, chance.Range(0.4f, 0.8f), 0, 1}, 1.5f};
    default:
        return {5, 0.5f, 0, {1, 1, 1, 1}, 3.5f};
    }
}
} // namespace

// Reads all it needs from the unit here and stores no pointer to it, so later steps do not depend
// on the unit.
void UnitCorpse::Init(const Unit* unit)
{
    constexpr float ThrowShare = 0.6f;
    _type = unit->GetType();
    _attack = unit->LastAttackType();
    SetSide(SideType::None);
    SetPosition(Position());

    const UnitVisual& visual = unit->Visual();
    Sprite& sprite = *_animator->GetSprite();
    _animator->SetLibrary(visual.BodyAnimator().Library());
    _animator->Play(GameConstants::AnimationName(visual.Look(), UnitAnimation::Dead).front());
    sprite.SetFlippedX(visual.Body().IsFlippedX());
    sprite.GetLook().Set(UnitVisual::HueShiftAmount,
                         visual.Body().GetLook().Value(UnitVisual::HueShiftAmount));

    if (_attack == AttackType::Magic)
        EffectManager::SpawnArcaneMatter(Position(), Looks::Random().Within(3, 5));

    const Vanishing vanishing = VanishingOf(_attack);
    _waitTime = vanishing.Wait;
    _dissolveTime = vanishing.Duration;
    sprite.GetLook().Set(DissolveBorderWidth, vanishing.BorderWidth);
    sprite.GetLook().Set(DissolveBorderColor, vanishing.Border);

    auto* body = GetObject().GetComponent<Body>();
    const Vec2 thrown = unit->KnockbackVelocityBeforeDeath() * ThrowShare;
    body->SetDamping(vanishing.Damping);
    // A knockback of (5, 0) throws the body at (3, 0). Without any, it carries on at the unit's
    // own speed.
    body->SetVelocity(thrown == Vec2{} ? unit->Velocity() : thrown);
}

void UnitCorpse::Update()
{
    constexpr float Haste = 1.5f, Gone = 1.2f; // over pits; of the dissolving
    const Tile* tile = Field::Instance()->GetTile(Position());
    const bool isOverPit = tile && tile->IsHole;
    // Skips what is left of the wait, so a body over a pit begins to dissolve at once.
    if (isOverPit)
        _age = std::max(_age, _waitTime);
    _age += Time::Game.Delta * (isOverPit ? Haste : 1);
    if (_age < _waitTime)
        return;
    // Runs past 1 up to Gone before the object goes. By default that is 5 + 0.5 * 1.2 = 5.6 s
    // after death; over a pit the dissolve takes 0.6 / 1.5 = 0.4 s.
    const float progress = (_age - _waitTime) / _dissolveTime;
    _animator->GetSprite()->GetLook().Set(DissolveProgress, progress);
    if (progress >= Gone)
        GetObject().Destroy();
    else
        Linger();
}

void UnitCorpse::Linger()
{
    constexpr float Interval = 0.2f;
    if ((_untilParticle -= Time::Game.Delta) > 0)
        return;
    // Set anew rather than added to, so a long step yields one particle and no burst.
    _untilParticle = Interval;
    if (_attack == AttackType::Lightning)
        EffectManager::SpawnLightningArc(Position(), 1);
    else if (_attack == AttackType::Beam)
        EffectManager::SpawnGlitter(Position(), 4, 0.02f);
    else if (_attack == AttackType::Fire)
        EffectManager::SpawnBurnEffect(Position());
}

void UnitCorpse::TakeDamage(const DamageInfo& damage)
{
    // Other attacks leave the body untouched.
    if (damage.Type != AttackType::Explosive && damage.Type != AttackType::SpikeTrap)
        return;
    Sound::Play("gib", Position());
    EffectManager::SpawnBloodExplosion(Position(), {0.5f, 12, true});
    GetObject().Destroy();
}
