/*
 * Works out what can be done with a trap: which choices its menu offers, with which icon and
 * price, whether each is allowed, and what happens when one is taken. For may list choices that
 * IsAllowed still turns down, and Take checks price and permission itself before it changes
 * anything. The rules come from the trap's data, the player's profile and the limits of the
 * battle.
 */
#include "ui/battle/TrapChoices.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "profile/UserProfile.h"

using Kind = TrapChoice::Kind;

static bool IsUnlocked(const std::optional<TrapUnlockCondition>& condition)
{
    // Without a condition, or without a profile to hold against it, the thing counts as unlocked.
    const UserProfile* profile = UserProfile::Instance();
    return !condition || !profile || condition->IsUnlocked(profile->Progress());
}

std::vector<TrapChoice> TrapChoices::For(const Trap& trap)
{
    std::vector<TrapChoice> all;
    const TrapData* data = trap.Data();
    if (!data)
        return all;
    if (trap.IsSellable)
        all.push_back({Kind::Sell});
    // Tiers form a tree, and each one that names the present tier as its parent is offered, so a
    // trap can have several ways to go.
    for (const auto& [tier, record] : data->Tiers)
        if (record.ParentTier == trap.Tier())
            all.push_back({Kind::Tier, tier});

    UserProfile* profile = UserProfile::Instance();
    const int next = trap.TraitTier() + 1;
    const auto* traits = data->Traits.Find(next);
    if (profile && traits && !trap.IsFinal() &&
        next <= profile->Upgrade.GetTierLevel(trap.GetType()))
    {
        const auto& sigils = profile->Belongings().EquippedSigils;
        const bool hasChoice = std::find(sigils.begin(), sigils.end(), "Choice") != sigils.end();
        // The selected trait is looked up under the present trait tier, the list itself under the
        // next: a trap at 0 reads the traits of 1 and the selection of 0. With the "Choice" sigil
        // all unlocked traits are offered, without it at most the selected one.
        const int selected = profile->Upgrade.GetSelectedTrait(trap.GetType(), trap.TraitTier());
        for (int i = 0; i < static_cast<int>(traits->size()); ++i)
            if ((hasChoice || i == selected) &&
                IsUnlocked((*traits)[static_cast<std::size_t>(i)].UnlockCondition))
                all.push_back({Kind::Trait, next, i});
    }
    if (data->RequirePositionInput || trap.IsManualSkillUsable())
        all.push_back({Kind::RallyPoint});
    return all;
}

std::string TrapChoices::IconOf(const Trap& trap, const TrapChoice& choice)
{
    switch (choice.What)
    {
    case Kind::Tier:
        // The choice has to come from this same trap, as what Find and GetTraitData return is used
        // unchecked.
        return "UI/" + trap.Data()->Tiers.Find(choice.Tier)->Icon;
    case Kind::Trait:
        return "UI/" + trap.Data()->GetTraitData(choice.Tier, choice.Index)->Icon;
    case Kind::RallyPoint:
        return "UI/icon_flag";
    default:
        return "UI/icon_sell";
    }
}

int TrapChoices::PriceOf(const Trap& trap, const TrapChoice& choice)
{
    const GameManager* manager = GameManager::Instance();
    if (!manager || choice.What == Kind::RallyPoint)
        return 0;
    // For a sale this is what the player gets, not what he pays.
    if (choice.What == Kind::Sell)
        return trap.SellPrice();
    const TrapType type = trap.GetType();
    const PriceCircumstances at = manager->GetPriceCircumstances(type);
    return choice.What == Kind::Tier
               ? TrapPrices::GetTrapUpgradePrice(type, choice.Tier, at)
               : TrapPrices::GetTrapTraitPrice(type, choice.Tier, choice.Index, trap.PassedWaves(),
                                               at);
}

static bool IsUltimateAllowed(TrapType type)
{
    const int count = Traps::UltimateCount(type), limit = Traps::UltimateLimit(type);
    // With a limit of 1, the first ultimate is free to take, the second needs the stat above 0,
    // and a third is refused.
    return count < limit ||
           (count == limit && Battle::Stats().Whole(StatType::AdditionalUltimateUpgradeCost) > 0);
}

static bool IsMastered(TrapType type, int tier)
{
    constexpr int LevelsPerTier = 5, HighestTier = 3;
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    return !profile ||
           profile->GetUpgradeLevel(type) >= LevelsPerTier * std::min(tier, HighestTier);
}

bool TrapChoices::IsAllowed(const Trap& trap, const TrapChoice& choice)
{
    constexpr int UltimateTier = 3;
    if (choice.What == Kind::Sell || choice.What == Kind::RallyPoint)
        return true;
    if (!IsMastered(trap.GetType(), choice.Tier))
        return false;
    if (choice.What == Kind::Tier)
        return choice.Tier < UltimateTier || IsUltimateAllowed(trap.GetType());
    const TrapTraitData& trait = *trap.Data()->GetTraitData(choice.Tier, choice.Index);
    const auto& before = trait.Prerequisite;
    return IsUnlocked(trait.UnlockCondition) &&
           (!before || trap.Trait(before->Tier) == before->Index) &&
           (!trait.IsUltimate || IsUltimateAllowed(trap.GetType()));
}

static bool Refuse(const char* why)
{
    // Returns false so that Take can tell the player and give up in one statement.
    constexpr float Seconds = 3;
    Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning, why, Seconds);
    return false;
}

bool TrapChoices::Take(Trap& trap, const TrapChoice& choice)
{
    GameManager* manager = GameManager::Instance();
    // A rally point needs a place on the field, which Take doesn't get, so it is turned down
    // without a message.
    if (!manager || manager->IsOver() || choice.What == Kind::RallyPoint)
        return false;
    if (choice.What == Kind::Sell)
    {
        Traps::Sell(trap.ParentTile());
        return true;
    }
    // Worked out before the trap changes, because the price depends on its state. Having exactly
    // the price is enough.
    const int price = PriceOf(trap, choice);
    if (price > manager->WholeGold())
        return Refuse("@UI_NotEnoughGold");
    if (!IsAllowed(trap, choice))
        return Refuse("@UI_NotEnoughMastery");
    if (choice.What == Kind::Tier)
        trap.SetTier(choice.Tier, price);
    else if (!trap.AddTrait(choice.Tier, choice.Index, price))
        return false;
    // Paid last, as a negative amount under UpgradeTrap, which the purse's tooltip counts as spent
    // gold.
    manager->AddGoldAt(trap.Position(), static_cast<float>(-price), GoldChangeReason::UpgradeTrap);
    return true;
}
