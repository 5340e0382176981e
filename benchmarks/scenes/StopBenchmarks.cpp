// What players feel: frames that take longer than those around them, and memory. Scenes and pauses
// are measured best with a graphics card that does nothing, GALLIUM_NOOP=1. Battles need one that
// keeps what it is given, and so does memory.
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/units/EnemyData.h"
#include "engine/input/Input.h"
#include "engine/program/Program.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/SaveFile.h"
#include "profile/SamplePlayer.h"
#include "scenes/battle/Newcomers.h"
#include "ui/framework/transitions/BattleRoad.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <deque>
#include <filesystem>
#include <fstream>

namespace
{
// The game as it is played, drawn without a screen.
class Game
{
public:
    Game(int width, int height) : _program(OptionsFor(width, height))
    {
        SaveFile::SetPassword("benchmark");
    }

    World& GetWorld() { return _program.GetWorld(); }
    double Frame() // milliseconds of our own work, whoever else is busy here
    {
        const double begin = Worked();
        Input::BeginFrame();
        GetWorld().Frame(Options::FixedFrame);
        Window::Instance()->Present();
        return Worked() - begin;
    }
    void Wait(double seconds)
    {
        for (; seconds > 0; seconds -= Options::FixedFrame)
            Frame();
    }
    double Enter(std::string_view scene) // until it has been seen
    {
        GetWorld().ChangeScene(scene);
        double all = 0;
        for (int i = 0; i < 3; ++i)
            all += Frame();
        return all;
    }

private:
    static double Worked() // by this thread
    {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
    }
    static Options OptionsFor(int width, int height)
    {
        Options options;
        options.HasWindow = false;
        options.IsSilent = true;
        options.Width = width;
        options.Height = height;
        options.Saves = std::filesystem::temp_directory_path() / "stop-benchmark";
        return options;
    }

    Program _program;
};

double Megabytes() // that this program has in memory now
{
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("VmRSS:"))
            return std::stod(line.substr(6)) / 1024;
    return 0;
}

template <class T> std::vector<T> AllKinds(const char* family)
{
    std::vector<T> kinds;
    for (int type = 0; type < static_cast<int>(T::Count); ++type)
        if (Template::Find(fmt::format("{}_{}", family, NameOf(T(type)))))
            kinds.push_back(T(type));
    return kinds;
}

template <class T> std::vector<T> Some(std::vector<T> all, std::size_t count)
{
    for (std::size_t i = 0; i < count; ++i)
        all[i] = all[i * all.size() / count];
    all.resize(count);
    return all;
}

std::vector<Tile*> GroundInView(World& world)
{
    const Rect view = world.Find("BattleCamera")->GetComponent<Camera>()->VisibleArea();
    std::vector<Tile*> ground;
    for (Tile* tile : Field::Instance()->Tiles())
        if (tile->IsOpen() && !tile->IsHole && !tile->IsPortal() && view.Contains(tile->Position()))
            ground.push_back(tile);
    return ground;
}
} // namespace

// each time all of it has been away.
static void SceneComes(benchmark::State& state)
{
    Game game(320, 180);
    const char* scenes[] = {"Title", "GamePlay", "WorldMap"};
    SamplePlayer::OpenCampaign(); // with all land there is
    double first = 0;
    for (int round = 0; auto _ : state)
    {
        const double passed = game.Enter(scenes[state.range(0)]);
        state.SetIterationTime(passed / 1000);
        if (round++ == 0)
            first = passed;
        game.Wait(1.5);
        game.Enter(scenes[state.range(0) == 0]);
        game.Wait(1.5);
    }
    state.counters["first"] = first;
}
BENCHMARK(SceneComes)
    ->DenseRange(0, 2)
    ->Iterations(10)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

// Ten minutes of a long stage at four times the speed. Beside its waves, creatures of another kind
// come into view every few seconds and a machine of another kind is built, until all were there.
// Where others are busy as well, only a stop that comes again at the same frame is ours.
static void BattleOfAllKinds(benchmark::State& state)
{
    constexpr int Speed = 4, Frames = 60 * 600 / Speed, Neighbours = 10;
    constexpr std::size_t Standing = 12; // machines
    constexpr double Stop = 25;          // milliseconds
    Game game(320, 180);
    SamplePlayer::OpenCampaign();
    BattleRoad::Choose(*DataManager::GetStageData("FoundryRow"));
    game.Enter("GamePlay");
    game.Wait(1);
    GameManager& battle = *GameManager::Instance();
    battle.StartBattle();
    TimeManager::Instance()->SetGameSpeed(Speed);
    auto creatures = AllKinds<UnitType>("Unit");
    std::erase_if(creatures, [](UnitType type) { // who would end it all in a portal
        const EnemyData* kind = DataManager::GetEnemyData(type);
        return kind && kind->IsBoss();
    });
    const auto traps = AllKinds<TrapType>("Trap");
    const auto ground = GroundInView(game.GetWorld());
    const std::size_t each = Frames / creatures.size();
    std::vector<double> passed;
    std::vector<Ref<Unit>> walking;
    std::deque<Ref<Trap>> built;
    const auto build = [&](std::size_t kind) {
        built.push_back(Traps::Install(*ground[kind % Standing * 5], traps[kind % traps.size()],
                                       Facing(kind / 7 % 4), {}));
        if (built.size() < Standing)
            return;
        if (built.front())
            Traps::Remove(*built.front());
        built.pop_front();
    };
    for (auto _ : state)
        for (std::size_t kind = 0; kind < creatures.size(); ++kind)
        {
            for (auto& unit : std::exchange(walking, {}))
                if (unit)
                    unit->Dead(UnitDeathReason::Damage);
            for (std::size_t i = 1; i < 6; ++i)
                walking.emplace_back(
                    Units::Spawn(creatures[kind], ground[i * 7 % ground.size()]->Position()));
            for (std::size_t frame = 0; frame < each; ++frame)
            {
                battle.SetLife(battle.StartLife());
                if (frame == 0) // as waves and the belt do
                {
                    Newcomers::Expect(creatures[(kind + 1) % creatures.size()]);
                    Newcomers::Expect(traps[kind % traps.size()]);
                }
                if (frame == each / 2)
                    build(kind);
                passed.push_back(game.Frame());
            }
        }
    if (battle.IsOver())
        state.SkipWithError("it was over too soon");

    int stops = 0;
    double longest = 0;
    for (std::size_t i = Neighbours; i + Neighbours < passed.size(); ++i)
    {
        std::vector<double> around(passed.begin() + static_cast<long>(i) - Neighbours,
                                   passed.begin() + static_cast<long>(i) + Neighbours);
        std::nth_element(around.begin(), around.begin() + Neighbours, around.end());
        const double longer = passed[i] - around[Neighbours];
        stops += longer > Stop;
        if (longer > longest)
        {
            longest = longer;
            state.SetLabel(fmt::format("{}, frame {}", NameOf(creatures[i / each]), i));
        }
    }
    state.counters["stops"] = stops;
    state.counters["longest"] = longest;
    state.counters["megabytes"] = Megabytes();
}
BENCHMARK(BattleOfAllKinds)->Iterations(1)->Unit(benchmark::kMillisecond);

// At 120 frames a second, each millisecond takes an eighth of a core.
static void PausedBattle(benchmark::State& state)
{
    Game game(1280, 720);
    game.Enter("GamePlay");
    game.Wait(1);
    TimeManager::Instance()->SetTacticalPause(true);
    game.Wait(1);
    for (auto _ : state)
        state.SetIterationTime(game.Frame() / 1000);
}
BENCHMARK(PausedBattle)->Iterations(600)->UseManualTime()->Unit(benchmark::kMillisecond);

// Pictures included, as built-in graphics keep them there: a thousand creatures of thirty kinds
// among a dozen kinds of traps that look in all directions. No stage has as many.
static void MemoryOfLargestBattle(benchmark::State& state)
{
    Game game(1920, 1080);
    game.Enter("GamePlay");
    game.Wait(1);
    const auto creatures = Some(AllKinds<UnitType>("Unit"), 30);
    const auto traps = Some(AllKinds<TrapType>("Trap"), 12);
    const auto ground = GroundInView(game.GetWorld());
    for (auto _ : state)
    {
        for (std::size_t i = 0; 2 * i < ground.size(); ++i)
            Traps::Install(*ground[2 * i], traps[i % traps.size()], Facing(i / traps.size() % 4),
                           {});
        for (std::size_t i = 0; i < 1000; ++i)
            Units::Spawn(creatures[i % creatures.size()],
                         ground[(i * 7 + i / ground.size()) % ground.size()]->Position());
        game.Wait(1);
    }
    state.counters["megabytes"] = Megabytes();
}
BENCHMARK(MemoryOfLargestBattle)->Iterations(1)->Unit(benchmark::kMillisecond);

// The same two scenes again and again.
static void MemoryAfterManyScenes(benchmark::State& state)
{
    Game game(320, 180);
    double first = 0;
    for (int round = 0; auto _ : state)
    {
        for (const char* scene : {"GamePlay", "Title"})
        {
            game.Enter(scene);
            game.Wait(1.5);
        }
        if (++round == 2)
            first = Megabytes();
    }
    state.counters["first"] = first;
    state.counters["last"] = Megabytes();
}
BENCHMARK(MemoryAfterManyScenes)->Iterations(50)->Unit(benchmark::kMillisecond);
