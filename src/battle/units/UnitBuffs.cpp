#include "battle/units/UnitBuffs.h"

#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/buffs/BuffRule.h"
#include "data/GameConstants.h"
#include "engine/core/Fields.h"

#include <algorithm>

namespace
{
class PlainRule : public BuffRule
{};

auto& Rules()
{
    static std::array<const BuffRule*, static_cast<std::size_t>(BuffType::Count)> rules{};
    return rules;
}
} // namespace

const BuffRule& BuffRule::Of(BuffType type)
{
    static const PlainRule Plain;
    const BuffRule* own = Rules()[static_cast<std::size_t>(type)];
    return own ? *own : Plain;
}

bool BuffRule::Register(BuffType type, const BuffRule& rule)
{
    Rules()[static_cast<std::size_t>(type)] = &rule;
    return true;
}

void BuffProfile::Describe(Fields& field)
{
    field("type", &BuffProfile::Type);
    field("tier", &BuffProfile::Tier);
    field("duration", &BuffProfile::Duration);
    field("effect", &BuffProfile::Effect);
    field("value", &BuffProfile::Value);
    field("tint", &BuffProfile::Tint);
    field("subeffects", &BuffProfile::Subeffects);
    field("isDebuff", &BuffProfile::IsDebuff);
    field("canStack", &BuffProfile::CanStack);
    field("stunAtEnd", &BuffProfile::StunAtEnd);
}

void UnitBuffs::Add(Unit& owner, const BuffProfile& profile, const EffectSourceContext& source,
                    int activation)
{
    const BuffRule& rule = BuffRule::Of(profile.Type);
    auto& slot = _buffs[static_cast<std::size_t>(profile.Type)];
    const Buff added = {profile, source, activation, rule.ChangeDuration(owner, profile.Duration)};
    const bool canStack = profile.CanStack || rule.AlwaysStacks();
    if (!canStack)
        for (Buff& known : slot)
            if (known.Profile.Value == profile.Value)
            {
                known.Left = std::max(known.Left, added.Left);
                return;
            }
    const auto place = std::find_if(slot.begin(), slot.end(), [&](const Buff& known) {
        return std::abs(known.Profile.Value) < std::abs(profile.Value);
    });
    slot.insert(place, added);
    _isEmpty = false;
    Sum();
    if (profile.Tint.A > 0)
        owner.Visual().SetTint(profile.Tint);
}

void UnitBuffs::Add(SubbuffType type, float seconds)
{
    float& left = _subbuffs[static_cast<std::size_t>(type)];
    left = std::max(left, seconds);
    _isEmpty = false;
    Sum();
}

void UnitBuffs::Update(Unit& owner, float seconds)
{
    if (_isEmpty)
        return;
    _untilTick -= seconds;
    const bool isTick = _untilTick <= 0;
    if (isTick)
        _untilTick += TickTime;

    bool isChanged = false;
    for (auto& slot : _buffs)
    {
        if (slot.empty())
            continue;
        const BuffRule& rule = BuffRule::Of(slot.front().Profile.Type);
        rule.OnStep(owner, slot.front(), seconds);
        if (isTick && !owner.IsDead())
            for (std::size_t i = 0; i < slot.size() && (i == 0 || slot[i].Profile.CanStack); ++i)
                if (slot[i].Profile.Effect == BuffEffectType::DamageOverTime)
                {
                    const Buff ticking = slot[i]; // the blow may end the owner
                    owner.Damage({.Damage = rule.ChangeTick(owner, ticking.Profile.Value),
                                  .HitPosition = owner.Position(),
                                  .Type = rule.TickAttack(),
                                  .Kind = DamageType::Tick,
                                  .DamageSourceIndex = ticking.Source.DamageSourceIndex(),
                                  .SourceContext = ticking.Source});
                    if (owner.IsDead())
                        return;
                }
        for (Buff& buff : slot)
            buff.Left -= seconds;
        isChanged |= std::erase_if(slot, [](const Buff& buff) { return buff.Left <= 0; }) > 0;
    }
    for (float& left : _subbuffs)
        if (left > 0 && (left -= seconds) <= 0)
            isChanged = true;
    if (isChanged)
    {
        Sum();
        if (_isEmpty)
            owner.Visual().SetTint({1, 1, 1, 0});
    }
}

const UnitBuffs::Buff* UnitBuffs::Find(BuffType type) const
{
    const auto& slot = _buffs[static_cast<std::size_t>(type)];
    return slot.empty() ? nullptr : &slot.front();
}

void UnitBuffs::End(BuffType type)
{
    _buffs[static_cast<std::size_t>(type)].clear();
    Sum();
}

void UnitBuffs::ClearPositive()
{
    for (auto& slot : _buffs)
        std::erase_if(slot, [](const Buff& buff) { return !buff.Profile.IsDebuff; });
    Sum();
}

int UnitBuffs::ClearAll()
{
    int count = 0;
    for (auto& slot : _buffs)
    {
        count += !slot.empty();
        slot.clear();
    }
    Sum();
    return count;
}

void UnitBuffs::OnDead(Unit& owner) const
{
    for (const auto& slot : _buffs)
        if (!slot.empty())
            BuffRule::Of(slot.front().Profile.Type).OnDead(owner, slot.front());
}

// Speeds multiply, the strongest of each slot alone; what can stack counts each time.
void UnitBuffs::Sum()
{
    _total = {};
    _isEmpty = true;
    const auto apply = [this](BuffEffect effect) {
        switch (effect.EffectType)
        {
        case BuffEffectType::MoveSpeed:
            _total.MoveSpeed *= effect.Value;
            break;
        case BuffEffectType::AttackSpeed:
            _total.AttackSpeed *= effect.Value;
            break;
        case BuffEffectType::AttackDamageMultiplier:
            _total.Damage *= effect.Value;
            break;
        case BuffEffectType::DamageMultiplier:
            _total.ReceivedDamage *= effect.Value;
            break;
        case BuffEffectType::HealMultiplier:
            _total.Heal *= effect.Value;
            break;
        case BuffEffectType::Armor:
            _total.Armor += effect.Value;
            break;
        case BuffEffectType::Gold:
            _total.Gold += effect.Value;
            break;
        case BuffEffectType::Silence:
            _total.IsSilenced = true;
            break;
        case BuffEffectType::Fear:
            _total.IsAfraid = true;
            break;
        case BuffEffectType::Immortality:
            _total.IsImmortal = true;
            break;
        default:
            break;
        }
    };
    for (const auto& slot : _buffs)
        for (std::size_t i = 0; i < slot.size() && (i == 0 || slot[i].Profile.CanStack); ++i)
        {
            _isEmpty = false;
            apply({slot[i].Profile.Effect, slot[i].Profile.Value});
            for (const BuffEffect& effect : slot[i].Profile.Subeffects)
                apply(effect);
        }
    for (std::size_t type = 0; type < _subbuffs.size(); ++type)
        if (_subbuffs[type] > 0)
        {
            _isEmpty = false;
            apply(GameConstants::SubbuffEffect(static_cast<SubbuffType>(type)));
        }
}
