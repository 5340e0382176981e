// Every widget of a window, in a window: how one is filled, and how all of them look.
#pragma once

#include "ui/framework/UIWindow.h"

class UIItem;
class UILayoutGroup;
class UITooltipPanel;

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
