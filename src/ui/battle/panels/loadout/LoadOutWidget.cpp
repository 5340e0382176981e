/*
 * Shows the button that opens the loadout, with a note. Start settles the usual note once: the
 * names of what is lent for this stage, or a hint if there is nothing. Update puts the traps that
 * the belt has left behind in its place and brings it back when there are none.
 */
#include "ui/battle/panels/loadout/LoadOutWidget.h"

#include "data/DataManager.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"

COMPONENT(LoadOutWidget, Component, _button, _note, _newLabel);

// What only this stage offers.
static std::string NamesOfLent(const UserProfile& player)
{
    std::vector<TrapType> traps;
    for (const auto& [type, level] : player.Bonuses.NewTrapLevels)
        traps.push_back(type);
    std::string names = ListOf(traps);
    for (const ConsumableTrapType type :
         player.Game.OfferedConsumables(UserProfile::SelectedStage()))
        if (!player.Game.IsConsumableTrapUnlocked(type))
            AddToList(names, TextManager::GetText(DataManager::GetConsumableTrapData(type)->Name));
    // Stays empty when nothing is lent; by that Start picks the hint and hides the label.
    return names;
}

void LoadOutWidget::Start()
{
    _button->Clicked.Add(this, [] {
        GameUIManager::Instance()->CloseTools();
        GameUIManager::Panel<LoadOutMenu>()->ShowWindow();
    });
    const UserProfile* player = UserProfile::Instance();
    const std::string names = player ? NamesOfLent(*player) : std::string();
    _newLabel->SetActive(!names.empty());
    _usualNote = names.empty() ? "@UI_Loadout_Hint" : names;
    _note->SetText(_usualNote);
    ShowState();
}

// Until he has made room for them.
void LoadOutWidget::Update()
{
    // Stands before the early return, so the button follows the battle even while the note stays
    // as it is.
    ShowState();
    const auto* belt = GameUIManager::Panel<UI_TrapSlot>();
    if (!belt || belt->LeftBehind().size() == _leftBehind)
        return;
    // The note is rewritten only when this number changes, not in each frame; from 2 down to 0 the
    // usual one returns.
    _leftBehind = belt->LeftBehind().size();
    _note->SetText(_leftBehind > 0
                       ? TextManager::Format("@UI_Loadout_NoRoom", ListOf(belt->LeftBehind()))
                       : _usualNote);
}

void LoadOutWidget::ShowState() { _button->GetObject().SetActive(LoadOutMenu::IsLoadOutEnabled()); }
