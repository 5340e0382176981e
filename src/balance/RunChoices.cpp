#include "balance/RunChoices.h"

#include "balance/Campaign.h"
#include "balance/Strengths.h"
#include "data/DataManager.h"
#include "data/progress/SigilData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "engine/core/Contains.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <algorithm>

namespace
{
float DamageOf(TrapType trap)
{
    constexpr float Difficulty = 8; // about that of a run's middle
    return Strengths::Of(trap, Difficulty);
}

// Who has little that hurts needs that first; then others may help it.
float WorthOf(TrapType trap)
{
    constexpr int EnoughStrikers = 3;
    const std::vector<TrapType> owned = Profile().Stage.Run.TrapLevels.Keys();
    const auto strikers =
        std::ranges::count_if(owned, [](TrapType own) { return DamageOf(own) > 0; });
    return std::max(DamageOf(trap), strikers < EnoughStrikers ? 0 : Strengths::OfHelp(trap));
}

// A relic for one trap is worth what the trap is; most others are alike.
float WorthOfRelic(std::string_view relic)
{
    constexpr float Usual = 3, Great = 6, None = 0.1f;
    constexpr RelicName Best[] = {
        "Uncommon_TwinTrinkets",     "Uncommon_WaveStipend", "Rare_TinkerersBud",
        "Rare_CommonersCrate",       "Rare_OverkillShard",   "Common_SecondChance",
        "Common_AnimaDynamo",        "Common_CreditCard",    "Rare_BlessingofMidas",
        "Uncommon_ImbuedBlueprints", "Common_AlchemyCore"};
    // They ask for consumables, for a player who builds around them, or for more than they give.
    constexpr RelicName Worst[] = {
        "Rare_HeartofGold",    "Rare_InfernalDrink",       "Rare_ChaoticBlueprint",
        "Rare_QuietHorn",      "Rare_IllicitPermit",       "Rare_WarriorsUrn",
        "Rare_LoneWolfBadge",  "Common_GrimMirror",        "Uncommon_HoardersHandbook",
        "Uncommon_Replicator", "Uncommon_WarlordsCompass", "Uncommon_DwarvenExpeditionPact"};
    const RelicItemData* data = RoguelikeDataManager::GetRelicItemData(relic);
    const TrapType trap = data ? data->IsRelicForSpecificTrap() : TrapType::Count;
    return Contains(Worst, relic)    ? None
           : Contains(Best, relic)   ? Great
           : trap != TrapType::Count ? WorthOf(trap)
                                     : Usual;
}

// The risk that one takes for more pay, the least first. 0: he would rather not.
float WorthOfRune(DifficultyType rune)
{
    constexpr std::array Mild = {
        DifficultyType::Chase,  DifficultyType::Swarm,  DifficultyType::Nil,   DifficultyType::Vine,
        DifficultyType::Anchor, DifficultyType::Scythe, DifficultyType::Breeze};
    const auto place = std::ranges::find(Mild, rune);
    return place == Mild.end() ? 1 : 10 * static_cast<float>(place - Mild.begin() + 1);
}

// Neither the hard stage nor one that grows, which pay more for their risk.
bool IsDaring(const WorldMapTileItem& card)
{
    const StageData* stage = DataManager::GetStageData(card.StageUniqueID);
    return card.IsHardMode || (stage && stage->IsRoguelikeExpansionMode);
}

float WorthOf(const WorldMapTileItem& card)
{
    if (!card.StageUniqueID.empty())
        return IsDaring(card) ? 0.1f : 1;
    if (const auto rune = FindValue<DifficultyType>(card.StringValue))
        return WorthOfRune(*rune);
    const auto trap = FindValue<TrapType>(card.StringValue);
    return trap ? WorthOf(*trap) : WorthOfRelic(card.StringValue);
}

float WorthOf(const RoguelikeRewards::Option& option)
{
    return option.Relic.empty() ? WorthOf(option.Trap) : WorthOfRelic(option.Relic);
}

// Nobody knows exactly what a thing is worth, and everybody likes some better.
template <class T, class Worth>
int ChooseBest(const std::vector<T>& things, Random& taste, const Worth& worthOf)
{
    constexpr float Least = 0.6f, Most = 1.6f;
    int best = 0;
    float most = 0;
    for (int i = 0; i < std::ssize(things); ++i)
        if (const float worth =
                worthOf(things[static_cast<std::size_t>(i)]) * taste.Range(Least, Most);
            worth > most)
        {
            most = worth;
            best = i;
        }
    return best;
}

// For so many soul fragments. 0: he has no use for it.
float WorthOf(const ShopItemData& ware)
{
    constexpr float Gems = 3, Sigil = 5;
    if (const SigilData* sigil = DataManager::GetSigilData(ware.StringValue))
        return Contains(Campaign::Sigils, ware.StringValue) &&
                       sigil->Cost <= Profile().Upgrade.GetEmptySigilSockets()
                   ? Sigil
                   : 0;
    if (const auto trap = FindValue<TrapType>(ware.StringValue)) // a charm for it
        return Profile().Stage.Run.GetActiveCharm(*trap) < 0 ? DamageOf(*trap) / 2 : 0;
    return ware.Category == ShopItemData::CategoryType::Card ? Gems
                                                             : WorthOfRelic(ware.StringValue);
}
} // namespace

int RunChoices::Choose(const std::vector<WorldMapCard>& cards, Random& taste)
{
    return ChooseBest(cards, taste, [](const WorldMapCard& card) { return WorthOf(*card); });
}

int RunChoices::Choose(const std::vector<RoguelikeRewards::Option>& options, Random& taste)
{
    return ChooseBest(options, taste,
                      [](const RoguelikeRewards::Option& option) { return WorthOf(option); });
}

std::vector<int> RunChoices::Wares()
{
    const Belongings& shop = Profile().Belongings();
    std::vector<std::pair<float, int>> wanted;
    for (int i = 0; const ShopItem& offer : shop.ShopItems)
    {
        const int place = i++, price = Profile().World.GetShopItemPrice(offer.ItemType);
        const ShopItemData* ware = shop.GetShopItemData(offer.ItemType);
        const float worth = ware && offer.RemainStocks > 0 ? WorthOf(*ware) : 0;
        if (worth >= 1 && price <= shop.ShopGold)
            wanted.emplace_back(-worth / static_cast<float>(std::max(price, 1)), place);
    }
    std::ranges::sort(wanted);
    std::vector<int> places;
    for (const auto& [worth, place] : wanted)
        places.push_back(place);
    return places;
}
