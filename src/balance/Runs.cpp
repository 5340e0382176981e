/*
 * Plays whole roguelike runs in great number and sums up how far they got. PlayEach makes one task
 * for each run number, and the task plays every chosen kit in turn: Begin sets up a fresh profile,
 * then Go leads it from stage to stage. The state of a run lives in the shared profile, so within
 * a task one run must end before the next begins. Results come back only as text: Tell prints a
 * line, and Play reads the lines of each report into tallies by name. PlayRuns and CompareRelics
 * differ in what they set up, under which names they tell, and how they print the tallies.
 */
#include "balance/Runs.h"

#include "balance/Game.h"
#include "balance/RunChoices.h"
#include "balance/Tasks.h"
#include "data/DataManager.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "engine/core/Format.h"
#include "meta/upgrades/TrapMastery.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "profile/world/RunLand.h"
#include "profile/world/WorldMapSession.h"
#include "roguelike/RoguelikeOffers.h"
#include "roguelike/RoguelikeRewards.h"
#include "ui/framework/transitions/BattleRoad.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <map>
#include <sstream>
#include <stdexcept>

namespace
{
RoguelikeRun& Run() { return Profile().Stage.Run; }

// A run or a stage of it, as the process that played it tells: whether it was won, and which share
// of it was survived.
void Tell(const std::string& name, bool isWon, double survived)
{
    // The name comes last because it may hold spaces; Play reads two numbers and takes the rest of
    // the line. Change both together.
    std::printf("%d %f %s\n", isWon, survived, name.c_str());
}

struct Tally
{
    int Count = 0, Won = 0;
    double Survived = 0;

    double Share() const { return 100 * Survived / std::max(Count, 1); }
};
using Tallies = std::map<std::string, Tally>;

bool Play(const std::vector<Task>& tasks, int jobs, Tallies& tallies)
{
    return RunTasks(tasks, jobs, [&tallies](const std::string& report) {
        std::istringstream lines(report);
        bool isWon;
        double survived;
        // Stops at the first line that doesn't begin with 0 or 1 and a number, so other output of
        // a task would cost it all the lines after it.
        for (std::string name; lines >> isWon >> survived && std::getline(lines >> std::ws, name);)
        {
            Tally& tally = tallies[name];
            ++tally.Count;
            tally.Won += isWon;
            tally.Survived += survived;
        }
    });
}

void TakeRewards(Random& taste)
{
    RoguelikeRewards rewards(Profile());
    for (RoguelikeRewards::CheckType parcel : rewards.Parcels())
        if (rewards.IsOpen(parcel))
        {
            // An open parcel must offer something, since Choose answers 0 even for an empty list.
            const auto options = rewards.Options(parcel);
            rewards.Take(parcel,
                         options[static_cast<std::size_t>(RunChoices::Choose(options, taste))]);
        }
}

// As long as he can pay for something that he wants.
void GoShopping()
{
    Profile().World.RefreshShop(false);
    // The wares are judged anew after each purchase, because it changes the gold, the stock and
    // what is still wanted.
    for (auto wares = RunChoices::Wares(); !wares.empty(); wares = RunChoices::Wares())
        if (const auto card = Profile().World.BuyShopItem(wares.front());
            card && card->SpellType == WorldMapSpellType::Gem)
            WorldMapSession().TakeBought(card);
}

// The cheapest level each time.
void SpendGems()
{
    for (bool hasBought = true; hasBought;)
    {
        std::vector<TrapType> traps = Run().TrapLevels.Keys();
        // The lowest level counts as the cheapest. any_of stops at the first trap that takes a
        // level, then all are sorted again: levels 1, 1, 3 become 2, 1, 3, and the second trap is
        // next. If none takes one, the loop ends.
        std::ranges::stable_sort(traps, {}, [](TrapType trap) { return Run().GetTrapLevel(trap); });
        hasBought = std::ranges::any_of(
            traps, [](TrapType trap) { return TrapMastery::ProcessTrapUpgrade(trap, 1); });
    }
}

void Begin(const RoguelikeKitData& kit, int seed)
{
    // Emptying the profile must come first, as it would wipe all that follows. Seed and land are
    // set after the run has begun, so that they replace whatever it began with.
    UserProfile::MakeEmpty(-1);
    RememberManyRuns();
    Run().Begin(kit.Index, 0);
    Run().StartSeed = Run().Seed = seed;
    Run().Own.TileInfos = MakeRunLand(seed);
}

// To its end; answers which share of it he survives.
double Go(int seed, const Settings& settings, bool tellsStages)
{
    Random taste(seed);
    for (int won = 0; won < RoguelikeRun::StageCount; ++won)
    {
        // The offers are made anew from the profile for each question, so an answer can change
        // what is asked next.
        while (const auto question = RoguelikeOffers(Profile()).Next())
            question->Answer(RunChoices::Choose(question->Cards, taste));
        GoShopping();
        // Asked again, in case the shop has brought up new questions.
        while (const auto question = RoguelikeOffers(Profile()).Next())
            question->Answer(RunChoices::Choose(question->Cards, taste));
        SpendGems();

        const StageData& stage = *Run().CurrentStageInfo()->StageData();
        BattleRoad::Choose(stage);
        // Count marks an empty place in the deck and is no trap to build.
        std::vector<TrapType> belt = Profile().Stage.Deck();
        std::erase(belt, TrapType::Count);
        Outcome outcome;
        PlayWithBelt(stage, settings, belt, seed + won, outcome);
        const bool isWon = Run().CurrentStageInfo()->IsCleared();
        // Falling in wave 6 of 10 gives 0.6. A defeat in the last wave can give 1, so only isWon
        // tells whether the stage was won.
        const double survived = isWon ? 1 : std::min(outcome.Waves / outcome.WaveCount, 1.0);
        if (tellsStages)
        {
            Tell(Format("stage {0}", won + 1), isWon, survived);
            Tell(Format("stage {0} {1}", won + 1, stage.UniqueID), isWon, survived);
        }
        if (!isWon)
        {
            if (tellsStages && survived == 1)
                Tell(Format("stage {0} lost in its last wave", won + 1), false, survived);
            // The stages won count in full and the lost one by its share: two won and half of the
            // third make 2.5 divided by StageCount.
            return (won + survived) / RoguelikeRun::StageCount;
        }
        TakeRewards(taste);
    }
    return 1;
}

// Whoever falls in the very last wave has survived the whole run, too.
bool HasWon() { return Run().WonStages() == RoguelikeRun::StageCount; }

std::vector<const RoguelikeKitData*> Kits(const Settings& settings)
{
    auto kits = RoguelikeDataManager::GetAllRoguelikeKitData();
    // No name means all kits. An unknown one throws, rather than letting a series without any
    // games pass for a result.
    if (!settings.Kit.empty())
        std::erase_if(kits, [&](const auto* kit) { return kit->Index != settings.Kit; });
    if (kits.empty())
        throw std::runtime_error("there is no kit '" + settings.Kit + "'");
    return kits;
}

// So many runs with each kit, from its first question on.
bool PlayEach(const Settings& settings, Tallies& tallies,
              const std::function<void(const RoguelikeKitData& kit, int seed)>& play)
{
    std::vector<Task> tasks;
    for (int run = 0; run < settings.Runs; ++run)
        tasks.emplace_back([run, &settings, &play] {
            // With Seed 1, run 2 starts at 201 and its kits get 202, 203 and so on. Runs share no
            // seed as long as there are at most 100 kits.
            for (int seed = settings.Seed + 100 * run; const auto* kit : Kits(settings))
            {
                ++seed; // each kit meets others
                Begin(*kit, seed);
                play(*kit, seed);
            }
        });
    return Play(tasks, settings.Jobs, tallies);
}
} // namespace

// Writes into the current profile, so it must come after MakeEmpty, as in Begin.
void RememberManyRuns()
{
    constexpr int Ascension = 5, Killed = 300;
    UserStatProfile& past = Profile().Stat;
    for (const RoguelikeKitData* won : RoguelikeDataManager::GetAllRoguelikeKitData())
    {
        past.AddRoguelikeRunCompleted(Ascension);
        past.AddRoguelikeKitClearCounts(won->Index);
    }
    for (auto& reasons : past.UnitDeathStats)
        reasons.front() = Killed;
    // Until this page was read, land does nothing.
    Profile().Game.SetStandaloneTutorialState(StandaloneTutorialType::TerrainGroups);
}

bool PlayRuns(const Settings& settings)
{
    Tallies tallies;
    const bool isWell = PlayEach(settings, tallies, [&](const RoguelikeKitData& kit, int seed) {
        const double survived = Go(seed, settings, true);
        Tell("all", HasWon(), survived);
        Tell("kit " + kit.Index, HasWon(), survived);
    });
    std::printf("ended on stage");
    for (int stage = 1; stage <= RoguelikeRun::StageCount; ++stage)
    {
        // A run stops at the first stage that it doesn't win, so those who met a stage less those
        // who won it are the runs that ended there: 40 met and 33 won make 7. A stage that nobody
        // reached gets an empty tally and shows 0.
        const Tally& tally = tallies[Format("stage {0}", stage)];
        std::printf("  %d: %d", stage, tally.Count - tally.Won);
    }
    std::printf("  won: %d\n", tallies["all"].Won);
    for (const auto& [name, tally] : tallies)
        std::printf("%-34s %4d  won %3.0f %%  survived %3.0f %%\n", name.c_str(), tally.Count,
                    100.0 * tally.Won / std::max(tally.Count, 1), tally.Share());
    return isWell;
}

// Each run begins with some machines and relics by lot, so that it tells about all of them at once.
// A relic is compared with the runs that could have had it.
bool CompareRelics(const Settings& settings)
{
    constexpr int Machines = 3, Relics = 5;
    static constexpr const char *With = "with ", *Without = "without ";
    Tallies tallies;
    const bool isWell = PlayEach(settings, tallies, [&](const RoguelikeKitData&, int seed) {
        Random lot(seed);
        // A machine that the kit already has is skipped and not drawn again, so fewer than three
        // may join.
        for (int i = 0; i < Machines; ++i)
            if (const TrapType machine = lot.Item(GameConstants::OrderedTrapList);
                !Run().IsTrapUnlocked(machine))
                Run().GainTrap(machine);
        std::vector<std::string> relics;
        for (const auto& [key, relic] : *RoguelikeDataManager::GetRelicItemDatas())
            if (Run().IsRelicObtainable(relic))
                relics.push_back(key);
        // The list was made before any relic was handed out, so it holds all that this run could
        // have had. After the shuffle the first five are given and the others count as "without";
        // there must be at least five.
        lot.Shuffle(relics);
        for (int i = 0; i < Relics; ++i)
            Run().AddRelicItem(relics[static_cast<std::size_t>(i)]);
        const double survived = Go(seed, settings, false);
        // Each run tells about every relic on its list: with 60 on it, 5 lines say "with" and 55
        // "without". Only the start decides the side, not what the run picks up later.
        for (int i = 0; i < std::ssize(relics); ++i)
            Tell((i < Relics ? With : Without) + relics[static_cast<std::size_t>(i)], HasWon(),
                 survived);
    });
    for (const auto& [key, relic] : *RoguelikeDataManager::GetRelicItemDatas())
    {
        // Both references stay valid although the second lookup may insert, as a map doesn't move
        // its entries. The last column is in percentage points: 46 with and 41 without show +5.
        const Tally &with = tallies[With + key], &without = tallies[Without + key];
        std::printf("%-34s %4d  survived %3.0f %%, without it %3.0f %%: %+3.0f\n", key.c_str(),
                    with.Count, with.Share(), without.Share(), with.Share() - without.Share());
    }
    return isWell;
}
