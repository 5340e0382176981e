// Things in fixed places, page by page. There are two of them: the inventory has 32 places a page,
// the "LootingDialog" 16.
#pragma once

#include "data/progress/RuneItem.h"
#include "ui/framework/UIWindow.h"

#include <vector>

class TextMesh;
class UIButton;
class UILayoutGroup;

class TempInventoryWindow : public UIWindow
{
public:
    void SetRuneItems(std::vector<RuneItem> items);
    void OnClickLeft() { Turn(-1); } // from the first page to the last one
    void OnClickRight() { Turn(1); }
    int PageCount() const;

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void Turn(int step);
    void RefreshButtons();

    // Given by the template.
    int _itemPerPage = 32;
    Ref<UILayoutGroup> _buttons;
    Ref<TextMesh> _pageText;
    Ref<UIButton> _prevPageButton, _nextPageButton;

    std::vector<RuneItem> _runeItems;
    int _page = 0;
};
