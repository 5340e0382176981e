// Which relics are of use to this player now. Others aren't offered.
#include "data/DataManager.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "profile/run/RoguelikeRun.h"

#include <algorithm>
#include <array>

namespace
{
// What it brings comes with won stages, and needs another stage in which to be of use.
bool ComesTooLate(const RelicItemData& relic, int wonStages)
{
    constexpr RelicName ForTheNextStage[] = {"Common_CrystalBall", "Common_SecretStash",
                                             "Common_EssenceExtractor", "Rare_CommonersCrate"};
    const int wins = RelicName(relic.Index) == "Common_UnidentifiedRelic"
                         ? static_cast<int>(relic.StatusValue)
                         : Contains(ForTheNextStage, relic.Index);
    return wins > 0 && wonStages + wins >= RoguelikeRun::StageCount;
}

// Some make more of consumables, and a run has only what its kit began with.
bool LacksConsumable(const RoguelikeKitData* kit, RelicName relic)
{
    using enum ConsumableTrapType;
    const auto packed = kit && !kit->Consumables.empty() ? kit->Consumables.front() : Count;
    if (relic == "Uncommon_HoardersHandbook")
        return packed != Snare && packed != Bomb;
    return packed == Count && (relic == "Common_GrimMirror" || relic == "Uncommon_Replicator");
}

// Some strengthen machines of which he may have none.
bool LacksMachine(const std::vector<TrapType>& deck, RelicName relic)
{
    using enum TrapType;
    constexpr TrapType Movers[] = {Push, Spring, Harpoon, Blackhole};
    const auto isOnWall = [](TrapType trap) {
        const TrapData* data = DataManager::GetTrapData(trap);
        return data && data->InstallOnWall;
    };
    if (relic == "Uncommon_PurpleWhip")
        return std::ranges::none_of(deck, [&](TrapType trap) { return Contains(Movers, trap); });
    return relic == "Uncommon_ChargedBrick" && std::ranges::none_of(deck, isOnWall);
}

// A second one of these does nothing more, or only harm.
bool IsEnoughOnce(RelicName relic)
{
    constexpr RelicName Single[] = {
        "Common_AbyssalHook",   "Common_FortificationCharm", "Common_GlacialBounty",
        "Common_GraspingMire",  "Common_PoisonersBarb",      "Common_SearingAmplifier",
        "Common_ThreeWaveWard", "Common_WhisperingSkull",    "Uncommon_ImbuedBlueprints",
        "Uncommon_OrbofChaos",  "Uncommon_WarlordsCompass",  "Uncommon_MassProductionLicense",
        "Rare_HeartofGold",     "Rare_IllicitPermit",        "Rare_QuietHorn",
        "Rare_WarriorsUrn"};
    return Contains(Single, relic);
}
} // namespace

bool RoguelikeRun::IsRelicObtainable(const RelicItemData& relic) const
{
    constexpr int TooManyForEmptyShelf = 10; // that one included
    const RelicName name = relic.Index;
    // It adds to triple blows, which only these deal.
    const bool lacksTripleBlows = name == "Uncommon_DazingPrism" &&
                                  GetRelicItemLevel("Uncommon_ShatteredMonocle") < 1 &&
                                  GetRelicItemLevel("Common_ExecutionersWhetstone") < 1;
    const bool isSpoilt = std::ranges::any_of(
        RelicItems, [&](const RelicItem& held) { return SpoilEachOther(name, held.Index()); });
    const bool isIdle =
        (name == "Common_RerollDie" && !HasRelicToExchange()) ||
        (name == "Uncommon_MimickingMirror" &&
         (LastGetRelicIndex.empty() || IsEnoughOnce(LastGetRelicIndex))) ||
        (GetRelicItemCount(name) > 0 && IsEnoughOnce(name)) ||
        (name == "Uncommon_MinimalistsHandbook" && RelicCount() + 1 >= TooManyForEmptyShelf) ||
        LacksMachine(Own.Deck, name) ||
        LacksConsumable(RoguelikeDataManager::GetRoguelikeKitData(SelectedKit), name);
    return !lacksTripleBlows && !isSpoilt && !isIdle && !ComesTooLate(relic, WonStages()) &&
           relic.IsObtainable(Slot().Progress());
}

bool RoguelikeRun::IsCharmOutdone(TrapType trapType, int charmIndex) const
{
    return std::ranges::any_of(HeldRelics(), [&](const RelicItem& held) {
        return Outdoes(held.Index(), trapType, charmIndex);
    });
}

// Both poison darts, and only the stronger poison counts.
bool RoguelikeRun::Outdoes(RelicName relic, TrapType trapType, int charmIndex)
{
    constexpr int FrogGland = 0;
    return relic == "Common_PoisonersBarb" && trapType == TrapType::Dart && charmIndex == FrogGland;
}

bool RoguelikeRun::SpoilEachOther(RelicName relic, RelicName other)
{
    constexpr RelicName Pairs[][2] = {
        {"Common_AbyssalHook", "Common_WhisperingSkull"}, // one hero comes along
        {"Rare_QuietHorn", "Common_BellofHaste"},         // the others live on wrath
        {"Rare_QuietHorn", "Rare_FuryRatchet"},
        {"Rare_WarriorsUrn", "Uncommon_HoardersHandbook"},    // it takes the bombs' place
        {"Rare_BlessingofMidas", "Common_EssenceExtractor"}}; // it needs harvesters
    return std::ranges::any_of(Pairs, [&](const auto& pair) {
        return std::ranges::is_permutation(pair, std::array{relic, other});
    });
}
