#include "ui/battle/FieldTool.h"

#include "ui/battle/GameUIManager.h"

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

void FieldTool::CloseOthers()
{
    if (GameUIManager* hub = GameUIManager::Instance())
        hub->CloseTools(this);
}
