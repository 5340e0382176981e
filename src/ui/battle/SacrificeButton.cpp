#include "ui/battle/SacrificeButton.h"

#include "engine/scene/Template.h"
#include "engine/ui/UIButton.h"

COMPONENT(SacrificeButton);

namespace
{
constexpr int Price = 1000; // gold; something has to be left
}

void SacrificeButton::Describe(Fields& field) { field("button", &SacrificeButton::_button); }

void SacrificeButton::Start()
{
    _button->Clicked.Add(this, [] {
        GameManager& battle = *GameManager::Instance();
        if (battle.IsOver() || battle.WholeGold() <= Price)
            return;
        battle.AddGold(-Price, GoldChangeReason::Sacrifice);
        ++battle.SacrificeDifficulty;
    });
}

void SacrificeButton::Update()
{
    const TimeManager* time = TimeManager::Instance();
    _button->GetObject().SetActive(time && time->IsTacticalPauseOn() &&
                                   GameManager::Instance()->WholeGold() > Price);
}
