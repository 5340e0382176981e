/*
 * Settles a battle: what it brought is written into the profile, and the screens are told. Win,
 * Lose and Leave are the ways in. Win parts into a single stage and a stage of a run, while an
 * endless battle whose winnings are kept goes from Lose through SaveVictory like a victory. Result
 * takes a snapshot of the battle, which the winning paths then fill with what was gained. Old
 * records, gems and relics are read first, because saving overwrites them. With a profile, a
 * victory or defeat is saved before the screens hear of it; Leave tells them first.
 */
#include "battle/control/results/BattleResults.h"

#include "battle/control/Battle.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/results/BattleMissions.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/traps/CharmData.h"
#include "data/traps/TrapData.h"
#include "data/utilities/Counting.h"
#include "engine/core/Contains.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <set>

// The empty stage is static because _stage keeps a reference to it for the life of the object. The
// selection is read once, in the constructor, so a later change of it is not followed.
static const StageData& SelectedStage()
{
    static const StageData None;
    return UserProfile::SelectedStageData ? *UserProfile::SelectedStageData : None;
}

BattleResults::BattleResults(GameManager& battle)
    : _battle(battle), _profile(UserProfile::Instance()), _stage(SelectedStage())
{}

// The gems are a parameter so that SaveVictory can ask for the parts as they would be with one
// gem. The rest is read from the battle at the moment of the call.
EXPParts BattleResults::PartsWith(int gems) const
{
    return BattleEconomy::CalcEXPParts(
        Battle::Stats(), _profile,
        {.Gems = gems,
         .RemainingGold = _battle.WholeGold(),
         .HasBuiltBarricade = _battle.Record.HasBuiltBarricade,
         .HasRushedAllWaves = BattleMissions(_battle).AreAllWavesRushed()});
}

BattleResult BattleResults::Result() const
{
    BattleResult result;
    if (_battle.State() != BattleState::Lost) // a stronghold may fall before any life is lost
    {
        result.Gems = GameConstants::CalcGemCount(_battle.Life(), _battle.StartLife());
        result.IsFlawless = _battle.Record.IsFlawless;
    }
    result.EXP = _battle.Experience();
    // The order counts: the parts need the gems from above, and the total needs the parts.
    result.Parts = PartsWith(result.Gems);
    result.TotalEXP = BattleEconomy::CalcTotalEXP(result.EXP, result.Parts);
    return result;
}

// ----------------------------------------------------------------------------------------- victory

void BattleResults::Win()
{
    if (!_profile)
        return Battle::Tell(&BattleScreen::OnResults, Result());
    // Comes before WinStage, where GiveTraps may set Campaign.LastUnlockedTrap; clearing
    // afterwards could wipe the trap just won.
    _profile->Belongings().LastUnlockedTrap = TrapType::Count; // it has come along until now
    _profile->Belongings().PutAside.clear();
    if (_profile->IsInRun())
        WinStageOfRun();
    else
        WinStage();
}

void BattleResults::WinStage()
{
    // Must come before Result, which reads the battle's experience; otherwise the base would be
    // missing from the total.
    _battle.AddExperience(_stage.BaseEXP);
    // May be null for a stage without a record. What is needed of it is copied into the result
    // before SaveVictory, which writes the record anew.
    const StageClearInfo* before = _profile->Game.RecordOf(_stage);
    BattleResult result = Result();
    result.LastEXP = before ? before->MaxEXP : 0;
    // A record without gems doesn't count as a clear, so the next victory is still the first.
    result.IsFirstClear = !before || before->Gem == 0;
    SaveVictory(result);
    Battle::Tell(&BattleScreen::OnResults, result);
}

// Takes the result as it stood at the end, books rewards, records and unlocks, and fills in what
// the screens show as gained. The steps build on one another: missions are compared with the old
// record, then the new one is written, then traps and charms are given from it.
void BattleResults::SaveVictory(BattleResult& won)
{
    UserGameProfile& game = _profile->Game;
    const bool isEndless = _profile->Stage.IsEndless;
    const StageClearInfo* normal = game.GetStageClearInfo(_stage.UniqueID);
    // Settled before SetStageClearInfo below. Asked afterwards, the record would already hold this
    // victory, and GemBonus would be missed.
    const bool isFirst = !normal || normal->Gem == 0;
    const int gemsBefore = _profile->Campaign.Gems;

    // Only runes that have an item and a level other than 0 are kept, and Breeze is left out.
    // ClearRuneCount is the size of this list, so it follows the same rule.
    StageRecords::Runes runes;
    for (const auto& [type, level] : game.GetDifficultyRuneLevels(_stage.UniqueID))
        if (const RuneItem* rune = game.GetDifficultyRuneItem(type);
            rune && level != 0 && type != DifficultyType::Breeze)
            runes[type] = level;

    const int earned = GetEarnedShopGold();
    // Notes the new sum and returns the old one, so that only the difference is paid. With 12
    // earned at the victory and 20 when the battle played on ends, 12 are paid first and 8 later.
    // A negative difference counts as 0.
    const int paid = std::exchange(_battle.Record.ShopGoldPaid, earned);
    // EXPMultiplier is taken as for one gem, whatever was won, so it doesn't vary with the gems of
    // this victory.
    StageRecords::Result result = {.Gem = won.Gems,
                                   .EXP = won.TotalEXP,
                                   .BonusShopGold =
                                       std::max(earned - paid, 0) + game.FirstClearShopGold(_stage),
                                   .ClearRuneCount = isEndless ? 0 : static_cast<int>(runes.Size()),
                                   .ClearRunes = &runes,
                                   .IsEndless = isEndless,
                                   .EXPMultiplier = PartsWith(1).Ratio()};
    StageRecords::Reward reward;
    // Custom maps bring experience, shop gold and records, but no missions, finds, campaign gems,
    // traps or charms.
    if (_stage.IsCustomMap())
        reward = game.SetCustomStageClearInfo(_stage.UniqueID, result);
    else
    {
        // An endless battle is not judged by the missions. The others are judged with the final
        // gems and total experience, which objectives may ask for.
        if (!isEndless)
            result.MissionClearState = BattleMissions(_battle).CheckAll({won.Gems, won.TotalEXP});
        won.NewMissions = result.MissionClearState;
        // Takes out what the old record had already: of true, true, false with the first one
        // cleared before, only the second stays new. Without an old record all that were achieved
        // are new. Has to precede SetStageClearInfo, which may change what normal points to.
        for (std::size_t i = 0; normal && i < won.NewMissions.size(); ++i)
            if (normal->GetMissionClear(static_cast<int>(i)))
                won.NewMissions[i] = false;
        KeepFinds();
        reward = game.SetStageClearInfo(_stage.UniqueID, result);
        reward.Gem += isFirst ? _stage.GemBonus : 0;
        _profile->Campaign.Gems += reward.Gem;
        // After the new record, so that the stage just won counts among those WidenBelt looks at.
        WidenBelt();
        _profile->Bonuses.NewTrapLevels.Clear(); // nothing is lent any more
        GiveTraps(won);
        // Relies on two earlier steps: GiveTraps has filled won.NewTraps, and the record already
        // holds the missions of this battle.
        GiveCharms(won, game.StageClearInfo[_stage.UniqueID]);
        won.NewConsumables = game.TakeConsumablesOfStages();
        // The keys for gems must follow one another in the enum: 3 gems give the second key after
        // ClearGem1. Without the check, 0 gems would hit the key before it.
        if (won.Gems > 0)
            _profile->Stat.AddStageCommonStat(
                _stage.UniqueID,
                static_cast<StageCommonStatKey>(static_cast<int>(StageCommonStatKey::ClearGem1) +
                                                won.Gems - 1),
                1);
    }
    won.GainedEXP = reward.EXP;
    won.GainedShopGold = reward.ShopGold;
    // New levels can bring gems, so GainedGems is reckoned only after this.
    game.SetEXP(game.EXP() + reward.EXP);
    _profile->Belongings().ShopGold += reward.ShopGold;
    WriteRecords(
        (_stage.IsCustomMap() ? game.CustomStageClearInfo : game.StageClearInfo)[_stage.UniqueID]);
    Traps::ApplyStats();
    _profile->Stat.AddStageCommonStat(_stage.UniqueID,
                                      isEndless ? StageCommonStatKey::TotalEndlessEXPGain
                                                : StageCommonStatKey::TotalEXPGain,
                                      static_cast<float>(won.TotalEXP));
    game.LastClearedStageID = _stage.UniqueID;
    _profile->Save();
    won.GainedGems = _profile->Campaign.Gems - gemsBefore; // with those of new levels
}

// The shop has a place on the belt for nothing. Who hasn't been there gets it with the second stage
// that he wins, and it counts as bought.
void BattleResults::WidenBelt()
{
    constexpr std::string_view Item = "TrapSlot";
    constexpr std::size_t Stages = 2;
    // A larger number of stages passes as well, so whoever missed the place at his second stage
    // gets it with a later one. Who has bought it keeps his count untouched.
    if (_profile->Game.StageClearInfo.Size() >= Stages &&
        !_profile->World.IsShopItemPurchased(Item))
        _profile->Belongings().ShopItemPurchaseCounts[std::string(Item)] = 1;
}

// It knows them already; they come to the next battle by themselves.
void BattleResults::GiveTraps(BattleResult& won)
{
    // Only the first clear brings traps, and none are told of after an ascension.
    if (!won.IsFirstClear || _profile->Game.DidAscended())
        return;
    for (const TrapType type : GameConstants::OrderedTrapList)
        if (const TrapData& trap = *DataManager::GetTrapData(type);
            trap.UnlockCondition && trap.UnlockCondition->Stage == _stage.UniqueID &&
            !Contains(_profile->Game.UnlockedTrapTypes, type)) // that he has bought is no news
        {
            // If a stage opens several traps, the last one in OrderedTrapList stays here, while
            // NewTraps takes them all.
            _profile->Campaign.LastUnlockedTrap = type;
            won.NewTraps.push_back(type);
        }
}

// Bought, or found in a vault: then it is no news.
static bool HadBefore(const UserProfile& profile, const CharmData& charm)
{
    // Two traces are looked for: the charm's key among the items unlocked by hand, and a purchase
    // named by one of its conditions.
    return profile.Upgrade.ManuallyUnlockedItems.Contains(
               CharmKey{charm.TrapType, charm.Index}.Text()) ||
           std::ranges::any_of(charm.UnlockConditions, [&](const UnlockCondition& condition) {
               // Conditions without a shop item are passed over, since they can't tell of a
               // purchase.
               return !condition.Purchase.empty() &&
                      profile.World.IsShopItemPurchased(condition.Purchase);
           });
}

// A mission that opens a charm is rewarded with it once, also across ascensions.
void BattleResults::GiveCharms(BattleResult& won, StageClearInfo& record)
{
    // With its mission a charm counts as open; this switches it on, too.
    const auto give = [&](const CharmData& charm) {
        _profile->Upgrade.UnlockCharm(charm.TrapType, charm.Index);
        won.NewCharms.push_back({charm.TrapType, charm.Index});
    };
    // Missions are gathered here and marked only after both loops. One mission may open charms of
    // several traps; marked at once, it would no longer be found for the second of them.
    std::set<int> rewarded;
    for (const TrapType type : GameConstants::OrderedTrapList)
    {
        // A charm whose trap is still locked doesn't use up its mission.
        if (!_profile->Game.IsTrapUnlocked(type))
            continue;
        for (const CharmData& charm : DataManager::GetTrapData(type)->CharmDatas)
        {
            // Looks for a mission of this stage that is cleared but not yet rewarded; a negative
            // number means there is none.
            const int mission = charm.FindUnlockingMission(_stage.UniqueID, [&](int each) {
                return record.GetMissionClear(each) && !record.GetMissionRewarded(each);
            });
            if (mission < 0)
                continue;
            // Noted even if the charm is not given below, because the mission was rewarded once
            // before or the charm was had already. Otherwise it would come up again with each
            // victory.
            rewarded.insert(mission);
            if (!record.GetFirstMissionRewarded(mission) && !HadBefore(*_profile, charm))
                give(charm);
        }
    }
    // Some stages give charms of traps that come later.
    for (const TrapType type : won.NewTraps)
        for (const CharmData& charm : DataManager::GetTrapData(type)->CharmDatas)
            if (_profile->Upgrade.IsCharmUnlocked(type, charm.Index) &&
                !HadBefore(*_profile, charm))
                give(charm);
    for (const int mission : rewarded)
        record.SetMissionRewarded(mission);
}

void BattleResults::WriteRecords(StageClearInfo& record) const
{
    const BattleRecord& battle = _battle.Record;
    record.MaxCombo = battle.BestCombo;
    record.MaxTotalDamageDealt = std::llround(battle.DamageDealt);
    record.MaxTotalKillCount = battle.Kills;
    // Halves go to the even number by default, so 2.5 becomes 2, whereas llround above would make
    // 3 of it.
    record.MaxEarnedGold = static_cast<int>(std::nearbyint(battle.GoldEarned));
}

// What was found in the battle gets into the profile only here, on the way through SaveVictory and
// not for custom maps. Keys of consumables must be names of ConsumableTrapType, for the value
// looked up is used unchecked.
void BattleResults::KeepFinds()
{
    using enum GameManager::Find;
    for (const std::string& key : _battle.Found(Consumable))
        _profile->Game.UnlockConsumableTrap(*FindValue<ConsumableTrapType>(key));
    for (const std::string& key : _battle.Found(Sigil))
        _profile->Upgrade.UnlockSigil(key);
    for (const std::string& key : _battle.Found(Stage))
        _profile->Upgrade.UnlockHiddenStage(key);
}

// The sum is for the whole battle so far, so whoever pays it out more than once must take off what
// was paid. Kills count in full 200s: 450 kills at 3 each give 2 * 3 = 6, and the other 50 bring
// nothing yet.
int BattleResults::GetEarnedShopGold() const
{
    constexpr int KillsPerReward = 200;
    int gold = 0;
    Traps::ForEach([&](const Trap& trap) { gold += trap.EarnedShopGold(); });
    const float perReward = Battle::Stats().Amount(StatType::SoulFragmentsRewardsPer200Kills);
    return gold +
           static_cast<int>(std::nearbyint(perReward)) * (_battle.Record.Kills / KillsPerReward);
}

// ------------------------------------------------------------------------------------------- a run

int BattleResults::GetRoguelikeEarnedShopGold() const
{
    constexpr int First = 200, PerStage = 100;
    constexpr int HighWrath = 6;
    const RoguelikeStageInfo* stage = _profile->Stage.Run.CurrentStageInfo();
    if (!stage)
        return 0;
    const BattleRecord& record = _battle.Record;
    // Everything is added up before the feats multiply it. The stage with index 3 starts from 200
    // + 300 = 500.
    int gold = GetEarnedShopGold() + First + PerStage * stage->StageIndex + record.ShopGoldFound +
               (_stage.IsRoguelikeExpansionMode ? GameConstants::ShopGoldForGrowingLair : 0);
    for (const auto& [rune, fragments] : stage->DifficultySoulFragments)
        gold += fragments;
    float factor = 1;
    // Feats multiply one another, unlike the parts of the experience, which add up. Two feats of
    // 1.2 and 1.5 would turn 500 into 900; one not achieved leaves the factor alone. Rounding
    // happens once, at the end.
    const auto reward = [&](bool isAchieved, float feat) { factor *= isAchieved ? feat : 1; };
    reward(record.IsFlawless, GameConstants::FeatFlawlessVictoryMultiplier);
    reward(!record.HasBuiltBarricade, GameConstants::FeatNoBarricadeMultiplier);
    reward(_battle.KillStreak().IsAtLastLevel(), GameConstants::FeatMaxedEngineMultiplier);
    reward(record.HighestWrath >= HighWrath, GameConstants::FeatMaxedWrathMultiplier);
    reward(BattleMissions(_battle).AreAllWavesRushed(), GameConstants::FeatRushAllWavesMultiplier);
    return static_cast<int>(std::nearbyint(factor * static_cast<float>(gold)));
}

// The shop gold comes from the caller, since a defeat enters 0 whatever was collected.
RoguelikeRunStats BattleResults::StatsOfRun(int shopGold) const
{
    const BattleRecord& record = _battle.Record;
    RoguelikeRunStats stats;
    stats.RoguelikeKill = record.Kills;
    stats.RoguelikeMaxComboTotal = record.BestCombo;
    stats.RoguelikeMaxAnimaLevelTotal = _battle.KillStreak().Level();
    stats.RoguelikeClearTime = record.EndedAt;
    stats.RoguelikeEarnedShopGold = shopGold;
    stats.RoguelikeKillByFalling = record.KillsByFalling;
    stats.RoguelikeKillByAllyUnit = record.KillsByMinions;
    stats.RoguelikeKillByBarricade = record.KillsByBarricades;
    stats.RoguelikeKillByConsumable = record.KillsByConsumables;
    stats.RoguelikeKillByObject = record.KillsByObjects;
    return stats;
}

void BattleResults::WinStageOfRun()
{
    RoguelikeRun& run = _profile->Stage.Run;
    // Both are taken before ProcessStageClear: the gold depends on the run's current stage, and
    // the gems are the base for GainedGems.
    const int shopGold = GetRoguelikeEarnedShopGold(), gemsBefore = run.Own.Gems;
    BattleResult result = Result();
    result.GainedEXP = result.TotalEXP;
    result.GainedShopGold = shopGold;
    _profile->Stat.SetRoguelikeStageClearStat(true, result.IsFlawless, StatsOfRun(shopGold));
    _profile->Game.RoguelikeConquerorEXP += result.TotalEXP;
    // A copy, not a reference: ProcessStageClear and AddRelicItem can change the counts, and the
    // comparison below needs the old ones.
    const OrderedMap<std::string, int> relicsBefore = run.RelicItemCount;
    run.ProcessStageClear(result.TotalEXP, _battle.Life(), shopGold);
    result.GainedGems = run.Own.Gems - gemsBefore;
    _profile->Belongings().ShopGold += shopGold;
    for (const std::string& relic : _battle.Found(GameManager::Find::Relic))
        run.AddRelicItem(relic);
    // What other relics have brought is told as well: it may have cost lives.
    for (const auto& [relic, count] : run.RelicItemCount)
        if (count > ValueIn(relicsBefore, relic))
            _battle.Unlock(GameManager::Find::Relic, relic);
    // Prepares the relics for the next battle, those just added included. Disabled is only ever
    // switched on here, and a relic without a NextStatus keeps its value.
    for (RelicItem& relic : run.RelicItems)
    {
        relic.Disabled |= relic.IsDisabledInBattle; // used up for good
        relic.StatusValue = relic.NextStatus.value_or(relic.StatusValue);
    }
    _profile->Save();
    Battle::Tell(&BattleScreen::OnResults, result);
}

// It ends with its first defeat.
void BattleResults::LoseRun()
{
    RoguelikeRun& run = _profile->Stage.Run;
    RoguelikeStageInfo* stage = run.CurrentStageInfo();
    // A run that is already lost is left alone, so its defeat isn't entered twice.
    if (!stage || stage->IsDefeated)
        return;
    // The wave is stored counted from 1: a CurrentWave of 0 becomes 1.
    stage->DefeatWave = SpawnManager::Instance()->CurrentWave() + 1;
    int most = 0;
    // Finds who took the most lives. The exchange returns the old maximum while storing the new
    // one, so with 2, 5 and 5 the second entry wins and the tie changes nothing. If nobody took a
    // life, DefeatedBy stays as it was.
    for (const auto& [who, lives] : _battle.Record.LivesTaken)
        if (lives > std::exchange(most, std::max(most, lives)))
            stage->DefeatedBy = who;
    // The run's score is reckoned from these.
    _profile->Stat.SetRoguelikeStageClearStat(false, false, StatsOfRun(0));
    run.EndInDefeat();
}

// ------------------------------------------------------------------------------------------ defeat

void BattleResults::Lose()
{
    // Such a battle ends only by being lost, yet its winnings count, so it is saved like a victory
    // and no failure is noted.
    if (_battle.Goal() == VictoryCondition::Endless && _profile && _profile->KeepsWinnings())
    {
        const StageClearInfo* before = _profile->Game.RecordOf(_stage);
        BattleResult result = Result();
        result.LastEXP = before ? before->MaxEndlessEXP : 0;
        SaveVictory(result);
        Battle::Tell(&BattleScreen::OnResults, result);
        return;
    }
    if (_profile)
    {
        _profile->Stat.AddStageCommonStat(_stage.UniqueID, StageCommonStatKey::Fail, 1);
        if (!_stage.IsCustomMap())
            _profile->Game.LoseWithDifficultyRunes(_stage.UniqueID);
        Traps::ApplyStats();
        // While another try is allowed the run goes on, and only the failure is counted.
        if (!_profile->MayTryAgain())
            LoseRun();
        _profile->Save();
    }
    Battle::Tell(&BattleScreen::OnResults, Result());
}

void BattleResults::Leave(bool isRestarted)
{
    // Shows how things stood, before the statistics are touched. Leaving brings no rewards; only
    // the restart or the surrender is counted.
    Battle::Tell(&BattleScreen::OnAbandoned, Result());
    if (!_profile)
        return;
    _profile->Stat.AddStageCommonStat(
        _stage.UniqueID, isRestarted ? StageCommonStatKey::Restart : StageCommonStatKey::GiveUp, 1);
    Traps::ApplyStats();
    _profile->Save();
}
