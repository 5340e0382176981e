/*
 * Common conduct of the tools that open over the field: Back and the end of the battle close them,
 * opening one can close the rest, and the view can be moved until the area they concern is
 * uncovered.
 */
#include "ui/battle/FieldTool.h"

#include "engine/render/Camera.h"
#include "ui/battle/GameUIManager.h"
#include "ui/framework/CameraManager.h"
#include "ui/tutorial/TutorialManager.h"

bool FieldTool::TryHandleBack()
{
    // A closed tool leaves Back to the next panel.
    if (!IsOpen())
        return false;
    Close();
    return true;
}

void FieldTool::OnPhaseChanged(BattleState state)
{
    // Close is called without asking IsOpen, here as in GameUIManager::CloseTools, so every tool
    // must bear being closed twice.
    if (state == BattleState::Won || state == BattleState::Lost)
        Close();
}

void FieldTool::UncoverOnScreen(const Rect& area) const
{
    constexpr float Duration = 0.3f;             // seconds
    constexpr float Left = 0.08f, Right = 0.5f;  // units that are taken at the edges:
    constexpr float Top = 0.45f, Bottom = 0.55f; // the waves, the purse, the belt
    auto* view = GetObject().GetInParents<CameraManager>();
    const Camera* camera = Camera::Showing(GetObject());
    if (!view || !camera)
        return;
    const Rect screen = camera->VisibleArea();
    const Rect room = {screen.Min + Vec2{Left, Bottom}, screen.Max - Vec2{Right, Top}};
    // The signed way back into the room along one axis, 0 if it fits. In a room from 0 to 5, an
    // area from -1 to 2 gives 1, and one from 4 to 6 gives -1. If it sticks out on both sides, the
    // low edge counts.
    const auto missing = [](float least, float most, float low, float high) {
        return low < least ? least - low : std::min(most - high, 0.0f);
    };
    const Vec2 way = {missing(room.Min.X, room.Max.X, area.Min.X, area.Max.X),
                      missing(room.Min.Y, room.Max.Y, area.Min.Y, area.Max.Y)};
    if (way == Vec2{})
        return;
    // The view goes against the way the area has to go, and by less the closer it is zoomed in: at
    // scale 2, an area that must move 1 to the right shifts the view 0.5 to the left.
    if (TutorialManager::IsWatchingTutorial()) // what it shows next lies near by
        view->FocusPointWithZoom(view->RealPosition() - way / view->CurrentScale(),
                                 view->CurrentScale(), Duration);
    else
        view->Shift(-way / view->CurrentScale());
}

void FieldTool::CloseOthers()
{
    // Passes itself as the exception, so it stays open.
    if (GameUIManager* hub = GameUIManager::Instance())
        hub->CloseTools(this);
}
