/*
 * Works out what a won stage offers and hands over what the player picks, without storing the
 * offers. Options goes through OptionsAfter to Draw, which makes a seed from the stage, the parcel
 * and the number of the draw, and lets Traps, Charms or Relics pick from a shuffled list. So the
 * same state of the run gives the same offer again, and only the reroll count has to be kept. Take
 * and Reroll change the run and save the profile. The object points into the run's list of stages,
 * so it must not outlive a change that moves the entries there.
 */
#include "roguelike/RoguelikeRewards.h"

#include "data/DataManager.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"
#include "engine/math/Random.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "roguelike/RoguelikeConstants.h"

#include <algorithm>
#include <limits>

using Choice = std::vector<RoguelikeRewards::Option>;

// The relic is looked at first and the charm before the trap, because a charm's option has its
// trap set too and would otherwise show as the trap alone.
ItemFace RoguelikeRewards::Option::Face() const
{
    return !Relic.empty() ? ItemFace::OfRelic(Relic)
           : Charm >= 0   ? ItemFace::OfCharm(Trap, Charm)
                          : ItemFace::Of(Trap);
}

RoguelikeRewards::RoguelikeRewards(UserProfile& profile)
    : _profile(profile), _run(profile.Stage.Run)
{
    // There is no break, so a later cleared stage replaces an earlier one. With none cleared
    // _stage stays null, and the parcels come out empty.
    for (RoguelikeStageInfo& stage : _run.StageInfos)
        if (stage.IsCleared())
            _stage = &stage;
}

std::vector<RoguelikeRewards::CheckType> RoguelikeRewards::Parcels() const
{
    using enum CheckType;
    if (!_stage)
        return {};
    return _stage->IsHardMode ? std::vector{Trap, Charm, Relic, Relic2}
                              : std::vector{Trap, Charm, Relic};
}

RoguelikeRewards::Option RoguelikeRewards::Taken(CheckType parcel) const
{
    if (!_stage || !_stage->CheckRewarded(parcel))
        return {};
    switch (parcel)
    {
    case CheckType::Trap:
        return {.Trap = _stage->RewardTrap};
    case CheckType::Charm:
        return {.Trap = _stage->RewardCharmTrapType, .Charm = _stage->RewardCharmIndex};
    case CheckType::Relic:
        return {.Relic = _stage->RewardRelicIndex};
    default:
        return {.Relic = _stage->RewardRelicIndex2};
    }
}

// Options are empty when the parcel was taken, but also when the draw found nothing of use. Both
// count as closed, so a parcel with nothing to give doesn't keep HasPendingRewards true.
bool RoguelikeRewards::IsOpen(CheckType parcel) const { return !Options(parcel).empty(); }

bool RoguelikeRewards::HasPendingRewards() const
{
    return std::ranges::any_of(Parcels(), [this](CheckType parcel) { return IsOpen(parcel); });
}

int RoguelikeRewards::Gems() const
{
    return _stage ? RoguelikeRun::CalcGems(_stage->Gem, _stage->StageIndex) : 0;
}

// -------------------------------------------------------------------------------------- contents

Choice RoguelikeRewards::Options(CheckType parcel) const
{
    return OptionsAfter(parcel, _run.GetRerollCount(parcel));
}

// Who pays for others gets others, so draws that bring the same again are passed over.
Choice RoguelikeRewards::OptionsAfter(CheckType parcel, int rerolls) const
{
    // This many draws in a row without a change end the search. The last offer that did differ is
    // then returned, even if fewer rerolls were reached than asked for.
    constexpr int Attempts = 30;
    // A charm for the new trap has only joined the others, and makes no difference beside them.
    const auto seenBefore = [this](Choice options) {
        const auto isNew = [this](const Option& one) { return one.Trap == _stage->RewardTrap; };
        // If the whole offer is for the new trap, it stays as it is. Erasing it would leave two
        // different offers both empty, and they would pass for the same.
        if (!std::ranges::all_of(options, isNew))
            std::erase_if(options, isNew);
        return options;
    };
    // Each call replays the rerolls from draw 0. With rerolls = 1, if draw 1 brings the same
    // things as draw 0 in another order, it is skipped and draw 2 becomes the first reroll. The
    // comparison is with the offer just before, so things from an older one may come back.
    Choice options = Draw(parcel, 0);
    for (int number = 1, same = 0; rerolls > 0 && same < Attempts; ++number)
        if (Choice others = Draw(parcel, number);
            std::ranges::is_permutation(seenBefore(others), seenBefore(options)))
            ++same;
        else
        {
            options = std::move(others);
            same = 0;
            --rerolls;
        }
    return options;
}

Choice RoguelikeRewards::Draw(CheckType parcel, int number) const
{
    constexpr std::uint32_t PerReroll = 100, PerParcel = 5000;
    if (!_stage || _stage->CheckRewarded(parcel))
        return {};
    // Unsigned, so that a large sum wraps round instead of overflowing a signed int. With
    // StageSeed 7, draw 2 of a parcel whose enum value is 1 gets 7 + 200 + 5000 = 5207.
    const int seed = static_cast<int>(static_cast<std::uint32_t>(_stage->StageSeed) +
                                      PerReroll * static_cast<std::uint32_t>(number) +
                                      PerParcel * static_cast<std::uint32_t>(parcel));
    switch (parcel)
    {
    case CheckType::Trap:
        return Traps(seed);
    case CheckType::Charm:
        return Charms(seed);
    case CheckType::Relic:
        return Relics(seed, _stage->RewardRelicRarity);
    default:
        return Relics(seed, _stage->RewardRelicRarity2);
    }
}

// All there is stands in an order that only the seed gives, and the first that are of use come out.
// So taking something out of one parcel leaves the others as the player has seen them.
template <class T> static void Shuffle(std::vector<T>& all, int seed)
{
    Random(RoguelikeRun::GetRandomFromSeed(seed, 0, 0, std::numeric_limits<int>::max()))
        .Shuffle(all);
}

// One from each shelf that has something left.
Choice RoguelikeRewards::Traps(int seed) const
{
    std::vector<TrapType> all = DataManager::GetTrapDatas().Keys();
    Shuffle(all, seed);
    Choice traps;
    // The search runs through the shuffled list, not the shelf: if the order is C, A, B and the
    // shelf has B and A, A comes out. A shelf with no match adds nothing.
    for (const auto& [category, available] :
         RoguelikeDataManager::GetRoguelikeAvailableTrapPerCategory(
             _run.TrapLevels.Keys(), _run.GetRelicItemLevel("Rare_BlessingofMidas") > 0))
        if (const auto first = std::ranges::find_first_of(all, available); first != all.end())
            traps.push_back({.Trap = *first});
    // The shelves come in the order of their container, so the picks are mixed once more, again by
    // the seed alone.
    Random(seed).Shuffle(traps);
    return traps;
}

// For traps that have none on them yet, and one for each of them at most; for the new trap last.
Choice RoguelikeRewards::Charms(int seed) const
{
    // Charms that can't be offered are shuffled too. Filtering them out first would change the
    // order of the rest whenever the run changes.
    Choice all, charms;
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        for (int i = 0; i < std::ssize(trap.CharmDatas); ++i)
            all.push_back({.Trap = type, .Charm = i});
    Shuffle(all, seed);
    // Stable, so both groups keep their shuffled order. Charms for a trap taken a moment ago can
    // then only fill places that the others leave free.
    std::ranges::stable_partition(
        all, [this](const Option& charm) { return charm.Trap != _stage->RewardTrap; });
    // A charm must belong to a trap the run has, with no active charm on it, and be neither
    // unlocked nor outdone. From a shuffled A2, B0, A1, the last is dropped because A already has
    // its one.
    for (const Option& charm : all)
        if (std::ssize(charms) < RoguelikeConstants::RewardOptionCount &&
            _run.GetTrapLevel(charm.Trap) > 0 && _run.GetActiveCharm(charm.Trap) < 0 &&
            !_run.IsCharmUnlocked(charm.Trap, charm.Charm) &&
            !_run.IsCharmOutdone(charm.Trap, charm.Charm) &&
            std::ranges::none_of(charms, [&](auto& one) { return one.Trap == charm.Trap; }))
            charms.push_back(charm);
    return charms;
}

Choice RoguelikeRewards::Relics(int seed, RuneRarityType rarity) const
{
    auto all = RoguelikeDataManager::GetRelicItemDatas(rarity);
    Shuffle(all, seed);
    // Last comes what is for the new trap.
    std::ranges::stable_partition(all, [this](const RelicItemData* relic) {
        // Count stands for a relic that is tied to no single trap. It is tested by itself, since
        // RewardTrap may hold the same value while no trap was taken.
        const TrapType trap = relic->IsRelicForSpecificTrap();
        return trap == TrapType::Count || trap != _stage->RewardTrap;
    });
    // A die can exchange what comes out of the other parcel.
    const auto isOfUse = [this](const RelicItemData& relic) {
        return _run.IsRelicObtainable(relic) ||
               (_stage->IsHardMode && relic.Index == "Common_RerollDie");
    };
    Choice relics;
    // Counted afresh on each draw, so a crystal ball from one relic parcel lets the other show one
    // more, if enough are left.
    const int wanted =
        RoguelikeConstants::RewardOptionCount + _run.GetRelicItemCount("Common_CrystalBall");
    // Relics that the run has already are passed over, so what was taken from one relic parcel
    // drops out of the other, and the next in the order moves up.
    for (const RelicItemData* relic : all)
        if (std::ssize(relics) < wanted && isOfUse(*relic) &&
            _run.GetRelicItemCount(relic->Index) < 1)
            relics.push_back({.Relic = relic->Index});
    return relics;
}

// ---------------------------------------------------------------------------------------- taking

void RoguelikeRewards::Take(CheckType parcel, const Option& option)
{
    // A second call for the same parcel does nothing. The option itself isn't checked, so it has
    // to come from Options of this parcel.
    if (!_stage || _stage->CheckRewarded(parcel))
        return;
    switch (parcel)
    {
    case CheckType::Trap:
        // The assignment inside the call also notes the choice on the stage, where Taken reads it
        // later. For a trap it also moves the new trap's charms and relics to the end of the other
        // parcels.
        _run.GainTrap(_stage->RewardTrap = option.Trap);
        break;
    case CheckType::Charm:
        _run.UnlockCharm(option.Trap, option.Charm);
        _stage->RewardCharmTrapType = option.Trap;
        _stage->RewardCharmIndex = option.Charm;
        break;
    case CheckType::Relic:
        _run.AddRelicItem(_stage->RewardRelicIndex = option.Relic);
        break;
    default:
        _run.AddRelicItem(_stage->RewardRelicIndex2 = option.Relic);
    }
    // The count belongs to the run and not to the stage. Without the reset, the next stage's
    // parcel of this kind would start with these rerolls and their higher count in the price.
    _run.ResetRerollCount(parcel);
    _profile.Save();
}

int RoguelikeRewards::RerollCost(CheckType parcel) const
{
    return RoguelikeConstants::GetRerollCost(_run.GetRerollCount(parcel));
}

int RoguelikeRewards::OthersFor(CheckType parcel) const
{
    // Looks one reroll ahead without paying. If A, B, C lie there and B, C, D would follow, the
    // answer is 1. When the search finds no other draw, next equals present and the answer is 0,
    // which keeps CanReroll from taking gold for nothing.
    const Choice present = Options(parcel);
    const Choice next = OptionsAfter(parcel, _run.GetRerollCount(parcel) + 1);
    return static_cast<int>(std::ranges::count_if(
        next, [&](const Option& option) { return !Contains(present, option); }));
}

bool RoguelikeRewards::CanReroll(CheckType parcel) const
{
    return _profile.Belongings().ShopGold >= RerollCost(parcel) && OthersFor(parcel) > 0;
}

bool RoguelikeRewards::Reroll(CheckType parcel)
{
    if (!CanReroll(parcel))
        return false;
    // Pay before counting: RerollCost reads the count, so the other order would charge the price
    // of the following reroll.
    _profile.Belongings().SpendShopGold(RerollCost(parcel));
    _run.IncrementRerollCount(parcel);
    _profile.Save();
    return true;
}
