/*
 * Runs a battle from set-up to its end and keeps what the player has in it: gold, lives,
 * experience and free uses. Init works out stats, goal and opening means, Start tells them to the
 * screens, and StartBattle sets the waves going. Update then moves time on, while CheckVictory
 * asks Decide for the outcome and hands it to End. After a victory StartEndless can take the same
 * battle back into play with a new goal. Most methods lean on _state, _goal and Battle::Stats(),
 * so the stats must be computed before gold or lives are handed out.
 */
#include "battle/control/GameManager.h"

#include "battle/attic/ManualSpawner.h"
#include "battle/control/Battle.h"
#include "battle/control/HeroKeeper.h"
#include "battle/control/WayPreview.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/economy/LastSetup.h"
#include "battle/control/relics/Relic.h"
#include "battle/control/results/BattleMissions.h"
#include "battle/control/results/BattleResults.h"
#include "battle/control/results/LevelConditions.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/decorations/Decoration.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Music.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/math/Looks.h"
#include "engine/scene/World.h"
#include "profile/CharmKey.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

namespace
{
// Notes whom the player meets for the first time.
class Encounters : public Component, public BattleScreen
{
    // The mark is set before the screens are told, so one that looks into the profile already
    // finds the unit met. Without a profile nothing is noted or told.
    void OnUnitSpawned(Unit& unit) override
    {
        UserStatProfile* profile = UserProfile::StatProfile();
        const auto type = static_cast<std::size_t>(unit.GetType());
        if (!profile || unit.Side() != SideType::Enemy || profile->UnitEncounter[type])
            return;
        profile->UnitEncounter[type] = true;
        Battle::Tell(&BattleScreen::OnUnitMet, unit);
    }
};
} // namespace

GameManager::GameManager() : _missions(std::make_unique<BattleMissions>(*this)) {}
// Defaulted here rather than in the class, because a unique_ptr can only delete BattleMissions
// where that type is complete.
GameManager::~GameManager() = default;

// ------------------------------------------------------------------------------------ it is set up

void GameManager::Init()
{
    GetObject().GetWorld().IsBattleOn = false;
    const FieldData& level = Field::Instance()->GetFieldData();
    const StageData* stage = UserProfile::SelectedStage();
    UserProfile* profile = UserProfile::Instance();
    // Has to come before the rest: InitPlayersMeans reads these stats, and the profile's Bonuses
    // written here are what _lentLevels is taken from.
    ComputeStats();
    if (profile)
        _lentLevels = profile->Bonuses.NewTrapLevels;
    // Joined with |=, so an endless run chosen earlier stays chosen even if IsEndless says no for
    // this stage. It is settled before GoalOf is handed the profile.
    if (profile && stage)
        profile->Stage.IsEndless |= profile->Game.IsEndless(*stage);
    _goal = BattleEconomy::GoalOf(level, stage, profile);

    for (const SacrificialPitData& pit : level.SacrificialPitDatas)
        _pits.emplace_back(pit);
    _killStreak = &GetObject().Add<KillStreakController>(profile ? profile->AnimaTrack()
                                                                 : AnimaTrackType::Apprentice);
    _hero = &GetObject().Add<HeroKeeper>();
    _ways = &GetObject().Add<WayPreview>();
    // Needs both the stats and _goal, since the opening gold depends on the goal.
    InitPlayersMeans();
    NoteMastery();
    InitHeroicUnit();
    Battle::Instance()->AddScreen(GetObject().Add<Encounters>());
    GetObject().Add<ManualSpawner>();
    Relic::AddAll(GetObject());
    // Counts visits to the stage. Battles really begun are counted under Start in StartBattle, so
    // whoever leaves during set-up adds only to this one.
    if (profile && stage)
        profile->Stat.AddStageCommonStat(stage->UniqueID, StageCommonStatKey::Enter, 1);
}

// Replaces the battle's stats and the profile's Bonuses as a whole. Whatever was added to either
// since the last call is gone afterwards and has to be put back by the caller, as
// TakeWhatHasChanged does.
void GameManager::ComputeStats()
{
    const StageData* stage = UserProfile::SelectedStage();
    UserProfile* profile = UserProfile::Instance();
    Battle::SetStats(GameStats::Compute(profile, stage));
    if (profile)
        profile->Bonuses = Battle::Stats().BonusesFor(*profile, stage);
}

// Life, gold, and what costs nothing.
void GameManager::InitPlayersMeans()
{
    const FieldData& level = Field::Instance()->GetFieldData();
    UserProfile* profile = UserProfile::Instance();
    const GameStats& stats = Battle::Stats();
    SetFreeTrapCount(TrapType::DecorationBoulder, stats.Whole(StatType::FreeBoulder));
    SetFreeTrapCount(TrapType::Barricade,
                     BattleEconomy::FreeBarricades(level, UserProfile::SelectedStage(), profile));

    _life = _startLife = BattleEconomy::Life(stats, profile);
    const auto gold = BattleEconomy::StartGoldOf(stats, profile, &level, _goal);
    // The opening gold is booked in two parts, so that the record can tell them apart. With 500 of
    // his own and 700 at the opening, 500 go under StartGold and 200 under DailyBonusGold. AddGold
    // raises neither of them, and _startGold then holds 700.
    AddGold(static_cast<float>(gold.Own()), GoldChangeReason::StartGold);
    AddGold(static_cast<float>(gold.AtOpening() - gold.Own()), GoldChangeReason::DailyBonusGold);
    _startGold = WholeGold();
    _freeConsumableUses = stats.Whole(StatType::StartConsumableCount);
    if (profile && profile->KeepsWinnings())
    {
        const DailyGift gift = profile->Game.Gift();
        // The share of the gift that really reached the opening gold. If Gift is 200 and only 150
        // came on top of his own, the share is 0.75, and of a gift of 400 just 300 are noted as
        // used. The max keeps a gift of zero from dividing by zero.
        const float arrived = static_cast<float>(gold.AtOpening() - gold.Own()) /
                              static_cast<float>(std::max(gold.Gift, 1));
        _giftedGold = static_cast<int>(std::lround(arrived * static_cast<float>(gift.Gold)));
        _giftedUses = gift.Reloads;
        _freeConsumableUses += _giftedUses;
        // Added to the counts set above, so this must stay behind them or the gifted traps would
        // be overwritten. Names that are no trap type and counts of zero or less are passed over.
        for (const auto& [name, count] : gift.FreeTraps)
            if (const std::optional<TrapType> type = FindValue<TrapType>(name); type && count > 0)
                SetFreeTrapCount(*type, FreeTrapCount(*type) + count);
    }
    PackConsumables();
}

// Those that he has already go on recharging. What another stage lent, or he found in a battle that
// he didn't win, he has no longer.
void GameManager::PackConsumables()
{
    UserProfile* profile = UserProfile::Instance();
    if (!profile)
        return;
    const auto offered = profile->Game.OfferedConsumables(UserProfile::SelectedStage());
    std::vector<ConsumableTrapType> deck = profile->Stage.CurrentConsumableDeck();
    for (std::size_t slot = 0; slot < deck.size(); ++slot)
    {
        // A reference into the deck: emptying the slot here also changes the deck that is written
        // back at the end. Count stands for an empty slot.
        ConsumableTrapType& type = deck[slot];
        if (!profile->Game.IsConsumableTrapUnlocked(type) && !Contains(offered, type))
            type = ConsumableTrapType::Count;
        // Only a slot that is new, empty or holds another type is set. Setting one whose type has
        // stayed the same would throw away its recharging.
        if (slot >= _consumables.size() || !_consumables[slot] ||
            _consumables[slot]->Type() != type)
            SetConsumableSkill(static_cast<int>(slot), type);
    }
    profile->Stage.SetCurrentConsumableDeck(std::move(deck));
}

// Whoever looks on has come by now.
void GameManager::Start()
{
    // Decide ends a battle by its waves only when the goal is Defense. For the other goals the
    // spawner is made endless here, so that the waves don't run out before the goal is reached.
    SpawnManager* spawner = SpawnManager::Instance();
    if (spawner && !spawner->IsEndlessMode() && _goal != VictoryCondition::Defense)
        spawner->InitEndless();
    if (spawner)
        _stageDifficulty = std::max(spawner->Difficulty(), 1.0f);
    // Init writes _life directly and not through SetLife, so the screens haven't heard of it yet.
    // Here they get the present phase, gold, lives and free traps once.
    Battle::Tell(&BattleScreen::OnPhaseChanged, _state);
    Battle::Tell(&BattleScreen::OnGoldChanged, _gold);
    Battle::Tell(&BattleScreen::OnLifeChanged, _life);
    for (const auto& [type, count] : _freeTraps)
        Battle::Tell(&BattleScreen::OnFreeTrapsChanged, type, count);
    _missions->TellObjectives();
}

// True when gold is the goal itself or a moving platform waits for it. A field without platforms
// gives false for the second part.
bool GameManager::IsSavingWise() const
{
    return _goal == VictoryCondition::CollectGold ||
           std::ranges::any_of(Field::Instance()->MovingPlatforms(),
                               &IMovingPlatform::WaitsForGold);
}

int GameManager::GoldToCollect() const
{
    return BattleEconomy::GoldToCollect(Field::Instance()->GetFieldData(), UserProfile::Instance());
}

void GameManager::PlayMusic()
{
    // Santa mode goes before the choice of legacy music. The max below keeps the range of the draw
    // at one or more, even for a list without tracks.
    const std::string_view pieces = OptionManager::SantaMode() ? "StageBGM_SantaMode"
                                    : OptionManager::IncludeLegacyMusic()
                                        ? "StageBGMIncludingLegacy"
                                        : "StageBGM";
    Music::Play(pieces, Looks::Random().Next(std::max(Music::TrackCount(pieces), 1)));
}

// Does nothing once the battle is started, which is why StartEndless puts _state back to SetUp
// before it calls this.
void GameManager::StartBattle()
{
    if (IsStarted())
        return;
    _state = BattleState::Playing;
    GetObject().GetWorld().IsBattleOn = true;
    // The exchange empties _giftedGold, so the gift is booked at the first start only; when
    // StartEndless comes through here again, there is nothing left to book.
    if (const std::optional<int> gold = std::exchange(_giftedGold, std::nullopt))
    {
        // True if the gift brought uses but no packed consumable can take a free one, which also
        // holds when nothing is packed at all.
        const bool areUsesWaiting =
            _giftedUses > 0 && std::ranges::none_of(_consumables, [this](const auto& packed) {
                return packed && FreeConsumableUses(packed->Type()) > 0;
            });
        UserProfile::GameProfile()->UseGift(*gold, areUsesWaiting);
        if (areUsesWaiting)
        {
            // Uses that nobody can spend are withdrawn from this battle: of 3 free uses with 2
            // gifted, 1 remains. Zeroing _giftedUses in the same step keeps them from being taken
            // off twice.
            _freeConsumableUses -= std::exchange(_giftedUses, 0);
            Battle::Tell(&BattleScreen::OnBonusChanged, std::string("bonus_reload"), 0.0f);
        }
        UserProfile::Instance()->Save(); // also for whoever closes the game now
    }
    SetFreeTrapCount(TrapType::DecorationBoulder, 0); // they are rolled before it, or never
    if (Record.EndedAt == 0) // who plays on has built with what he has earned since
        LastSetup::Remember();
    Traps::OnBattleStarted();
    Sound::Play("warcry");
    PlayMusic();
    Battle::Tell(&BattleScreen::OnPhaseChanged, _state);
    // Comes after the phase was told and the traps were notified, so both know that the battle is
    // on before the first wave can start.
    if (SpawnManager::Instance())
        SpawnManager::Instance()->StartSpawn();
    const auto& stage = UserProfile::SelectedStageData;
    if (UserStatProfile* profile = UserProfile::StatProfile(); profile && stage)
        profile->AddStageCommonStat(stage->UniqueID, StageCommonStatKey::Start, 1);
    Battle::Tell(&BattleScreen::OnOccasion, BattleScreen::Occasion::Start);
}

// ------------------------------------------------------------------------------------ step by step

void GameManager::Update()
{
    const auto seconds = static_cast<float>(Time::Battle.Delta);
    // Consumables recharge only in a running battle that no screen holds up. The kill streak below
    // goes on in every state, and the missions are watched until the end, where End takes the last
    // look.
    if (!IsOver() && IsStarted() && !Battle::Ask(&BattleScreen::HoldsBattle))
        for (std::optional<ConsumableSkill>& consumable : _consumables)
            if (consumable)
                consumable->Update(seconds);
    _killStreak->DoUpdate(seconds);
    if (!IsOver())
        _missions->Watch();
    WatchWays(seconds);
}

// On maps that players made, nobody may hide behind walls for ever. In a pause nobody is hurried.
void GameManager::WatchWays(float seconds)
{
    constexpr float ToldAfter = 30, LostAfter = 60; // seconds; the second half in real time
    const auto& stage = UserProfile::SelectedStageData;
    if (_state != BattleState::Playing || _goal != VictoryCondition::Endless || !stage ||
        !stage->IsCustomMap())
        return;
    // Taken before the time is added, so that the step in which the ways open again still counts
    // as told and the warning can be withdrawn.
    const bool wasTold = _blockedTime > ToldAfter;
    // The first 30 seconds run in battle time, the rest in real time. At double speed the first
    // half is over after 15 real seconds, but the second still takes 30. When battle time stands
    // still, seconds is 0 and nothing is added. One open route sets the count back to zero.
    if (Field::Instance()->Paths().IsAllRoutesBlocked())
        _blockedTime += wasTold && seconds > 0 ? static_cast<float>(Time::Real.Delta) : seconds;
    else
        _blockedTime = 0;
    // Tells how long is left: after 45 seconds blocked that is 15. When a way opens after the
    // warning, 0 is told once, and then no more.
    if (wasTold || _blockedTime > ToldAfter)
        Battle::Tell(&BattleScreen::OnWaysBlocked,
                     _blockedTime > ToldAfter ? std::max(LostAfter - _blockedTime, 0.0f) : 0);
    // Only takes the lives; the defeat itself comes from Decide, which looks at _life first.
    if (_blockedTime > LostAfter)
        SetLife(0);
}

// Nobody is left, or nothing happens any more, or nothing that leads anywhere: whoever is stuck
// somewhere keeps nobody from winning.
bool GameManager::IsGroundDefended() const
{
    // Both have to be quiet for long enough. If the traps have rested for 50 seconds but the
    // creatures for only 10, the ground isn't defended yet, unless no enemy is left or the battle
    // is stuck.
    constexpr float TrapsRest = 40, CreaturesRest = 20; // seconds
    return Units::EnemyCount() == 0 || Battle::IsStuck() ||
           (Battle::QuietTime(Battle::Activity::Traps) > TrapsRest &&
            Battle::QuietTime(Battle::Activity::Creatures) > CreaturesRest);
}

// Who has lost his building has lost, and who has gathered his gold has won, whatever else happens
// in the same step.
BattleState GameManager::Decide() const
{
    // Decide changes nothing, so CheckVictory can ask it twice in one step.
    const auto won = [](bool isWon) { return isWon ? BattleState::Won : BattleState::Playing; };
    if (_life <= 0)
        return BattleState::Lost;
    const Field& field = *Field::Instance();
    const bool isBossAlive = Units::IsBossAlive();
    switch (_goal)
    {
    case VictoryCondition::Defense:
    {
        const SpawnManager* spawner = SpawnManager::Instance();
        // What is left of some bosses breaks no barricade, and may stand before one for ever.
        const bool isBossComing = isBossAlive && !Battle::IsStuck();
        return won(spawner && spawner->IsSpawnFinished() && !isBossComing && IsGroundDefended());
    }
    case VictoryCondition::CollectGold:
    {
        // The gold is looked at before the clock, so enough of it wins even in the step in which
        // time runs out. While a boss lives it doesn't count yet, and the time can still be lost.
        // A level without a "time" parameter has no limit.
        if (WholeGold() >= GoldToCollect() && !isBossAlive)
            return BattleState::Won;
        const int* seconds = field.GetFieldData().VictoryParameters.Find("time");
        return seconds && Battle::Now() >= static_cast<float>(*seconds) ? BattleState::Lost
                                                                        : BattleState::Playing;
    }
    case VictoryCondition::Destroy:
        // Index 0 holds the player's buildings and 1 the other side's. His own are checked first,
        // so if the last of both fall together, he has lost.
        if (field.BuildingTiles(0).empty())
            return BattleState::Lost;
        return won(field.BuildingTiles(1).empty() && !isBossAlive);
    default: // it only ends when it is lost; a stronghold that has fallen can't be held any longer
        // Asks the level's own goal and not _goal, because StartEndless has replaced _goal by
        // Endless while the field data still says Destroy.
        return field.GetFieldData().VictoryCondition == VictoryCondition::Destroy &&
                       field.BuildingTiles(0).empty()
                   ? BattleState::Lost
                   : BattleState::Playing;
    }
}

// At one point of each step, so that a battle has one end, whatever ends in the same step.
void GameManager::CheckVictory()
{
    if (_state != BattleState::Playing)
        return;
    BattleState decided = Decide();
    // With 1000 to collect, 980 in hand and the time up, 30 still in flight make it 1010, and the
    // second look finds a victory. Lost lives aren't mended by this, as Decide checks them first.
    if (decided == BattleState::Lost) // by the gold that is still on its way he may win
    {
        _killStreak->PayFlyingGold();
        decided = Decide();
    }
    if (decided != BattleState::Playing)
        End(decided);
}

// ------------------------------------------------------------------------------------- how it ends

void GameManager::End(BattleState state)
{
    // Gold, mastery and missions are settled while _state is still Playing. Anything that asks
    // IsOver would answer differently after the state has changed, so these three stay in front of
    // it.
    _killStreak->PayFlyingGold(); // it won't arrive any more
    NoteMastery();
    _missions->Watch(); // for the last time: what breaks later counts no more
    _state = state;
    // A value other than zero also tells StartBattle later that this battle has ended once, so
    // that LastSetup isn't overwritten.
    Record.EndedAt = Battle::Now();
    GetObject().GetWorld().IsBattleOn = false;
    Battle::Tell(&BattleScreen::OnPhaseChanged, state);
    if (state == BattleState::Lost)
    {
        _pause = TimeManager::Hold(0);
        // Under the endless goal Decide knows no victory, so every such run ends here, and it gets
        // the victory piece all the same.
        Music::Play(_goal == VictoryCondition::Endless ? "Victory" : "Defeat");
        BattleResults(*this).Lose();
        return;
    }
    if (UserGameProfile* profile = UserProfile::GameProfile();
        profile && UserProfile::SelectedStageData)
        profile->UseDifficultyRunes(UserProfile::SelectedStageData->UniqueID);
    // After a won defence time goes on. With the other goals the waves are endless and would keep
    // coming behind the results, so time is held until StartEndless lets go of _pause.
    if (_goal != VictoryCondition::Defense)
        _pause = TimeManager::Hold(0);
    Battle::Tell(&BattleScreen::OnOccasion, Record.IsFlawless
                                                ? BattleScreen::Occasion::FlawlessVictory
                                                : BattleScreen::Occasion::Victory);
    BattleResults(*this).Win();
}

// Since he won, he may have learnt, worn and packed something else.
void GameManager::TakeWhatHasChanged()
{
    UserProfile* profile = UserProfile::Instance();
    if (profile && DataManager::GetKillStreakData(profile->AnimaTrack()) != _killStreak->Track())
        _killStreak->SelectTrack(profile->AnimaTrack());
    // The streak's bonuses come off before ComputeStats puts new stats in place, and go back onto
    // the new ones after it. The lent levels have to follow as well, because Bonuses is rewritten
    // too: a trap lent at level 3 and learnt to 1 stays at 3, while one learnt to 4 is left alone.
    _killStreak->ApplyBonuses(-1);
    ComputeStats();
    _killStreak->ApplyBonuses(1);
    // What the stage has lent him is his now, and fights no worse until this battle is over.
    for (const auto& [trap, level] : _lentLevels)
        if (profile->Upgrade.GetUpgradeLevel(trap) < level)
            profile->Bonuses.NewTrapLevels[trap] = level;
    PackConsumables();
    _hero->FollowChoice();
    OnMasteryChanged();
}

// Goes on only from a victory. If the waves were endless already, the battle is simply resumed
// with them; otherwise new waves are prepared and StartBattle runs again in full.
void GameManager::StartEndless()
{
    SpawnManager* spawner = SpawnManager::Instance();
    if (_state != BattleState::Won || !spawner)
        return;
    // Set before anything else, since Decide and WatchWays go by it from now on.
    _goal = VictoryCondition::Endless;
    _pause = {};
    if (TimeManager* time = TimeManager::Instance())
    {
        time->SetTacticalPause(false); // he may have won in one, by what he sold
        time->SetGameSpeed(1);
    }
    if (UserStageProfile* profile = UserProfile::StageProfile())
        profile->IsEndless = true;
    _missions->Forget();
    TakeWhatHasChanged();
    _experience = 0; // it has been paid
    Battle::Tell(&BattleScreen::OnExperienceChanged, _experience);
    if (spawner->IsEndlessMode()) // its waves have never ended
    {
        // StartBattle is left out here, because the spawner is still at work: no second start of
        // the waves, no war cry and no further count under Start.
        _state = BattleState::Playing;
        GetObject().GetWorld().IsBattleOn = true;
        Battle::Tell(&BattleScreen::OnWavesKnown, spawner->Waves(), true);
        Battle::Tell(&BattleScreen::OnPhaseChanged, _state);
        return PlayMusic();
    }
    spawner->InitEndless();
    Field::Instance()->Paths().OnStartEndless();
    // Only there to get past the check in StartBattle. The screens aren't told of it and hear of
    // Playing next.
    _state = BattleState::SetUp;
    StartBattle();
}

// A running battle is closed through its results, while one still in set-up is only remembered for
// a restart. After a victory or defeat End has already dealt with the results. A restart keeps the
// gift and the endless choice, and leaving for good clears both.
void GameManager::FinishGame(bool restart)
{
    _pause = TimeManager::Hold(0); // nothing is won or lost while the scene changes
    if (_state == BattleState::Playing)
        BattleResults(*this).Leave(restart);
    else if (_state == BattleState::SetUp && restart)
        LastSetup::Remember();
    if (UserProfile* profile = UserProfile::Instance(); profile && !restart)
    {
        profile->Game.GiftInUse = {};
        profile->Stage.IsEndless = false; // the next one is chosen anew
    }
}

// ------------------------------------------------------------------------------------- gold, lives

float GameManager::AddGold(float amount, GoldChangeReason reason)
{
    // Gold that he began with or got back for a trap is taken as it is; other gains go through
    // Earned first. All the bookings below use the raised amount.
    const bool isPlain = reason == GoldChangeReason::StartGold ||
                         reason == GoldChangeReason::DailyBonusGold ||
                         reason == GoldChangeReason::SellTrap;
    if (amount > 0 && !isPlain)
        amount = BattleEconomy::Earned(amount, Battle::Stats());
    _gold += amount;
    Record.GoldByReason[static_cast<std::size_t>(reason)] += amount;
    if (reason == GoldChangeReason::EnemyKill || reason == GoldChangeReason::WaveRush ||
        reason == GoldChangeReason::KillStreakBonus || reason == GoldChangeReason::SoulHarvester)
        Record.GoldEarned += amount;
    // What one owes is no spending.
    if ((amount < 0 && reason != GoldChangeReason::Loan) || reason == GoldChangeReason::SellTrap)
    {
        // Amounts spent are negative, so subtracting them adds up: paying 50 makes 50 spent, and
        // selling for 30 brings it down to 20.
        Record.GoldSpent -= amount;
        Record.WaveSpentGold -= amount;
        Battle::Tell(&BattleScreen::OnGoldSpent, static_cast<float>(Record.WaveSpentGold));
    }
    Battle::Tell(&BattleScreen::OnGoldChanged, _gold);
    // Cut towards zero, so 12.7 gives 12 and -12.7 gives -12. _gold itself keeps the fraction.
    return std::trunc(amount);
}

void GameManager::AddGoldAt(Vec2 place, float amount, GoldChangeReason reason)
{
    constexpr Color Gained = {1, 1, 1, 1}, Spent = {1, 0.92f, 0.016f, 1};
    // Shows what was really booked, after any raise, and not the amount asked for. The minus is
    // written by the format, hence the absolute value.
    const int added = static_cast<int>(AddGold(amount, reason));
    EffectManager::SpawnTextEffect(
        Format(added < 0 ? "-${0}" : "${0}", std::abs(added)), place,
        added < 0 || reason == GoldChangeReason::SellTrap ? Spent : Gained, 0.5f);
}

void GameManager::SetLife(int life)
{
    // After the end lives are fixed, so a late hit can't alter a result that has been settled.
    if (IsOver())
        return;
    if (life < _life) // whoever loses lives holds nobody off
        Battle::NoteActivity(Battle::Activity::Headway);
    _life = life;
    Battle::Tell(&BattleScreen::OnLifeChanged, _life);
}

void GameManager::AddExperience(double amount)
{
    // Each amount is rounded by itself, halves going to the even number by default: 2.5 adds 2,
    // and ten times 0.4 adds nothing.
    _experience += static_cast<std::int64_t>(std::nearbyint(amount));
    Battle::Tell(&BattleScreen::OnExperienceChanged, _experience);
}

// ------------------------------------------------------------------------------------------- waves

bool GameManager::RushToWave(int wave)
{
    SpawnManager* spawner = SpawnManager::Instance();
    // Zero or less means the wave after the current one. The answer is false without a spawner or
    // when NextWave refuses.
    return spawner && spawner->NextWave(wave > 0 ? wave : spawner->CurrentWave() + 1);
}

// Shared by the forecast and the payment, so that both round alike. Half of 25 is 12.5 and becomes
// 12, as halves go to the even number.
static float PayForCall(float share, int whole)
{
    return std::nearbyint(share * static_cast<float>(whole));
}

// Applies Earned itself, because AddGold will do so when the call is paid. If WaveRush ever became
// a plain reason there, this forecast would have to change with it.
int GameManager::GoldForCall() const
{
    const SpawnManager* spawner = SpawnManager::Instance();
    return spawner ? static_cast<int>(BattleEconomy::Earned(
                         PayForCall(spawner->CallShare(), WaveRushGold()), Battle::Stats()))
                   : 0;
}

int GameManager::WaveRushGold() const
{
    const GameStats& stats = Battle::Stats();
    // The stat changes the base only, and the part for wrath comes on top. If the base came to 20
    // and each level gave 5, wrath 3 would make 35.
    return stats.Of(StatType::WaveRushGold).ApplyAsInt(GameConstants::WaveRushGold) +
           stats.Whole(StatType::WaveRushGoldPerWrathLevel) * WrathLevel();
}

int GameManager::WrathLevel() const
{
    return SpawnManager::Instance() ? SpawnManager::Instance()->WrathLevel() : 0;
}

void GameManager::SetWrathLevel(int level)
{
    if (SpawnManager::Instance())
        SpawnManager::Instance()->SetWrathLevel(level);
}

std::vector<GameManager::WrathMod> GameManager::GetWrathDifficultyMods(int level)
{
    constexpr int PhasingFrom = 4;
    constexpr float Share = 0.1f; // of the experience, in addition
    if (level < 1)
        return {};
    level = std::min(level, GameConstants::MaxWrathLevel);
    // The experience share belongs to each mod and doesn't grow with the level: level 3 gives
    // three unit levels and 0.1 more, level 4 gives four, adds Phasing and comes to 0.2.
    std::vector<WrathMod> mods = {{StatType::UnitLevel, static_cast<float>(level), Share},
                                  {StatType::BarricadeStrikeImmunity, 1, 0}};
    if (level >= PhasingFrom)
        mods.push_back({StatType::Phasing, 1, Share});
    return mods;
}

// On a wall beside the ways, where nothing hangs yet, and away from entrances and portals.
static void PlaceWallTotem()
{
    std::vector<Tile*> walls;
    // Gathered anew for each totem, so a wall that has just got one drops out of the next draw. If
    // the draw yields no wall, none is placed.
    for (Tile* tile : Field::Instance()->Tiles())
        if (tile->GetType() == TileType::Wall && tile->HasOpenNeighbor() &&
            !tile->IsNearStartPoint && !tile->IsNearFinishPoint() && !tile->InstalledTrap() &&
            !tile->InstalledDecoration())
            walls.push_back(tile);
    if (Tile* wall = Battle::Random().Item(walls))
        Decoration::Install("WallTotem", *wall, {});
}

void GameManager::OnWaveStarted(int wave)
{
    SpawnManager& spawner = *SpawnManager::Instance();
    // Waves count from 0 and an entry may be empty, hence the test of data. The extra levels go
    // into the stats of this wave alone, and its experience grows by a fixed share for each of
    // them.
    if (const auto& data = spawner.Waves()[static_cast<std::size_t>(wave)];
        data && data->AdditionalUnitLevel > 0)
    {
        const auto levels = static_cast<float>(data->AdditionalUnitLevel);
        WaveStats& stats = spawner.StatsOf(wave);
        stats.Add(StatType::UnitLevel, {0, levels});
        stats.EXPMultiplier += levels * GameConstants::EnemyXPMultiplierPerLevel;
    }
    PayInterest();
    for (int i = Battle::Stats().Whole(StatType::WallTotemOnWaveBeginning); i > 0; --i)
        PlaceWallTotem();
    // What was spent during set-up belongs to wave 0, so the count is cleared only from the next
    // wave on.
    if (wave > 0)
    {
        Record.WaveSpentGold = 0;
        Battle::Tell(&BattleScreen::OnGoldSpent, 0.0f);
    }
    Traps::OnWaveStarted(wave);
}

void GameManager::PayInterest()
{
    constexpr int MostPerLevel = 100;
    const float rate = Battle::Stats().Bonus(StatType::Interest);
    const UserGameProfile* profile = UserProfile::GameProfile();
    if (rate == 0 || _gold <= 0) // debts cost nothing
        return;
    // With 500 gold and a rate of 1, 50.5 is cut to 50. With 4000 at level 3 it would be 400, but
    // 300 is the most. The limit holds before AddGold, where Earned may still raise the sum.
    // Without a profile level 1 is assumed.
    const int most = (profile ? profile->Level() : 1) * MostPerLevel;
    AddGold(std::trunc(std::min(_gold * rate * BattleEconomy::InterestShare + 0.5f,
                                static_cast<float>(most))),
            GoldChangeReason::SkillTreasury);
}

void GameManager::OnRushedWaveStart(int wave)
{
    WaveStats& stats = SpawnManager::Instance()->StatsOf(wave);
    // The wrath of this moment is written into the stats of the rushed wave only, so a later
    // change of wrath doesn't reach back to it.
    for (const WrathMod& mod : GetWrathDifficultyMods(WrathLevel()))
    {
        stats.Add(mod.Stat, {0, mod.Value});
        stats.EXPMultiplier += mod.MoreEXP;
    }
    ++Record.WavesRushed;
    Record.HighestWrath = std::max(Record.HighestWrath, WrathLevel());
    const float share = SpawnManager::Instance()->PopRushRewardFactor();
    // The screens get the value AddGold returns, so they show the gold after any raise and not the
    // bare reward.
    const float added = AddGold(PayForCall(share, WaveRushGold()), GoldChangeReason::WaveRush);
    Sound::Play("coinpickup2");
    Battle::Tell(&BattleScreen::OnWaveRushed, static_cast<int>(added));
}

// -------------------------------------------------------------------------------- company and ways

Unit* GameManager::Hero() const { return _hero->Hero(); }
void GameManager::InitHeroicUnit(UnitType type, std::optional<Vec2> place)
{
    _hero->Bring(type, place);
}
float GameManager::HeroRespawnRemainingTime() const { return _hero->RespawnTimeLeft(); }
float GameManager::HeroRespawnTimerProgress() const
{
    // Runs from 1 down to 0: with half of RespawnTime left it is 0.5.
    return std::clamp(_hero->RespawnTimeLeft() / HeroKeeper::RespawnTime, 0.0f, 1.0f);
}

void GameManager::ShowWays(const TileBase& tile) { _ways->ShowWaysOf(tile); }
void GameManager::ShowWays(std::shared_ptr<const WaveData> wave)
{
    _ways->ShowWaysOf(std::move(wave));
}
void GameManager::ShowAllWays() { _ways->ShowAllWays(); }
// The tile itself isn't used, only whether there is one; null passes false on.
void GameManager::PreviewBarricade(const TileBase* tile) { _ways->ShowAllWays(tile != nullptr); }

bool GameManager::InstallPortal(Tile& centre)
{
    // Only before the start, and only while the field has portals in stock. The check must come
    // before the pop, which uses one up for each placement.
    if (IsStarted() || Field::Instance()->InstallablePortalDatas().empty())
        return false;
    const auto portal = Field::Instance()->PopInstallablePortalData();
    Field::Instance()->InstallPortal(centre, portal->FinishPointID());
    return true;
}

const InGameEventSource& GameManager::Conditions()
{
    // Created at the first call and then shared by all managers, so the reference outlives any
    // single battle.
    static const LevelConditions Conditions;
    return Conditions;
}

// ------------------------------------------------------------------------------------------- finds

static bool IsKnown(GameManager::Find kind, const std::string& key)
{
    using enum GameManager::Find;
    const UserProfile* profile = UserProfile::Instance();
    // True means that there is nothing to gain, which also covers a missing profile and a key that
    // can't be read. Unlock relies on this: after a false it uses the profile and the parsed key
    // without testing them.
    if (!profile)
        return true;
    switch (kind)
    {
    case Consumable:
    {
        const auto type = FindValue<ConsumableTrapType>(key);
        return !type || profile->Game.IsConsumableTrapUnlocked(*type);
    }
    case Sigil:
        return profile->Upgrade.IsSigilUnlocked(key);
    case Stage:
        return profile->Upgrade.IsHiddenStageUnlocked(key);
    case Charm:
    {
        const std::optional<CharmKey> charm = CharmKey::Parse(key);
        return !charm || profile->Upgrade.IsCharmUnlocked(charm->Trap, charm->Index);
    }
    case Relic: // one may hold several
        return false;
    case Hero:
    {
        const auto type = FindValue<UnitType>(key);
        return !type || profile->Stage.IsHeroUnlocked(*type);
    }
    }
    return true;
}

bool GameManager::Unlock(Find kind, const std::string& key)
{
    // The order matters: a key is entered only if it isn't known yet, and a second find of the
    // same key in this battle fails at the insert. Sigils, stages and consumables are merely kept
    // in _finds here.
    if (IsKnown(kind, key) || !_finds[kind].insert(key).second)
        return false;
    if (kind == Find::Consumable)
        TakeAlong(*FindValue<ConsumableTrapType>(key));
    // These two stay, however the battle ends.
    UserProfile& profile = *UserProfile::Instance();
    if (kind == Find::Hero)
        profile.Stage.UnlockHero(*FindValue<UnitType>(key));
    else if (kind == Find::Charm)
    {
        const CharmKey charm = *CharmKey::Parse(key);
        profile.Upgrade.UnlockCharm(charm.Trap, charm.Index);
    }
    if (kind == Find::Hero || kind == Find::Charm)
        profile.Save(); // before anybody tells of it
    return true;
}

// The very first one can be used at once.
void GameManager::TakeAlong(ConsumableTrapType type)
{
    UserStageProfile& profile = UserProfile::Instance()->Stage;
    std::vector<ConsumableTrapType> deck = profile.CurrentConsumableDeck();
    // Acts only if the first slot exists and is empty, so a choice that the player has made is
    // never pushed out.
    if (deck.empty() || deck.front() != ConsumableTrapType::Count)
        return;
    deck.front() = type;
    profile.SetCurrentConsumableDeck(std::move(deck));
    // Deck and battle slot are set together; if they differed, PackConsumables would set the slot
    // again and lose its recharging.
    SetConsumableSkill(0, type);
    Battle::Tell(&BattleScreen::OnConsumableReady, 0);
}

// While it sounds, nothing else shall be heard.
static Routine Coroutine_PlayTune(Component&)
{
    constexpr float FadeOut = 0.2f, Length = 4, FadeIn = 0.3f; // seconds
    // Lives as long as the routine, and with it the lowering of the music. Each emplace replaces
    // the last strength by a new one, falling to silence and later rising again. Real time is used
    // because End may hold battle time at zero while the tune plays.
    std::optional<LoweredMusic> quiet;
    for (Passage way(Time::Real, FadeOut); way.GoesOn(); co_await NextFrame())
        quiet.emplace(1 - way);
    Sound::Play("consumableunlock");
    co_await RealSeconds(Length);
    for (Passage way(Time::Real, FadeIn); way.GoesOn(); co_await NextFrame())
        quiet.emplace(way);
}

void GameManager::PlayUnlockedTune()
{
    GameManager* manager = Instance();
    if (!manager)
        return;
    // An earlier tune is stopped first, otherwise two routines would pull the music's volume in
    // different directions.
    manager->StopRoutine(manager->_tune);
    manager->_tune = manager->StartRoutine(Coroutine_PlayTune(*manager));
}
