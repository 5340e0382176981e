/*
 * Attaches a tooltip to the slots of the trap belt. Start finds the belt's rows once and gives
 * them hover handlers; the text is made up only on hovering, from the deck as it is then. Showing
 * yields a number that is kept in _shown, and leaving the slot hides the tooltip by that number.
 */
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "ui/battle/BattlePanel.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/framework/widgets/UISlot.h"
#include "ui/tooltips/TrapTooltip.h"

// Explains the traps on the belt, in the same words as everywhere.
class BeltTooltips : public BattlePanel
{
public:
    static void Describe(Fields&) {}

protected:
    void Start() override
    {
        const auto* belt = GameUIManager::Panel<UI_TrapSlot>();
        const Object* traps = belt ? belt->GetObject().FindChild("Traps") : nullptr;
        const auto* slots = traps ? traps->GetComponent<UILayoutGroup>() : nullptr;
        for (int i = 0; slots && i < slots->RowCount(); ++i)
        {
            auto& slot = slots->Row<UISlot>(i);
            // The handlers keep the slot by reference and the belt by pointer, so both must live
            // as long as the handlers can be called.
            slot.HoverBegan.Add(this, [this, belt, &slot, i] {
                const auto& deck = belt->Deck();
                // A slot past the end of the deck asks for TrapType::Count: with four traps, the
                // slot of index 4 does.
                const TrapType type =
                    i < std::ssize(deck) ? deck[static_cast<std::size_t>(i)] : TrapType::Count;
                TooltipText text = TrapTooltip::Of(type);
                if (belt->IsLent(type))
                    text.Text += "\n\n" + TextManager::GetLocalizedText("@UI_Loadout_New");
                // A loan text follows the trap's own words, or stands under a general title where
                // there are none; with neither, nothing is shown.
                if (const std::string loan = belt->LoanOf(i); text && !loan.empty())
                    text.Text += "\n\n" + loan;
                else if (!loan.empty())
                    text = {TextManager::GetLocalizedText("@UI_Belt_OnLoan"), loan, {}};
                if (text)
                    _shown = GameUIManager::Panel<UITooltipPanel>()->ShowBeside(
                        text.Title, text.Text, slot.GetObject());
            });
            slot.HoverEnded.Add(this,
                                [this] { GameUIManager::Panel<UITooltipPanel>()->Hide(_shown); });
        }
    }

private:
    int _shown = 0;
};
COMPONENT(BeltTooltips);
