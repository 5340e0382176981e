/*
 * Objectives of the stage are shown as boxes beside one line of text. Begin marks what was
 * achieved before, leaves the new ones open and writes the tooltip; Coroutine_Tick then marks the
 * new ones in turn and ends on the sum. Both index _new and _done by the order of the stage's
 * missions, so the selected stage must not change between the two calls.
 */
#include "ui/battle/panels/results/ResultsMissions.h"

#include "battle/control/GameManager.h"
#include "battle/control/results/BattleMissions.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/panels/results/ResultsPace.h"
#include "ui/framework/UIBase.h"

#include <algorithm>

COMPONENT(ResultsMissions, Component, _boxes, _text, _tooltip);

void ResultsMissions::Awake() { _pace = GetObject().GetInParents<ResultsPace>(); }

// Gives a copy, empty if the stage has no group, so callers need no null check.
static std::vector<StageMissionData> MissionsOfStage()
{
    const StageMissionDataGroup* group = BattleMissions::OfStage();
    return group ? group->Datas : std::vector<StageMissionData>();
}

// With the charm that it opens, if there is one.
static std::string DescOf(const StageMissionData& mission, int index)
{
    // The search ends at the first charm that fits, in the order of the trap list, so no second
    // one is named.
    const std::string desc = GetMissionObjectiveDesc(mission, false);
    for (const TrapType type : GameConstants::OrderedTrapList)
        for (const CharmData& charm : DataManager::GetTrapData(type)->CharmDatas)
            if (charm.CheckStageClearUnlock(UserProfile::SelectedStageData->UniqueID, index))
                return desc + " " +
                       TextManager::Format(
                           "@UI_Results_Objective_Charm",
                           TextManager::GetText(DataManager::GetTrapData(type)->Name));
    return desc;
}

void ResultsMissions::Begin(const BattleResult& result, bool isEndless)
{
    const auto& stage = UserProfile::SelectedStageData;
    const std::vector<StageMissionData> missions =
        isEndless ? std::vector<StageMissionData>() : MissionsOfStage();
    // The stage may be null when there are no missions, so its record is asked for only when there
    // are some.
    const StageClearInfo* record =
        missions.empty() ? nullptr : UserProfile::GameProfile()->GetStageClearInfo(stage->UniqueID);
    _new = result.NewMissions;
    // The battle's list may be shorter or longer than the missions: absent entries become false,
    // surplus ones are dropped. In an endless battle this leaves it empty, and Coroutine_Tick has
    // nothing to do.
    _new.resize(missions.size());
    _done.assign(missions.size(), false);
    _boxes->SetRowCount(static_cast<int>(missions.size()));
    // The record may already hold what this battle achieved. Such a box still starts empty, or
    // there would be nothing left to tick.
    for (int i = 0; i < _boxes->RowCount(); ++i)
        Mark(i, record && record->GetMissionClear(i) && !_new[static_cast<std::size_t>(i)]);
    _tooltip->Title = "@UI_Mission_Objectives";
    _tooltip->Description.clear();
    // Unlike the boxes, the tooltip counts the new ones as achieved from the start.
    for (std::size_t i = 0; i < missions.size(); ++i)
        _tooltip->Description += (i > 0 ? "\n" : "") +
                                 std::string(_done[i] || _new[i] ? "^C9FE56EFF" : "^CA89DC2FF") +
                                 DescOf(missions[i], static_cast<int>(i));

    // Cut to whole seconds: 125.9 becomes 125, which is told as 2 and 5.
    const int seconds = static_cast<int>(GameManager::Instance()->Record.EndedAt);
    if (isEndless)
        Tell(TextManager::Format("@UI_PlayTime", seconds / 60, seconds % 60));
    else if (missions.empty())
        Tell(stage ? stage->Name : std::string());
    else
        ShowSum();
}

void ResultsMissions::Mark(int index, bool isDone)
{
    _done[static_cast<std::size_t>(index)] = isDone;
    _boxes->Row<Sprite>(index).SetSprite(
        SerializedSprite(isDone ? "UI/mission_checkbox_check" : "UI/mission_checkbox_empty"));
}

// Boxes and words stand in the middle together.
void ResultsMissions::Tell(const std::string& text)
{
    constexpr float Gap = 4; // base pixels
    // Comes before the measuring, since the width below is that of the new text.
    _text->SetText(text);
    // With boxes 60 wide and text 100 wide, boxes is 64 and left is -82. The text then starts at
    // -18 and ends at 82, as far right as the boxes start left.
    const float boxes = _boxes->RowCount() > 0 ? _boxes->Extent().X + Gap : 0;
    const float left = -(boxes + _text->Layout().Width()) / 2;
    const auto place = [](Component& what, float x) {
        what.GetTransform().SetLocalPosition(Vec2{x, 0} / PixelsPerUnit);
    };
    place(*_boxes, left + _boxes->ItemSize.X / 2);
    place(*_text, left + boxes);
}

void ResultsMissions::ShowSum()
{
    Tell(TextManager::Format("@UI_Results_Objectives", std::ranges::count(_done, true),
                             _done.size()));
}

Routine ResultsMissions::Coroutine_Tick()
{
    constexpr float Reading = 0.7f, Higher = 0.06f; // seconds; pitch that each one adds
    const std::vector<StageMissionData> missions = MissionsOfStage();
    float pitch = 1;
    for (std::size_t i = 0; i < _new.size(); ++i)
    {
        if (!_new[i])
            continue;
        // Marked before the skip is looked at, so that a skipped show still ends with every new
        // box ticked, only without sound, words or wait.
        Mark(static_cast<int>(i), true);
        if (_pace->IsSkipped())
            continue;
        // The pitch rises before it is used: 1.06 for the first, 1.12 for the second.
        Sound::Play("metal_lock", 1, pitch += Higher);
        Tell(GetMissionObjectiveDesc(missions[i], false));
        co_await _pace->Coroutine_WaitFixedTime(Reading);
    }
    // Puts the sum back over the words of the last objective. Without missions the stage's name or
    // the time must stay.
    if (!_new.empty())
        ShowSum();
}
