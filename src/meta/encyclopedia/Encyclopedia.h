// The page of creatures: whom the player has met, at work, and what they have at any level.
#pragma once

#include "data/UnitTypes.h"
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

    // Met since the page was read last.
    static inline std::vector<UnitType> News;

    static void Describe(Fields& field);

protected:
    void OnDisable() override;

private:
    Ref<UILayoutGroup> _rows;
    Ref<UIScrollArea> _scrollArea;
};
