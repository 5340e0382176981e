/*
 * Lists the valid achievements as rows and counts how many the player has. Show sorts the list and
 * lets ShowAchievement fill each row; the toast popup uses that same method for its single row.
 * Purse counts over the same list, so its numbers match the rows.
 */
#include "meta/achievements/AchievementWindow.h"

#include "data/DataManager.h"
#include "data/progress/ProgressData.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "meta/achievements/AchievementManager.h"
#include "profile/UserProfile.h"
#include "profile/UtcTime.h"
#include "ui/framework/widgets/UIRow.h"

#include <algorithm>

COMPONENT(AchievementWindow, UpgradePage, _rows);

static std::vector<AchievementType> Listed()
{
    std::vector<AchievementType> listed;
    for (const auto& [type, data] : DataManager::GetAchievementDictionary())
        if (data.Valid)
            listed.push_back(type);
    return listed;
}

// Those that he has come first.
void AchievementWindow::Show()
{
    std::vector<AchievementType> all = Listed();
    // Stable, so both groups keep the order of the dictionary: with B and D unlocked, A B C D
    // becomes B D A C.
    std::ranges::stable_partition(all, AchievementManager::IsUnlocked);
    _rows->Fill<UIRow>(all, ShowAchievement);
}

void AchievementWindow::ShowAchievement(UIRow& row, AchievementType type)
{
    // The pointer isn't tested, so the type must be one that the data knows.
    const AchievementData& data = *DataManager::GetAchievementData(type);
    const bool isUnlocked = AchievementManager::IsUnlocked(type);
    row.SetPicture(isUnlocked ? SerializedSprite("UI/" + data.IconName) : SerializedSprite(),
                   isUnlocked ? "legendary" : "common");
    row.SetLocked(!isUnlocked);
    if (!isUnlocked)
        return row.Tell({.Title = data.IsHidden ? "???" : data.Name,
                         .Text = data.IsHidden ? "@UI_HiddenAchievement" : data.Desc,
                         .Note = "@UI_Achievement_Locked",
                         .TitleColor = UIColors::Soft,
                         .TextColor = UIColors::Faint});
    // The record is there, since IsUnlocked has just found it.
    const std::string since =
        UtcTime::Parse(AchievementManager::GetAchievementUnlockInfo(type)->UnlockTime).LocalText();
    // Without a readable date the note stays empty, instead of a sentence that lacks its date.
    row.Tell(
        {.Title = data.Name,
         .Text = data.Desc,
         .Note = since.empty() ? since : TextManager::Format("@UI_Achievement_UnlockTime", since),
         .TitleColor = UIColors::Gold});
}

UpgradePage::PurseText AchievementWindow::Purse() const
{
    const std::vector<AchievementType> all = Listed();
    return {.Words = Format("{0} / {1}", std::ranges::count_if(all, AchievementManager::IsUnlocked),
                            all.size())};
}
