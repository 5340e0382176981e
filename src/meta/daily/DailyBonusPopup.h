// Today's gift, and what the next days will bring. It gives nothing: that is the shop's affair.
#pragma once

#include "ui/framework/UIWindow.h"

#include <vector>

class ItemSlot;
class TextMesh;
class UIButton;
struct DailyBonusRewardData;

// One day of it.
struct DailyBonusCellUI : public Component
{
    void SetCellData(const DailyBonusRewardData& reward, const std::string& day, bool isToday);

    static void Describe(Fields& field);

private:
    Ref<ItemSlot> _slot;
    Ref<TextMesh> _amount, _day;
};

class DailyBonusPopup : public UIWindow
{
public:
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnShowStarted() override;

private:
    Ref<TextMesh> _titleText, _statusText;
    Ref<UIButton> _claimButton;
    std::vector<Ref<DailyBonusCellUI>> _rewardCells; // today's first
    Ref<Object> _taken;
};
