#include "ui/battle/panels/BattlePanels.h"

#include "engine/scene/Template.h"
#include "ui/battle/panels/PauseMenu.h"
#include "ui/framework/GameInputManager.h"

COMPONENT(BattlePanels);

void BattlePanels::Describe(Fields& field) { field("pause", &BattlePanels::_pause); }

void BattlePanels::Awake()
{
    if (GameInputManager* input = GameInputManager::Instance())
        input->BackPressed.Add(this, [this] { _pause->TogglePauseMenu(); });
}
