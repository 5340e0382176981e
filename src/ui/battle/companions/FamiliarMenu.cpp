/*
 * Puts two choices in a ring about the familiar and turns the pressed one into an order. Show
 * fills and opens the ring; OnPressed and OnPointed then get a button's index. The first choice
 * hands over to MoveCommand, which asks for a tile, while the second acts on the familiar at once.
 * A reserved tutorial goes before the ring.
 */
#include "ui/battle/companions/FamiliarMenu.h"

#include "battle/units/heroes/Familiar.h"
#include "engine/scene/Template.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/companions/MoveCommand.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/widgets/UISlot.h"

COMPONENT(FamiliarMenu);

namespace
{
struct Choice
{
    const char *Icon, *Title, *Text;
};
// The order counts: Show adds the buttons in it, and OnPressed takes index 0 for guarding.
constexpr Choice Choices[] = {
    {"UI/icon_flag", "@Familiar_GuardButton_Title", "@Familiar_GuardButton_Desc"},
    {"UI/icon_retry", "@Familiar_FreeActionButton_Title", "@Familiar_FreeActionButton_Desc"},
};
} // namespace

Vec2 FamiliarMenu::Place() const { return Familiar::Instance()->Position(); }

bool FamiliarMenu::HasTarget() const
{
    const Familiar* familiar = Familiar::Instance();
    return familiar && familiar->CanBeSent();
}

void FamiliarMenu::Show()
{
    constexpr float Away = 58;             // base pixels
    constexpr float Words = 1.45f;         // units that the names of both reach
    if (GameManager::Instance()->IsOver()) // its results come
        return;
    // Asked before HasTarget, so the tutorial also runs when the familiar can't be sent.
    if (Familiar* familiar = Familiar::Instance(); familiar && familiar->HasReservedTutorial())
        return familiar->DoTutorial();
    if (!HasTarget())
        return;
    ClearButtons();
    AddButton({-Away, 0}, Choices[0].Icon);
    AddButton({Away, 0}, Choices[1].Icon);
    MakeRoom({-Words, 0});
    MakeRoom({Words, 0});
    Open();
}

void FamiliarMenu::OnPressed(std::size_t button)
{
    if (!IsOpen())
        return;
    // The ring is closed before MoveCommand asks, so that the two are not open at once.
    Close();
    if (button == 0)
        GameUIManager::Panel<MoveCommand>()->Ask(MoveCommand::Who::Familiar);
    else if (Familiar* familiar = Familiar::Instance())
        familiar->SetFreeAction();
}

void FamiliarMenu::OnPointed(std::size_t button, bool isOver)
{
    if (isOver && IsOpen())
        Explain({Choices[button].Title, Choices[button].Text, {}});
    else
        StopExplaining();
}

bool FamiliarMenu::TakeTap(Vec2 place, TileBase* tile)
{
    // The ring has the first say; only a tap that it leaves can start the tutorial.
    if (RingMenu::TakeTap(place, tile))
        return true;
    Familiar* familiar = Familiar::Instance();
    if (!familiar || !familiar->HasReservedTutorial() || !familiar->IsClicked(tile))
        return false;
    familiar->DoTutorial();
    return true;
}

bool FamiliarMenu::TakeCommand(const GameInputManager::Command& command)
{
    if (command.What == BattleCommand::SelectFamiliar)
    {
        Show();
        return true;
    }
    auto* camera = GetObject().GetInParents<CameraManager>();
    // With the ring closed, the focus key goes on to RingMenu like any other command.
    if (command.What != BattleCommand::FocusToFamiliar || !IsOpen() || !camera)
        return RingMenu::TakeCommand(command);
    camera->FocusPoint(Place());
    return true;
}
