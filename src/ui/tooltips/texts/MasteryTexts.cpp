/*
 * Tells what mastery levels of a trap bring, as pairs of the number now and the one at the next
 * level. NumbersOf goes through a fixed table of upgrade values and keeps those the trap's group
 * has. Labelled ones are worded by NumberAt, the others by the trap template itself. The brief
 * form leaves out the template's own numbers, and InOneLine then picks the plain totals from it.
 */
#include "ui/tooltips/texts/MasteryTexts.h"

#include "battle/control/stats/Outlook.h"
#include "battle/traps/Trap.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "data/traps/UpgradeGroupData.h"
#include "data/utilities/Numbers.h"
#include "engine/scene/Template.h"

#include <algorithm>
#include <cmath>

namespace
{
struct Kind
{
    std::string_view Value, Label; // without one the trap itself tells what comes of it
};
// The order here is the order in which the numbers are shown. Each Value has to match a key of the
// group's Values exactly, or it is passed over.
constexpr Kind Kinds[] = {{"damageBonusPerLevel", "@UI_Damage"},
                          {"forceBonusPerLevel", "@UI_ForceBonus"},
                          {"cooldownBonusPerLevel", "@UI_Cooldown"},
                          {"durationBonusPerLevel", {}},
                          {"durabilityBonusPerLevel", {}},
                          {"healthAndDamageBonusPerLevel", {}},
                          {"grinderBonusPerLevel", {}},
                          {"broodBonusPerLevel", "@UI_SummonHealth"},
                          {"maximumTrapCountPerLevel", "@UI_MaximumTrapCountBonus"},
                          {"goldBonusPerLevel", "@UI_Mastery_CheaperBy"}};

std::string NumberAt(std::string_view value, const UpgradeGroupData& group, int level,
                     const Trap* trap, bool isBrief)
{
    const float perLevel = *group.Values.Find(std::string(value));
    // The first level gives no bonus: at 0.05 per level, level 4 has 3 × 0.05 and reads "+15%"
    // where no case below applies.
    const float bonus = static_cast<float>(level - 1) * perLevel;
    // With a base to work on, the real number is told; without a trap or a base it falls through
    // to the bonus in percent.
    if (value == "damageBonusPerLevel" && trap && trap->BaseDamage() > 0)
        return Format("{0:F1}", trap->DamageWhenBuilt(bonus));
    if (value == "forceBonusPerLevel" && trap && trap->PlainForce(0) > 0)
        return Format("{0:#,0}", trap->ForceWhenBuilt(bonus));
    if (value == "cooldownBonusPerLevel" && trap && trap->Cooldown() > 0)
    {
        // A level takes a hundredth off, which is to be seen of short times as well.
        const float time = trap->ReloadTimeWhenBuilt(bonus);
        // At 0.8 seconds a hundredth is 0.008, which needs the third digit; from one second on two
        // are enough.
        return SecondsText(time, isBrief ? "F1" : time >= 1 ? "F2" : "F3");
    }
    if (value == "maximumTrapCountPerLevel")
        return Format("+{0}", group.MoreTraps(level));
    // From 1 upwards the value is gold and is capped: 20 per level makes $80 at level 5, if the
    // maximum allows it. Below 1 it is a share and is told in percent.
    if (value == "goldBonusPerLevel" && perLevel >= 1)
        return Format("${0}", std::min(static_cast<int>(std::lround(bonus)),
                                       GameConstants::MaximumMasteryTrapCostDiscount));
    return Format("+{0:0%}", bonus);
}

void AddOwnNumbers(std::vector<MasteryNumber>& numbers, const Trap& trap, float perLevel, int level,
                   bool isLast)
{
    const auto now = trap.OwnNumbers(static_cast<float>(level - 1) * perLevel);
    // The next level's bonus is level × perLevel, as one level is always taken off. Both lists are
    // matched by index, so the trap has to return the same numbers in the same order for either
    // bonus.
    const auto next = trap.OwnNumbers(static_cast<float>(level) * perLevel);
    for (std::size_t i = 0; i < now.size(); ++i)
        numbers.push_back({TextManager::GetLocalizedText(now[i].Label), now[i].Value,
                           isLast ? std::string() : next[i].Value});
}

std::vector<MasteryNumber> NumbersOf(TrapType type, int level, bool isBrief)
{
    const UpgradeGroupData* group = DataManager::GetUpgradeGroupData(type);
    const Trap* trap = Template::Get<Trap>("Trap_" + std::string(NameOf(type)));
    const Outlook outlook;
    std::vector<MasteryNumber> numbers;
    for (const auto& [value, label] : Kinds)
    {
        // A type without a group finds nothing here, and the list stays empty.
        const float* perLevel = group ? group->Values.Find(std::string(value)) : nullptr;
        if (!perLevel)
            continue;
        // At the highest level the next number is left empty, which tells the reader of the list
        // that nothing follows.
        const bool isLast = level >= group->MaxLevel;
        if (!label.empty())
            numbers.push_back(
                {TextManager::GetLocalizedText(label),
                 NumberAt(value, *group, level, trap, isBrief),
                 isLast ? std::string() : NumberAt(value, *group, level + 1, trap, isBrief)});
        else if (trap && !isBrief)
            AddOwnNumbers(numbers, *trap, *perLevel, level, isLast);
    }
    return numbers;
}
} // namespace

std::vector<MasteryNumber> MasteryTexts::Of(TrapType type, int level)
{
    return NumbersOf(type, level, false);
}

std::string MasteryTexts::InOneLine(TrapType type, int level)
{
    std::string line;
    for (const MasteryNumber& number : NumbersOf(type, level, true))
        if (!number.Now.starts_with('+') && !number.Now.starts_with('$'))
            line += (line.empty() ? "" : "   ") + number.Label + " " + number.Now;
    return line;
}
