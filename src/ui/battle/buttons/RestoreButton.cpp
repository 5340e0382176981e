#include "battle/control/Battle.h"
#include "battle/control/economy/LastSetup.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIButton.h"
#include "ui/battle/BattlePanel.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/CallWaveButton.h"

// Builds what stood when the last attempt at this stage began: first the portals, where the player
// places them, then the traps. It is there before the first wave.
class RestoreButton : public BattlePanel
{
public:
    bool TakeCommand(const GameInputManager::Command& command) override;

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void Press();

    Ref<UIButton> _button;
};

COMPONENT(RestoreButton, Component, _button);

void RestoreButton::Start()
{
    _button->Clicked.Add(this, [this] { Press(); });
}

void RestoreButton::Press()
{
    GameUIManager::Instance()->CloseTools();
    GameManager::Instance()->RestoreLastSetup();
}

// Once traps stand, its key begins the battle.
bool RestoreButton::TakeCommand(const GameInputManager::Command& command)
{
    if (command.What != BattleCommand::RestoreLastSetup)
        return false;
    constexpr float Seconds = 3;
    if (GameManager::Instance()->IsStarted())
        return true;
    if (GameManager::Instance()->IsRestoreAvailable())
        Press();
    else if (!LastSetup::IsAnythingBuilt())
        Battle::Tell(&BattleScreen::ShowMessage, Message::Hint, std::string("@UI_NoLastSetup"),
                     Seconds);
    else if (auto* bell = GameUIManager::Panel<CallWaveButton>())
        bell->Press();
    return true;
}

// Whoever takes other traps along can't build the old ones any more.
void RestoreButton::Update()
{
    _button->GetObject().SetActive(GameManager::Instance()->IsRestoreAvailable());
}
