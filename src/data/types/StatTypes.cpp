/*
 * Turns the text keys of stat maps into typed keys and tells whether rules read them that way.
 * Parse splits a key into stat, target and multiplier mark; IsRead compares the mark with what
 * UseOf says of the stat. CheckStatKeys runs both over a whole map and reports the keys that fail.
 */
#include "data/types/StatTypes.h"

#include "engine/core/Contains.h"
#include "engine/core/Fields.h"

namespace
{
// Finds the stat and what follows its mark; false if one of them has no such name.
template <class Stat, class Target>
bool ParseTargeted(std::string_view key, char mark, const std::string& name, Stat& stat,
                   Target& target)
{
    const auto foundStat = FindValue<Stat>(name);
    const auto foundTarget = FindValue<Target>(key.substr(key.find(mark) + 1));
    // Count is refused as a stat but let through as a target, where it means all kinds. On failure
    // stat and target stay untouched.
    if (!foundStat || !foundTarget || *foundStat == Stat::Count)
        return false;
    stat = *foundStat;
    target = *foundTarget;
    return true;
}
} // namespace

std::optional<StatKey> StatKey::Parse(std::string_view key)
{
    constexpr std::string_view Multiplier = "Multiplier";

    StatKey parsed;
    std::string name(key.substr(0, key.find_first_of(":;")));
    // Takes the word out wherever it stands before the mark: "DamageMultiplier:Spike" leaves
    // "Damage" and sets IsMultiplier.
    for (auto at = name.find(Multiplier); at != name.npos; at = name.find(Multiplier))
    {
        name.erase(at, Multiplier.size());
        parsed.IsMultiplier = true;
    }

    bool isKnown = false;
    if (key.find(':') != key.npos)
    {
        parsed.Whose = Of::Trap;
        isKnown = ParseTargeted(key, ':', name, parsed.TrapStat, parsed.Trap);
    }
    else if (key.find(';') != key.npos)
    {
        parsed.Whose = Of::Unit;
        isKnown = ParseTargeted(key, ';', name, parsed.UnitStat, parsed.Unit);
    }
    else if (auto stat = FindValue<StatType>(name); stat && *stat != StatType::Count)
    {
        parsed.Stat = *stat;
        isKnown = true;
    }
    return isKnown ? std::optional(parsed) : std::nullopt;
}

StatUse UseOf(TrapStatType stat)
{
    switch (stat)
    {
    case TrapStatType::Rearm:
    case TrapStatType::SightRange:
    case TrapStatType::TrapForce:
        return StatUse::Share;
    case TrapStatType::Damage:
    case TrapStatType::InstallCost:
        return StatUse::Either;
    default:
        return StatUse::Amount;
    }
}

// HP gives Nothing, so a key such as "HP;Golem" parses but is not read.
StatUse UseOf(UnitStatType stat)
{
    return stat == UnitStatType::ReceiveDamage ? StatUse::Share
           : stat == UnitStatType::BountyBonus ? StatUse::Amount
                                               : StatUse::Nothing;
}

bool StatKey::IsRead() const
{
    const StatUse use = Whose == Of::Trap   ? UseOf(TrapStat)
                        : Whose == Of::Unit ? UseOf(UnitStat)
                                            : UseOf(Stat);
    // "RearmMultiplier:Spike" is read, as Rearm is a Share; "Rearm:Spike" asks for an Amount and
    // is not. Stats of use Either pass both ways.
    return Includes(use, IsMultiplier ? StatUse::Share : StatUse::Amount);
}

void CheckStatKeys(const StatMap& stats, Reading& reading,
                   std::initializer_list<std::string_view> alsoKnown)
{
    // Only keys are checked, not their values. A key in alsoKnown is spared both complaints.
    for (const auto& [key, value] : stats)
        if (const auto stat = StatKey::Parse(key); !stat && !Contains(alsoKnown, key))
            reading.Fail("'" + key + "' is no stat");
        else if (stat && !stat->IsRead() && !Contains(alsoKnown, key))
            reading.Fail("'" + key + "' changes nothing, since no rule reads it so");
}
