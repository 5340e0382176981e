#include "balance/Worth.h"

#include "balance/Game.h"
#include "balance/Tasks.h"
#include "ui/framework/transitions/BattleRoad.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <stdexcept>
#include <sys/mman.h>

namespace
{
// What helps one kind of machine only is measured with that machine.
struct Companion
{
    const char* Thing;
    TrapType Machine;
};
constexpr Companion Companions[] = {
    {"Frost", TrapType::Wind},           {"Rain", TrapType::Lightning},
    {"Mort", TrapType::Spawner_Demon},   {"Plague", TrapType::Poison},
    {"Brute", TrapType::Push},           {"Jolt", TrapType::Lightning},
    {"Debris", TrapType::Barrage},       {"Spark", TrapType::Inferno},
    {"Ember", TrapType::Inferno},        {"Sunder", TrapType::Chain},
    {"Abyss", TrapType::Push},           {"Leverage", TrapType::Push},
    {"Embers", TrapType::Inferno},       {"Venom", TrapType::Poison},
    {"Company", TrapType::Spawner_Demon}, {"River", TrapType::Spawner_Demon},
    {"Oasis", TrapType::Spawner_Demon},  {"Mountain", TrapType::Push},
    {"MountainPeak", TrapType::Push},    {"Swamp", TrapType::Poison},
    {"Snow", TrapType::Wind},
};

TrapType CompanionOf(const Possession& thing)
{
    const auto* found = std::ranges::find_if(
        Companions, [&](const Companion& companion) { return thing.Name == companion.Thing; });
    return found == std::end(Companions) || thing.What == Possession::Kind::machine
               ? TrapType::Count
               : found->Machine;
}

// How many times visitors may double their health until half of the games are lost.
double FindDoublings(const StageData& stage, Settings settings, int seed)
{
    constexpr double Finest = 0.25, Most = 8;
    settings.Games = 1;
    settings.Seed = seed;
    double doublings = 1, step = 1;
    for (std::optional<bool> hasWon; step >= Finest && std::abs(doublings) < Most;)
    {
        settings.Toughness = static_cast<float>(std::exp2(doublings));
        Outcome outcome;
        PlayGame(stage, settings, Bot::Style::Combine, seed, outcome);
        const bool wins = outcome.Wins > 0;
        if ((hasWon && *hasWon != wins) || step < 1)
            step /= 2;
        hasWon = wins;
        doublings += wins ? step : -step;
    }
    return doublings;
}

using Doublings = std::vector<double>; // on each stage

Doublings Measure(const std::vector<const StageData*>& stages, const Settings& settings)
{
    Doublings doublings;
    for (const StageData* stage : stages)
    {
        BattleRoad::Choose(*stage);
        double sum = 0;
        for (int game = 0; game < settings.Games; ++game)
            sum += FindDoublings(*stage, settings, settings.Seed + game);
        doublings.push_back(sum / settings.Games);
    }
    return doublings;
}

// Numbers that tasks leave for those that come later, though each has a process of its own.
class Blackboard
{
public:
    explicit Blackboard(std::size_t size) : _size(size * sizeof(double))
    {
        void* memory =
            mmap(nullptr, _size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        if (memory == MAP_FAILED)
            throw std::runtime_error("there is no memory that tasks can share");
        _numbers = static_cast<double*>(memory);
    }
    ~Blackboard() { munmap(_numbers, _size); }
    Blackboard(const Blackboard&) = delete;

    double* At(std::size_t index) const { return _numbers + index; }

private:
    std::size_t _size;
    double* _numbers;
};

Settings With(Settings settings, const Possession& thing)
{
    settings.Possessions.push_back(thing);
    return settings;
}

Settings WithMachine(const Settings& settings, TrapType machine)
{
    return machine == TrapType::Count
               ? settings
               : With(settings, {Possession::Kind::machine, std::string(NameOf(machine))});
}
} // namespace

bool CompareThings(const std::vector<const StageData*>& stages, const Settings& settings)
{
    std::vector<Possession> things;
    for (Possession::Kind kind : settings.Compared)
        for (const Possession& thing : Possession::All(kind))
            things.push_back(thing);

    // First what he withstands without them.
    const std::size_t count = stages.size();
    const Blackboard bare((static_cast<std::size_t>(TrapType::Count) + 1) * count);
    const auto bareWith = [&](TrapType machine) {
        return bare.At(static_cast<std::size_t>(machine) * count);
    };
    std::vector<TrapType> machines;
    for (const Possession& thing : things)
        if (!std::ranges::count(machines, CompanionOf(thing)))
            machines.push_back(CompanionOf(thing));
    std::vector<Task> tasks;
    for (TrapType machine : machines)
        tasks.emplace_back([&, machine] {
            std::ranges::copy(Measure(stages, WithMachine(settings, machine)), bareWith(machine));
        });
    if (!RunTasks(tasks, settings.Jobs))
        return false;

    std::printf("| | worth | most at | least at | measured with |\n|-|-|-|-|-|\n");
    tasks.clear();
    for (const Possession& thing : things)
        tasks.emplace_back([&, thing] {
            const TrapType machine = CompanionOf(thing);
            Doublings gains = Measure(stages, With(WithMachine(settings, machine), thing));
            double sum = 0;
            for (std::size_t i = 0; i < count; ++i)
                sum += gains[i] -= bareWith(machine)[i];
            const auto tell = [&](auto found) {
                const auto& stage = *stages[static_cast<std::size_t>(found - gains.begin())];
                std::printf(" %s %.2f |", stage.UniqueID.c_str(), std::exp2(*found));
            };
            std::printf("| %s | %.2f |", thing.Text().c_str(),
                        std::exp2(sum / static_cast<double>(count)));
            tell(std::ranges::max_element(gains));
            tell(std::ranges::min_element(gains));
            std::printf(" %s |\n",
                        machine == TrapType::Count ? "" : std::string(NameOf(machine)).c_str());
        });
    return RunTasks(tasks, settings.Jobs);
}
