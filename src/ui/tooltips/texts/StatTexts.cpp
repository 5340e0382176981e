/*
 * Turns the names and values of stats into sentences and bare numbers for the player. A stat's
 * name becomes part of a text key, and since numbers lose their sign, the sign usually lives on in
 * which text is chosen. Modifiers and game stats go through TextFor for the sentence and Told for
 * the number; runes instead describe each parameter separately and then fill one text with all of
 * them. Ascension rules reuse the modifier lines. Whether a run is going on decides which stats
 * count.
 */
#include "ui/tooltips/texts/StatTexts.h"

#include "battle/control/economy/BattleEconomy.h"
#include "battle/traps/consumables/ConsumableSkill.h"
#include "data/DataManager.h"
#include "data/progress/DifficultyData.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "data/units/EnemyData.h"
#include "data/world/WorldMapBuildingData.h"
#include "engine/core/Log.h"
#include "profile/UserProfile.h"

#include <cmath>

namespace
{
// One percent as a share. Smaller values would round to 0 or 1 as whole percents, so they keep a
// decimal.
constexpr float LeastWholePercent = 0.01f;

// The name alone decides whether a value is a share: 0.2 then reads as 20, while any other stat
// loses its fraction.
bool IsPercentage(std::string_view statName)
{
    return statName.ends_with("Multiplier") || statName == "DamageResistancePerHit" ||
           statName == "HealthRegen" || statName == "SlowResistance";
}

std::string WholeOrTenths(float value)
{
    // 0.25 gives "25" and 0.005 gives "0.5", but 0.126 is rounded to "13". GetPercentValue keeps
    // such a tenth and gives "12.6".
    const float size = std::abs(value);
    return FormatNumber(size * 100, size >= LeastWholePercent ? "F0" : "F1");
}

// What hastens consumables or delays them adds to the pace that their owner's level gives. He reads
// what comes of it: the time that passes.
float Told(std::string_view stat, float value)
{
    if (stat != "ConsumableCooldownMultiplier")
        return value;
    constexpr auto Any = ConsumableTrapType::Bomb; // all kinds learn alike
    // Compares the time with the modifier to the time without it. Should the share fall from 1 to
    // 0.8, the result is -0.2, that is 20% less waiting, which can differ from the raw value.
    return ConsumableSkill::TimeShare(Any, value) / ConsumableSkill::TimeShare(Any, 0) - 1;
}

// One that has no text for both directions has one for each.
std::string TextFor(const std::string& key, std::string_view bonus, std::string_view penalty,
                    float value)
{
    // The plain key wins if it is translated; otherwise the sign picks the suffix, and 0 takes the
    // penalty. The count is the whole part of the size, so 0.2 asks for the form for 0.
    return TextManager::GetCountedText(
        TextManager::HasLocalizedText(key) ? key : key + std::string(value > 0 ? bonus : penalty),
        static_cast<int>(std::abs(value)));
}

std::string DescribeModifier(const std::string& text, std::string_view statName, float value)
{
    // Stats that aren't shares are cut, not rounded: both 2.9 and -2.9 read as 2.
    return IsPercentage(statName) ? Format(text, WholeOrTenths(value))
                                  : Format(text, static_cast<int>(std::trunc(std::abs(value))));
}

bool IsIdle(std::string_view stat)
{
    // Outside a run, or with no profile at all, no stat is idle.
    const UserProfile* player = UserProfile::Instance();
    return player && player->IsInRun() && !BattleEconomy::CountsInRuns(stat);
}

std::string DescribeRuneValue(const std::string& name, float value)
{
    // These two yield whole sentences with a break at the end instead of numbers. At zero they
    // yield an empty string, not "0", which the caller takes for a sign that a part does nothing.
    if (name == "BloodOrbSpawnUnitDeathCount" || name == "BloodOrbLifeTimeMultiplier")
        return value == 0 ? std::string()
                          : TextManager::GetLocalizedText(name == "BloodOrbSpawnUnitDeathCount"
                                                              ? "@Difficulty_Blood_Desc_2"
                                                              : "@Difficulty_Blood_Desc_3") +
                                "\n";
    if (name == "BloodGolemLevelBonus")
        return {};
    if (value == 0)
        return "0";
    // The maximum damage is told as a total instead of an increase: 0.5 becomes 1.5 and reads
    // "150".
    if (IsPercentage(name))
        return StatTexts::GetPercentValue(Told(name, value) +
                                          (name == "MaximumDamageRatioMultiplier" ? 1.f : 0.f));
    // Halves would otherwise go to the even neighbour. With the small addition, 2.5 becomes 2.51
    // and reads "3" instead of "2".
    return FormatNumber(std::abs(static_cast<int>(std::nearbyint(value + 0.01f))), "D");
}
} // namespace

std::string StatTexts::GetPercentValue(float value)
{
    const float size = std::abs(value);
    // Looks at the digit for tenths of a percent: 0.2 gives 200, ends in 0 and reads "20"; 0.125
    // gives 125 and reads "12.5". Anything under one percent may keep its decimal.
    const bool isWhole = size >= LeastWholePercent && static_cast<int>(size * 1000) % 10 == 0;
    return FormatNumber(size * 100, isWhole ? "F0" : "0.#");
}

std::string StatTexts::GetDifficultyModifierDesc(std::string_view statName, float value)
{
    // The direction of the text follows the raw value, while only the number below passes through
    // Told. Choosing by the converted value could turn a bonus into a penalty.
    const std::string text =
        TextFor("@UI_RuneDifficultyMod_" + std::string(statName), "_Bonus", "_Penalty", value);
    return DescribeModifier(text, statName, Told(statName, value));
}

std::string StatTexts::GetDifficultyModifierDesc(StatType type, bool isMultiplier, float value)
{
    // The suffix does two things: it completes the text key and makes IsPercentage treat the value
    // as a share.
    return GetDifficultyModifierDesc(std::string(NameOf(type)) + (isMultiplier ? "Multiplier" : ""),
                                     value);
}

std::string StatTexts::GameStatValueToString(std::string_view group, std::string_view key,
                                             float value)
{
    // A colon is followed by a trap and a semicolon by a creature. The part before it names the
    // stat, so all kinds share one text.
    const std::size_t separator = key.find_first_of(":;");
    const std::string name(key.substr(0, separator));
    const std::string text =
        TextFor("@UI_" + std::string(group) + "_" + name, "_Bonus", "_Penalty", value);

    const float size = std::abs(value);
    // Below 1, two decimals are kept, as 0.25 would otherwise read "0"; from 1 on the fraction is
    // cut, so 2.9 reads "2". "Multiplier" may stand anywhere in the name here.
    const std::string number = value == 0 ? "0"
                               : name.find("Multiplier") != name.npos
                                   ? GetPercentValue(Told(name, value))
                               : size < 1 ? FormatNumber(size, "F2")
                                          : FormatNumber(static_cast<int>(size), "D");
    // With no kind to name, the number itself gets the colour. Below, the kind is coloured
    // instead.
    if (separator == key.npos)
        return Format(text, "^C77EE66FF" + number + "^R");

    const std::string_view kind = key.substr(separator + 1);
    if (key[separator] == ':')
    {
        // A kind that is unknown or has no data reads as all traps, and likewise as all units
        // further down.
        const auto type = FindValue<TrapType>(kind);
        const TrapData* trap = type ? DataManager::GetTrapData(*type) : nullptr;
        return Format(text, number,
                      "^C77EE66FF(" + TextManager::GetText(trap ? trap->Name : "@UI_AllTraps") +
                          ")^CFFFFFFFF");
    }
    const auto type = FindValue<UnitType>(kind);
    const EnemyData* enemy = type ? DataManager::GetEnemyData(*type) : nullptr;
    return Format(text, number,
                  "^CEE6655FF" + TextManager::GetText(enemy ? enemy->Name[0] : "@UI_AllUnits") +
                      "^CFFFFFFFF");
}

std::string StatTexts::GetMapModifierDesc(std::string_view modName, float value)
{
    const std::string key = "@UI_MapMod_" + std::string(modName);
    // For an additional unit the float carries the number of a UnitType, not an amount, so it must
    // be cast before it can be named.
    const int whole = static_cast<int>(value);
    if (modName == "AdditionalUnitType")
        return TextManager::Format(
            key, TextManager::GetLocalizedText(
                     "@" + std::string(NameOf(static_cast<UnitType>(whole))) + "_Name_1"));
    return TextManager::Count(key, std::abs(whole));
}

std::string StatTexts::GetDifficultyRuneDesc(DifficultyType type, int level, bool isStageNew)
{
    const DifficultyData* rune = DataManager::GetDifficultyData(type);
    return rune ? GetDifficultyRuneDesc(*rune, level, isStageNew) : std::string();
}

std::string StatTexts::GetDifficultyRuneDesc(const DifficultyData& rune, int level, bool isStageNew)
{
    // Level 0 is described as level 1. A rune without values per level has the same ones at any
    // level, but one that has them says nothing beyond its highest.
    const int atLeast = std::max(level, 1);
    if (!rune.LevelValues.empty() && atLeast > rune.MaxLevel())
        return {};
    const StatMap& values = rune.LevelValues.empty()
                                ? rune.Values
                                : rune.LevelValues[static_cast<std::size_t>(atLeast - 1)];
    std::vector<std::string> described;
    // The order of DescParameters is that of the placeholders, so a missing or idle value must
    // leave a "0" in its place; skipping it would shift the ones behind.
    for (const std::string& name : rune.DescParameters)
        if (const float* value = values.Find(name))
            described.push_back(IsIdle(name) ? "0" : DescribeRuneValue(name, *value));
        else
        {
            LogError("[StatTexts] {} has no value for {}", NameOf(rune.Type), name);
            described.push_back("0");
        }

    // A weak rune may do only the first of two things, and so may any in a run.
    const std::string first = rune.Desc() + "_First";
    // Only an exact "0" at the end counts, not an empty string, and only if the shorter text
    // exists.
    const bool isFirstAlone =
        described.size() > 1 && described.back() == "0" && TextManager::HasLocalizedText(first);
    // The comparison becomes the count: 1 if the first value reads "1", otherwise 0, however large
    // the value is.
    std::string text = TextManager::GetCountedText(isFirstAlone ? first : rune.Desc(),
                                                   !described.empty() && described.front() == "1");
    // Added before formatting, so its placeholders are filled along with the rest.
    if (rune.Type == DifficultyType::Infinity && isStageNew)
        text += "\n" + TextManager::GetLocalizedText("@Difficulty_Infinity_Desc_2");
    constexpr std::size_t Most = 3;
    // With no values or more than three, the text is returned as it stands, placeholders included.
    if (described.empty() || described.size() > Most)
        return text;
    const std::vector<FormatArgument> arguments(described.begin(), described.end());
    text = Format(text, arguments);
    // If nothing but breaks is left, the search finds no position, adding 1 wraps it to 0, and the
    // text becomes empty.
    text.erase(text.find_last_not_of('\n') + 1); // a weak rune has nothing to say there
    return text;
}

std::string StatTexts::GetLandValue(std::string_view key, float value)
{
    // Interest is scaled by the economy's share before it becomes a percentage. Other amounts are
    // rounded here, not cut: 2.5 reads "3".
    if (key == "InterestMultiplier")
        return GetPercentValue(value * BattleEconomy::InterestShare);
    return key.find("Multiplier") == key.npos
               ? FormatNumber(static_cast<int>(std::lround(std::abs(value))), "D")
               : GetPercentValue(value);
}

std::string StatTexts::GetBuildingDesc(const WorldMapBuildingData& building, bool isDetailed,
                                       const std::string& number)
{
    // Only the first entry is told, and "0" stands in for an empty map so that the text's
    // placeholders stay in order.
    const auto firstOf = [](const StatMap& values) {
        return values.Size() == 0 ? std::string("0")
                                  : GetLandValue(values.begin()->Key, values.begin()->Value);
    };
    const auto& guests = building.AdditionalUnits;
    return TextManager::Format(isDetailed ? building.DescriptionDetailed() : building.Description(),
                               number.empty() ? firstOf(building.Values) : number,
                               firstOf(building.AdjacentBonusValues),
                               guests.empty() ? 0 : guests.front().Count);
}

std::vector<std::string> StatTexts::GetAscensionRules(int level, bool isInRun)
{
    constexpr int AboutLand = 7; // which brings a run no gold
    const StatMap& stats = BattleEconomy::AscensionStats(level);
    // Has to come before the test for empty stats, which would answer with a written rule instead.
    if (isInRun && level == AboutLand)
        return {};
    if (stats.Size() == 0)
        return {TextManager::GetLocalizedText("@UI_AscensionMod_" + std::to_string(level))};
    std::vector<std::string> rules;
    // The part after a colon is dropped before the name is tested and told. A run keeps only what
    // counts there, so its list may end up empty; the campaign leaves out just UnitLevel.
    for (const auto& [key, value] : stats)
        if (const std::string name = key.substr(0, key.find(':'));
            isInRun ? BattleEconomy::CountsInRuns(name) : name != "UnitLevel")
            rules.push_back(GetDifficultyModifierDesc(name, value));
    return rules;
}
