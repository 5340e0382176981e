/*
 * Offers a choice of heads and reports the clicked owner through Chosen. Show fills the heads,
 * fits the frame around them and opens the object; a click on a head or outside closes it again.
 */
#include "meta/upgrades/HeroSelectFlyout.h"

#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIPointer.h"
#include "meta/upgrades/HeroUpgradeWindow.h"
#include "ui/tooltips/ItemSlot.h"

COMPONENT(HeroSelectFlyout, Component, _frame, _outside, _heads);

void HeroSelectFlyout::Awake()
{
    _outside->Clicked.Add(this, [this] { Hide(); });
}

void HeroSelectFlyout::Hide() { GetObject().SetActive(false); }
bool HeroSelectFlyout::IsOpen() const { return GetObject().IsSelfActive(); }

void HeroSelectFlyout::Show(const std::vector<HeroSkillOwnerType>& owners,
                            HeroSkillOwnerType current)
{
    constexpr Vec2 Margin = {12, 12}; // base pixels
    _heads->Fill<ItemSlot>(owners, [this, current](ItemSlot& head, HeroSkillOwnerType owner) {
        head.Show({.Picture = SerializedSprite(HeroUpgradeWindow::PictureOf(owner)),
                   .Rarity = owner == current ? "legendary" : "common",
                   .Name = HeroUpgradeWindow::NameOfOwner(owner),
                   .Text = {}});
        // Closed before Chosen is raised, so a listener already finds IsOpen false.
        head.Clicked.Set(this, [this, owner] {
            Hide();
            Chosen.Raise(owner);
        });
    });
    // The extent depends on the heads, so the frame is sized after they are filled.
    _frame->SetSize(_heads->Extent() + Margin);
    GetObject().SetActive(true);
    // Row 0 is taken unasked: owners must hold at least one entry.
    if (UIPointer::IsResting()) // it was opened by keys
        GetObject().GetComponent<UIPanel>()->Focus(&_heads->Row<ItemSlot>(0));
}
