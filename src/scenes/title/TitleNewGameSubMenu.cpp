/*
 * The window only offers two ways into a new game; the title carries them out. One card leads
 * through the kit selection to a run, the other has the title ask for a new campaign. Whether runs
 * are open, whether one is saved and which slot is meant are asked of TitleManager each time, so
 * nothing here can go stale.
 */
#include "scenes/title/TitleNewGameSubMenu.h"

#include "data/options/OptionManager.h"
#include "data/texts/LocalizedTextMesh.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIButton.h"
#include "roguelike/KitSelectionWindow.h"
#include "scenes/title/TitleManager.h"
#include "ui/framework/MessageBox.h"

COMPONENT(TitleNewGameSubMenu, UIWindow, _run, _campaign);

void TitleNewGameSubMenu::OnInitialize(bool isFirstTime)
{
    UpdateButtonStates();
    // The states above are refreshed at each call, whereas the handlers below are added just once
    // and stay.
    if (!isFirstTime)
        return;
    const auto connect = [this](Object& card, auto action) {
        card.FindChild("Use")->GetComponent<UIButton>()->Clicked.Add(this, [action] {
            OptionManager::PlaySFXTitle("metal_lock");
            action();
        });
    };
    connect(*_run, [this] { BeginRun(); });
    connect(*_campaign, [] { TitleManager::Instance()->AskForNewGame(); });
}

void TitleNewGameSubMenu::UpdateButtonStates()
{
    const bool isOpen = TitleManager::IsRoguelikeUnlocked();
    _run->FindChild("Use")->GetComponent<UIButton>()->SetInteractable(isOpen);
    _run->FindChild("Information")
        ->GetComponent<LocalizedTextMesh>()
        ->SetText(
            isOpen ? TextManager::GetLocalizedText("@UI_NewGame_RunInfo")
                   : TextManager::Format("@UI_Roguelike_Locked", GameConstants::LevelOfFirstRun));
}

void TitleNewGameSubMenu::BeginRun()
{
    // With no run to lose there is no question. Otherwise yes only opens the selection:
    // GoToRoguelike isn't called before a kit is chosen there.
    if (!TitleManager::Instance()->HasRoguelikeSaveData())
        return OpenKitSelectionWindow();
    MessageBox::CreateMessageBox("@UI_Roguelike_AbandonWarning", *GetObject().Parent(), "@UI_Yes",
                                 [this] { OpenKitSelectionWindow(); }, "@UI_No", {});
}

void TitleNewGameSubMenu::OpenKitSelectionWindow()
{
    // Made at first need and then kept, so Chosen is connected once; the slot is handed over at
    // every Show.
    if (!_kitSelectionWindow)
    {
        _kitSelectionWindow = Spawn<KitSelectionWindow>(KitSelection, *GetObject().Parent());
        _kitSelectionWindow->Chosen.Add(this, [](const std::string& kit, int ascension) {
            TitleManager::Instance()->GoToRoguelike(kit, ascension);
        });
    }
    _kitSelectionWindow->Show(TitleManager::Instance()->CurrentSlotIndex());
}
