// All stages that stand on the map, in the order that the player likes, beside the map that shows
// where each of them is. A click on one is a click on its tower.
#pragma once

#include "ui/framework/UIWindow.h"

class UIButton;
class UILayoutGroup;
class UITabs;
class WorldMapBoard;
struct StageData;

class StageListWindow : public UIWindow
{
public:
    MEMBER_ENUM(Sorting, Order, Name, Gems, Tier, Objectives);
    static std::vector<const StageData*> Sort(std::vector<const StageData*> stages, Sorting by,
                                              bool isDescending);

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnHideStarted() override;

private:
    void Refresh();
    void Fill(UILayoutGroup& rows, const std::vector<const StageData*>& stages);
    void PointAtNewest();
    void PointAt(const StageData* stage);

    // Given by the template
    Ref<UILayoutGroup> _stages, _uniqueStages;
    Ref<UITabs> _tabs;
    Ref<UIButton> _sortingButton, _orderButton;

    Ref<WorldMapBoard> _board; // none: the window is shown alone
    Vec2 _viewBefore;          // it has opened
};
