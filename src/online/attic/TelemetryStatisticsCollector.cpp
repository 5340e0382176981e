/*
 * Turns the events of a battle into one telemetry session. The callbacks make actions of them
 * through RecordAt and Record; these wait in _preStartActions until the battle enters Playing,
 * when StartBattleSession opens the session, notes what the player has brought and takes them
 * over. Results or giving up lead to EndBattleSession, which adds the final stats and hands
 * everything to TelemetryManager. Whether data may be collected is asked anew at each of these
 * steps.
 */
#include "online/attic/TelemetryStatisticsCollector.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/traps/Traps.h"
#include "engine/core/Log.h"
#include "engine/services/System.h"
#include "online/attic/TelemetryManager.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <cmath>

namespace
{
// From 1; 0: the tile stays where it is.
int PlatformOf(const TileBase& tile)
{
    for (int number = 0; const IMovingPlatform* platform : Field::Instance()->MovingPlatforms())
    {
        ++number;
        // Compares addresses, so another tile at the same position doesn't count. If the second
        // platform in the field's list carries this one, the answer is 2.
        if (platform->TileAt(tile.Position()) == &tile)
            return number;
    }
    return 0;
}

std::optional<BattleFinalStats::TrapStat> MostDamageDealtTrap()
{
    std::optional<BattleFinalStats::TrapStat> best;
    Traps::ForEach([&](const Trap& trap) {
        const std::int64_t damage = trap.GetStat(TrapCommonStatKey::Damage);
        // A trap must exceed the best so far, which begins at 0. So the result stays empty when
        // none has dealt damage, and of two with 500 the one visited first remains.
        if (trap.GetType() == TrapType::Count || damage <= (best ? best->Damage : 0))
            return;
        const TileBase& tile = trap.ParentTile();
        best = {tile.Row(), tile.Col(), PlatformOf(tile), trap.GetType(), trap.GetFacing(), damage};
    });
    return best;
}

StartingGoldBreakdown GoldBreakdown(const UserProfile& profile)
{
    const BattleEconomy::StartGold gold =
        BattleEconomy::StartGoldOf(Battle::Stats(), &profile, &Field::Instance()->GetFieldData());
    // Both members are filled by position: first the list of eight, the whole before its parts,
    // then the multiplier.
    return {{gold.Own(), gold.Level, gold.Base, gold.PlayerLevel, gold.Mastery, gold.Stats,
             gold.Tiles, gold.Buildings},
            gold.Multiplier};
}

// What the player has brought along.
void NoteBelongings(TelemetryBattleSession& session, UserProfile& profile)
{
    constexpr int NotWorthTelling = 1, LevelsForTrait = 5, MostTraits = 3;
    session.SlotIndex = profile.SlotIndex();
    session.ProfileUUID = profile.Game.ProfileUUID;
    session.PlayerLevel = profile.Game.Level();
    session.AscensionCount = profile.Game.AscensionCount;
    // Runes are asked for by stage, so without one there are none to note. Those at level 0 are
    // left out.
    if (session.StageId)
        for (const auto& [rune, level] : profile.Game.GetDifficultyRuneLevels(*session.StageId))
            if (level > 0)
                session.RunesUsed[rune] = level;

    const Belongings& belongings = profile.Belongings();
    session.SigilsUsed = belongings.EquippedSigils;
    // Goes through all types, not just the deck. A type that is missing from the result has level
    // 1 or less.
    for (int type = 0; type < static_cast<int>(TrapType::Count); ++type)
        if (const int level = profile.Upgrade.GetUpgradeLevel(static_cast<TrapType>(type));
            level > NotWorthTelling)
            session.MasteryLevels[static_cast<TrapType>(type)] = level;
    for (const TrapType trap : belongings.Deck)
    {
        // Count, one past the last real type, marks a place in the deck without a trap.
        if (trap == TrapType::Count)
            continue;
        session.EquippedTraps.push_back(trap);
        // 0 is a charm like others; only a negative number or a missing entry means none.
        if (const int* charm = belongings.ActiveCharms.Find(trap); charm && *charm >= 0)
            session.ActiveCharms[trap] = *charm;
        // One tier for every five levels, three at most: level 4 gives 0, level 12 gives 2, level
        // 40 gives 3. With 0 tiers the loop never touches TrapTraits, so the trap gets no empty
        // entry there.
        const int tiers =
            std::min(profile.Upgrade.GetUpgradeLevel(trap) / LevelsForTrait, MostTraits);
        for (int tier = 0; tier < tiers; ++tier)
            session.TrapTraits[trap].push_back(profile.Upgrade.GetSelectedTrait(trap, tier));
    }
    session.StartingGoldBreakdown = GoldBreakdown(profile);
}
} // namespace

void TelemetryStatisticsCollector::Awake()
{
    // Only the instance that gets the claim joins the battle's screens; another one would write
    // down each event a second time.
    if (Claim(*this))
        Battle::Instance()->AddScreen(*this);
}

// ----------------------------------------------------------------------------------------- actions

void TelemetryStatisticsCollector::Record(BuildActionType type, BuildAction action)
{
    if (!TelemetryManager::DataCollectionEnabled())
        return;
    constexpr float Hundredths = 100;
    action.ActionType = type;
    // Rounds to hundredths: 12.3456 becomes 1234.56, then 1235, then 12.35. The action then goes
    // to the open session or, as long as there is none, to the list that the start takes over.
    action.Timestamp = std::nearbyint(Battle::Now() * Hundredths) / Hundredths;
    (_session ? _session->PlayerActions : _preStartActions).push_back(action);
}

void TelemetryStatisticsCollector::RecordAt(BuildActionType type, const TileBase& tile,
                                            BuildAction action)
{
    // Replaces whatever row and column the caller has set; he fills in only the rest.
    action.Row = tile.Row();
    action.Col = tile.Col();
    Record(type, action);
}

void TelemetryStatisticsCollector::OnTrapBuilt(Trap& trap)
{
    // Traps that came with the level are no deed of the player, and their price stays out of
    // _goldSpent.
    if (trap.IsPrebuilt() || trap.GetType() == TrapType::Count)
        return;
    // Counts also what is built before the session opens. That is why the sum is cleared after the
    // upload and not in StartBattleSession.
    _goldSpent += trap.SpentGold();
    RecordAt(BuildActionType::BuildTrap, trap.ParentTile(),
             {.TrapType = trap.GetType(),
              .Direction = trap.GetFacing(),
              .RallyPointCol = PlatformOf(trap.ParentTile())});
}

void TelemetryStatisticsCollector::OnTrapChanged(Trap& trap)
{
    // Changes to a prebuilt trap count only while the battle is running, those to others at any
    // time.
    if (!trap.IsPrebuilt() || Battle::IsRunning())
        RecordAt(BuildActionType::UpgradeTrap, trap.ParentTile());
}

void TelemetryStatisticsCollector::OnTrapSold(Trap& trap, int)
{
    // The gold he gets back isn't taken off _goldSpent: a trap built for 100 and sold still counts
    // 100.
    RecordAt(BuildActionType::SellTrap, trap.ParentTile());
}

void TelemetryStatisticsCollector::OnRallyPointSet(Trap& trap, TileBase& tile)
{
    // Row and Col tell where the trap stands, the rally point's fields which tile was chosen for
    // it.
    RecordAt(BuildActionType::SetSpawnerRallyPoint, trap.ParentTile(),
             {.RallyPointRow = tile.Row(), .RallyPointCol = tile.Col()});
}

void TelemetryStatisticsCollector::OnBoulderReleased(TileBase& tile)
{
    RecordAt(BuildActionType::ActivateDecoration, tile);
}

void TelemetryStatisticsCollector::OnConsumableUsed(int slot, TileBase& tile)
{
    const auto& skill = GameManager::Instance()->Consumables()[static_cast<std::size_t>(slot)];
    // Count is written where the slot holds no skill.
    RecordAt(BuildActionType::UseConsumable, tile,
             {.ConsumableType = skill ? skill->Type() : ConsumableTrapType::Count});
}

void TelemetryStatisticsCollector::OnPortalInstalled(TileBase& tile)
{
    RecordAt(BuildActionType::InstallPortal, tile);
}

void TelemetryStatisticsCollector::OnWaveStarted(int wave, bool)
{
    const GameManager& battle = *GameManager::Instance();
    // Uses Record directly, since RecordAt would put a tile's place over the wave and the gold.
    Record(BuildActionType::WaveStart,
           {.Row = wave, .Col = battle.WholeGold(), .RallyPointRow = battle.WrathLevel()});
}

// ------------------------------------------------------------------------------------- the session

void TelemetryStatisticsCollector::OnPhaseChanged(BattleState state)
{
    const UserProfile* profile = UserProfile::Instance();
    if (state == BattleState::Playing && profile && profile->CountsForRecords() &&
        TelemetryManager::DataCollectionEnabled())
        StartBattleSession();
}

void TelemetryStatisticsCollector::StartBattleSession()
{
    // Destroys a session that is still open, and its actions with it.
    TelemetryBattleSession& session = _session.emplace();
    session.SessionId = System::NewUuid();
    if (const auto& stage = UserProfile::SelectedStageData)
        session.StageId = stage->UniqueID;
    UserProfile& profile = *UserProfile::Instance();
    NoteBelongings(session, profile);
    // The earlier record is looked up now, because by the end the profile may already hold this
    // battle's.
    const StageClearInfo* before =
        session.StageId ? profile.Game.GetStageClearInfo(*session.StageId) : nullptr;
    _bestBefore = before ? before->MaxEXP : -1;
    // Leaves the waiting list empty, so that the next battle doesn't begin with these actions.
    session.PlayerActions = std::exchange(_preStartActions, {});
    _startTime = Time::Game.Now;
    LogInfo("[TelemetryStatisticsCollector] Started battle session: {}", session.SessionId);
}

void TelemetryStatisticsCollector::EndBattleSession(const BattleResult& result, int gems)
{
    if (!_session || !TelemetryManager::DataCollectionEnabled())
        return;
    const GameManager& battle = *GameManager::Instance();
    // Exactly 0 means lost. A battle given up comes with -1, so it keeps the multiplier and
    // experience of its result, though the log doesn't call it a victory.
    const bool isLost = gems == 0;
    _session->EXPMultiplier = isLost ? 0 : result.Parts.Ratio();
    _session->FinalStats = {.DamageDealt = std::llround(battle.Record.DamageDealt),
                            .EnemiesKilled = battle.Record.Kills,
                            .MaxCombo = battle.Record.BestCombo,
                            .GoldSpent = _goldSpent,
                            .RemainGold = battle.WholeGold(),
                            .LifeRemaining = battle.Life(),
                            .BattleDuration = static_cast<float>(Time::Game.Now - _startTime),
                            .MostDamageDealtTrap = MostDamageDealtTrap()};
    const std::int64_t experience = isLost ? 0 : result.TotalEXP;
    // A personal best has to exceed the earlier record: 500 after 500 is none. Without a stage
    // there is nothing to compare with.
    _session->Outcome = {.GemsEarned = gems,
                         .ExperienceGained = experience,
                         .IsPersonalBest = _session->StageId && experience > _bestBefore};
    LogInfo("[TelemetryStatisticsCollector] Ended battle session: {}, Victory: {}",
            _session->SessionId, gems > 0 ? "True" : "False");
    TelemetryManager::UploadBattleSession(std::move(*_session));
    // Moving from the session leaves the optional filled. Without this, Record would go on adding
    // to the emptied session instead of the waiting list.
    _session.reset();
    _goldSpent = 0;
}
