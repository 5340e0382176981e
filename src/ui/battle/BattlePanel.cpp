/*
 * What the panels of a battle share: Awake signs them up as screens of the battle, and the helpers
 * check, warn and ask on their behalf. IsRefused passes its reason on to Warn, which speaks
 * through the battle to whichever screens show messages.
 */
#include "ui/battle/BattlePanel.h"

#include "battle/control/Battle.h"
#include "battle/control/TimeManager.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/field/UI_PortalPreview.h"
#include "ui/framework/MessageBox.h"
#include "ui/tutorial/TutorialManager.h"

#include <memory>

void BattlePanel::Awake()
{
    // A panel with an Awake of its own must call this one, or it hears nothing of the battle.
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
}

void BattlePanel::Warn(std::string_view text)
{
    constexpr float Seconds = 3;
    Battle::Tell(&BattleScreen::ShowMessage, Message::Warning, std::string(text), Seconds);
}

bool BattlePanel::MayBuildNow(TrapType type)
{
    const bool isAllowed = type == TrapType::Count ? !TutorialManager::IsWatchingTutorial()
                                                   : TutorialManager::IsAllowed(type);
    // Even what the lesson allows is refused once the battle is over, while a portal must come
    // first, or while some screen holds the battle.
    return isAllowed && !GameManager::Instance()->IsOver() && !UI_PortalPreview::MustComeFirst() &&
           !Battle::Ask(&BattleScreen::HoldsBattle);
}

bool BattlePanel::IsRefused(GameManager::WhyNot why)
{
    if (why == GameManager::WhyNot::Nothing)
        return false;
    Warn(GameManager::WhyNotText(why));
    return true;
}

void BattlePanel::Ask(const std::string& question, std::function<void()> yes)
{
    // It ends with the box, whatever closes that.
    const auto halt = std::make_shared<TimeManager::Request>(TimeManager::Hold(0));
    MessageBox::CreateMessageBox(
        question, *GetObject().Parent(), "@UI_Yes",
        [halt, yes = std::move(yes)] {
            // What the hand still held when it was asked doesn't keep the answer from counting.
            GameUIManager::Instance()->CloseTools();
            yes();
        },
        "@UI_No", [halt] {});
}

bool BattlePanel::IsPlayerNew()
{
    constexpr int FewVictories = 2;
    const UserProfile* player = UserProfile::Instance();
    // Without a profile nobody counts as new; with one, it takes lessons and no more than one
    // cleared stage.
    return player && player->HasLessons() && player->Stat.GetAllStageClearCount() < FewVictories;
}
