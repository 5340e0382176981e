/*
 * Fills a vault by two rolls of one Random seeded with the stage: a weighted row, picked by the
 * stage cursor, gives fragments or a rarity, and then a relic is drawn from those the run can
 * still use. GameManager's OfferedRelics is both read and added to, so a later draw sees what
 * earlier ones took.
 */
#include "battle/decorations/treasures/RunVault.h"

#include "battle/control/GameManager.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

#include <algorithm>

namespace
{
struct Chance
{
    // A share of its row's sum, not of 1: the third row's 1, 0.2 and 0.1 add up to 1.3.
    float Weight;
    RuneRarityType Rarity; // Count: fragments
    int Least = 0, Most = 0;
};
using enum RuneRarityType;

// By the stages that are won already; later ones are as rich as the last.
const std::vector<std::vector<Chance>> Chances = {
    {{0.2f, Common}},
    {{1, Count, 200, 250}, {0.2f, Common}},
    {{1, Count, 300, 350}, {0.2f, Common}, {0.1f, Uncommon}},
    {{1, Count, 400, 450}, {0.2f, Uncommon}, {0.1f, Rare}},
    {{1, Count, 500, 550}, {0.2f, Rare}, {0.1f, Unique}},
};

std::string DrawRelic(RuneRarityType rarity, const UserProfile& profile, Random& random)
{
    std::set<std::string>& offered = GameManager::Instance()->OfferedRelics;
    auto relics = RoguelikeDataManager::GetRelicItemDatas(rarity);
    std::erase_if(relics, [&](const RelicItemData* relic) {
        return profile.Stage.Run.GetRelicItemLevel(relic->Index) > 0 ||
               offered.contains(relic->Index) || !profile.Stage.Run.IsRelicObtainable(*relic) ||
               std::ranges::any_of(offered, [relic](const std::string& other) {
                   return RoguelikeRun::SpoilEachOther(relic->Index, other);
               });
    });
    // Falls to the next poorer rarity until Common, where an empty name ends the search. This
    // needs the rarities in rising order without gaps.
    if (relics.empty()) // nobody locks up nothing
        return rarity == Common
                   ? std::string()
                   : DrawRelic(static_cast<RuneRarityType>(static_cast<int>(rarity) - 1), profile,
                               random);
    const RelicItemData* relic = random.Item(relics);
    // Noted before it is returned, so the next draw leaves out this relic and those it would
    // spoil.
    offered.insert(relic->Index);
    return relic->Index;
}
} // namespace

RunVault RunVault::Draw(const UserProfile& profile)
{
    const RoguelikeStageInfo* stage = profile.Stage.Run.CurrentStageInfo();
    Random random(stage ? stage->StageSeed : 0);
    // A cursor of 7 ends up in the fifth row, one below zero in the first.
    const auto cursor = static_cast<std::size_t>(std::max(profile.Stage.Run.StageCursor(), 0));
    const std::vector<Chance>& chances = Chances[std::min(cursor, Chances.size() - 1)];
    float sum = 0;
    for (const Chance& chance : chances)
        sum += chance.Weight;
    float drawn = random.Range(0, sum);
    for (const Chance& chance : chances)
    {
        // With weights 1, 0.2 and 0.1, a draw of 1.25 leaves 0.25 and then 0.05, which picks
        // Uncommon. The last entry takes whatever rounding leaves over.
        if (drawn >= chance.Weight && &chance != &chances.back())
        {
            drawn -= chance.Weight;
            continue;
        }
        if (chance.Rarity == Count)
            return {random.Next(chance.Least, chance.Most), {}};
        return {0, DrawRelic(chance.Rarity, profile, random)};
    }
    return {};
}
