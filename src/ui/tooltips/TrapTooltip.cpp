/*
 * Puts together title, text and price of what is told about traps, their tiers and traits,
 * consumables, sales and empowerment. Whoever looks up data first returns an empty TooltipText if
 * there is none, which callers read as nothing to tell. Prices and counts come from the running
 * battle if there is one, otherwise they are worked out from the profile. Whatever still stands in
 * the way of a trait or tier is gathered apart and put below its description.
 */
#include "ui/tooltips/TrapTooltip.h"

#include "battle/control/GameManager.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/results/BattleMissions.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/tooltips/ItemFace.h"
#include "ui/tooltips/texts/Writing.h"

#include <cmath>

namespace
{
constexpr int FinalTier = GameConstants::TrapLastTier;

// What is of another kind than the text above it.
void AddPart(std::string& text, const std::string& words)
{
    // The extra break comes only between two parts that both have words, so callers can pass on
    // the result of a helper that had nothing to say.
    if (!text.empty() && !words.empty())
        text += "\n";
    AddLine(text, words);
}

// Without a profile a trap counts as level 1, so the comparisons with a needed level below still
// have a number to work with.
int Mastery(TrapType type)
{
    const UserProfile* profile = UserProfile::Instance();
    return profile ? profile->Upgrade.GetUpgradeLevel(type) : 1;
}

PriceCircumstances CircumstancesOf(TrapType type)
{
    if (const GameManager* battle = GameManager::Instance())
        return battle->GetPriceCircumstances(type);
    // No battle is running, so the counts and stats are those the profile alone gives. The profile
    // may be null here and is handed on as it is.
    UserProfile* profile = UserProfile::Instance();
    return BattleEconomy::PricesOf(type, GameStats::Compute(profile, nullptr), profile);
}

std::string DescribeCharm(TrapType type)
{
    const UserProfile* profile = UserProfile::Instance();
    // A negative index means that no charm is active; a missing profile is treated the same way,
    // and both end in an empty text.
    const int active = profile ? profile->Upgrade.GetActiveCharm(type) : -1;
    const ItemFace charm = active >= 0 ? ItemFace::OfCharm(type, active) : ItemFace();
    return charm ? Text("@UI_TrapTooltip_Charm") + ": " + charm.Name + "\n^R" + charm.Text
                 : std::string();
}

// Teleporters come in a number that grows with what the player knows of them.
std::string DescribeAllowance(TrapType type, int built)
{
    if (type != TrapType::Teleporter)
        return {};
    const UpgradeGroupData* upgrades = DataManager::GetUpgradeGroupData(type);
    const int more = upgrades ? upgrades->MoreTraps(Mastery(type)) : 0;
    // How many may still be built, not how many in all. Were the minimum 2 and the upgrades worth
    // 2 more, then 3 built would leave 1, and 5 built would give 0 instead of -1.
    return TextManager::Format(
        "@UI_CanBuildThisManyTraps",
        std::max(more + GameConstants::TeleporterTrapMinimumTrapCount - built, 0));
}

// Many of a kind cost more; the player hears of it before he has paid it.
std::string DescribeRise(const TrapData& trap, int price, const PriceCircumstances& at)
{
    std::string text;
    if (at.TrapCount >= at.TrapCountThreshold)
        text = TextManager::Format("@UI_TrapBeltTooltip_PricePenaltyDesc", at.TrapCountThreshold) +
               "\n" +
               TextManager::Format("@UI_TrapBeltTooltip_CurrentPricePenalty",
                                   TrapPrices::GetTrapPricePenalty(trap.Price, 0, at));
    // Only a battle can tell the price of the one after the next. Without it both prices are equal
    // and the line is left out; with it, 100 now and 120 afterwards adds the line, 100 and 100
    // does not.
    const GameManager* battle = GameManager::Instance();
    const int next = battle ? battle->PriceOf(trap.Type, 1) : price;
    if (next > price)
        text +=
            (text.empty() ? "" : "\n") + TextManager::Format("@UI_TrapBeltTooltip_NextPrice", next);
    return text;
}
} // namespace

int TrapTooltip::PriceOf(TrapType type)
{
    const GameManager* battle = GameManager::Instance();
    return battle ? battle->PriceOf(type)
                  : TrapPrices::GetTrapPrice(type, true, CircumstancesOf(type));
}

bool TrapTooltip::MissesFliers(const TrapData& trap)
{
    // Asks the template, so the answer is there before any such trap is built. A type without a
    // template is not said to miss fliers.
    const Trap* asked = Template::Get<Trap>("Trap_" + std::string(NameOf(trap.Type)));
    return asked && !asked->StrikesFliers();
}

std::string TrapTooltip::OfPlace(const TrapData& trap)
{
    return Text(trap.InstallOnWall ? "@UI_HangsInWalls" : "@UI_StandsOnFloor") +
           (MissesFliers(trap) ? " " + Text("@UI_MissesFliers") : "");
}

std::string TrapTooltip::OfChoice(TrapType type)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    return trap ? Format("{0} ${1:#,0}", OfPlace(*trap), PriceOf(type)) : std::string();
}

std::string TrapTooltip::OfAscension(TrapType type)
{
    const UserProfile* profile = UserProfile::Instance();
    // The text's key is made from the type's name, so a renamed type needs its text renamed too.
    if (!profile || !profile->Game.IsAscensionUpgraded(type))
        return {};
    return In(Gold, Text("@" + std::string(NameOf(type)) + "_AscensionUpgrade_Desc"));
}

TooltipText TrapTooltip::Of(TrapType type)
{
    // The same mastery that OfTier asks for the final tier: with a last tier of 4 and 5 levels per
    // tier it would be 20.
    constexpr int MasteryForFinalTiers = FinalTier * UpgradeGroupData::LevelsPerTier;
    const TrapData* trap = DataManager::GetTrapData(type);
    if (!trap)
        return {};
    std::string text = TextManager::GetText(trap->Desc);
    text += " " + In(Faint, OfPlace(*trap));
    AddPart(text, OfAscension(type));
    AddPart(text, In(Good, DescribeCharm(type)));
    if (const std::string objective = BattleMissions::ObjectiveAgainst(type); !objective.empty())
        AddPart(text, In(Bad, TextManager::Format("@UI_ObjectiveAgainst", objective)));

    // Taken once, so that the counts and the price penalty below speak of the same state.
    const PriceCircumstances at = CircumstancesOf(type);
    std::string counts; // how many there are and may be, and what that costs
    AddLine(counts, In(Gold, DescribeAllowance(type, at.TrapCount)));
    // Told only to players whose mastery reaches the final tier, and only while some are left; the
    // others would read of a limit that does not concern them yet.
    if (const int left = at.UltimatesLeft(); Mastery(type) >= MasteryForFinalTiers && left > 0)
        AddLine(counts, TextManager::Format("@UI_RemainMaximumTierCount", left));
    if (at.TrapCount > 0)
        AddLine(counts,
                In(Faint, TextManager::Format("@UI_TrapBeltTooltip_BuiltTrapCount", at.TrapCount)));
    const int price = PriceOf(type);
    AddLine(counts, In(Bad, DescribeRise(*trap, price, at)));
    AddPart(text, counts);
    // A price below zero is no price: the tooltip then carries none, while 0 is still passed on.
    return {TextManager::GetText(trap->Name), std::move(text),
            price < 0 ? std::nullopt : std::optional(price)};
}

TooltipText TrapTooltip::Of(ConsumableTrapType type)
{
    const ConsumableTrapData* consumable = DataManager::GetConsumableTrapData(type);
    if (!consumable)
        return {};
    std::string text = TextManager::GetText(consumable->Desc);
    AddPart(text, In(Faint, Text("@UI_ConsumableInstallationTip")));
    return {TextManager::GetText(consumable->Name), std::move(text), {}};
}

TooltipText TrapTooltip::OfTrait(const Trap& trap, int tier, int index)
{
    // A trait found here proves that the trap has data, which the search for the prerequisite
    // below relies on.
    const TrapTraitData* trait = trap.Data() ? trap.Data()->GetTraitData(tier, index) : nullptr;
    if (!trait)
        return {};
    std::string lacking;
    const UserProfile* profile = UserProfile::Instance();
    if (profile && trait->UnlockCondition &&
        !trait->UnlockCondition->IsUnlocked(profile->Progress()))
        AddLine(lacking, In(Bad, TextManager::Format("@UI_Trait_LevelRequirementNotMet",
                                                     trait->UnlockCondition->Level)));
    // The trap must have taken a certain trait in another tier. If index 1 is needed there and the
    // trap holds 0, the text names the trait at index 1; if that has no data, nothing is said.
    if (const auto& needed = trait->Prerequisite;
        needed && trap.Trait(needed->Tier) != needed->Index)
        if (const auto* other = trap.Data()->GetTraitData(needed->Tier, needed->Index))
            AddLine(lacking, In(Bad, TextManager::Format("@UI_Trait_PrerequisiteNotMet",
                                                         TextManager::GetText(other->Name))));
    if (tier >= FinalTier && CircumstancesOf(trap.GetType()).UltimatesLeft() <= 0)
        AddLine(lacking, In(Bad, Text("@UI_RequirementFinalTierCount")));
    std::string text = TextManager::GetText(trait->Desc);
    AddPart(text, lacking);
    // The price is left out of battle and for a trait the trap already has. Unmet conditions do
    // not remove it: they are told in the text alone.
    const GameManager* battle = GameManager::Instance();
    return {TextManager::GetText(trait->Name), std::move(text),
            battle && trap.Trait(tier) != index
                ? std::optional(battle->PriceOfTrait(trap, tier, index))
                : std::nullopt};
}

TooltipText TrapTooltip::OfTrait(const TrapTraitData& trait)
{
    // No built trap is at hand, so this is the trait's own price from its data, written into the
    // text, and the separate price stays empty.
    return {TextManager::GetText(trait.Name),
            Format("{0}\n{1} ${2:#,0}", TextManager::GetText(trait.Desc), Text("@UI_Upgrade_Cost"),
                   trait.Price),
            {}};
}

TooltipText TrapTooltip::OfTier(const Trap& trap, int tier)
{
    const TrapTierData* data = trap.Data() ? trap.Data()->Tiers.Find(tier) : nullptr;
    if (!data)
        return {};
    std::string lacking;
    // Tiers past the last one ask for no more mastery than the last. With a last tier of 4 and 5
    // levels per tier, tier 3 needs 15, and tiers 4 and 5 both need 20.
    if (const int needed = std::min(tier, FinalTier) * UpgradeGroupData::LevelsPerTier;
        Mastery(trap.GetType()) < needed)
        AddLine(lacking, In(Bad, TextManager::Format("@UI_RequirementMasteryLevel", needed)));
    if (tier >= FinalTier && CircumstancesOf(trap.GetType()).UltimatesLeft() <= 0)
        AddLine(lacking, In(Bad, Text("@UI_RequirementFinalTierCount")));
    std::string text = TextManager::GetText(data->Desc);
    AddPart(text, lacking);
    const GameManager* battle = GameManager::Instance();
    return {TextManager::GetText(data->Name), std::move(text),
            battle ? std::optional(battle->PriceOfTier(trap, tier)) : std::nullopt};
}

TooltipText TrapTooltip::OfSale(const Trap& trap)
{
    // What the sale brings stands in the text; the price field stays empty, unlike that of an
    // empowerment, which the player pays for.
    return {Text("@UI_SellTrap"), TextManager::Format("@UI_SellButtonText", trap.SellPrice()), {}};
}

TooltipText TrapTooltip::OfEmpowerment(const Trap& trap)
{
    // Each type has its own sentence, found by its name, into which the gain per level is filled.
    return {Text("@UI_Empower"),
            TextManager::Format("@Empower_" + std::string(NameOf(trap.GetType())),
                                trap.EmpowerValuePerLevel()),
            trap.EmpowerPrice()};
}

TooltipText TrapTooltip::OfRallyPoint()
{
    return {Text("@UI_SetSpawnTileButton_Title"), Text("@UI_SetSpawnTileButton_Desc"), {}};
}
