/*
 * What the tools of the field have in common: the back key and the end of a battle close them, and
 * one that opens has the others closed. They can also move the view while they are open and give
 * it back afterwards.
 */
#include "ui/battle/field/FieldTool.h"

#include "ui/battle/GameUIManager.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/tutorial/TutorialManager.h"

bool FieldTool::TryHandleBack()
{
    if (!IsOpen())
        return false;
    Close();
    return true;
}

void FieldTool::OnPhaseChanged(BattleState state)
{
    if (state == BattleState::Won || state == BattleState::Lost)
        Close();
}

// The view goes against the way, divided by its scale: at scale 2 a way of 4 to the right moves it
// 2 to the left.
void FieldTool::MoveView(Vec2 way) const
{
    constexpr float Duration = 0.3f; // seconds
    auto* view = GetObject().GetInParents<CameraManager>();
    if (!view)
        return;
    if (way != Vec2{} && TutorialManager::IsWatchingTutorial()) // what it shows next lies near by
        view->FocusPointWithZoom(view->RealPosition() - way / view->CurrentScale(),
                                 view->CurrentScale(), Duration);
    else
        view->Shift(-way / view->CurrentScale());
}

void FieldTool::GiveViewBack() const
{
    if (auto* view = GetObject().GetInParents<CameraManager>())
        view->ComeBack();
}

void FieldTool::CloseOthers()
{
    if (auto* view = GetObject().GetInParents<CameraManager>())
        view->CallOffPress();
    if (GameUIManager* hub = GameUIManager::Instance())
        hub->CloseTools(this);
}
