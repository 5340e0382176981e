/*
 * Decides which skill a unit uses next, keeps the cooldowns, and holds the tables in which target
 * rules and effects are found by name. Start comes first, because Use relies on its IsBasic marks.
 * Update lets the waits run down, Pick chooses without starting a cooldown, and Use starts it.
 */
#include "battle/units/skills/SkillCycle.h"

#include "battle/control/Battle.h"
#include "battle/units/Unit.h"
#include "battle/units/skills/SkillEffect.h"
#include "battle/units/skills/SkillTargets.h"
#include "engine/audio/Sound.h"
#include "engine/core/Fields.h"

#include <map>

void UnitSkillInfo::Describe(Fields& field)
{
    field("targets", &UnitSkillInfo::Targets);
    field("effect", &UnitSkillInfo::Effect);
    field("animation", &UnitSkillInfo::Animation);
    field("minimumRange", &UnitSkillInfo::MinimumRange);
    field("maximumRange", &UnitSkillInfo::MaximumRange);
    field("cooldown", &UnitSkillInfo::Cooldown);
    field("beginSound", &UnitSkillInfo::BeginSound);
    field("clearTargetBeforeUse", &UnitSkillInfo::ClearTargetBeforeUse);
    field("isManualUse", &UnitSkillInfo::IsManualUse);
    field("projectile", &UnitSkillInfo::Projectile);
    field("spawnOffset", &UnitSkillInfo::SpawnOffset);
    field("summons", &UnitSkillInfo::Summons);
    field("count", &UnitSkillInfo::Count);
    field("forceH", &UnitSkillInfo::ForceH);
    field("forceV", &UnitSkillInfo::ForceV);
    field("stunTime", &UnitSkillInfo::StunTime);
    field("damage", &UnitSkillInfo::Damage);
    field("look", &UnitSkillInfo::Look);
}

float UnitSkillInfo::CooldownProgress() const
{
    // Wait counts down, so 1 means just used and 0 means ready: 3 left of 4 seconds gives 0.75.
    // The test keeps a skill without cooldown from dividing by zero.
    return Cooldown > 0 ? std::clamp(Wait / Cooldown, 0.0f, 1.0f) : 0;
}

void UnitSkillInfo::Use()
{
    Wait = Cooldown;
    Sound::Play(BeginSound);
}

void SkillCycle::Describe(Fields& field)
{
    field("basic", &SkillCycle::Basic);
    field("special", &SkillCycle::Special);
}

void SkillCycle::Start()
{
    constexpr float Interval = 0.2f; // seconds
    for (UnitSkillInfo& skill : Basic)
    {
        skill.IsBasic = true;
        _longestRange = std::max(_longestRange, skill.MaximumRange);
    }
    // A random first delay spreads the checks of units that start together over several frames.
    _untilCheck = Battle::Random().Range(0, Interval);
}

void SkillCycle::Update(float seconds, float attackSpeed)
{
    // The pause between specials runs in plain seconds, while cooldowns follow attack speed: at
    // speed 2 a cooldown of 3 is over in 1.5 seconds.
    if (_specialWait > 0)
        _specialWait -= seconds;
    for (auto* skills : {&Basic, &Special})
        for (UnitSkillInfo& skill : *skills)
            if (skill.Wait > 0)
                skill.Wait -= seconds * attackSpeed;
}

UnitSkillInfo* SkillCycle::Pick(Unit& owner)
{
    constexpr float Interval = 0.2f, Variance = 0.05f; // seconds
    // The timer stands last, so it does not run while the owner is afraid or lured. Returning here
    // leaves an earlier pick as it was.
    if (owner.IsFear() || owner.IsLured() || (_untilCheck -= Time::Game.Delta) > 0)
        return nullptr;
    _untilCheck = Interval + Battle::Random().Range(0, Variance);
    _picked = nullptr;

    const auto check = [&](const UnitSkillInfo& skill) {
        return SkillTargets::Of(skill.Targets)
            .Check({owner, skill.MinimumRange, skill.MaximumRange, owner.TargetLayers});
    };
    // Silence and the pause after a special block only this loop; basic skills are still tried
    // below.
    if (_specialWait <= 0 && !owner.Buffs().Total().IsSilenced)
        for (UnitSkillInfo& skill : Special)
            if (skill.IsUsable() && !skill.IsManualUse)
                if (const SkillTargets::Found found = check(skill); found.IsAny && skill.IsUsable())
                {
                    owner.SetTarget(found.First);
                    return _picked = &skill;
                }
    // Basic skills never look for a target of their own, so without one they are not even checked.
    if (owner.Target())
        for (UnitSkillInfo& skill : Basic)
            if (skill.IsUsable() && !skill.IsManualUse && check(skill).IsAny)
                return _picked = &skill;
    return nullptr;
}

void SkillCycle::Use(UnitSkillInfo& skill)
{
    constexpr float BetweenSpecials = 1; // seconds
    HasActed = false;
    skill.Use();
    if (!skill.IsBasic)
        _specialWait = BetweenSpecials;
    else
        for (UnitSkillInfo& other : Basic)
            other.Wait = other.Cooldown;
}

// Only the first basic skill decides; a shot further down the list does not count.
bool SkillCycle::IsShooter() const
{
    return HasBasic() && Basic.front().Effect == "ShotProjectile";
}

// --------------------------------------------------------------------------------- what is there

template <class T> static auto& KnownOf()
{
    // Registration runs while static objects are being set up, in no fixed order between source
    // files. A static inside the function is built at its first use, so it is ready for whoever
    // comes first.
    static std::map<std::string, const T*, std::less<>> known;
    return known;
}

template <class T> static const T& FindKnown(std::string_view name)
{
    const auto found = KnownOf<T>().find(name);
    // A misspelt name in a template ends here, when the skill is first looked up.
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
    // Only the address is kept, so the object must live as long as the table. A name that is
    // already there keeps its first entry, and the result is false.
    return KnownOf<SkillTargets>().emplace(name, &targets).second;
}

const SkillEffect& SkillEffect::Of(std::string_view name) { return FindKnown<SkillEffect>(name); }
bool SkillEffect::Register(std::string_view name, const SkillEffect& effect)
{
    return KnownOf<SkillEffect>().emplace(name, &effect).second;
}
