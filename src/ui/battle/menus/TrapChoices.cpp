/*
 * Lists what can be done with a standing trap, then prices, judges and carries out one such
 * choice. For gathers the choices from the trap's data and the player's profile; the other
 * functions take one of them back together with the same trap. WhyNot joins price and permission
 * into one reason, and Take asks it again before it changes anything, so a choice that was kept
 * for a while is judged by the battle as it is now.
 */
#include "ui/battle/menus/TrapChoices.h"

#include "battle/control/GameManager.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/traps/TrapData.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

using Kind = TrapChoice::Kind;

// No condition counts as unlocked, and so does a missing profile: without one there is no progress
// to measure.
static bool IsUnlocked(const std::optional<TrapUnlockCondition>& condition)
{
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
    // Only direct branches are offered: a trap at tier 1 gets the records whose ParentTier is 1,
    // not those that follow later.
    for (const auto& [tier, record] : data->Tiers)
        if (record.ParentTier == trap.Tier())
            all.push_back({Kind::Tier, tier});

    UserProfile* profile = UserProfile::Instance();
    // A trap at trait tier 1 looks for row 2 and gets it only if the profile's level for its type
    // is at least 2.
    const int next = trap.TraitTier() + 1;
    const auto* traits = data->Traits.Find(next);
    if (profile && traits && !trap.IsFinal() &&
        next <= profile->Upgrade.GetTierLevel(trap.GetType()))
    {
        const bool hasChoice = profile->Belongings().ChoosesTraitsInBattle();
        // The selection is looked up by the present trait tier, one below the row it applies to:
        // for row 2 it is asked with 1.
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
        // Found entries are used unchecked, so the choice must come from For on this same trap.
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
    const GameManager& battle = *GameManager::Instance();
    switch (choice.What)
    {
    case Kind::Sell:
        return trap.SellPrice();
    case Kind::Tier:
        return battle.PriceOfTier(trap, choice.Tier);
    case Kind::Trait:
        return battle.PriceOfTrait(trap, choice.Tier, choice.Index);
    default:
        return 0;
    }
}

bool TrapChoices::IsUltimateLeft(TrapType type)
{
    return GameManager::Instance()->GetPriceCircumstances(type).UltimatesLeft() > 0;
}

bool TrapChoices::IsAllowed(const Trap& trap, const TrapChoice& choice)
{
    if (choice.What == Kind::Sell || choice.What == Kind::RallyPoint)
        return true;
    if (!GameManager::HasMastery(trap, choice.Tier))
        return false;
    if (choice.What == Kind::Tier)
        return choice.Tier < GameConstants::TrapLastTier || IsUltimateLeft(trap.GetType());
    const TrapTraitData& trait = *trap.Data()->GetTraitData(choice.Tier, choice.Index);
    // A prerequisite names an earlier tier and the index taken there: tier 1, index 0 demands that
    // Trait(1) is 0.
    const auto& before = trait.Prerequisite;
    return IsUnlocked(trait.UnlockCondition) &&
           (!before || trap.Trait(before->Tier) == before->Index) &&
           (!trait.IsUltimate || IsUltimateLeft(trap.GetType()));
}

GameManager::WhyNot TrapChoices::WhyNot(const Trap& trap, const TrapChoice& choice)
{
    using Why = GameManager::WhyNot;
    if (choice.What == Kind::Sell || choice.What == Kind::RallyPoint)
        return Why::Nothing;
    // Gold is asked first, so what is both too dear and forbidden reports Gold.
    if (!GameManager::Instance()->CanPay(PriceOf(trap, choice)))
        return Why::Gold;
    if (IsAllowed(trap, choice))
        return Why::Nothing;
    // LastTrait needs the last tier, the mastery and no ultimate left. Other refusals, an unmet
    // prerequisite among them, report Mastery.
    const bool isLast = choice.Tier >= GameConstants::TrapLastTier;
    return isLast && GameManager::HasMastery(trap, choice.Tier) && !IsUltimateLeft(trap.GetType())
               ? Why::LastTrait
               : Why::Mastery;
}

bool TrapChoices::Take(Trap& trap, const TrapChoice& choice)
{
    GameManager& battle = *GameManager::Instance();
    if (battle.IsOver() || WhyNot(trap, choice) != GameManager::WhyNot::Nothing)
        return false;
    switch (choice.What)
    {
    case Kind::Sell:
        Traps::Sell(trap.ParentTile());
        return true;
    case Kind::Tier:
        return battle.BuyTier(trap, choice.Tier);
    case Kind::Trait:
        return battle.BuyTrait(trap, choice.Tier, choice.Index);
    // RallyPoint ends here: it needs a place first, so TrapMenu opens the picker for it and
    // doesn't call Take.
    default:
        return false;
    }
}
