/*
 * Works out the numbers a battle is played with, such as life, starting gold, prices, bounties and
 * experience, from the stats, the profile and the level. Nothing is kept between calls except the
 * fixed table of ascension stats, so the same input gives the same result. The profile may be
 * null, which counts as no ascension and no lasting upgrades. A profile that is in a run takes its
 * life and its starting gold from the run, and gets no free barricades.
 */
#include "battle/control/economy/BattleEconomy.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/levels/FieldData.h"
#include "data/progress/ProgressData.h"
#include "data/world/WorldMapBuildingData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <array>
#include <cmath>

namespace
{
int AscensionOf(const UserProfile* profile)
{
    return profile ? profile->Game.AppliedAscensionCount() : 0;
}

// What the levels of a lasting upgrade give beyond the first.
int UpgradeBonus(const UserProfile& profile, ScalableUpgradeType type)
{
    // Level 1 adds nothing: with an IntValue of 5, level 4 adds 15. A type without data adds
    // nothing either.
    const ScalableUpgradeData* data = DataManager::GetScalableUpgradeData(type);
    return data ? data->IntValue * (profile.Upgrade.GetUpgradeLevel(type) - 1) : 0;
}
} // namespace

// The empty levels change rules in place of numbers.
const StatMap& BattleEconomy::AscensionStats(int level)
{
    // Built once, at the first call. Each entry holds what that level alone adds, so whoever wants
    // the total has to sum up to the level reached, as GetOriginalAscensionUnitLevelBonus does.
    // Level 7 is empty because it halves the gold per tile, and level 11 because it doubles the
    // life cost, both in functions of their own.
    static const auto All = [] {
        std::array<StatMap, MaxAscensionLevel + 1> levels;
        levels[1]["UnitLevel"] = 1;
        levels[2]["HP"] = 5;
        levels[3]["InstallCost:Count"] = 100;
        levels[4]["RefundPenaltyMultiplier"] = 0.5f;
        levels[5]["KillStreakDecayMultiplier"] = 0.2f;
        levels[6]["UpgradeCost"] = 100;
        levels[8]["HealthRegenMultiplier"] = 0.005f;
        levels[10]["UnitLevel"] = 1;
        levels[12]["DamageMultiplier"] = 1;
        levels[13]["WaveRushGoldMultiplier"] = -1;
        levels[14]["Armor"] = 1;
        levels[15]["ConsumableCooldownMultiplier"] = 1;
        levels[16]["MultipleTrapPenaltyMultiplier"] = 1;
        levels[17]["Bounty"] = -1;
        levels[18]["SlotLimit"] = GameConstants::MostPlacesOnBelt(18);
        levels[19]["UnitLevel"] = 1;
        return levels;
    }();
    // A level below 0 or above MaxAscensionLevel throws here, so callers must keep within that
    // range.
    return All.at(static_cast<std::size_t>(level));
}

bool BattleEconomy::CountsInRuns(std::string_view stat)
{
    // In a run, Life returns the run's own number before it looks at any of the life stats.
    return stat != "Life" && stat != "LifeMultiplier" && stat != "LifeLimit" && stat != "SlotLimit";
}

int BattleEconomy::Life(const GameStats& stats, const UserProfile* profile)
{
    if (profile && profile->IsInRun())
        return profile->Stage.Run.Life;
    constexpr int Base = 20;
    int life = stats.Whole(StatType::Life) + Base;
    if (profile)
        life += UpgradeBonus(*profile, ScalableUpgradeType::LifeBonus);
    // A limit of 0 means that there is none. It applies before the factor: 27 with a limit of 10
    // and a factor of 1.5 gives 15.
    if (const int limit = stats.Whole(StatType::LifeLimit); limit != 0)
        life = std::min(life, limit);
    // The cast cuts off the fraction. The small addition keeps a product that should be whole, but
    // comes out a hair below, from losing one life.
    return static_cast<int>(stats.Factor(StatType::Life) * static_cast<float>(std::max(life, 1)) +
                            0.05f);
}

int BattleEconomy::StartGold::Own() const
{
    // Gift and Loan are left out of this sum, so the multiplier doesn't raise them.
    const int sum =
        Stats + Level + Base + PlayerLevel + Mastery + Tiles + Buildings + Kit + WonStages + Stash;
    return std::min(static_cast<int>(static_cast<float>(sum) * Multiplier), Most);
}

// The gift comes on top of the multiplied sum, but under the same cap: a sum of 400 times 1.5 with
// a gift of 50 gives 650, or 620 if that is the most.
int BattleEconomy::StartGold::AtOpening() const { return std::min(Own() + Gift, Most); }

static void AddOfRun(BattleEconomy::StartGold& gold, const GameStats& stats,
                     const RoguelikeRun& run)
{
    gold.Kit = run.Gold;
    // Only the rest, so that Kit and WonStages together are the run's StartGold and nothing counts
    // twice.
    gold.WonStages = run.StartGold() - run.Gold;
    for (const RelicItem& relic : run.RelicItems)
        if (relic.Is("Common_SecretStash") && !relic.Disabled)
            gold.Stash += static_cast<int>(relic.StatusValue);
    // Two cards and one drink make four times LoanPerCard, before the gold factor is applied.
    const int loan = run.GetRelicItemCount("Common_CreditCard") * BattleEconomy::LoanPerCard *
                     (1 + run.GetRelicItemCount("Rare_InfernalDrink")); // it counts double then
    gold.Loan = static_cast<int>(BattleEconomy::Earned(static_cast<float>(loan), stats));
}

BattleEconomy::StartGold BattleEconomy::StartGoldOf(const GameStats& stats,
                                                    const UserProfile* profile,
                                                    const FieldData* level, VictoryCondition goal)
{
    StartGold gold = {.Stats = stats.Whole(StatType::StartGold)};
    // Done before the branch for runs, so the cap holds there too. With 1000 gold to collect one
    // starts with 300 at most; otherwise the goal could be nearly reached at the opening.
    if (level && goal == VictoryCondition::CollectGold)
    {
        constexpr float Share = 0.3f; // of the goal, however rich one is
        gold.Most = static_cast<int>(Share * static_cast<float>(GoldToCollect(*level, profile)));
    }
    // In a run, the level's gold, the player's level, upgrades, tiles, buildings and the gift
    // don't count.
    if (profile && profile->IsInRun())
    {
        AddOfRun(gold, stats, profile->Stage.Run);
        return gold;
    }
    gold.Level = level ? level->StartGold : 0;
    gold.Base = GameConstants::StartingGoldBonusBase;
    // Holds the gold of a single level for now and is multiplied by the player's level below.
    // Without a profile it stays so, as if at level 1.
    gold.PlayerLevel = GameConstants::StartingGoldBonusPerLevel;
    if (!profile)
        return gold;
    gold.PlayerLevel *= profile->Game.Level();
    gold.Mastery = UpgradeBonus(*profile, ScalableUpgradeType::GoldBonus);
    gold.Tiles = profile->World.GetTileCount() * StartingGoldBonusPerWorldMapTile(profile);
    // Buildings without data or without a value for starting gold are passed over. Each value is
    // cut to a whole number before it is added.
    for (const auto& [type, place] : profile->World.AllBuildings())
        if (const WorldMapBuildingData* building = DataManager::GetWorldMapBuildingData(type))
            if (const float* value = building->Values.Find(GameConstants::StartingGoldBonusKey))
                gold.Buildings += static_cast<int>(*value);
    const int* bonus = profile->Game.PermanentBonuses.Find(PermanentBonusType::GoldMultiplier);
    gold.Multiplier =
        1 + static_cast<float>(bonus ? *bonus : 0) * GameConstants::GoldMultiplierPerPermanentBonus;
    // The gift is raised by the gold factor here, and needs a level to be given at all.
    if (level)
        gold.Gift = static_cast<int>(Earned(static_cast<float>(profile->Game.Gift().Gold), stats));
    return gold;
}

VictoryCondition BattleEconomy::GoalOf(const FieldData& level, const StageData* stage,
                                       const UserProfile* profile)
{
    // Endless play, by the profile's own flag or by the given stage, overrides the goal that the
    // level names.
    const bool isEndless =
        profile && (profile->Stage.IsEndless || (stage && profile->Game.IsEndless(*stage)));
    return isEndless ? VictoryCondition::Endless : level.VictoryCondition;
}

// A twentieth more each time one begins anew: kills and treasures pay as before, and time is short.
int BattleEconomy::GoldToCollect(const FieldData& level, const UserProfile* profile)
{
    constexpr int Parts = 20;
    const int* gold = level.VictoryParameters.Find("gold");
    // The twentieth is cut to a whole number before it is multiplied: 1010 gold after two
    // ascensions is 1010 + 50 * 2 = 1110. A level that names no gold gives 0.
    return gold ? *gold + *gold / Parts * AscensionOf(profile) : 0;
}

float BattleEconomy::Earned(float gold, const GameStats& stats)
{
    // The factor can raise but not lessen: 100 gold stays 100 at a factor of 0.8 and becomes 120
    // at 1.2.
    return gold * std::max(stats.Factor(StatType::Gold), 1.0f);
}

int BattleEconomy::FreeBarricades(const FieldData& level, const StageData* stage,
                                  const UserProfile* profile)
{
    if (profile && profile->IsInRun())
        return 0;
    return level.FreeBarricadeCount + (stage ? stage->FreeBarricadeCount : 0);
}

int BattleEconomy::StartingGoldBonusPerWorldMapTile(const UserProfile* profile)
{
    constexpr int HalvedFrom = 7;
    const int whole = GameConstants::StartingGoldBonusPerWorldMapTile;
    // Whole numbers, so an odd bonus is rounded down when halved: 5 would become 2.
    return AscensionOf(profile) >= HalvedFrom ? whole / 2 : whole;
}

// What the ascended player's own upgrade of this kind takes off, as a share.
static float AscensionDiscountOf(TrapType type)
{
    switch (type)
    {
    case TrapType::Tar:
        return 0.4f;
    case TrapType::Beam:
    case TrapType::Lure:
    case TrapType::Poison:
        return 0.3f;
    default:
        return 0;
    }
}

PriceCircumstances BattleEconomy::PricesOf(TrapType type, const GameStats& stats,
                                           const UserProfile* profile)
{
    // Starts from what the profile knows about this trap. The stats are written over it
    // afterwards, so this has to come first.
    PriceCircumstances at = profile ? profile->GetPriceCircumstances(type) : PriceCircumstances{};
    at.MultipleTrapPenalty = stats.Of(StatType::MultipleTrapPenalty);
    at.UpgradeCost = stats.Of(StatType::UpgradeCost);
    at.UltimateUpgradeCost = stats.Of(StatType::UltimateUpgradeCost);
    at.AdditionalUltimateUpgradeCost = stats.Whole(StatType::AdditionalUltimateUpgradeCost);
    at.FreeTier1Upgrade = stats.Has(StatType::FreeTier1Upgrade);
    if (profile && profile->Game.IsAscensionUpgraded(type))
        at.AscensionInstallDiscount = AscensionDiscountOf(type);
    const StatModifier install = stats.Of(type, TrapStatType::InstallCost);
    // The sign turns here: a multiplier of 0.8 is passed on as 0.2, one of 1.1 as -0.1.
    at.InstallCostBonusMultiplier = 1 - install.Multiplier;
    // Rounded, as a plain cast would make 9 of 9.99.
    at.InstallCostBonusAbsolute = static_cast<int>(std::nearbyint(install.Absolute));
    return at;
}

int BattleEconomy::BountyOf(const GameStats& stats, UnitType type, float ownBounty, int combo,
                            int bonus)
{
    // The combo is multiplied along with the unit's own bounty, the other additions are not. With
    // a factor of 1.5, a bounty of 10, a combo of 3 and a bonus of 2 this is 19.5 + 2 = 21.5,
    // which the added half rounds to 22.
    return static_cast<int>(stats.Factor(StatType::KillGold) *
                                (ownBounty + static_cast<float>(combo)) +
                            stats.Of(type, UnitStatType::BountyBonus).Absolute +
                            stats.Amount(StatType::Bounty) + static_cast<float>(bonus) + 0.5f);
}

EXPParts BattleEconomy::CalcEXPParts(const GameStats& stats, const UserProfile* profile,
                                     const Feats& feats)
{
    constexpr int AllGems = 3;
    constexpr float MostForGold = 0.5f, PerShare = 0.01f;
    EXPParts parts;
    if (profile)
    {
        parts.Stage = profile->Stage.CalcExpRatio();
        parts.ManyRunes = std::max(stats.Bonus(StatType::EXPBonusPerRune), 0.0f) *
                          static_cast<float>(profile->Stage.ActivatedRuneCount());
    }
    // Whole shares only: at 100 gold per share, 1250 gold left makes 12 shares, or 0.12. The cap
    // of 0.5 is reached at 5000. Asking for more than 0 also keeps the division from dividing by
    // zero.
    if (const int perShare = stats.Whole(StatType::EXPBonusUnitGold); perShare > 0)
        parts.SavedGold = std::clamp(static_cast<float>(feats.RemainingGold / perShare) * PerShare,
                                     0.f, MostForGold);
    // The feats are stored as multipliers, and the parts are what goes beyond 1. So a multiplier
    // of 1.1 becomes a part of 0.1, and a feat that wasn't achieved leaves its part as it was.
    if (feats.Gems == AllGems)
        parts.AllGems = GameConstants::FeatFlawlessVictoryMultiplier - 1;
    if (!feats.HasBuiltBarricade)
        parts.NoBarricade = GameConstants::FeatNoBarricadeMultiplier - 1;
    if (feats.HasRushedAllWaves)
        parts.RushAllWaves = GameConstants::FeatRushAllWavesMultiplier - 1;
    parts.Stats = stats.Bonus(StatType::EXP);
    parts.Ascension = GetAscensionEXPMultiplier(AscensionOf(profile)) - 1;
    return parts;
}

float BattleEconomy::CalcEXPRatio(const GameStats& stats, const UserProfile* profile,
                                  const Feats& feats)
{
    return CalcEXPParts(stats, profile, feats).Ratio();
}

std::int64_t BattleEconomy::CalcTotalEXP(std::int64_t baseEXP, const EXPParts& parts)
{
    // The half rounds to the nearest whole number: 101 at a ratio of 1.5 is 151.5 and becomes 152.
    return static_cast<std::int64_t>(parts.Ratio() * static_cast<float>(baseEXP) + 0.5f);
}

float BattleEconomy::GetAscensionEXPMultiplier(int ascensionCount)
{
    // Four ascensions give 1.2; a negative count is taken as none.
    return 1 + 0.05f * static_cast<float>(std::max(ascensionCount, 0));
}

int BattleEconomy::GetOriginalAscensionUnitLevelBonus(int ascensionCount)
{
    // One level for each ascension, and on top the UnitLevel entries of the levels reached: ten
    // ascensions give 10 + 2 = 12, from levels 1 and 10. The loop ends at MaxAscensionLevel,
    // beyond which AscensionStats would throw, while the first part goes on growing.
    int bonus = std::max(ascensionCount, 0);
    for (int level = 1; level <= std::min(ascensionCount, MaxAscensionLevel); ++level)
        if (const float* more = AscensionStats(level).Find("UnitLevel"))
            bonus += static_cast<int>(*more);
    return bonus;
}

int BattleEconomy::LifeCostMultiplier(const UserProfile* profile)
{
    constexpr int DoubledFrom = 11;
    // The rule of level 11, which has no entry in the table of stats.
    return AscensionOf(profile) >= DoubledFrom ? 2 : 1;
}

bool BattleEconomy::PreventsHelpfulObjects(const UserProfile* profile)
{
    // The rule of the highest level; without a profile nothing is prevented.
    return AscensionOf(profile) >= MaxAscensionLevel;
}
