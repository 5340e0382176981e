// The page of creatures: whom the player has met, at work, and what they have at any level.
#pragma once

#include "data/types/UnitTypes.h"
#include "ui/framework/UpgradePage.h"

#include <vector>

class UILayoutGroup;
class UIScrollArea;

class Encyclopedia : public UpgradePage
{
public:
    void Show() override;
    PurseText Purse() const override; // how many he has met

    static bool IsEnemyUnit(UnitType type); // that is listed here
    static bool IsKnown(UnitType type);
    void SetScrollAreaToTarget(UnitType type);

    static std::vector<UnitType>& News(); // met in this slot since the page was read last
    void OnWindowClosed() override;

    static void Describe(Fields& field);

private:
    Ref<UILayoutGroup> _rows;
    Ref<UIScrollArea> _scrollArea;

    bool _isRead = false;
};
