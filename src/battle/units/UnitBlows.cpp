// What creatures suffer: blows, buffs, stuns.
#include "battle/control/Battle.h"
#include "battle/control/relics/Relic.h"
#include "battle/grid/Tile.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/buffs/BuffRule.h"
#include "engine/audio/Sound.h"
#include "engine/core/Looks.h"

float Unit::ChangeDamage(const DamageInfo& damage, float amount) const
{
    const bool isMagic = damage.Type == AttackType::Magic || damage.Type == AttackType::Lightning;
    amount *= 1 - (isMagic ? _magicResistance : _physicalResistance);
    for (const Ref<Relic>& relic : Battle::Relics())
        if (relic)
            amount = relic->ChangeDamage(*this, damage, amount);
    amount *= _buffs.Total().ReceivedDamage;
    return damage.Kind == DamageType::Once ? std::max(amount - ModifiedArmor(), 1.0f) : amount;
}

void Unit::TakeDamage(const DamageInfo& damage)
{
    if (_buffs.Total().IsImmortal)
        return;
    _lastDamageSourceIndex = damage.DamageSourceIndex;
    DamageSources.Add(damage.DamageSourceIndex, GameConstants::DamageSourceDuration);
    if (_shield > 0 && damage.Kind == DamageType::Once)
        return DamageShield(1);

    DamageInfo taken = damage;
    taken.Damage = ChangeDamage(damage, damage.Damage);
    HittableObject::TakeDamage(taken);
    _visual->Blink();
    Battle::Tell(&BattleScreen::OnUnitHurt, *this);
    if (HP() <= 0)
        Dead(UnitDeathReason::Damage, damage.SourceContext);
    else if (damage.Kind == DamageType::Once &&
             Looks::Random().PercentBelow(static_cast<float>(_hurtSoundPlayChance)))
        Sound::Play(_hurtSoundName, Position());
}

void Unit::OnHPChanged(float, float) {}

void Unit::OnSpikesTouched(Tile&)
{
    if (_state != UnitState::Knockback)
        return;
    const EffectSourceContext source = _lastKnockbackTrap
                                           ? EffectSourceContext::FromTrap(_lastKnockbackTrap.Get())
                                           : EffectSourceContext{};
    Dead(UnitDeathReason::ImpaledOnSpikedWall, source);
}

void Unit::Sources::Add(int index, float seconds)
{
    if (index < 0)
        return;
    _indices.insert(index);
    _left = seconds;
}

bool Unit::Strike(HittableObject& target, float damage, AttackType attack)
{
    const Ref<Unit> self = this;
    const EffectSourceContext source = EffectSourceContext::FromUnit(this);
    const bool isKilled = target.Damage({.Damage = damage,
                                         .HitPosition = target.Position(),
                                         .Type = attack,
                                         .DamageSourceIndex = source.DamageSourceIndex(),
                                         .SourceContext = source});
    if (Trap* trap = source.RootTrap().Get())
        trap->NoteHit(damage, isKilled, attack);
    if (isKilled && self)
        OnKill(target);
    return isKilled;
}

void Unit::Heal(float amount, bool ignoreHealMultiplier)
{
    if (IsDead() || NoHealingCount > 0)
        return;
    SetHP(HP() + amount * (ignoreHealMultiplier ? 1 : _buffs.Total().Heal));
}

void Unit::AddBuff(const BuffProfile& profile, const EffectSourceContext& source, int activation)
{
    if (!IsDead())
        _buffs.Add(*this, profile, source, activation);
}

void Unit::AddSubbuff(SubbuffType type, float seconds, const EffectSourceContext&,
                      bool isCrowdControl)
{
    _buffs.Add(type, seconds * (isCrowdControl ? AddCrowdControl() : 1));
}

void Unit::ApplyStun(float seconds, const EffectSourceContext&)
{
    if (IsDead() || IsStunImmune)
        return;
    _stunTime = std::max(_stunTime, Battle::Stats().Of(StatType::StunTime).Apply(seconds));
    SetState(UnitState::Stun);
}

bool Unit::HasCC() const
{
    return IsStun() ||
           std::any_of(GameConstants::CCBuffTypes.begin(), GameConstants::CCBuffTypes.end(),
                       [this](BuffType type) { return HasBuff(type); });
}

float Unit::AddCrowdControl() { return 1; }
