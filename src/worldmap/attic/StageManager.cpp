/*
 * Lets the player choose a stage on the older map. Start places the stages he has already seen and
 * points the camera at the last one played; then Coroutine_Visit offers open mission rewards, lets
 * newly visible stages rise and shrinks won tokens away. The set _known outlives the scene and
 * separates seen stages from new ones, while _buttons holds those that stand on the map now. Show
 * is the one place that fills both, so a stage has to be created through it.
 */
#include "battle/control/results/BattleMissions.h"
#include "battle/effects/EffectManager.h"
#include "data/DataManager.h"
#include "engine/audio/Music.h"
#include "engine/audio/Sound.h"
#include "engine/core/OrderedMap.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/particles/Line.h"
#include "engine/ui/UIItem.h"
#include "profile/UserProfile.h"
#include "profile/attic/StageGrid.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/transitions/SceneTransition.h"
#include "worldmap/attic/StageButton.h"
#include "worldmap/board/WorldMapCamera.h"
#include "worldmap/panels/RewardWindow.h"
#include "worldmap/panels/StageWindow.h"

#include <memory>
#include <set>

// The older way to choose a stage: all of them on a square grid. It is reached only when its scene,
// "StageMap", is opened directly.
class StageManager : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    StageButton& Show(const StageData& stage);
    void OnClickStageButton(const StageData& stage);
    void GoToTitle();
    int FindUnrewardedMission(const std::string& stage) const; // -1: there is none
    Routine Coroutine_Visit();

    // Given by the scene
    Ref<WorldMapCamera> _eye;
    Ref<Object> _stages, _cursor;
    Ref<Line> _line;
    Ref<StageWindow> _stageWindow;
    Ref<RewardWindow> _rewardWindow;
    Ref<UIItem> _backButton;

    // Made in Start once the profile is ready, and empty if that failed.
    std::unique_ptr<StageGrid> _grid;
    OrderedMap<std::string, Ref<StageButton>> _buttons;
    static inline std::set<std::string, std::less<>> _known; // since the program started
};

COMPONENT(StageManager, Component, _eye, _stages, _cursor, _line, _stageWindow, _rewardWindow,
          _backButton);

namespace
{
constexpr float Closer = 1.25f, Flight = 1; // zoom, seconds
}

void StageManager::Start()
{
    DataManager::Init();
    if (!UserProfile::Init())
        return SceneTransition::Transition(GetObject().GetWorld(), "DataRecover");
    UserProfile::SelectedStageData.reset();
    Music::Play("WorldMap");
    _backButton->Clicked.Add(this, [this] { GoToTitle(); });
    _grid = std::make_unique<StageGrid>(*UserProfile::Instance());

    // Spans the visible stages, including those that rise only later, so that the camera's land
    // already has room for them.
    Rect land;
    // Read before the loop, because Show fills _known; asked inside, it would be true for the
    // first stage only and the rest would count as new. On a first visit all stand there at once.
    const bool isFirstVisit = _known.empty();
    for (const StageData* stage : _grid->VisibleStages())
    {
        const Vec2 place = stage->Position();
        land = {{std::min(land.Min.X, place.X), std::min(land.Min.Y, place.Y)},
                {std::max(land.Max.X, place.X), std::max(land.Max.Y, place.Y)}};
        if (isFirstVisit || _known.contains(stage->UniqueID))
            Show(*stage);
    }
    _eye->SetLand(land);
    const auto* last = _buttons.Find(UserProfile::Instance()->Game.LastPlayedStageID);
    // Without a button for the last stage there is no place to mark, so the cursor is hidden and
    // the camera isn't sent anywhere.
    _cursor->SetActive(last);
    if (last)
    {
        _cursor->GetTransform().SetPosition((*last)->Position());
        _eye->GoTo((*last)->Position(), Closer, Flight);
    }
    StartRoutine(Coroutine_Visit());
}

StageButton& StageManager::Show(const StageData& stage)
{
    auto& button = *Spawn<StageButton>("StageButton", *_stages, stage);
    // The lambda holds a reference, so the stage data has to live as long as the button can be
    // clicked.
    button.Clicked.Add(this, [this, &stage] { OnClickStageButton(stage); });
    _buttons[stage.UniqueID] = &button;
    _known.insert(stage.UniqueID);
    return button;
}

void StageManager::OnClickStageButton(const StageData& stage)
{
    // A drag of the map that ends on a button isn't a choice.
    if (_eye->IsDragging())
        return;
    Sound::Play("Dart_hit_1");
    _eye->GoTo(stage.Position(), Closer, Flight);
    _stageWindow->Show(stage);
}

// Those that offer nothing are passed over.
int StageManager::FindUnrewardedMission(const std::string& stage) const
{
    const StageClearInfo* record = UserProfile::Instance()->Game.GetStageClearInfo(stage);
    const StageMissionDataGroup* missions = DataManager::GetStageMissionData(stage);
    // Without a record or missions the loop doesn't start and the answer is -1. Otherwise the
    // first mission counts that is cleared, not yet rewarded and has something to give.
    for (int i = 0; record && missions && i < std::ssize(missions->Datas); ++i)
        if (record->GetMissionClear(i) && !record->GetMissionRewarded(i) &&
            !RewardWindow::RewardsOf(stage, i).empty())
            return i;
    return -1;
}

// What the last battle has brought, then what it has opened.
Routine StageManager::Coroutine_Visit()
{
    constexpr float Glance = 1, LineGrows = 0.5f; // seconds
    const std::string last = UserProfile::Instance()->Game.LastPlayedStageID;
    co_await RealSeconds(Glance);
    // Searches anew after each window, so the mission must be marked as rewarded by the time its
    // window closes; otherwise the same one would come again.
    for (int mission; (mission = FindUnrewardedMission(last)) >= 0;)
    {
        _rewardWindow->Show(last, mission);
        co_await Until([this] { return !_rewardWindow->IsWindowVisible(); });
    }
    for (const StageData* stage : _grid->VisibleStages())
    {
        // What Start has placed is skipped; the remaining ones are new. Show notes them one by
        // one, so after an early departure the rest still rise on the next visit.
        if (_buttons.Contains(stage->UniqueID))
            continue;
        const Vec2 place = stage->Position();
        _eye->GoTo(place, Closer, Flight);
        // The line needs the button of the stage before. One that rose earlier in this loop is
        // found too, so a chain of new stages is joined if the grid lists it in order.
        if (const auto* before = _buttons.Find(stage->Prerequisite))
        {
            auto& line = *dynamic_cast<Line*>(Template::Copy(*_line, *_stages));
            line.GetObject().SetActive(true);
            const Vec2 from = (*before)->Position();
            for (Passage way(Time::Real, LineGrows); way.GoesOn(); co_await NextFrame())
                line.SetPoints({from, Lerp(from, place, way)});
        }
        EffectManager::SpawnUIBlackSmoke(_eye->ToInterface(place), {.Count = 16});
        const Running rising = Show(*stage).RiseAndShine();
        co_await Ended(rising);
    }
    // The tokens shrink one after another, and those without a button here are passed over.
    for (const std::string& won : _grid->RemoveWonTokens())
        if (const auto* button = _buttons.Find(won))
            co_await Ended((*button)->Vanish());
}

void StageManager::GoToTitle() { SceneTransition::Transition(GetObject().GetWorld(), "Title"); }

void StageManager::Update()
{
    if (BackNavigationInput::TryConsumePressedThisFrame() && !ControllerManager::TryHandleBack())
        GoToTitle();
}
