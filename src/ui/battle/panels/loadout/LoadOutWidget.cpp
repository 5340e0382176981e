#include "ui/battle/panels/loadout/LoadOutWidget.h"

#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"

COMPONENT(LoadOutWidget);

void LoadOutWidget::Describe(Fields& field)
{
    field("button", &LoadOutWidget::_button);
    field("note", &LoadOutWidget::_note);
    field("newLabel", &LoadOutWidget::_newLabel);
}

void LoadOutWidget::Start()
{
    _button->Clicked.Add(this, [] {
        GameUIManager::Instance()->CloseTools();
        GameUIManager::Panel<LoadOutMenu>()->ShowWindow();
    });
    std::string names;
    for (const TrapType type : LoadOutMenu::UnlockTrapsThisStage())
        names += (names.empty() ? "" : ", ") +
                 TextManager::GetText(DataManager::GetTrapData(type)->Name);
    _newLabel->SetActive(!names.empty());
    _note->SetText(names.empty() ? "@UI_Loadout_Hint" : names);
    ShowState();
}

void LoadOutWidget::ShowState() { _button->GetObject().SetActive(LoadOutMenu::IsLoadOutEnabled()); }
