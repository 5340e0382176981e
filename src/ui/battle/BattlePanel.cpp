#include "ui/battle/BattlePanel.h"

#include "battle/control/Battle.h"

void BattlePanel::Awake()
{
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
}

void BattlePanel::Warn(std::string_view text)
{
    constexpr float Seconds = 3;
    Battle::Tell(&BattleScreen::ShowMessage, Message::Warning, std::string(text), Seconds);
}

bool BattlePanel::IsRefused(GameManager::WhyNot why)
{
    if (why == GameManager::WhyNot::Nothing)
        return false;
    Warn(GameManager::WhyNotText(why));
    return true;
}
