#include "ui/battle/panels/loadout/LoadOutWidget.h"

#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/UI_TrapSlot.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"

COMPONENT(LoadOutWidget);

void LoadOutWidget::Describe(Fields& field)
{
    field("button", &LoadOutWidget::_button);
    field("note", &LoadOutWidget::_note);
    field("newLabel", &LoadOutWidget::_newLabel);
}

template <class Traps> static std::string NamesOf(const Traps& traps)
{
    std::string names;
    for (const TrapType type : traps)
        names += (names.empty() ? "" : ", ") +
                 TextManager::GetText(DataManager::GetTrapData(type)->Name);
    return names;
}

void LoadOutWidget::Start()
{
    _button->Clicked.Add(this, [] {
        GameUIManager::Instance()->CloseTools();
        GameUIManager::Panel<LoadOutMenu>()->ShowWindow();
    });
    const std::string names = NamesOf(LoadOutMenu::UnlockTrapsThisStage());
    _newLabel->SetActive(!names.empty());
    _note->SetText(names.empty() ? "@UI_Loadout_Hint" : names);
    ShowState();
    StartRoutine(Coroutine_TellWhatIsLeftBehind());
}

// The belt is filled in this frame, too.
Routine LoadOutWidget::Coroutine_TellWhatIsLeftBehind()
{
    co_await NextFrame();
    const auto* belt = GameUIManager::Panel<UI_TrapSlot>();
    if (belt && !belt->LeftBehind().empty())
        _note->SetText(TextManager::Format("@UI_Loadout_NoRoom", NamesOf(belt->LeftBehind())));
}

void LoadOutWidget::ShowState() { _button->GetObject().SetActive(LoadOutMenu::IsLoadOutEnabled()); }
