/*
 * Fits the menu to the moment: the buttons for cloud, community and giving up appear only where
 * they apply, and the window's height follows from the column that is left. OnInitialize does this
 * at each call but adds the click handlers at the first one alone. Giving up asks in a message box
 * before it ends the run.
 */
#include "data/ServiceSettings.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/services/System.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/slots/CloudManager.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/transitions/SceneTransition.h"

// What belongs to the game and not to the world: options, encyclopedia, copies, and the way out,
// also of a run.
class WorldMapSystemMenu : public UIWindow
{
public:
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void AskToGiveUp();

    // Given by the template
    Ref<UILayoutGroup> _buttons;
    Ref<UIButton> _cloud, _community, _giveUp, _quit;
};

COMPONENT(WorldMapSystemMenu, UIWindow, _buttons, _cloud, _community, _giveUp, _quit);

void WorldMapSystemMenu::OnInitialize(bool isFirstTime)
{
    constexpr float Width = 206, Frame = 42, Upper = 41; // base pixels
    const std::string& community = ServiceSettings::Get().CommunityAddress;
    _cloud->GetObject().SetActive(CloudManager::IsCloudAvailable());
    _community->GetObject().SetActive(!community.empty());
    _giveUp->GetObject().SetActive(UserProfile::Instance()->IsInRun());
    // Has to follow the switches above and precede the height, which is taken from the extent of
    // the column.
    _buttons->Refresh();
    const float height = Frame + _buttons->Extent().Y;
    SetSize({Width, height});
    // A column of 100 makes the window 142 high and puts the column at 142 / 2 - 41 = 30 base
    // pixels, which become units here.
    _buttons->GetTransform().SetLocalPosition(Vec2{0, height / 2 - Upper} / PixelsPerUnit);
    if (!isFirstTime)
        return;
    // The address is captured by reference, so the settings have to outlive this window.
    _community->Clicked.Add(this, [&community] { System::OpenAddress(community); });
    _giveUp->Clicked.Add(this, [this] { AskToGiveUp(); });
    _quit->Clicked.Add(this,
                       [this] { SceneTransition::Transition(GetObject().GetWorld(), "Title"); });
}

// The map tells how a run went when it is over.
void WorldMapSystemMenu::AskToGiveUp()
{
    MessageBox::CreateMessageBox("@UI_Roguelike_GiveUpQuestion", *GetObject().Parent(),
                                 "@UI_Roguelike_GiveUp",
                                 [this] {
                                     // The run ends before the map is entered, as that tells only
                                     // of a run that is over.
                                     UserProfile::Instance()->Stage.Run.GiveUp();
                                     BattleRoad::GoToMap(GetObject().GetWorld());
                                 },
                                 "@UI_Cancel", {});
}
