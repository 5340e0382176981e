/*
 * Reads from the profile what has been gathered for the next battle and fills one slot for each
 * kind of bonus. Show builds the list from scratch each time, so it has to be called again when
 * the profile changes. Sparkle works on the slots of the last Show, so a new bonus must be shown
 * first to get its stars.
 */
#include "worldmap/cards/WaitingBonuses.h"

#include "battle/effects/EffectManager.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/tooltips/ItemSlot.h"

COMPONENT(WaitingBonuses, Component, _slots);

// A run gets none of them.
void WaitingBonuses::Show()
{
    struct Bonus
    {
        int Count;
        ItemFace Face;
    };
    std::vector<Bonus> bonuses;
    // Every bonus passes through here, so the check for empty counts and for a profile that keeps
    // no winnings stands in one place.
    const auto add = [&](int count, const char* picture, std::string name, std::string text) {
        if (count > 0 && UserProfile::Instance()->KeepsWinnings())
            bonuses.push_back({count,
                               {.Picture = SerializedSprite(picture),
                                .Rarity = "uncommon",
                                .Name = std::move(name),
                                .Text = std::move(text),
                                .For = {}}});
    };
    const UserGameProfile& game = UserProfile::Instance()->Game;
    add(game.AccumulatedBonusGold, "WorldMap/relic_DailyBonus_GoldChest",
        TextManager::GetLocalizedText("@GoldBonus_Name"),
        TextManager::Format("@GoldBonus_Desc", game.AccumulatedBonusGold));
    add(game.AccumulatedReloadStacks, "WorldMap/relic_DailyBonus_ConsumableCrate",
        TextManager::GetLocalizedText("@UI_Mastery_Consumables"),
        TextManager::Count("@DailyBonus_Desc_ConsumableTrap", game.AccumulatedReloadStacks));
    // Free traps are stored by name; a name that matches no trap type is passed over.
    for (const auto& [name, count] : game.AccumulatedFreeTrapPlacements)
        if (const auto type = FindValue<TrapType>(name))
        {
            const TrapData* trap = DataManager::GetTrapData(*type);
            // A type without data is still listed, under its stored name.
            const std::string title = trap ? TextManager::GetText(trap->Name) : name;
            add(count, "WorldMap/relic_DailyBonus_TrapCrate", title,
                TextManager::Format("@DailyBonus_Desc_BonusTrap", title, count));
        }
    _slots->Fill<ItemSlot>(bonuses, [](ItemSlot& slot, const Bonus& bonus) {
        slot.Show(bonus.Face);
        slot.SetCount(std::to_string(bonus.Count));
    });
}

void WaitingBonuses::Sparkle()
{
    constexpr Color Gold = Color::FromBytes(0xFFCF5CFF);
    // The stars rise from all slots, not just from the one that has grown.
    for (int i = 0; i < _slots->RowCount(); ++i)
        EffectManager::SpawnUIStars(_slots->Row<ItemSlot>(i).Position(),
                                    {.Count = 16, .Speed = 1.4f, .Spread = 0.12f}, Gold);
}
