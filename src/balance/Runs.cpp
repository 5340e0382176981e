#include "balance/Runs.h"

#include "balance/Game.h"
#include "data/DataManager.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "engine/core/Format.h"
#include "meta/upgrades/TrapMastery.h"
#include "profile/UserProfile.h"
#include "profile/world/WorldMapSession.h"
#include "roguelike/RoguelikeOffers.h"
#include "roguelike/RoguelikeRewards.h"
#include "ui/framework/transitions/BattleRoad.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <map>

namespace
{
UserProfile& Player() { return *UserProfile::Instance(); }
RoguelikeRun& Run() { return Player().Stage.Run; }

struct Tally
{
    int Runs = 0, Won = 0, Stages = 0;

    void Add(int stages)
    {
        ++Runs;
        Won += stages == RoguelikeRun::StageCount;
        Stages += stages;
    }
    void Print(const std::string& name) const
    {
        std::printf("%-34s %3d runs  %3.0f %% won  %.1f stages\n", name.c_str(), Runs,
                    100.0 * Won / std::max(Runs, 1), 1.0 * Stages / std::max(Runs, 1));
    }
};

// Not the hard stage, and the rune that troubles least; all else by lot.
int Choose(const RoguelikeOffers::Question& question, Random& taste)
{
    constexpr std::array Mild = {DifficultyType::Breeze, DifficultyType::Scythe,
                                 DifficultyType::Anchor, DifficultyType::Vine,
                                 DifficultyType::Nil,    DifficultyType::Swarm,
                                 DifficultyType::Chase};
    const auto& cards = question.Cards;
    if (question.About == RoguelikeOffers::Topic::Rune)
        for (DifficultyType rune : Mild)
            for (std::size_t i = 0; i < cards.size(); ++i)
                if (cards[i]->StringValue == NameOf(rune))
                    return static_cast<int>(i);
    int chosen = 0;
    do
        chosen = taste.Next(static_cast<int>(cards.size()));
    while (cards[static_cast<std::size_t>(chosen)]->IsHardMode && cards.size() > 1);
    return chosen;
}

void TakeRewards(Random& taste)
{
    RoguelikeRewards rewards(Player());
    for (RoguelikeRewards::CheckType parcel : rewards.Parcels())
        if (rewards.IsOpen(parcel))
            rewards.Take(parcel, taste.Item(rewards.Options(parcel)));
}

// Whatever he can pay, until nothing is left.
void GoShopping()
{
    Player().World.RefreshShop(false);
    for (int i = 0; i < std::ssize(Player().Belongings().ShopItems); ++i)
        if (const auto card = Player().World.BuyShopItem(i);
            card && card->SpellType == WorldMapSpellType::Gem)
            Player().Belongings().Gems += WorldMapSession::GemsOf(*card);
}

// The cheapest level each time.
void SpendGems()
{
    for (bool hasBought = true; hasBought;)
    {
        std::vector<TrapType> traps = Run().RoguelikeTrapLevels.Keys();
        std::ranges::stable_sort(traps, {},
                                 [](TrapType trap) { return Run().GetRoguelikeTrapLevel(trap); });
        hasBought = std::ranges::any_of(
            traps, [](TrapType trap) { return TrapMastery::ProcessTrapUpgrade(trap, 1); });
    }
}

// How many stages he wins.
int Go(const RoguelikeKitData& kit, int seed, const Settings& settings,
       std::map<std::string, Tally>& stages)
{
    UserProfile::MakeEmpty(-1);
    Run().InitRoguelikeMode(kit.Index, 0);
    Run().RoguelikeStartSeed = Run().RoguelikeSeed = seed;
    Random taste(seed);
    for (int won = 0; won < RoguelikeRun::StageCount; ++won)
    {
        while (const auto question = RoguelikeOffers(Player()).Next())
            question->Answer(Choose(*question, taste));
        GoShopping();
        while (const auto question = RoguelikeOffers(Player()).Next())
            question->Answer(Choose(*question, taste));
        SpendGems();

        const StageData& stage = *Run().CurrentRoguelikeStageInfo()->StageData();
        BattleRoad::Choose(stage);
        std::vector<TrapType> belt = Player().Stage.Deck();
        std::erase(belt, TrapType::Count);
        Outcome outcome;
        PlayWithBelt(stage, settings, belt, seed + won, outcome);
        for (const std::string& name :
             {Format("stage {0}", won + 1), Format("stage {0} {1}", won + 1, stage.UniqueID)})
        {
            ++stages[name].Runs;
            stages[name].Won += outcome.Wins;
        }
        if (!Run().CurrentRoguelikeStageInfo()->IsCleared())
            return won;
        TakeRewards(taste);
    }
    return RoguelikeRun::StageCount;
}
} // namespace

void PlayRuns(const Settings& settings)
{
    std::map<std::string, Tally> stages, relics;
    Tally all;
    for (const RoguelikeKitData* kit : RoguelikeDataManager::GetAllRoguelikeKitData())
    {
        Tally ofKit;
        for (int run = 0; run < settings.Runs; ++run)
        {
            const int won = Go(*kit, settings.Seed + 100 * run, settings, stages);
            ofKit.Add(won);
            all.Add(won);
            for (const std::string& relic : Run().RelicItemCount.Keys())
                relics[relic].Add(won);
        }
        ofKit.Print(kit->Index);
        std::fflush(stdout);
    }
    all.Print("all");
    for (const auto& [stage, tally] : stages)
        std::printf("%-34s won %d of %d\n", stage.c_str(), tally.Won, tally.Runs);
    for (const auto& [relic, tally] : relics)
        tally.Print(relic);
}
