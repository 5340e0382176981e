/*
 * Measures what a thing is worth by comparing the limits that FindLimit finds with and without it.
 * A first round of tasks fills in the limits without the things, for each needed companion machine
 * on each stage, in memory that processes share. A second round reads them, subtracts, and prints
 * a table row for each thing, so the rounds can't be merged or swapped. Limits are kept as
 * logarithms: a difference of two is a ratio, and their mean is a geometric one.
 */
#include "balance/Worth.h"

#include "balance/Game.h"
#include "balance/Player.h"
#include "balance/Tasks.h"
#include "battle/control/economy/BattleEconomy.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/transitions/BattleRoad.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numeric>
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
    {"Frost", TrapType::Wind},
    {"Rain", TrapType::Lightning},
    {"Mort", TrapType::Spawner_Demon},
    {"Plague", TrapType::Poison},
    {"Brute", TrapType::Push},
    {"Jolt", TrapType::Lightning},
    {"Debris", TrapType::Barrage},
    {"Spark", TrapType::Inferno},
    {"Ember", TrapType::Inferno},
    {"Sunder", TrapType::Chain},
    {"Abyss", TrapType::Push},
    {"Leverage", TrapType::Push},
    {"Embers", TrapType::Inferno},
    {"Venom", TrapType::Poison},
    {"Company", TrapType::Spawner_Demon},
    {"River", TrapType::Spawner_Demon},
    {"Oasis", TrapType::Spawner_Demon},
    {"FloatingIsland", TrapType::Push},
    {"Mountain", TrapType::Push},
    {"MountainPeak", TrapType::Push},
    {"Swamp", TrapType::Poison},
    {"Snow", TrapType::Wind},
};

// Count stands for no companion. A machine gets it even if its name is in the table, as it is
// measured alone.
TrapType CompanionOf(const Possession& thing)
{
    const auto* found = std::ranges::find_if(
        Companions, [&](const Companion& companion) { return thing.Name == companion.Thing; });
    return found == std::end(Companions) || thing.What == Possession::Kind::machine
               ? TrapType::Count
               : found->Machine;
}

// As a power, since things multiply what a player can bear.
double FindPower(const StageData& stage, const Settings& settings)
{
    BattleRoad::Choose(stage);
    return std::log(FindLimit(stage, settings).first);
}

// By how much a plain victory there is multiplied.
double ExperienceFactor(const StageData& stage, const Settings& settings)
{
    BattleRoad::Choose(stage);
    // Has to come before the instance is read: the ratio is computed from the player as he stands
    // after it.
    Player::Before(stage, settings, settings.Seed);
    UserProfile* player = UserProfile::Instance();
    // Land that was there before he laid his first counts as well.
    player->Game.SetStandaloneTutorialState(StandaloneTutorialType::TerrainGroups);
    return static_cast<double>(
        BattleEconomy::CalcEXPRatio(GameStats::Compute(player, &stage), player, {}));
}

// Numbers that tasks leave for those that come later, though each has a process of its own.
class Blackboard
{
public:
    explicit Blackboard(std::size_t size) : _size(size * sizeof(double))
    {
        // Shared and anonymous, so that a process forked later writes into the same pages that its
        // parent and the next tasks read. Private memory would take the numbers with it when the
        // process ends. So it must be mapped before tasks start.
        void* memory =
            mmap(nullptr, _size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        if (memory == MAP_FAILED)
            throw std::runtime_error("there is no memory that tasks can share");
        _numbers = static_cast<double*>(memory);
    }
    ~Blackboard() { munmap(_numbers, _size); }
    // A copy would unmap the same pages a second time.
    Blackboard(const Blackboard&) = delete;

    double& operator[](std::size_t index) const { return _numbers[index]; }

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
    // First what he withstands without them.
    const std::size_t count = stages.size();
    // One row more than there are machines, as Count is an index too, for things without a
    // companion. With 3 stages, machine 2 on stage 1 lies at 2 * 3 + 1 = 7.
    const Blackboard bare((static_cast<std::size_t>(TrapType::Count) + 1) * count);
    const auto bareWith = [&](TrapType machine, std::size_t stage) -> double& {
        return bare[static_cast<std::size_t>(machine) * count + stage];
    };
    std::vector<TrapType> machines;
    // Things that share a companion share its row, so each machine is measured once.
    for (const Possession& thing : settings.Compared)
        if (!std::ranges::count(machines, CompanionOf(thing)))
            machines.push_back(CompanionOf(thing));
    std::vector<Task> tasks;
    // The machine and i are copied, as the loops have moved on when a task runs. What is captured
    // by reference lives until RunTasks is done.
    for (TrapType machine : machines)
        for (std::size_t i = 0; i < count; ++i)
            tasks.emplace_back([&, machine, i] {
                bareWith(machine, i) = FindPower(*stages[i], WithMachine(settings, machine));
            });
    if (!RunTasks(tasks, settings.Jobs))
        return false;

    std::printf("| | strength | experience | most at | least at | measured with |\n"
                "|-|-|-|-|-|-|\n");
    tasks.clear();
    for (const Possession& thing : settings.Compared)
        tasks.emplace_back([&, thing] {
            const TrapType machine = CompanionOf(thing);
            // The companion is in both measurements, so its own strength cancels out and what is
            // left belongs to the thing.
            const Settings owned = With(WithMachine(settings, machine), thing);
            std::vector<double> gains; // on each stage
            for (std::size_t i = 0; i < count; ++i)
                gains.push_back(FindPower(*stages[i], owned) - bareWith(machine, i));
            const double sum = std::accumulate(gains.begin(), gains.end(), 0.0);
            const auto tell = [&](auto found) {
                const auto& stage = *stages[static_cast<std::size_t>(found - gains.begin())];
                std::printf(" %s %.2f |", stage.UniqueID.c_str(), std::exp(*found));
            };
            // The mean of logarithms, turned back: factors of 2 and 8 on two stages give 4, not 5,
            // and a doubling makes up for a halving. Experience is compared on the first stage
            // alone.
            std::printf("| %s | %.2f | %.2f |", thing.Text().c_str(),
                        std::exp(sum / static_cast<double>(count)),
                        ExperienceFactor(*stages.front(), owned) /
                            ExperienceFactor(*stages.front(), settings));
            tell(std::ranges::max_element(gains));
            tell(std::ranges::min_element(gains));
            std::printf(" %s |\n",
                        machine == TrapType::Count ? "" : std::string(NameOf(machine)).c_str());
        });
    return RunTasks(tasks, settings.Jobs);
}
