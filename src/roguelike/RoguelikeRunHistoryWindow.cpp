/*
 * Shows the logged runs of a save slot page by page. ShowWindow notes the slot, OnInitialize loads
 * its logs and opens the newest, and the two arrow buttons go through Turn, which picks the entry
 * and passes it to DisplayRunLog. _currentLogIndex is the state that the pages share, and -1 means
 * there is no run to show. In that case Turn puts dashes and empty slots in place of the last
 * page's contents.
 */
#include "roguelike/RoguelikeRunHistoryWindow.h"

#include "data/DataManager.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "roguelike/RunCollection.h"
#include "ui/framework/widgets/UIColors.h"
#include "ui/tooltips/ItemSlot.h"

#include <algorithm>
#include <ctime>

COMPONENT(RoguelikeRunHistoryWindow, UIWindow, _prevButton, _nextButton, _backButton, _info, _kit,
          _result, _score, _duration, _gems, _kitPicture, _stages, _collection);

namespace
{
// As the player's clock shows it.
std::string LocalTime(UtcTime time)
{
    // The ticks count from the year 1 and time_t from 1970, so the difference is taken off after
    // the division. If the ticks make 62,135,596,860 seconds, 60 remain, which is one minute past
    // midnight UTC on 1 January 1970.
    constexpr std::int64_t UnixEpoch = 62'135'596'800; // seconds since the year 1
    const std::time_t seconds = time.Ticks / UtcTime::TicksPerSecond - UnixEpoch;
    return FormatTime(*std::localtime(&seconds), "yyyy.MM.dd hh:mm tt");
}

std::string Line(std::string_view name, std::int64_t value)
{
    return Format("{0}: {1:#,0}", TextManager::GetLocalizedText(name), value);
}

ItemFace FaceOf(const RoguelikeStageResultLog& stage)
{
    // A stage that the data no longer knows shows its ID in place of a name.
    const StageData* data = DataManager::GetStageData(stage.StageUniqueID);
    return {.Picture = SerializedSprite("UI/icon_flag"),
            .Rarity = "legendary",
            .Name = TextManager::GetText(data ? data->Name : stage.StageUniqueID),
            .Text = Line("@Spell_Gem_Name", stage.Gem) + "\n" + Line("@UI_Experience", stage.EXP) +
                    "\n" + Line("@UI_ShopGold", stage.RewardSoulFragments) + "\n" +
                    Line("@UI_RuneEffects", stage.RuneCount),
            .For = {}};
}
} // namespace

RoguelikeRunLog::Entries RoguelikeRunHistoryWindow::LogsOf(int saveSlotIndex)
{
    // The logs of the loaded profile win over the slot that is asked for. Only when that list is
    // empty is the slot's file read.
    const auto& present = UserProfile::Instance()->Stage.RoguelikeRunLogs(); // none on the title
    return present.empty() ? UserStageProfile::LoadRunLogsFromFileStatic(saveSlotIndex) : present;
}

void RoguelikeRunHistoryWindow::ShowWindow(int saveSlotIndex)
{
    // Set before the window is shown, because OnInitialize needs the slot to find the logs.
    _saveSlotIndex = saveSlotIndex;
    UIWindow::ShowWindow();
}

void RoguelikeRunHistoryWindow::OnInitialize(bool isFirstTime)
{
    // The buttons are bound once only. Bound again at each opening, one click would turn several
    // pages.
    if (isFirstTime)
    {
        _prevButton->Clicked.Add(this, [this] { Turn(-1); });
        _nextButton->Clicked.Add(this, [this] { Turn(1); });
        _backButton->Clicked.Add(this, [this] { TryHandleBack(); });
    }
    _logs = LogsOf(_saveSlotIndex);
    // Starts one past the end, so that the step back lands on the newest: 5 logs give 5 - 1 = 4.
    // With no logs it is 0 - 1 = -1, the empty page.
    _currentLogIndex = static_cast<int>(_logs.size());
    Turn(-1);
}

void RoguelikeRunHistoryWindow::Turn(int by)
{
    const int last = static_cast<int>(_logs.size()) - 1;
    // With no logs last is -1 too, so both bounds meet there and both buttons go off. With logs,
    // -1 is still within the bounds, and it is the hidden button at index 0 that keeps the player
    // from stepping onto the empty page.
    _currentLogIndex = std::clamp(_currentLogIndex + by, -1, last);
    _prevButton->GetObject().SetActive(_currentLogIndex > 0);
    _nextButton->GetObject().SetActive(_currentLogIndex < last);
    if (_currentLogIndex >= 0)
        return DisplayRunLog(_logs[static_cast<std::size_t>(_currentLogIndex)]);
    for (const Ref<TextMesh>& text : {_info, _kit, _result, _score, _duration, _gems})
        text->SetText("–");
    _kitPicture->GetObject().SetActive(false);
    // An entry made of defaults fills the row with blank slots, so nothing remains of a run shown
    // before.
    DisplayStageItems({});
    _collection->Show({});
}

std::string RoguelikeRunHistoryWindow::Duration(float seconds)
{
    constexpr int Day = 24 * 60 * 60;
    // Whole days are dropped so that the hours stay below 24: 90,061 seconds leave 3,661 and read
    // "01:01:01". Negative times count as 0.
    const int within = static_cast<int>(std::max(seconds, 0.f)) % Day;
    return Format("{0:00}:{1:00}:{2:00}", within / 3600, within / 60 % 60, within % 60);
}

void RoguelikeRunHistoryWindow::DisplayRunLog(const RoguelikeRunLogEntry& entry)
{
    _info->SetText(TextManager::Format("@UI_RunHistory_Run", _currentLogIndex + 1,
                                       LocalTime(entry.StartTimeUtc)));
    const auto* kit = RoguelikeDataManager::GetRoguelikeKitData(entry.KitIndex);
    _kit->SetText(kit ? kit->Name() : "–");
    // A kit that isn't in the data gives a dash and no picture. The object is switched off as
    // well, or the picture of the page before would stay.
    _kitPicture->GetObject().SetActive(kit);
    if (kit)
        _kitPicture->SetSprite("UI/" + kit->Icon());
    _result->SetText(
        Format("{0} ({1}/{2})",
               TextManager::GetLocalizedText(entry.Victory ? "@UI_Victory" : "@UI_Defeat"),
               entry.ClearedStages, entry.TotalStages));
    _result->SetColor(entry.Victory ? UIColors::Good : UIColors::Bad);
    _score->SetText(Format("{0:#,0}", entry.TotalScore));
    _duration->SetText(Duration(entry.DurationSeconds));
    _gems->SetText(Format("{0:#,0}", entry.TotalGems));
    DisplayStageItems(entry);
    _collection->Show(entry);
}

// Always as many as a run can have; those that were won are told.
void RoguelikeRunHistoryWindow::DisplayStageItems(const RoguelikeRunLogEntry& entry)
{
    // Works on a copy, since the entry is const and the log must keep its own order and length.
    std::vector<RoguelikeStageResultLog> results = entry.StageResults;
    std::ranges::stable_sort(results, {}, &RoguelikeStageResultLog::StageIndex);
    // After the sort, so that the padding stands behind the real results. A longer list would lose
    // those with the highest index.
    results.resize(RoguelikeRun::StageCount);
    _stages->Fill<ItemSlot>(results, [](ItemSlot& slot, const RoguelikeStageResultLog& stage) {
        // A stage that was cleared but also marked as defeated isn't counted as won. Its slot
        // stays in the row, blank and without the check mark, like the padding.
        const bool isWon = stage.IsCleared() && !stage.IsDefeated;
        slot.Show(isWon ? FaceOf(stage) : ItemFace());
        slot.SetChecked(isWon);
    });
}
