/*
 * Builds runes from difficulties, charms, relics and sigils, restores them from JSON, and answers
 * what they are called, look like and yield. A rune stores plain values and points to shared
 * records; Init looks up the records for Index and DifficultyType, so it runs after those are set,
 * both in Read and in the Generate methods. Values, levels and experience all draw on the
 * difficulty record, and a rune without one falls back to its custom values or to neutral results.
 */
#include "data/progress/RuneItem.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/SigilData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/CharmData.h"
#include "data/utilities/Counting.h"
#include "engine/core/Fields.h"
#include "engine/core/Format.h"

#include <algorithm>
#include <cmath>

namespace
{
std::int64_t CostOf(const StatMap& level)
{
    // Costs are rounded to whole numbers before they are summed, so the three experience methods
    // below agree on the thresholds.
    return static_cast<std::int64_t>(std::nearbyint(ValueIn(level, "EXPToNextLevel")));
}

// Fills in what all generated runes share. They count as identified, since Name would otherwise
// hide the custom name. The caller still has to set its own record and call Init.
RuneItem Wrap(std::string index, RuneRarityType rarity, std::string name, std::string desc)
{
    RuneItem item;
    item.Index = std::move(index);
    item.RarityType = rarity;
    item.IsIdentified = true;
    item.CustomName = std::move(name);
    item.CustomDesc = std::move(desc);
    return item;
}
} // namespace

void RuneItemData::Describe(Fields& field)
{
    field("index", &RuneItemData::Index);
    field("name", &RuneItemData::Name);
    field("actionType", &RuneItemData::ActionType);
    field("difficultyType", &RuneItemData::DifficultyType);
    field("isPermanent", &RuneItemData::IsPermanent);
    field("isRandomlyGenerate", &RuneItemData::IsRandomlyGenerate);
}

// The pointers to shared records aren't listed; Init finds Data and DifficultyData again after
// reading.
void RuneItem::Describe(Fields& field)
{
    field("i", &RuneItem::Index);
    field("rt", &RuneItem::RarityType);
    field("dt", &RuneItem::DifficultyType);
    field("df", &RuneItem::DifficultyFactor);
    field("sw", &RuneItem::Wins);
    field("sl", &RuneItem::Losses);
    field("sx", &RuneItem::EXP);
    field("iId", &RuneItem::IsIdentified);
    field("iFi", &RuneItem::IsFixed);
    field("iUs", &RuneItem::IsUsed);
    field("cn", &RuneItem::CustomName);
    field("cnp", &RuneItem::CustomNameRarePrefixIndex);
    field("cns", &RuneItem::CustomNameRareSuffixIndex);
    field("cd", &RuneItem::CustomDesc);
    field("cv", &RuneItem::CustomValues);
    field("cib", &RuneItem::CustomIcon_Base);
    field("cis", &RuneItem::CustomIcon_Sigil);
    field("cims", &RuneItem::CustomIcon_MapSigilIndice);
    field("cimr", &RuneItem::CustomIcon_MapSigilRotations);
    field("rs", &RuneItem::RandomSeed);
    field("cid", &RuneItem::CustomMapID);
}

void Read(const Json& json, RuneItem& item, Reading& reading)
{
    FieldsOf<RuneItem>().Read(json, &item, reading);
    item.Init();
}

void RuneItem::Init()
{
    Data = DataManager::GetRuneItemData(Index);
    // A sigil, charm or relic never gets a difficulty record here, so those pointers must be set
    // before Init is called.
    if (!SigilData && !CharmData && !RelicData && Data &&
        Data->ActionType == RuneItemActionType::Difficulty)
        DifficultyData = DataManager::GetDifficultyData(DifficultyType);
}

std::optional<RuneItem> RuneItem::GenerateDifficultyRune(::DifficultyType type)
{
    const auto* difficulty = DataManager::GetDifficultyData(type);
    if (!difficulty)
        return std::nullopt;
    RuneItem item = Wrap("CustomDifficulty", RuneRarityType::Unique, difficulty->Name(),
                         Format("@UI_RuneDifficultyMod_Unique_{0}", type));
    // Init looks the difficulty up by this type, so it has to be set first.
    item.DifficultyType = type;
    item.CustomIcon_Base = difficulty->Icon;
    item.Init();
    return item;
}

std::optional<RuneItem> RuneItem::GenerateCharmRune(TrapType trapType, int index)
{
    // As with the other generators, an unknown record gives no rune at all.
    const auto* charm = DataManager::GetTrapCharmData(trapType, index);
    if (!charm)
        return std::nullopt;
    RuneItem item = Wrap(Format("Charm_{0}_{1}", trapType, index), RuneRarityType::Unique,
                         charm->Name(), charm->Desc());
    item.CharmData = charm;
    item.Init();
    return item;
}

std::optional<RuneItem> RuneItem::GenerateRelicRune(std::string_view index)
{
    const auto* relic = RoguelikeDataManager::GetRelicItemData(index);
    if (!relic)
        return std::nullopt;
    RuneItem item = Wrap(relic->Index, relic->RarityType, relic->Name(), relic->Desc());
    item.RelicData = relic;
    item.Init();
    return item;
}

std::optional<RuneItem> RuneItem::GenerateSigilRune(std::string_view index)
{
    const auto* sigil = DataManager::GetSigilData(index);
    if (!sigil)
        return std::nullopt;
    RuneItem item = Wrap(sigil->SigilType, RuneRarityType::Unique, sigil->Name(), sigil->Desc());
    item.SigilData = sigil;
    item.Init();
    return item;
}

// A rune's own record outranks the action type in its table entry; Count means that neither
// exists.
RuneItemActionType RuneItem::ActionType() const
{
    return SigilData   ? RuneItemActionType::Sigil
           : CharmData ? RuneItemActionType::Charm
           : RelicData ? RuneItemActionType::Relic
           : Data      ? Data->ActionType
                       : RuneItemActionType::Count;
}

std::string RuneItem::Name() const
{
    return IsIdentified && !CustomName.empty() ? TextManager::GetLocalizedText(CustomName)
                                               : "No name";
}

// May be null. The result points to existing values and is no copy; custom values outrank those of
// the difficulty.
const StatMap* RuneItem::Values() const
{
    return CustomValues ? &*CustomValues : DifficultyData ? &DifficultyData->Values : nullptr;
}

std::string RuneItem::Icon_Base() const
{
    // The difficulty comes first here, while ActionType doesn't consider it. CustomIcon_Base is
    // used only when no record is linked.
    return DifficultyData ? DifficultyData->Icon
           : SigilData    ? SigilData->BaseSprite
           : CharmData    ? CharmData->Icon()
           : RelicData    ? RelicData->Icon()
                          : CustomIcon_Base;
}

// Experience is a running total. With costs of 100, 200 and 300, 99 gives level 1, 100 gives level
// 2, and 300 or more gives level 3. Without a difficulty the result is 0.
int RuneItem::GetMaxLevel(std::int64_t exp) const
{
    const int last = DifficultyData ? DifficultyData->MaxLevel() : 0;
    std::int64_t needed = 0;
    for (int level = 1; level <= last; ++level)
        if (exp < (needed += CostOf(DifficultyData->LevelValues[level - 1])))
            return level;
    return last;
}

// Returns the total at which the next level starts, not what is still missing: with costs of 100,
// 200 and 300, 150 gives 300. From 600 on it is NoNextLevel.
std::int64_t RuneItem::GetNeedExpForNextLevel(std::int64_t exp) const
{
    if (!DifficultyData || DifficultyData->LevelValues.empty())
        return 0;
    std::int64_t needed = 0;
    for (const StatMap& level : DifficultyData->LevelValues)
        if (exp < (needed += CostOf(level)))
            return needed;
    return NoNextLevel;
}

// Sums the costs of levels 1 up to and including the given one, so level 2 with costs of 100 and
// 200 gives 300. Levels past the last add nothing, and 0 or less gives 0.
std::int64_t RuneItem::GetNeedExp(int level) const
{
    std::int64_t needed = 0;
    const int last = DifficultyData ? std::min(level, DifficultyData->MaxLevel()) : 0;
    for (int i = 0; i < last; ++i)
        needed += CostOf(DifficultyData->LevelValues[i]);
    return needed;
}

const StatMap* RuneItem::GetValuesForLevel(int level) const
{
    if (!DifficultyData || DifficultyData->LevelValues.empty())
        return Values();
    const auto& levels = DifficultyData->LevelValues;
    // A level outside the table gets the first entry: of three levels, 3 reads index 2, but 4
    // reads index 0.
    return &levels[level >= 1 && level <= std::ssize(levels) ? level - 1 : 0];
}

float RuneItem::EXPMultiplier() const
{
    const StatMap* values = Values();
    const float multiplier = values ? ValueIn(*values, "EXPMultiplier", 1) : 1;
    constexpr float Bonus = 1 + GameConstants::UnidentifiedRuneXPMultiplierBonusPercentage / 100.f;
    // The bonus for an unidentified rune scales only the part above 1. If it were 50 percent, 1.4
    // would become 0.4 * 1.5 + 1 = 1.6, and a multiplier of 1 would stay 1.
    return IsIdentified ? multiplier : (multiplier - 1) * Bonus + 1;
}

float RuneItem::GetEXPMultiplier(int level) const
{
    // Looked up by type, so this doesn't depend on the record linked by Init.
    const auto* difficulty = DataManager::GetDifficultyData(DifficultyType);
    if (DifficultyType == ::DifficultyType::Infinity || !difficulty ||
        difficulty->LevelValues.empty())
        return 0;
    const auto& levels = difficulty->LevelValues;
    // Unlike GetValuesForLevel, a level that is too high takes the last entry: 9 of three levels
    // reads index 2.
    const int entry = std::clamp(level, 1, static_cast<int>(levels.size())) - 1;
    const float* multiplier = levels[entry].Find("EXPMultiplier");
    // Returns only the gain, so 1.4 becomes 0.4. EXPMultiplier, with its bonus for unidentified
    // runes, is used only if the level has no value of its own.
    return (multiplier ? *multiplier : EXPMultiplier()) - 1;
}
