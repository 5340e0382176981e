/*
 * Shows the daily gift in a row of cells, today's first and the following days after it.
 * OnInitialize asks DailyBonusManager whether a gift can still be claimed, and that answer picks
 * the starting date, the streak in the title, the status line and the mark for a taken gift. It
 * then walks the calendar one day per cell, and FaceOf turns each reward into a picture, a name
 * and words. The claim button just closes the window.
 */
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/world/DailyBonusManager.h"
#include "ui/framework/UIWindow.h"
#include "ui/tooltips/ItemSlot.h"

#include <algorithm>
#include <vector>

struct DailyBonusRewardData;

// Today's gift, and what the next days will bring. It gives nothing: that is the shop's affair.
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

COMPONENT(DailyBonusCellUI, Component, _slot, _amount, _day);
COMPONENT(DailyBonusPopup, UIWindow, _titleText, _statusText, _claimButton, _rewardCells, _taken);

namespace
{
using Date = DailyBonusManager::Date;
constexpr int DaysOfCycle = 28;

std::string AmountOf(const DailyBonusRewardData& reward)
{
    using enum DailyBonusRewardType;
    // Traps are counted as things, so 3 of them read ×3; the other rewards are bare numbers.
    const bool isOfThings = reward.RewardType == ConsumableTrap || reward.RewardType == BonusTrap;
    return Format(isOfThings ? "×{0:#,0}" : "{0:#,0}", reward.Amount);
}

ItemFace FaceOf(const DailyBonusRewardData& reward)
{
    const int amount = reward.Amount;
    const auto face = [](const char* picture, const char* name, std::string text) {
        ItemFace made;
        made.Picture = SerializedSprite(picture);
        made.Name = TextManager::GetLocalizedText(name);
        made.Text = std::move(text);
        return made;
    };
    switch (reward.RewardType)
    {
    case DailyBonusRewardType::BonusGold:
        return face("UI/coin", "@GoldBonus_Name", TextManager::Format("@GoldBonus_Desc", amount));
    case DailyBonusRewardType::ConsumableTrap:
        return face("UI/icon_time", "@UI_Mastery_Consumables",
                    TextManager::Count("@DailyBonus_Desc_ConsumableTrap", amount));
    case DailyBonusRewardType::PermanentGem:
        return face("UI/icon_gem", "@DailyBonus_Tooltip_PermanentGems",
                    TextManager::Count("@DailyBonus_Desc_PermanentGems", amount));
    case DailyBonusRewardType::SoulFragments:
        return face("UI/soul", "@UI_ShopGold",
                    Format("+{0} {1}", amount, TextManager::GetLocalizedText("@UI_ShopGold")));
    // Leaves the switch, since its face comes from the kind of trap and not from a fixed picture.
    case DailyBonusRewardType::BonusTrap:
        break;
    }
    ItemFace trap = ItemFace::Of(reward.TrapType);
    trap.Text = TextManager::Format("@DailyBonus_Desc_BonusTrap", trap.Name, amount);
    return trap;
}

// The gift that can be had now, or the one that was taken last.
Date ShownDate(const DailyBonusManager& daily, const UserGameProfile& game)
{
    if (daily.CanClaimToday())
        return daily.NextClaim();
    // Days count from 1, so a stored day of 0 is shown as day 1.
    return {std::max(game.DailyBonusCurrentDay, 1), game.DailyBonusCycleNumber};
}

// Midnight by universal time.
std::string Countdown()
{
    constexpr int MinutesOfDay = 24 * 60;
    // Seconds are cut off, so the time left is rounded up: at 22:45:30 the minute is 1365, 75 are
    // left, and the text gets 1 and 15. In the first minute of the day it gets 24 and 0.
    const auto minute =
        static_cast<int>(UtcTime::Now().Ticks / UtcTime::TicksPerSecond / 60 % MinutesOfDay);
    const int left = MinutesOfDay - minute;
    return TextManager::Format("@DailyBonus_NextReward_In", left / 60, left % 60);
}
} // namespace

void DailyBonusCellUI::SetCellData(const DailyBonusRewardData& reward, const std::string& day,
                                   bool isToday)
{
    _slot->Show(FaceOf(reward));
    _slot->SetRarity(isToday ? "legendary" : "common");
    _amount->SetText(AmountOf(reward));
    _day->SetText(day);
}

void DailyBonusPopup::OnInitialize(bool isFirstTime)
{
    if (isFirstTime)
        _claimButton->Clicked.Add(this, [this] { HideWindow(); });
    UserProfile& player = *UserProfile::Instance();
    const DailyBonusManager daily(player);
    Date date = ShownDate(daily, player.Game);
    const bool isToCome = daily.CanClaimToday();
    // A gift that is still to come is counted in already: isToCome adds 1, so a streak of 4 is
    // shown as 5.
    _titleText->SetText(TextManager::Format("@DailyBonus_Title", date.Day,
                                            player.Game.DailyBonusStreakCount + isToCome));
    _statusText->SetText(isToCome ? FaceOf(DailyBonusManager::GetRewardForDay(date)).Text
                                  : Countdown());
    _taken->SetActive(!isToCome);
    for (const Ref<DailyBonusCellUI>& cell : _rewardCells)
    {
        // Addresses are compared, so the first cell is today's whatever its date.
        const bool isToday = &*cell == &*_rewardCells.front();
        // The numbers run on through the cycles: day 3 of cycle 2 is (2 - 1) * 28 + 3 = 31.
        const int day = (date.Cycle - 1) * DaysOfCycle + date.Day;
        cell->SetCellData(DailyBonusManager::GetRewardForDay(date),
                          isToday ? "@DailyBonus_Today" : std::to_string(day), isToday);
        // After day 28 the next cycle begins with day 1. The date moves on last, since the number
        // and the reward above belong to this cell's day.
        date = date.Day < DaysOfCycle ? Date{date.Day + 1, date.Cycle} : Date{1, date.Cycle + 1};
    }
}

void DailyBonusPopup::OnShowStarted() { Sound::Play("ui_dailyreward"); }
