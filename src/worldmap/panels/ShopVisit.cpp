/*
 * Leads into the shop window, with the daily gift before it when one is due, and brings bought
 * cards into the hand. Open starts a routine that claims the gift, waits until its display has
 * ended and then shows the window. Start has to run before the first purchase, as it ties the hand
 * to the window.
 */
#include "worldmap/panels/ShopVisit.h"

#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/world/DailyBonusManager.h"
#include "worldmap/cards/CardRewardDisplay.h"
#include "worldmap/cards/WorldMapTileHand.h"
#include "worldmap/panels/WorldMapShopWindow.h"

COMPONENT(ShopVisit, Component, _window, _hand);

// What is bought flies behind the window, and lies in the hand when that closes.
void ShopVisit::Start()
{
    _window->CardBought.Add(this, [this](const WorldMapCard& card) {
        _hand->TakeIn(*Spawn<WorldMapTileCard>("WorldMapTileCard", _hand->GetObject(), card));
    });
}

bool ShopVisit::HasGift()
{
    UserProfile& profile = *UserProfile::Instance();
    return profile.KeepsWinnings() &&
           !profile.Game.IsStandaloneTutorialAvailable(StandaloneTutorialType::ShopGold) &&
           DailyBonusManager(profile).CanClaimToday();
}

void ShopVisit::Open()
{
    // Calls that come while the gift is still on display are ignored, so one routine at a time
    // claims it.
    if (!_opening && !_window->IsWindowVisible())
        _opening = StartRoutine(Coroutine_Open());
}

Routine ShopVisit::Coroutine_Open()
{
    constexpr Vec2 FromAbove = {0, 2}; // units
    if (HasGift())
    {
        const Running shown = _hand->Rewards().Show(
            {.Title = "@DailyBonus_Available",
             .Cards = DailyBonusManager(*UserProfile::Instance()).Claim(),
             .From = FromAbove});
        co_await Ended(shown);
    }
    _window->ShowWindow();
}
