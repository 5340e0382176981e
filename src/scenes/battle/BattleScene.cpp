#include "scenes/battle/BattleScene.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/PrefabManager.h"
#include "battle/control/TimeManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/expansion/LairGrowth.h"
#include "battle/grid/Field.h"
#include "battle/level/LevelCheck.h"
#include "battle/level/LevelSource.h"
#include "battle/lighting/FieldLightController.h"
#include "battle/scenery/FieldScenery.h"
#include "battle/units/heroes/Familiar.h"
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/stages/StageData.h"
#include "engine/audio/Music.h"
#include "engine/input/Input.h"
#include "engine/program/Program.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/text/TextMesh.h"
#include "online/attic/LeaderboardManager.h"
#include "online/attic/StoreWrapper.h"
#include "online/attic/TelemetryStatisticsCollector.h"
#include "online/maps/DownloadedMapInfo.h"
#include "online/maps/MapEditorInfoWindow.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "scenes/battle/BattleMood.h"
#include "scenes/battle/Newcomers.h"
#include "scenes/battle/OpeningView.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/BattleExit.h"
#include "ui/battle/panels/UnitHPBars.h"
#include "ui/battle/panels/UnitMarks.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/transitions/SceneTransition.h"

COMPONENT(BattleScene, Component, _cameraManager, _refusal, _reason);

// Each one has its own chance, and the same one when the program runs again with its seed.
static std::int32_t SeedOfAttempt()
{
    const auto milliseconds = static_cast<std::uint32_t>(Time::Real.Now * 1000);
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(Program::Instance()->Seed()) +
                                     milliseconds);
}

void BattleScene::Start()
{
    OptionManager::Init();
    DataManager::Init();
    if (!UserProfile::Init())
        return SceneTransition::Transition(GetObject().GetWorld(), "DataRecover");
    PrefabManager::LoadAll();
    if (!UserProfile::SelectedStageData) // nobody has come here by his campaign
        UserProfile::SelectedStageData = *DataManager::GetStageData(GameConstants::Stage_L1);
    if (UserProfile::SelectedStageData->IsCreatedMap)
        UserProfile::SelectedStageData = CreatedMaps::Renewed(*UserProfile::SelectedStageData);
    const StageData& stage = *UserProfile::SelectedStageData;
    try
    {
        Build(LevelSource::LevelOf(stage), stage);
    }
    catch (const LevelError& error)
    {
        LogError("[BattleScene] {}: {}", stage.UniqueID, error.what());
        BattleExit::KeptView.reset(); // it was of this stage
        StartRoutine(Coroutine_Refuse(error.Told));
    }
}

void BattleScene::BuildRules(Object& place, FieldData level, const StageData& stage,
                             std::int32_t seed)
{
    std::optional<RoguelikeMapBuilder> lair; // another one in each battle
    if (stage.IsRoguelikeExpansionMode)
    {
        Random random(seed);
        lair = RoguelikeMapBuilder::BuildInitialDungeon(random);
        level = lair->Draw(std::move(level));
    }
    Battle::Build(place, std::move(level), seed, stage.UniqueID);
    if (lair)
        place.Add<LairGrowth>(*std::move(lair), seed);
    place.Add<TimeManager>();
    auto& spawner = place.Add<SpawnManager>();
    place.Add<GameManager>().Init(); // adds up the numbers on which the waves depend
    const UserProfile* profile = UserProfile::Instance();
    spawner.Init(StageWaves::Of(stage, Field::Instance()->GetFieldData(), Battle::Stats(),
                                profile ? profile->Stage.Run.Present() : nullptr));
    Spawn<Familiar>("Familiar", place);
}

// Where they all want to go one builds in need: no button shall lie on it.
static void MakeRoomForPortals(CameraManager& view)
{
    constexpr Vec2 LowerLeft = {0.45f, 0.16f}; // units, with the ground beside it,
    constexpr Vec2 UpperRight = {0.8f, 0.3f};  // and there with the button that calls all waves
    constexpr float Farthest = 1.3f;           // what is farther away isn't seen anyway
    Vec2 least, most;
    for (const Tile* tile : Field::Instance()->Tiles())
    {
        const Vec2 middle = view.FieldToInterface(tile->Position());
        const Vec2 way =
            tile->IsPortal() ? view.WayIntoView({middle - LowerLeft, middle + UpperRight}) : Vec2{};
        if (way.Length() > Farthest)
            continue;
        least = {std::min(least.X, way.X), std::min(least.Y, way.Y)};
        most = {std::max(most.X, way.X), std::max(most.Y, way.Y)};
    }
    const bool isOnBothSides = least.X < 0 && most.X > 0;
    if (!isOnBothSides)
        view.Move(least + most);
    else
        view.SetZoom(view.ZoomMin()); // from there both are seen
}

// As soon as the panels stand, unless a lesson shows something else. If need be, from farther away.
Routine BattleScene::Coroutine_ClearView()
{
    CameraManager& view = *_cameraManager;
    constexpr int UntilPanelsStand = 3; // frames
    constexpr float Rounding = 0.01f;   // units
    const Vec2 place = view.RealPosition();
    for (int i = 0; i < UntilPanelsStand; ++i)
        co_await NextFrame();
    for (const float scale : {view.CurrentScale(), 0.85f, view.ZoomMin(), 0.55f})
    {
        if (view.CurrentScale() > 1 || view.IsForceMoving() ||
            Distance(view.RealPosition(), place) > Rounding)
            co_return;
        if (scale < view.CurrentScale())
        {
            view.LookFrom(scale);
            co_await NextFrame(); // some panels fold up
        }
        if (OpeningView::Find(view))
            co_return;
    }
}

// The level was checked when it was read: from here on all goes well.
void BattleScene::Build(FieldData level, const StageData& stage)
{
    constexpr int OverCreatures = 28, OverTexts = 33; // the latter on the interface
    Object& place = GetObject().GetWorld().Battle().AddChild("Field");
    BuildRules(place, std::move(level), stage, SeedOfAttempt());
    Field& field = *Field::Instance();
    place.Add<FieldScenery>(field);
    place.Add<FieldLightController>();
    place.AddChild("HealthBars").Add<UnitHPBars>().SetOrder(OverCreatures);
    auto& marks = _cameraManager->ParentOfTexts().AddChild("Marks").Add<UnitMarks>();
    marks.SetOrder(OverTexts);
    marks.GetObject().SetLayer(_cameraManager->ParentOfTexts().Layer());

    for (Event<>* turning : {&Program::Instance()->FocusLost, &StoreWrapper::OverlayOpened})
        turning->Add(this, [this] {
            const GameManager* battle = GameManager::Instance();
            if (battle && battle->State() == BattleState::Playing)
                StartRoutine(Coroutine_Halt());
        });

    constexpr Vec2 RoomForInterface = {0, -0.065f};
    _cameraManager->SetScreenSize(field.Width(), field.Height());
    if (const LairGrowth* lair = LairGrowth::Instance())
        _cameraManager->SetArea(lair->Area());
    _cameraManager->MoveToCenter(RoomForInterface);
    MakeRoomForPortals(*_cameraManager);
    Spawn<GameUIManager>("HUD", GetObject());
    if (const auto kept = std::exchange(BattleExit::KeptView, std::nullopt))
    {
        _cameraManager->LookFrom(kept->Zoom);
        _cameraManager->MoveTo(kept->Place);
        if (kept->IsInLoadout)
            StartRoutine(Coroutine_ReturnToLoadout());
    }
    else
        StartRoutine(Coroutine_ClearView());
    Spawn<Component>("BattleNews", GetObject());
    Music::Play("SetupBGM");
    place.Add<BattleMood>();
    place.Add<Newcomers>();
    place.Add<TelemetryStatisticsCollector>();
    place.Add<LeaderboardManager>();
    if (stage.IsCreatedMap)
        Spawn<MapEditorMenuButton>("MapEditorMenuButton", GetObject());
}

// Whoever turns away finds everything as he left it. What he has halted himself goes on when he
// says so, but what only held its breath doesn't go on without him.
Routine BattleScene::Coroutine_Halt()
{
    TimeManager& time = *TimeManager::Instance();
    while (time.IsPaused())
    {
        co_await NextFrame();
        if (Input::PressedKey() != KeyCode::None || Input::IsPressed(PointerButton::Left))
            co_return; // he is back
    }
    time.Interrupt();
}

// He was choosing there when new upgrades began the battle anew.
Routine BattleScene::Coroutine_ReturnToLoadout()
{
    co_await Until([] { return !SceneTransition::IsUnderWay(); });
    if (LoadOutMenu::IsLoadOutEnabled())
        GameUIManager::Panel<LoadOutMenu>()->ShowWindow();
}

// Tells the player why, and leads back when he has read it.
Routine BattleScene::Coroutine_Refuse(std::string reason)
{
    constexpr double ShortestReading = 1, LongestReading = 8; // seconds
    reason[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(reason[0])));
    _reason->SetText(reason);
    _refusal->SetActive(true);
    co_await RealSeconds(ShortestReading);
    const double end = Time::Real.Now + LongestReading;
    co_await Until([end] {
        return Time::Real.Now >= end || Input::PressedKey() != KeyCode::None ||
               Input::IsPressed(PointerButton::Left);
    });
    BattleRoad::GoToMap(GetObject().GetWorld());
}
