// Where the numbers of a battle come from.
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/stats/GameStats.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/DifficultyData.h"
#include "data/progress/SigilData.h"
#include "data/progress/SkillData.h"
#include "data/roguelike/RelicItemData.h"
#include "data/stages/StageData.h"
#include "data/world/WorldMapBuildingData.h"
#include "engine/core/Log.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "profile/world/WorldTerrainEffects.h"

namespace
{
// A rune's values are whole numbers, but for shares and limits.
float RuneValue(std::string_view key, float value)
{
    const auto contains = [key](std::string_view part) {
        return key.find(part) != std::string_view::npos;
    };
    // The key's text alone decides. The 0.01 lifts halves over the tie, which nearbyint would by
    // default round to the even number: 2.5 becomes 3 and not 2.
    const bool isExact = contains("Multiplier") || contains("MaximumDamageRatio") ||
                         contains("LifeLimit") || contains("DifficultyEffect");
    return isExact ? value : std::nearbyint(value + 0.01f);
}

void AddRunes(GameStats& stats, const UserProfile& profile, const StageData& stage)
{
    for (const auto& [data, level, bonus] : profile.Stage.RunesInForce(stage.UniqueID))
    {
        // Without any row of values there is nothing that the index below could point to.
        if (data->LevelValues.empty())
            continue;
        // Rows are counted from 0 and levels from 1, and a level above the maximum reads the last
        // row: level 7 of a rune with 5 levels takes row 4. A row holds the whole value for its
        // level, so lower rows aren't added.
        const int last = std::min(level, data->MaxLevel()) - 1;
        StatMap values;
        for (const auto& [key, value] : data->LevelValues[static_cast<std::size_t>(last)])
            if (key != "EXPMultiplier" && key != "EXPToNextLevel")
                values[key] = RuneValue(key, value);
        stats.Add(values);
    }
}

void AddSigils(GameStats& stats, const std::vector<std::string>& sigils)
{
    // A sigil that is listed twice counts twice, and a key without data is passed over.
    for (const std::string& key : sigils)
        if (const SigilData* sigil = DataManager::GetSigilData(key))
            stats.Add(sigil->Values);
}

void AddConquerorSkills(GameStats& stats, const OrderedMap<std::string, int>& levels)
{
    // A level of 0 or less adds nothing, and its skill isn't even looked up.
    for (const auto& [key, level] : levels)
        if (const ConquerorSkillData* skill =
                level > 0 ? DataManager::GetConquerorSkillData(key) : nullptr)
            stats.Add(skill->GetValuesForLevel(level));
}

void AddAscension(GameStats& stats, int count)
{
    // Each level brings stats of its own on top of those below it, so a count of 3 adds levels 1,
    // 2 and 3. Counts above the maximum add no more.
    for (int level = 1; level <= std::min(count, BattleEconomy::MaxAscensionLevel); ++level)
        stats.Add(BattleEconomy::AscensionStats(level));
}

void AddBuildings(GameStats& stats, const UserProfile& profile)
{
    for (const auto& [type, place] : profile.World.AllBuildings())
    {
        const WorldMapBuildingData* building = DataManager::GetWorldMapBuildingData(type);
        if (!building)
            continue;
        // These values count once for each adjacent bonus tile: 0.05 with three such tiles adds
        // 0.15, and with none it adds 0. The building's own values below count once, whatever lies
        // around it.
        if (!building->AdjacentBonusTiles.empty())
            stats.Add(building->AdjacentBonusValues,
                      static_cast<float>(profile.World.CountAdjacentBonusTiles(place, *building)));
        stats.Add(building->Values);
    }
}

// Reads finished sums through Has, so it must run after every source that could bring the two
// stats asked for here. All it finds goes into AdditionalUnits, where counts for the same kind add
// up.
void AddUnits(GameStats& stats, const UserProfile& profile, const StageData& stage,
              const WorldTerrainEffectResult& land)
{
    // The stat works as a switch: once it rounds to more than 0, five horsemen come, however large
    // it is.
    if (stats.Has(StatType::AdditionalHorse))
        stats.AdditionalUnits[UnitType::Horseman].Count += 5;
    if (stats.Has(StatType::AdditionalDwarf))
        stats.AdditionalUnits[UnitType::Dwarf].Count += 10;
    if (const int pacts = profile.Stage.Run.GetRelicItemCount("Uncommon_DwarvenExpeditionPact"))
    {
        // The count so far is kept while the entry is rebuilt with 1 as its second value. With the
        // dwarf stat above and two pacts, 10 + 20 dwarves come. Later additions change the count
        // only.
        MoreUnits& dwarves = stats.AdditionalUnits[UnitType::Dwarf];
        dwarves = {dwarves.Count + 10 * pacts, 1};
    }
    // AdditionalUnits holds what comes to every wave, so a rule with another frequency has no
    // place in it and is only logged.
    for (const auto& rule : land.AdditionalUnits)
        if (rule.WaveFrequency == 1)
            stats.AdditionalUnits[rule.UnitType].Count += rule.Count;
        else
            LogWarning("Unsupported wave frequency {0} for terrain unit {1}", rule.WaveFrequency,
                       NameOf(rule.UnitType));
    UserWorldProfile::UnitCounts counts;
    profile.World.CalcAdditionalUnits(stage.UniqueID, counts, false);
    for (const auto& [type, count] : counts)
        stats.AdditionalUnits[type].Count += count.first;
}
} // namespace

// What a stage lets its player try fights as if he knew it half as well as everything else.
static int LevelOfLentTraps(int playerLevel)
{
    // Level 21 gives 11. Level 20 gives 10.5, which nearbyint by default rounds to the even 10.
    // The clamp keeps level 0 from giving a trap of level 0.
    constexpr float Share = 0.5f;
    const float level = static_cast<float>(playerLevel) * Share + Share;
    return std::clamp(static_cast<int>(std::nearbyint(level)), 1, GameConstants::MaxLevel);
}

// Turns the sums into plain numbers, so it must be called on stats that are already computed. It
// reads them and changes none.
BattleBonuses GameStats::BonusesFor(const UserProfile& profile, const StageData* stage) const
{
    BattleBonuses bonuses;
    bonuses.IsBattle = true;
    bonuses.SlotSize = Whole(StatType::SlotSize);
    // A sum of 0 means that nothing sets a limit, and then the default of the bonuses stays.
    if (const int limit = Whole(StatType::SlotLimit); limit != 0)
        bonuses.SlotSizeLimit = limit;
    bonuses.PermanentTierBonus = Whole(StatType::PermanentTier);
    bonuses.MasteryLevel = Of(StatType::MasteryLevel);
    bonuses.SkillLevelBonus = {Whole(StatType::SkillLevel_Brute), Whole(StatType::SkillLevel_Elite),
                               Whole(StatType::SkillLevel_Greed)};
    // The position in TrapMasteryBonus is the trap's number. Of adds the row for all traps to the
    // trap's own, so a bonus for all reaches each entry.
    for (std::size_t trap = 0; trap < bonuses.TrapMasteryBonus.size(); ++trap)
        bonuses.TrapMasteryBonus[trap] = StatModifier::RoundStat(
            Of(static_cast<TrapType>(trap), TrapStatType::TrapMastery).Absolute);
    // Only traps that the player lacks in general but has on this stage get a lent level. His own
    // keep theirs.
    for (TrapType trap : GameConstants::OrderedTrapList)
        if (!profile.Game.IsTrapUnlocked(trap) && profile.Game.IsTrapUnlocked(trap, stage))
            bonuses.NewTrapLevels[trap] = LevelOfLentTraps(profile.Game.Level());
    return bonuses;
}

GameStats GameStats::Compute(UserProfile* profile, const StageData* stage)
{
    // The sources below only add, but two steps near the end read what has been added: the damage
    // per level and the additional units. A new source belongs before them, or they will miss it.
    GameStats stats;
    if (!profile)
        return stats;
    if (stage)
        AddRunes(stats, *profile, *stage);
    AddSigils(stats, profile->Belongings().EquippedSigils);
    AddAscension(stats, profile->Game.AppliedAscensionCount());
    // A relic without values or a disabled one adds nothing, though it is still held.
    for (const RelicItem& relic : profile->Stage.Run.HeldRelics())
        if (const StatMap* values = relic.Values(); values && !relic.Disabled)
            stats.Add(*values);
    AddConquerorSkills(stats, profile->Upgrade.ConquerorSkills());
    if (!profile->IsInRun())
    {
        // The count goes in as an absolute amount, so 3 ascensions add 3 to the stat. Within a run
        // neither this nor the buildings count.
        stats.Add(StatType::UnitLevel, {0, static_cast<float>(profile->Game.AscensionCount)});
        AddBuildings(stats, *profile);
    }
    // While the effects are locked the result stays as it was created, and the code below can use
    // it without asking again.
    WorldTerrainEffectResult land;
    if (WorldTerrainEffects::EffectsUnlocked(*profile))
        land = WorldTerrainEffects::Calculate(*profile);
    stats.Add(land.StatModifiers);
    // Bonus is the share without its leading 1. A sum of 0.01 at level 30 gives 0.3, which goes to
    // the row for all creatures and makes their modifier 1.3 if nothing else changes it.
    const float perLevel = stats.Bonus(StatType::UnitReceiveDamagePerLevel) *
                           static_cast<float>(profile->Game.Level());
    stats.Add(NoUnit, UnitStatType::ReceiveDamage, {perLevel, 0});
    if (stage)
        AddUnits(stats, *profile, *stage, land);
    return stats;
}
