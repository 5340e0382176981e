/*
 * Gives the slots of the trap and consumable groups hover handlers that open a tooltip beside the
 * slot and close it again. The deck is read on hover, not at the start, so the words follow what
 * lies there then.
 */
#include "ui/battle/panels/BeltTooltips.h"

#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/UI_TrapSlot.h"
#include "ui/framework/UISlot.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/tooltips/TrapTooltip.h"

COMPONENT(BeltTooltips);

// A place past the deck's end gives T::Count, as with place 3 in a deck of three. A negative place
// is not caught.
template <class T> static T At(const std::vector<T>& deck, int place)
{
    return place < std::ssize(deck) ? deck[static_cast<std::size_t>(place)] : T::Count;
}

void BeltTooltips::Start()
{
    Connect("Traps", [](int place) {
        return TrapTooltip::Of(At(GameUIManager::Panel<UI_TrapSlot>()->Deck(), place));
    });
    if (UserProfile::Instance())
        Connect("Consumables", [](int place) {
            return TrapTooltip::Of(At(UserProfile::StageProfile()->CurrentConsumableDeck(), place));
        });
}

// Without the belt, the group or its layout, no handler is added.
void BeltTooltips::Connect(std::string_view group, std::function<TooltipText(int)> tell)
{
    const auto* belt = GameUIManager::Panel<UI_TrapSlot>();
    const Object* found = belt ? belt->GetObject().FindChild(group) : nullptr;
    const auto* slots = found ? found->GetComponent<UILayoutGroup>() : nullptr;
    for (int i = 0; slots && i < slots->RowCount(); ++i)
    {
        auto& slot = slots->Row<UISlot>(i);
        slot.HoverBegan.Add(this, [this, &slot, tell, i] {
            if (const TooltipText text = tell(i))
                _shown = GameUIManager::Panel<UITooltipPanel>()->ShowBeside(text.Title, text.Text,
                                                                            slot.GetObject());
        });
        // Hide gets the number that the last ShowBeside returned, which all slots here share.
        slot.HoverEnded.Add(this, [this] { GameUIManager::Panel<UITooltipPanel>()->Hide(_shown); });
    }
}
