#include "meta/upgrades/HeroSelectFlyout.h"

#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIPointer.h"
#include "meta/upgrades/HeroUpgradeWindow.h"
#include "ui/framework/widgets/UISlot.h"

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
    _heads->Fill<UISlot>(owners, [this, current](UISlot& head, HeroSkillOwnerType owner) {
        head.SetIcon(SerializedSprite(HeroUpgradeWindow::PictureOf(owner)));
        head.SetRarity(owner == current ? "legendary" : "common");
        head.Clicked.Set(this, [this, owner] {
            Hide();
            Chosen.Raise(owner);
        });
    });
    _frame->SetSize(_heads->Extent() + Margin);
    GetObject().SetActive(true);
    if (UIPointer::IsResting()) // it was opened by keys
        GetObject().GetComponent<UIPanel>()->Focus(&_heads->Row<UISlot>(0));
}
