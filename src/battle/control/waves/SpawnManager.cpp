/*
 * Runs the waves of a battle as coroutines. Coroutine_Waves walks the list: it announces a wave,
 * starts the routine that releases its groups, and waits until the next one is due on the clock of
 * the waves, which is battle time plus what calls have gained. NextWave starts nothing itself but
 * sets marks that this loop reads. Release fills _owed and SpawnUnit draws it down, which tells
 * who is still expected. Init must come first, since InitEndless and StartSpawn work on the waves
 * it stores.
 */
#include "battle/control/waves/SpawnManager.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/control/relics/Relic.h"
#include "battle/expansion/LairGrowth.h"
#include "battle/grid/Field.h"
#include "battle/pathfinding/PathWisp.h"
#include "battle/units/Units.h"
#include "battle/units/bosses/Unit_Boss.h"
#include "data/Creatures.h"
#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "data/units/EnemyData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/framework/input/IBattleView.h"

namespace
{
// The one that lives in the walls announces itself, whenever it comes out.
bool IsAnnounced(UnitType type)
{
    return EnemyData::Of(type).IsBoss() && type != UnitType::Boss_Centipede;
}

void Say(BattleScreen::Message kind, std::string text, float seconds = 3)
{
    Battle::Tell(&BattleScreen::ShowMessage, kind, text, seconds);
}
} // namespace

void SpawnManager::Init(StageWaves waves)
{
    _waves = std::move(waves);
    // Waves() reads the list without asking whether there is one, so there must be at least an
    // empty one.
    if (!_waves.Played.Waves)
        _waves.Played.Waves.emplace();
    Battle::Tell(&BattleScreen::OnWavesKnown, Waves(), false);
    StartRoutine(Coroutine_ShowWays());
}

void SpawnManager::InitEndless()
{
    _isEndless = true;
    // The count must be taken before the next line empties the list. Only waves that were fought
    // to the end count: after 20 of them the offset is 20 and the first endless wave is shown as
    // 21.
    _waveOffset = std::exchange(_isSpawnFinished, false) ? WaveCount() : 0;
    _waves.Played.Waves.emplace();
    _endless = std::make_unique<EndlessWaves>(_waves.Generator, _waves.Original, _waves.Difficulty,
                                              _waveOffset);
    _currentWave = 0;
    for (int count = 0; count < EndlessWaves::Ahead; ++count)
        AddEndlessWave();
    _startTime = _rushTime = 0;
    _calledWave = 0;
    _isCalled = false;
    // Wave numbers begin at 0 again, so whatever is kept by number must go. An old _lastComplete
    // of 19 would make CallShare pay in full for the first twenty waves.
    _lastComplete = -1;
    _stats.clear();
    _owed.clear();
    Battle::Tell(&BattleScreen::OnWavesKnown, Waves(), true);
}

void SpawnManager::AddEndlessWave()
{
    _waves.Played.Waves->push_back(_endless->MakeNext());
    // A new wave may bring new ways, and SpawnMrMoneybags picks his from this cache.
    _waves.Played.GenerateRouteCache();
}

void SpawnManager::StartSpawn()
{
    // WaveTime counts from here, so it must be set before the routine that reads it.
    _begunAt = Time::Battle.Now;
    StartRoutine(Coroutine_Waves());
}

// ------------------------------------------------------------------------------------- questions

int SpawnManager::RemainingSpawnCount() const
{
    int sum = 0;
    for (int owed : _owed)
        sum += owed;
    return sum;
}

// The stat tells how fast they come one after the other: twice as fast is half the time.
static float SpawnIntervalMultiplier()
{
    constexpr float Slowest = 0.1f;
    // A factor of 2 gives 0.5. The lower bound keeps a factor of 0 from dividing by zero: waits
    // grow tenfold at most.
    return 1 / std::max(Battle::Stats().Factor(StatType::SpawnInterval), Slowest);
}

// The length is the wave's own time plus the pause after it, both scaled by the spawn interval.
// With 20 and 10 seconds and a factor of 1 that is 30, or 20.5 for the last wave. Waves that are
// over, out of range or without a usable length get the usual time, since RemainingShare divides
// by it.
float SpawnManager::WaveLength(int wave) const
{
    const WaveData* data =
        wave >= 0 && wave < WaveCount() ? Waves()[static_cast<std::size_t>(wave)].get() : nullptr;
    if (!data)
        return GameConstants::TimePerWave;
    constexpr float LastPause = 0.5f; // seconds: nobody waits for another one
    const bool isLast = !_isEndless && wave + 1 == WaveCount();
    const float pause = isLast ? std::min(data->PostDelay, LastPause) : data->PostDelay;
    const float length = (std::max(data->OriginalWaveLength, 0.0f) + std::max(pause, 0.0f)) *
                         SpawnIntervalMultiplier();
    return length > 0 && std::isfinite(length) ? length : GameConstants::TimePerWave;
}

float SpawnManager::RemainingShare() const
{
    constexpr float AsGoodAsWhole = 0.95f;
    if (_currentWave >= WaveCount() || !Waves()[static_cast<std::size_t>(_currentWave)])
        return 1;
    const float length = WaveLength(_currentWave);
    // With a length of 20, a start at 40 and the clock at 45, 15 of 20 seconds are left: 0.75. In
    // the first twentieth of a wave the share still counts as whole.
    const float share = std::clamp((length + _startTime - WaveTime()) / length, 0.0f, 1.0f);
    return share > AsGoodAsWhole ? 1 : share;
}

float SpawnManager::CallShare() const
{
    return _lastComplete >= _currentWave ? 1 : RemainingShare();
}

bool SpawnManager::GrowsLair(int wave) const
{
    const LairGrowth* lair = LairGrowth::Instance();
    const int interval = UserProfile::ExpansionWaveInterval();
    if (!lair || !lair->CanGrow() || (wave + 1) % interval != 0 ||
        (!_isEndless && wave + 1 >= WaveCount()))
        return false;
    // Growths between now and then use up the limit, too. With an interval of 5, present wave 2
    // and asked for wave 9, it is 10 / 5 - 2 / 5 = 2, so at least two must remain.
    const int growths = (wave + 1) / interval - _currentWave / interval; // with this one
    return lair->RemainingGrowths() == LairGrowth::NoLimit || growths <= lair->RemainingGrowths();
}

WaveStats& SpawnManager::StatsOf(int wave)
{
    // Mr Moneybags comes with wave -1, which shares the entry of the first wave. Asking for a
    // later wave makes all entries up to it.
    const auto index = static_cast<std::size_t>(std::max(wave, 0));
    if (_stats.size() <= index)
        _stats.resize(index + 1);
    return _stats[index];
}

// ----------------------------------------------------------------------------------- the timer

Routine SpawnManager::Coroutine_Waves()
{
    co_await NextFrame();
    _rushTime = _startTime = 0;
    float due = 0; // of the next wave
    while (_currentWave < WaveCount())
    {
        const int wave = _currentWave;
        // The start is the planned time, not the present one. As due only adds up lengths, a late
        // frame does not push back the waves after it.
        _startTime = due;
        SetCallable(false);
        // One is added for each that begins, so the list never runs out and the loop goes on.
        if (_isEndless)
            AddEndlessWave();
        Announce(wave);
        if (GameManager::Instance())
            GameManager::Instance()->OnWaveStarted(wave);

        // Holds the wave itself, because its place in the list is cleared further down.
        const std::shared_ptr<WaveData> data = Waves()[static_cast<std::size_t>(wave)];
        due += WaveLength(wave);
        if (data && data->IsBossWave() && !_isEndless)
        {
            AnnounceBoss(data->Boss, data->BossRoute);
            _boss = SpawnUnit(data->Boss, data->BossRoute, wave);
            // The loop stands still until the boss is gone. Nobody can call a wave meanwhile, as
            // SetCallable(true) comes only afterwards.
            if (_boss)
                co_await Ended(StartRoutine(Coroutine_ReleaseBossWave(wave)));
            due = std::max(due, WaveTime()); // a long fight leaves no heap of late waves
        }
        else if (data)
            StartRoutine(Coroutine_Release(wave));
        CheckMrMoneybags(_isEndless ? 15 : WaveCount());
        SetCallable(_currentWave + 1 < WaveCount());
        if (_isCallable && Battle::Ask(&BattleScreen::IsRushingAllWaves))
            NextWave(wave + 1);

        // Once called, the clock runs faster and faster until the next wave is due.
        float hurry = 1;
        while (due > WaveTime())
        {
            constexpr float HurryPerSecond = 30;
            // The mark is taken away at the end of each wave. A call for wave 5 during wave 2 must
            // set it again in waves 3 and 4, so that they are cut short as well.
            if (wave < _calledWave)
                _isCalled = true;
            if (_isCalled && Time::Battle.Delta > 0)
            {
                if (!_grinding)
                    _grinding = LoopingSound("UI_StageIconRise");
                // After one second of hurry the clock gains about 31 seconds per second on top of
                // its own pace.
                hurry += Time::Battle.Delta * HurryPerSecond;
                // Never beyond due, or the next wave would begin with part of its time already
                // gone.
                _rushTime += std::min(Time::Battle.Delta * hurry, due - WaveTime());
            }
            co_await NextFrame();
        }
        _grinding = {};

        if (GrowsLair(wave))
        {
            co_await Coroutine_Expand();
            // The time spent on the new room belongs to no wave. The next one begins now and has
            // its full length.
            due = WaveTime();
        }
        // Every called wave fills the timer again; while it lasts, the next wave counts as rushed
        // even if it comes by itself.
        if (std::exchange(_isCalled, false))
            _wrathTime = GameConstants::MaxWrathTimerSecond;
        const bool isLast = wave + 1 >= WaveCount(), isRushed = _wrathTime > 0;
        if (!isLast && isRushed)
            StartRushed(wave + 1);
        constexpr double LateCallTime = 1.5; // seconds of real time
        // Only a wave that came by itself, with another one before it, opens the time for a late
        // call. It runs on real time, so the speed of the game does not shorten it.
        _lateCallEnd = isLast || isRushed ? 0 : Time::Real.Now + LateCallTime;
        (*_waves.Played.Waves)[static_cast<std::size_t>(wave)] = nullptr;
        ++_currentWave;
        co_await NextFrame();
    }
    // Steps back onto the last wave, so that the number stays a valid one when all are through.
    _currentWave = std::max(WaveCount() - 1, 0);
    _isSpawnFinished = true;
}

void SpawnManager::Announce(int wave)
{
    const int wrath = PresentWrath();
    std::string text = TextManager::GetLocalizedText("@UI_FinalWave");
    if (wave + 1 < WaveCount() || _isEndless)
        text = TextManager::Format("@UI_WaveNumber", wave + _waveOffset + 1);
    if (wrath > 0)
    {
        // The colour goes from yellow at wrath 1 to red at 6 and above. At 3 the share is 0.4, and
        // green falls from 235 to 141.
        const float share = std::clamp(static_cast<float>(wrath - 1) / 5, 0.0f, 1.0f);
        const Color colour = {1, Lerp(235 / 255.0f, 0.0f, share), Lerp(4 / 255.0f, 0.0f, share), 1};
        text += fmt::format("\n^C{:08X}^S{}{}", colour.ToBytes(), std::min(wrath, 4),
                            TextManager::Format("@UI_Wrath_Level", wrath));
    }
    text += LairNotice(wave);
    Say(BattleScreen::Message::Plain, text);

    // Counted without the offset: only the waves since the endless part began matter for these
    // limits.
    const int number = wave + 1;
    if (_isEndless && number % GameConstants::EndlessUltimateLimitIncreaseWave == 0)
    {
        Say(BattleScreen::Message::Reward,
            TextManager::GetLocalizedText("@UI_EndlessTierLimitIncrease"));
        Sound::Play("UI_Levelup");
    }
    if (_isEndless && number % GameConstants::EndlessUnitLevelIncreaseWaveCount == 0)
    {
        Say(BattleScreen::Message::Warning,
            TextManager::GetLocalizedText("@UI_EndlessUnitLevelIncrease"));
        Sound::Play("rune_select");
    }
    Battle::Tell(&BattleScreen::OnWaveStarted, wave, _isEndless);
}

void SpawnManager::AnnounceBoss(UnitType type, int route)
{
    if (const Tile* entrance = Field::Instance()->GetEntranceTileWithRouteIndex(route))
        Battle::Tell(&BattleScreen::ShowNotice, BattleScreen::Notice::Unit, entrance->Position(),
                     3.0f);
    Say(BattleScreen::Message::Warning, TextManager::GetLocalizedText("@UI_BossEnter"));
    Unit_Boss::PlayMusicOf(type);
}

void SpawnManager::Update()
{
    const float seconds = Time::Game.Delta;
    Throttle(seconds);
    // It lasts until a called wave is here, which else would pay less than the bell said.
    if (_wrathTime > 0 && !_isCalled && (_wrathTime -= seconds) <= 0)
        SetWrathLevel(0);
}

// Decided before anybody hears of it.
void SpawnManager::SetWrathLevel(int level)
{
    // A relic can only keep wrath from rising; setting it to 0 needs no question.
    if (level > 0 && Relic::Any([](const Relic& relic) { return relic.CalmsWrath(); }))
        level = 0;
    _wrathLevel = level;
    Battle::Tell(&BattleScreen::OnWrathChanged, level);
}

// ------------------------------------------------------------------------------------- the calls

void SpawnManager::SetCallable(bool isCallable)
{
    _isCallable = isCallable;
    Battle::Tell(&BattleScreen::OnWaveCallable, isCallable);
}

bool SpawnManager::NextWave(int target)
{
    if (MayStillBeCalled() && GameManager::Instance())
        ++GameManager::Instance()->Record.WavesRushed;
    // Closes the time for a late call, so that one wave cannot be counted twice.
    _lateCallEnd = 0;
    if (target >= WaveCount() || !_isCallable)
        return false;
    // A call never takes back a farther one: after a call for 5, a call for 4 leaves 5 standing.
    const int last = std::max(target, _calledWave);
    if (_currentWave < last)
    {
        // The share is taken only when no earlier call is still being carried out. Otherwise the
        // reward of the wave that was cut short would be overwritten.
        if (_currentWave >= _calledWave)
            _firstRushFactor = CallShare();
        // From wave 2 to a called 5, wave 2 is cut short and 3 and 4 are left out whole: 5 - 2 - 1
        // = 2.
        _fullRushes = last - _currentWave - 1;
    }
    const bool isNew = target >= _calledWave;
    _calledWave = last;
    _isCalled = true;
    return isNew;
}

bool SpawnManager::MayStillBeCalled() const { return Time::Real.Now < _lateCallEnd; }

void SpawnManager::StartRushed(int wave)
{
    if (!GameManager::Instance())
        return;
    GameManager::Instance()->OnRushedWaveStart(wave);
    // The first call in a row makes the level 1, of which PresentWrath shows 0. Only the second
    // one brings a wave with wrath 1.
    SetWrathLevel(_wrathLevel + 1);
}

float SpawnManager::PopRushRewardFactor()
{
    // The wave that was cut short pays first, by its share, and -1 marks it as paid. Each later
    // one pays in full.
    if (_firstRushFactor >= 0)
        return std::exchange(_firstRushFactor, -1.0f);
    _fullRushes = std::max(_fullRushes - 1, 0);
    return 1;
}

// -------------------------------------------------------------------------------------- releases

SpawnManager::Release::Release(SpawnManager& spawner, int wave) : Spawner(spawner), Wave(wave)
{
    const auto index = static_cast<std::size_t>(wave);
    if (Spawner._owed.size() <= index)
        Spawner._owed.resize(index + 1);
    // The whole wave is owed at once, before anybody comes, so that IsSpawnFinished and
    // Coroutine_Expand do not take a pause between groups for the end.
    Spawner._owed[index] = Spawner.Waves()[index]->TotalSpawnCount();
}

SpawnManager::Release::~Release()
{
    // The list may have been emptied by InitEndless while this wave was still coming.
    if (static_cast<std::size_t>(Wave) < Spawner._owed.size())
        Spawner._owed[static_cast<std::size_t>(Wave)] = 0;
    Spawner._lastComplete = std::max(Spawner._lastComplete, Wave);
}

Routine SpawnManager::Coroutine_Release(int wave)
{
    // Lives as long as the routine, and settles the wave when it ends.
    const Release release(*this, wave);
    const std::shared_ptr<WaveData> data = Waves()[static_cast<std::size_t>(wave)];
    // The size must be read anew each time, since Merge removes groups behind the present one.
    for (std::size_t group = 0; group < data->Spawns.size(); ++group)
    {
        const int merged = Merge(*data, group);
        co_await Coroutine_Group(data->Spawns[group], wave, merged, false);
    }
}

// Its army comes again and again, as long as the boss lives.
Routine SpawnManager::Coroutine_ReleaseBossWave(int wave)
{
    const std::shared_ptr<WaveData> data = Waves()[static_cast<std::size_t>(wave)];
    // There is no Release here: an army that repeats has no total that could be owed.
    while (_boss)
    {
        for (std::size_t group = 0; _boss && group < data->Spawns.size(); ++group)
            co_await Coroutine_Group(data->Spawns[group], wave, 1, true);
        // Gives up the frame even if the wave has no groups, which else would loop here until the
        // boss is gone, and he could not go.
        co_await NextFrame();
    }
}

// It comes to its end also when the next wave was called meanwhile.
Routine SpawnManager::Coroutine_Group(SpawnData spawn, int wave, int compression, bool isBossWave)
{
    const std::vector<int> routes = spawn.Routes.value_or(std::vector{spawn.Route});
    // Asked before each wait, so a change of the stat or of the crowd takes effect within a group.
    const auto interval = [this] { return SpawnIntervalMultiplier() + _throttle; };
    // Each release brings every type on every route: 3 releases of 2 types on 2 routes are 12
    // creatures.
    for (int count = spawn.ReleaseCount(); count > 0; --count)
    {
        if (LairGrowth::Instance() && LairGrowth::Instance()->IsOpen()) // there is no entrance
            co_await Until([] { return !LairGrowth::Instance()->IsOpen(); });
        for (UnitType type : spawn.Types.value_or(std::vector{spawn.Type}))
        {
            for (int route : routes)
            {
                if (IsAnnounced(type))
                    AnnounceBoss(type, route);
                SpawnUnit(type, route, wave, compression, spawn.SpecialTag);
            }
            if (spawn.Types && spawn.TypeInterval > 0)
                co_await GameSeconds(spawn.TypeInterval * interval());
        }
        if (spawn.Interval > 0)
            co_await GameSeconds(spawn.Interval * interval());
        // With the boss gone, the rest of the group stays away.
        if (isBossWave && !_boss)
            co_return;
    }
}

// When very many are there, several who follow one another come as one stronger one.
int SpawnManager::Merge(WaveData& wave, std::size_t group)
{
    constexpr int Crowded = 401, Overcrowded = 701;
    const int enemies = Units::EnemyCount();
    const int left = static_cast<int>(wave.Spawns.size() - group);
    if (enemies < Crowded || left < 2 || !wave.Spawns[group].IsCompressible())
        return 1;
    // With 450 enemies and 12 groups left, up to 450 / 50 + 1 = 10 become one. From 701 on, all
    // that are left may.
    const int limit = enemies >= Overcrowded ? left : std::min(left, enemies / 50 + 1);
    int merged = 1;
    for (std::size_t next = group + 1; merged < limit && next < wave.Spawns.size();)
    {
        const SpawnData& other = wave.Spawns[next];
        if (other.IsCompressible() && other.Type == wave.Spawns[group].Type)
        {
            // The next group moves into this place, so the index stays. Only groups behind the
            // present one go, which keeps the caller's index right.
            wave.Spawns.erase(wave.Spawns.begin() + static_cast<std::ptrdiff_t>(next));
            ++merged;
        }
        else
            ++next;
    }
    return merged;
}

Unit* SpawnManager::SpawnUnit(UnitType type, int route, int wave, int compression, int tag)
{
    // Stands only while this unit is made, so that the next one of the wave does not inherit it.
    StatsOf(wave).Compression = compression;
    Unit* unit = Units::SpawnAtEntrance(type, route, wave);
    StatsOf(wave).Compression = 1;
    if (unit)
        unit->SpecialTag = tag;
    const auto index = static_cast<std::size_t>(wave);
    // One with compression 3 settles three. It is settled even if no unit came, or the wave would
    // be awaited in vain. Wave -1 turns into a huge index and owes nothing.
    if (index < _owed.size())
        _owed[index] = std::max(_owed[index] - compression, 0);

    constexpr int Crowd = 150, Soon = 999;
    constexpr float PerUnit = 0.05f; // seconds
    // Each one adds a twentieth of a second, and Throttle takes off the time that passes, so
    // twenty a second keep the balance.
    if (Units::EnemyCount() > Crowd && RemainingSpawnCount() <= Soon)
        _throttleTime += PerUnit;
    return unit;
}

// While it is crowded, no more than twenty a second come in.
void SpawnManager::Throttle(float seconds)
{
    constexpr float PerSecond = 2, Backlog = 1; // seconds
    if (_throttleTime <= 0)
        return;
    // Forty at once leave 2 seconds: for the first one the added wait climbs to about 2, then it
    // drops to 0 as the backlog is down to 1.
    if (_throttleTime > Backlog)
        _throttle += PerSecond * seconds;
    else
        _throttle = 0;
    _throttleTime -= seconds;
}

// ------------------------------------------------------------------------------------ the others

void SpawnManager::CheckMrMoneybags(int waveCount)
{
    constexpr int LeastLevel = 6;
    const UserProfile* profile = UserProfile::Instance();
    if (!profile)
        return;
    const int coins = profile->Stage.Run.GetRelicItemCount("Common_LuckyCoin");
    if (profile->Game.Level() >= LeastLevel && _currentWave >= waveCount / 2 &&
        Battle::Random().Range(0, 100) < _moneybagsChance * static_cast<float>(coins + 1))
    {
        SpawnMrMoneybags();
        // Each success halves the chance of another visit. It begins at 0.5 and is multiplied by
        // the coins plus one, so three coins make it 2.
        _moneybagsChance /= 2;
    }
    // Whoever has a coin gets him in the last wave at the latest, if there is a way by land.
    if (IsFinalWave() && _moneybagsCount == 0 && coins > 0)
        SpawnMrMoneybags();
}

void SpawnManager::SpawnMrMoneybags()
{
    const std::vector<int> routes(_waves.Played.LandUnitRoutes.begin(),
                                  _waves.Played.LandUnitRoutes.end());
    if (routes.empty() ||
        !Units::SpawnAtEntrance(UnitType::MrMoneybags, Battle::Random().Item(routes), -1))
        return;
    ++_moneybagsCount;
    Say(BattleScreen::Message::Reward,
        "^S5" + TextManager::GetLocalizedText("@MrMoneybags_Name_1") + "!");
}

std::string SpawnManager::LairNotice(int wave)
{
    const LairGrowth* lair = LairGrowth::Instance();
    if (!lair)
        return {};
    // The exchange must stand last: the flag is set only if the lair really is full, and the
    // notice comes once.
    if (!lair->HasRoom() && lair->RemainingGrowths() != 0 && !std::exchange(_isLairComplete, true))
        return "\n^CFFFFFFFF^S0" + TextManager::GetLocalizedText("@UI_Roguelike_ExpansionComplete");
    if (!GrowsLair(wave))
        return {};
    constexpr int WorthTelling = 6;
    const std::string remaining = "@UI_Roguelike_ExpansionWaveNotice_Remaining";
    const int left = lair->RemainingGrowths();
    std::string notice =
        "\n^CFFFFFFFF^S0" + TextManager::GetLocalizedText("@UI_Roguelike_ExpansionWaveNotice");
    // The count still includes the growth being announced, so 1 means that none remains after it,
    // and 4 is told as 3.
    if (left == 1 || left == 2)
        notice += "\n^CFFFFFFFF^S0" +
                  TextManager::GetLocalizedText(remaining + (left == 1 ? "_Zero" : "_One"));
    else if (left > 2 && left <= WorthTelling)
        notice += "\n^CFFFFFFFF^S0" + TextManager::Format(remaining, left - 1);
    return notice;
}

// The dungeon grows when the last one of the wave is gone. From the dark on real seconds count, so
// that a pause leaves nobody there.
Routine SpawnManager::Coroutine_Expand()
{
    constexpr float Silence = 0.5f, Rumbling = 1.4f, UntilDark = 1, Fade = 0.5f; // seconds
    constexpr float ToSee = 1.2f; // the new room, before anybody comes
    LairGrowth* lair = LairGrowth::Instance();
    SetCallable(false);
    // A battle that is stuck would never become empty, hence the second way out.
    co_await Until(
        [this] { return Units::EnemyCount() + RemainingSpawnCount() == 0 || Battle::IsStuck(); });
    if (!lair || !Battle::Ask(&BattleScreen::ChoosesRooms) || !lair->CanGrow())
        co_return;
    co_await GameSeconds(Silence);
    IBattleView* view = IBattleView::Present.Get();
    Sound::Play("boulder");
    if (view)
        view->Rumble(Rumbling);
    co_await GameSeconds(UntilDark);
    if (view)
        view->Darken(true, Fade);
    co_await RealSeconds(Fade);
    lair->Open();
    if (view)
        view->Darken(false, Fade);
    co_await RealSeconds(Fade);
    if (const GameManager* manager = GameManager::Instance(); // it may have been lost in the dark
        !manager || !manager->IsOver())
        Battle::Tell(&BattleScreen::OnLairOpened);
    // Coroutine_Group holds back its creatures while the lair is open, and so does this routine
    // before the next wave.
    co_await Until([lair] { return !lair->IsOpen(); });
    const TimeManager::Request calm = TimeManager::Hold(1);
    co_await GameSeconds(ToSee);
}

// Before the battle, wisps fly the ways that the first wave will take.
Routine SpawnManager::Coroutine_ShowWays()
{
    constexpr float BetweenWisps = 0.3f, BetweenRounds = 2; // seconds
    if (GameConstants::IsCinematicMode)
        co_return;
    co_await GameSeconds(0.2);
    while (!Battle::IsRunning())
    {
        for (bool isFlying : {false, true})
        {
            if (Waves().empty() || !Waves().front())
                co_return;
            // A copy, because the waves may be replaced while the wisps are being sent out one by
            // one.
            const std::set<int> routes =
                isFlying ? Waves().front()->FlyingUnitRoutes : Waves().front()->LandUnitRoutes;
            for (int route : routes)
            {
                const RouteInfo* info = Field::Instance()->GetRouteInfo(route);
                for (std::size_t i = 0; info && i < info->StartingPoints.size(); ++i)
                {
                    const auto* start = info->StartingPoints[i];
                    PathWisp::Spawn(isFlying ? PathWisp::Type::Flying : PathWisp::Type::Normal,
                                    GetObject(), {start->Col(), start->Row()}, route);
                    co_await GameSeconds(BetweenWisps);
                }
            }
            co_await GameSeconds(routes.empty() ? 0 : BetweenRounds);
        }
        co_await NextFrame();
    }
}
