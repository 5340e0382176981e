#include "ui/battle/BattlePanel.h"

#include "battle/control/Battle.h"

void BattlePanel::Awake()
{
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
}
