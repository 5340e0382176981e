/*
 * Decides from the profile which buttons stand above the map and which mark each one carries.
 * Refresh works everything out anew and keeps no state between calls, so it has to be called after
 * each change that the bar is to show. In a run the stages and the workshop go, and the marks of
 * shop and ascension stay empty.
 */
#include "worldmap/bars/MenuBar.h"

#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "meta/upgrades/SigilWindow.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "worldmap/bars/WindowButton.h"
#include "worldmap/panels/WorldMapShopWindow.h"

COMPONENT(MenuBar, Component, _buttons, _mastery, _shop, _ascension, _stages, _workshop, _menu);

static void Show(const WindowButton& button, bool isOffered, const std::string& mark = {})
{
    // A button whose window has no template stays hidden even when it is offered.
    button.GetObject().SetActive(isOffered && button.LeadsSomewhere());
    Object& pill = *button.GetObject().FindChild("Mark");
    pill.SetActive(!mark.empty());
    pill.GetInChildren<TextMesh>(Object::Whose::All)->SetText(mark);
}

// In three signs at most, as more would be tiny.
static std::string CountOf(int left)
{
    // The division cuts off, so 999 stays 999 and 1999 becomes 1k. Zero and less give an empty
    // text, which hides the mark in Show.
    constexpr int Thousand = 1000;
    return left >= Thousand ? std::to_string(left / Thousand) + "k"
           : left > 0       ? std::to_string(left)
                            : "";
}

void MenuBar::Refresh()
{
    UserProfile& profile = *UserProfile::Instance();
    const UserGameProfile& game = profile.Game;
    const bool isCampaign = !profile.IsInRun();
    const bool hasShop =
        !isCampaign || profile.World.GetBuildingCount(WorldMapBuildingType::Shop) > 0;
    const bool hasAscension = isCampaign ? game.IsAscensionButtonAvailable() : game.IsAscended();
    const bool hasWorkshop =
        isCampaign &&
        (game.BestAscensionCount > 0 || game.IsDifficultyRuneUnlocked(DifficultyType::Infinity));
    const int gems = profile.Belongings().Gems;
    const int points = profile.ConquerorLevel() > 0 ? profile.ConquerorPoints() : 0;
    // With 3 gems and 5 points the mark reads 3; the points show once no gem is left.
    Show(*_mastery, true, // gems and points are no sum: one buys nothing with the other
         SigilWindow::HasFirstSigil() ? "!" : CountOf(gems > 0 ? gems : points));
    const bool hasGift = profile.World.HasFreeShopItem() || WorldMapShopWindow::HasGift();
    Show(*_shop, hasShop, isCampaign && hasShop && hasGift ? "!" : "");
    Show(*_ascension, hasAscension,
         hasAscension && isCampaign ? CountOf(game.RemainAscensionUpgradePoint()) : "");
    Show(*_stages, isCampaign);
    Show(*_workshop, hasWorkshop);
    Show(*_menu, true);
    // Comes last, as the calls above have switched buttons on and off.
    _buttons->Refresh();
}

void MenuBar::OpenMenu() { _menu->Open(); }
