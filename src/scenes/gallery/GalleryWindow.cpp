/*
 * Fills a window with samples, so that slots, list rows, a tooltip and message boxes can be seen
 * together. OnInitialize does all the filling and connects the button; afterwards the window only
 * answers to hovering and to that button. The slots share one tooltip panel, and _shownTooltip
 * carries the number from ShowBeside to the Hide that belongs to it.
 */
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/widgets/UISlot.h"

class UIItem;

// Every widget of a window, in a window: how one is filled, and how all of them look.
class GalleryWindow : public UIWindow
{
public:
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void FillSlots();
    void FillList();
    void Ask();

    Ref<UILayoutGroup> _slots, _rows;
    Ref<UITooltipPanel> _tooltip;
    Ref<UIItem> _ask;
    int _shownTooltip = 0;
};

COMPONENT(GalleryWindow, UIWindow, _slots, _rows, _tooltip, _ask);

void GalleryWindow::OnInitialize(bool isFirstTime)
{
    // Filling again would add further handlers to the same button and slots, and one click would
    // then ask twice.
    if (!isFirstTime)
        return;
    FillSlots();
    FillList();
    _ask->Clicked.Add(this, [this] { Ask(); });
}

// They come one after the other.
void GalleryWindow::Ask()
{
    // The boxes are given the window's parent and not the window, which therefore must have one.
    Object& parent = *GetObject().Parent();
    MessageBox::CreateMessageBox("@UI_QuitConfirm", parent, "@UI_Yes", {}, "@UI_No", {});
    MessageBox::CreateMessageBox("@UI_DataCollectionNotice", parent, "@UI_OK", {});
    MessageBox::CreateMessageBoxWithIcon("@UI_Options", parent, "@UI_Options_Desc_ShowDamage",
                                         "icon_gem", {}, {});
    MessageBox::CreateMessageBoxWithToggle("@UI_GiveUp", parent, "@UI_Options_ShowHints", {},
                                           "@UI_Restart", {}, "@UI_Cancel", {});
}

void GalleryWindow::FillSlots()
{
    constexpr std::string_view Rarities[] = {"common", "uncommon", "rare", "epic", "legendary"};
    _slots->SetRowCount(8);
    for (int i = 0; i < 8; ++i)
    {
        auto& slot = _slots->Row<UISlot>(i);
        // Five rarities for eight slots: from slot 4 on, all are legendary.
        slot.SetRarity(Rarities[std::min(i, 4)]);
        slot.SetIcon(SerializedSprite("UI/icon_damage"));
        // The reference to the slot lasts as long as it is needed, since the handler hangs on that
        // same slot.
        slot.HoverBegan.Add(this, [this, &slot] {
            _shownTooltip = _tooltip->ShowBeside("Damage", "What it does to those who stand on it.",
                                                 slot.GetObject());
        });
        slot.HoverEnded.Add(this, [this] { _tooltip->Hide(_shownTooltip); });
    }
    // Slots 4 and 7 get nothing further, and show rarity and icon alone.
    _slots->Row<UISlot>(0).SetPrice(120, true);
    _slots->Row<UISlot>(1).SetPrice(1200, false);
    _slots->Row<UISlot>(2).SetKey("3");
    _slots->Row<UISlot>(3).SetCount("2");
    _slots->Row<UISlot>(5).SetLocked(true);
    _slots->Row<UISlot>(6).SetCooldown(0.6f, 7);
}

void GalleryWindow::FillList()
{
    // The rows are asked for by index below, so the count comes first and has to cover the loop.
    _rows->SetRowCount(12);
    for (int i = 0; i < 12; ++i)
        _rows->Row<UIButton>(i).SetText("@UI_Options");
}
