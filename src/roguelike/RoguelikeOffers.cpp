/*
 * Works out the one question that a run has to put next, and packs its cards together with a
 * closure that carries out the answer. Next tries the askers in a fixed order and stops at the
 * first that has something to ask. Whatever is drawn comes from a generator made anew from the
 * run's Seed, so asking twice without an answer draws the same cards. An answer writes to the run
 * and saves, after which Next has to be asked afresh.
 */
#include "roguelike/RoguelikeOffers.h"

#include "data/DataManager.h"
#include "data/progress/DifficultyData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "engine/core/Contains.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "roguelike/RoguelikeConstants.h"

using Asked = std::optional<RoguelikeOffers::Question>;

namespace
{
WorldMapCard Card(WorldMapTileItem card)
{
    return std::make_shared<WorldMapTileItem>(std::move(card));
}

// Takes some by lot, each one once.
template <class T> std::vector<T> Draw(Random& random, std::vector<T> all, int count)
{
    std::vector<T> drawn;
    // Ends early when nothing is left: of five with a count of 3 it takes three, of two it takes
    // both. A count of zero or less gives an empty list.
    for (; count > 0 && !all.empty(); --count)
    {
        const auto place = all.begin() + random.Next(static_cast<int>(all.size()));
        drawn.push_back(std::move(*place));
        all.erase(place);
    }
    return drawn;
}

// About what the table says, in fives.
int SoulFragmentsOf(const DifficultyData& rune, Random& random)
{
    constexpr float Least = 0.7f, Most = 1.3f;
    constexpr int Step = 5;
    const auto usual = static_cast<float>(rune.SoulFragmentRewards.front());
    // A usual 52 gives the bounds 36 and 67; a lot of 58 is then cut to 55 by the integer
    // division. Rounding goes down, so 36 becomes 35, a little under the least.
    const int least = static_cast<int>(usual * Least), end = static_cast<int>(usual * Most);
    return (least < end ? random.Next(least, end) : least) / Step * Step;
}
} // namespace

RoguelikeOffers::RoguelikeOffers(UserProfile& profile) : _profile(profile), _run(profile.Stage.Run)
{}

Asked RoguelikeOffers::Next() const
{
    // The order counts. Held relics are settled first; the stage comes before the consolation,
    // which wants the cursor at 0, and before the runes, which are written into the present stage.
    for (auto ask : {&RoguelikeOffers::AskOfRelicsHeld, &RoguelikeOffers::AskForStage,
                     &RoguelikeOffers::GiveConsolation, &RoguelikeOffers::AskForRune})
        if (Asked question = (this->*ask)())
            return question;
    return std::nullopt;
}

void RoguelikeOffers::Finish() const
{
    // The number itself is thrown away. The call is there for the run's own randomness: without it
    // two questions in a row, such as two runes for one stage, would be drawn from the same seed.
    _run.GetRandom(0, 1, true);
    _profile.Save();
}

// ------------------------------------------------------------------------------------- the stage

std::vector<std::string> RoguelikeOffers::StageCandidates(Random& random) const
{
    using namespace RoguelikeConstants;
    // The band belongs to the stage to come: with the cursor at 0 it is {4, 6}. The index isn't
    // checked here; AskForStage turns away whatever lies past StageCount, so a longer run needs
    // more bands too.
    const DifficultyBand band =
        BaseDifficultyTable[static_cast<std::size_t>(_run.StageCursor() + 1)];
    std::vector<std::string> available, chosen;
    for (const auto* stage : RoguelikeDataManager::GetAllRoguelikeStagePoolData())
        if (stage->BaseDifficulty >= band.Min && stage->BaseDifficulty <= band.Max)
            available.push_back(stage->StageUniqueID);

    // These two lie beyond all bands.
    constexpr std::pair<const char*, float> Special[] = {{"DimensionalDepths", 49},
                                                         {"Labyrinth", 29}};
    for (const auto& [stage, chance] : Special)
        if (random.PercentUpTo(chance) && DataManager::GetStageData(stage))
        {
            // Taken out of the common pool as well, or Draw could offer the same stage a second
            // time.
            std::erase(available, stage);
            chosen.emplace_back(stage);
        }
    // Special stages use up places: with both of them one common stage is drawn, with none three.
    const int missing = StageOptionCount - static_cast<int>(chosen.size());
    for (std::string& stage : Draw(random, std::move(available), missing))
        chosen.push_back(std::move(stage));
    return chosen;
}

Asked RoguelikeOffers::AskForStage() const
{
    const RoguelikeStageInfo* present = _run.CurrentStageInfo();
    const int next = _run.StageCursor() + 1;
    // No question while the present stage is still to be won, nor after the last one. A run
    // without any stage passes, and so gets its first.
    if ((present && !present->IsCleared()) || next >= RoguelikeRun::StageCount)
        return std::nullopt;

    // One generator serves the candidates and then the hard mode. Another order or number of draws
    // would change what a saved run is offered.
    Random random(_run.Seed);
    std::vector<WorldMapCard> cards;
    for (const std::string& stage : StageCandidates(random))
        cards.push_back(Card(
            {.StageUniqueID = stage, .IntValue = RoguelikeConstants::GetStageRuneCount(next)}));
    // Has to come before the hard mode is given out, which needs a card to pick.
    if (cards.empty())
        return std::nullopt;
    // The cards are shared pointers, so the mark also holds for the copies in the question and in
    // its answer.
    random.Item(cards)->IsHardMode = true;
    // The answer keeps a copy of this object, which may be gone by then. The copy only holds
    // references, so the profile itself has to outlive the question.
    return Question{
        Topic::Stage, "@UI_Roguelike_StageSelection", cards, [offers = *this, cards](int chosen) {
            const WorldMapCard& card = cards[static_cast<std::size_t>(chosen)];
            // This answer goes without Finish: the seed is peeked for the chosen stage and handed
            // over with it, and the saving is done below.
            offers._run.SetNextStage(*card, offers._run.PeekNextStageSeed(card->StageUniqueID));
            offers._profile.Belongings().TileInventory.push_back(card);
            offers._profile.Save();
        }};
}

// --------------------------------------------------------------------------------------- relics

std::vector<std::string> RoguelikeOffers::ObtainableRelics(RuneRarityType rarity) const
{
    std::vector<std::string> relics;
    for (const auto& [key, relic] : *RoguelikeDataManager::GetRelicItemDatas())
        if ((rarity == RuneRarityType::Count || relic.RarityType == rarity) &&
            _run.IsRelicObtainable(relic))
            relics.push_back(key);
    return relics;
}

Asked RoguelikeOffers::AskOfRelicsHeld() const
{
    // A key that finds no trap to offer doesn't block the rest: the other relics are still looked
    // at.
    if (_run.PickSingleRelicItem("Common_ArmoryKey"))
        if (Asked question = AskForTrap())
            return question;
    if (_run.PickSingleRelicItem("Uncommon_TwinTrinkets"))
        if (Asked question = AskForRelic("Uncommon_TwinTrinkets", RuneRarityType::Common))
            return question;
    if (_run.PickSingleRelicItem("Common_RerollDie") && _run.HasRelicToExchange())
        return AskForRelic("Common_RerollDie", RuneRarityType::Count, _run.LastGetRelicIndex);
    return std::nullopt;
}

// One of these relics is spent a little with it, and another one may be given up.
Asked RoguelikeOffers::AskForRelic(RelicName spent, RuneRarityType rarity,
                                   std::string_view givenUp) const
{
    std::vector<std::string> relics = ObtainableRelics(rarity);
    // Neither the relic that is given up nor the one that pays for it may be among the cards, or
    // the exchange could hand back the same thing.
    std::erase(relics, givenUp);
    std::erase(relics, spent);
    if (!givenUp.empty())
        std::erase(relics, "Uncommon_MimickingMirror"); // it would copy what is given up
    Random random(_run.Seed);
    std::vector<WorldMapCard> cards;
    // Each crystal ball adds a card: with two of them it is 3 + 2 = 5, if so many relics are
    // obtainable.
    for (const std::string& relic :
         Draw(random, std::move(relics),
              RoguelikeConstants::RewardOptionCount + _run.GetRelicItemCount("Common_CrystalBall")))
        cards.push_back(Card({.StringValue = relic}));
    if (cards.empty())
        return std::nullopt;
    const RelicItemData* leaving = RoguelikeDataManager::GetRelicItemData(givenUp);
    const std::string title = leaving ? TextManager::Format("@UI_Roguelike_Exchange",
                                                            TextManager::GetText(leaving->Name()))
                                      : "@UI_Roguelike_SelectRelic";
    // The name of what is given up is copied into a string, since the view may point into the run,
    // which the answer changes.
    return Question{Topic::Relic, title, cards,
                    [offers = *this, cards, spent, givenUp = std::string(givenUp)](int chosen) {
                        RelicItem& giver = *offers._run.PickSingleRelicItem(spent);
                        // One use is paid: from 2 it falls to 1 and the giver stays in force, from
                        // 1 it falls to 0 and the giver is disabled. It is paid before relics are
                        // removed or added, so the reference isn't needed after that.
                        giver.StatusValue = std::max(giver.StatusValue - 1, 0.f);
                        giver.Disabled = giver.StatusValue < 1;
                        if (!givenUp.empty())
                            offers._run.RemoveSingleRelicItem(givenUp);
                        offers._run.AddRelicItem(
                            cards[static_cast<std::size_t>(chosen)]->StringValue);
                        offers.Finish();
                    }};
}

Asked RoguelikeOffers::AskForTrap() const
{
    Random random(_run.Seed);
    std::vector<TrapType> traps;
    // First one trap by lot from each category, then the cards from among these, so no two cards
    // share a category. Empty categories are left out, as there is nothing to pick from.
    for (const auto& [category, available] :
         RoguelikeDataManager::GetRoguelikeAvailableTrapPerCategory(
             _run.TrapLevels.Keys(), _run.GetRelicItemLevel("Rare_BlessingofMidas") > 0))
        if (!available.empty())
            traps.push_back(random.Item(available));
    std::vector<WorldMapCard> cards;
    for (TrapType trap : Draw(random, traps, RoguelikeConstants::RewardOptionCount))
        cards.push_back(Card({.IntValue = -1, .StringValue = std::string(NameOf(trap))}));
    if (cards.empty())
        return std::nullopt;
    return Question{
        Topic::Trap, "@UI_Roguelike_SelectTrap", cards, [offers = *this, cards](int chosen) {
            // The card carries the trap by name. The result is used unchecked because the name was
            // written by NameOf above.
            offers._run.GainTrap(
                *FindValue<TrapType>(cards[static_cast<std::size_t>(chosen)]->StringValue));
            // One trap uses up the whole key, whereas AskForRelic counts a StatusValue down.
            offers._run.PickSingleRelicItem("Common_ArmoryKey")->Disabled = true;
            offers.Finish();
        }};
}

// For a run that was lost late, the next one begins with a relic.
Asked RoguelikeOffers::GiveConsolation() const
{
    const std::vector<std::string> relics = ObtainableRelics(RuneRarityType::Common);
    // Only at the first stage, and once in a run: with two rewards pending, one is given now and
    // ReceivedDefeatRelic leaves the other for a later run.
    if (_run.StageCursor() != 0 || _run.PendingCommonRelicRewards < 1 || _run.ReceivedDefeatRelic ||
        relics.empty())
        return std::nullopt;
    const std::string relic = Random(_run.Seed).Item(relics);
    return Question{Topic::Gift,
                    "@UI_Roguelike_DefeatRunRandomReward",
                    {Card({.StringValue = relic})},
                    [offers = *this, relic](int) {
                        // The number of the card is ignored, since there is only one.
                        offers._run.AddRelicItem(relic);
                        --offers._run.PendingCommonRelicRewards;
                        offers._run.ReceivedDefeatRelic = true;
                        offers.Finish();
                    }};
}

// ---------------------------------------------------------------------------------------- runes

Asked RoguelikeOffers::AskForRune() const
{
    const RoguelikeStageInfo* stage = _run.CurrentStageInfo();
    const int taken = stage ? static_cast<int>(stage->DifficultyRunes.Size()) : 0;
    // A stage with a RuneCount of 0 asks nothing. With 2 it asks while 0 or 1 are taken, and the
    // title then says (1/2) or (2/2).
    if (!stage || stage->IsCleared() || taken >= stage->RuneCount)
        return std::nullopt;

    std::vector<const DifficultyData*> runes;
    // Runes without rewards are skipped because SoulFragmentsOf reads the first entry unchecked,
    // and those already taken because each counts once for a stage.
    for (int i = 0; i < static_cast<int>(DifficultyType::Count); ++i)
        if (const auto* rune = DataManager::GetDifficultyData(static_cast<DifficultyType>(i));
            rune && !rune->SoulFragmentRewards.empty() &&
            !stage->DifficultyRunes.Contains(rune->Type))
            runes.push_back(rune);
    Random random(_run.Seed);
    std::vector<WorldMapCard> cards;
    // CardArtIndex carries the soul fragments here. They are drawn with the card and read back by
    // the answer, so the amount is settled before the choice.
    for (const auto* rune : Draw(random, runes, RoguelikeConstants::RewardOptionCount))
        cards.push_back(Card({.CardArtIndex = SoulFragmentsOf(*rune, random),
                              .StringValue = std::string(NameOf(rune->Type))}));
    if (cards.empty())
        return std::nullopt;

    std::string title = TextManager::GetLocalizedText("@UI_Roguelike_RuneSelection");
    if (stage->RuneCount > 1)
        title += Format(" ({0}/{1})", taken + 1, stage->RuneCount);
    return Question{Topic::Rune, title, cards, [offers = *this, cards](int chosen) {
                        const WorldMapTileItem& card = *cards[static_cast<std::size_t>(chosen)];
                        const DifficultyType rune = *FindValue<DifficultyType>(card.StringValue);
                        // The stage is looked up again when the answer comes, instead of keeping
                        // the pointer from the time of asking.
                        RoguelikeStageInfo& present = *offers._run.CurrentStageInfo();
                        present.DifficultyRunes[rune] = 1;
                        present.DifficultySoulFragments[rune] = card.CardArtIndex;
                        offers.Finish();
                    }};
}
