#include "battle/units/skills/SkillCycle.h"

#include "battle/units/Unit.h"
#include "battle/units/skills/SkillEffect.h"
#include "battle/units/skills/SkillTargets.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"

#include <map>

void UnitSkillInfo::Describe(Fields& field)
{
    field("targets", &UnitSkillInfo::Targets);
    field("effect", &UnitSkillInfo::Effect);
    field("animation", &UnitSkillInfo::Animation);
    field("minimumRange", &UnitSkillInfo::MinimumRange);
    field("maximumRange", &UnitSkillInfo::MaximumRange);
    field("cooldown", &UnitSkillInfo::Cooldown);
    field("attack", &UnitSkillInfo::Attack);
    field("value", &UnitSkillInfo::Value);
    field("count", &UnitSkillInfo::Count);
    field("projectile", &UnitSkillInfo::Projectile);
    field("summons", &UnitSkillInfo::Summons);
    field("buff", &UnitSkillInfo::Buff);
}

void SkillCycle::Describe(Fields& field)
{
    field("basic", &SkillCycle::Basic);
    field("special", &SkillCycle::Special);
}

void SkillCycle::Update(float seconds, float attackSpeed)
{
    _specialWait -= seconds;
    for (auto* skills : {&Basic, &Special})
        for (UnitSkillInfo& skill : *skills)
            skill.Wait -= seconds * attackSpeed;
}

UnitSkillInfo* SkillCycle::Pick(Unit& owner)
{
    const auto pick = [&](std::vector<UnitSkillInfo>& skills) -> UnitSkillInfo* {
        for (UnitSkillInfo& skill : skills)
            if (skill.Wait <= 0 && (skill.Count == 0 || skill.Used < skill.Count) &&
                SkillTargets::Of(skill.Targets)
                    .Check({owner, skill.MinimumRange, skill.MaximumRange,
                            MaskOf(Layer::GroundUnit, Layer::FlyingUnit, Layer::Object)}))
                return &skill;
        return nullptr;
    };
    _picked = _specialWait <= 0 ? pick(Special) : nullptr;
    if (!_picked)
        _picked = pick(Basic);
    return _picked;
}

void SkillCycle::Use()
{
    constexpr float BetweenSpecials = 1; // seconds
    if (!_picked)
        return;
    _picked->Wait = _picked->Cooldown;
    ++_picked->Used;
    if (_picked >= Special.data() && _picked < Special.data() + Special.size())
        _specialWait = BetweenSpecials;
}

float SkillCycle::LongestRange() const
{
    float longest = 0;
    for (const UnitSkillInfo& skill : Basic)
        longest = std::max(longest, skill.MaximumRange);
    return longest;
}

// --------------------------------------------------------------------------------- what is there

template <class T> static auto& KnownOf()
{
    static std::map<std::string, const T*, std::less<>> known;
    return known;
}

template <class T> static const T& FindKnown(std::string_view name)
{
    const auto found = KnownOf<T>().find(name);
    if (found == KnownOf<T>().end())
        throw std::runtime_error(fmt::format("there is no skill '{}'", name));
    return *found->second;
}

const SkillTargets& SkillTargets::Of(std::string_view name)
{
    return FindKnown<SkillTargets>(name);
}
bool SkillTargets::Register(std::string_view name, const SkillTargets& targets)
{
    return KnownOf<SkillTargets>().emplace(name, &targets).second;
}

const SkillEffect& SkillEffect::Of(std::string_view name) { return FindKnown<SkillEffect>(name); }
bool SkillEffect::Register(std::string_view name, const SkillEffect& effect)
{
    return KnownOf<SkillEffect>().emplace(name, &effect).second;
}
