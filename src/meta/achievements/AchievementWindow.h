// All there is to achieve, and since when the player has it. Secrets keep their name until then.
#pragma once

#include "data/types/ProgressTypes.h"
#include "ui/framework/UpgradePage.h"

class UILayoutGroup;
class UIRow;

class AchievementWindow : public UpgradePage
{
public:
    void Show() override;
    PurseText Purse() const override; // how many he has

    static void ShowAchievement(UIRow& row, AchievementType type);

    static void Describe(Fields& field);

private:
    Ref<UILayoutGroup> _rows;
};
