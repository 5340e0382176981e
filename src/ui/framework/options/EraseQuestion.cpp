/*
 * Asks twice whether the progress of the recent slot is to go, and after two times yes changes to
 * the scene "ProgressReset"; nothing is erased here. The slot's name is made once and stands in
 * both questions.
 */
#include "ui/framework/options/EraseQuestion.h"

#include "data/texts/TextManager.h"
#include "engine/scene/Object.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/transitions/SceneTransition.h"

// Its level is left out where nobody can tell it.
static std::string NameOf(int slot)
{
    const UserProfile* open = UserProfile::Instance();
    const auto saved = UserProfile::GetSlotInfoFromFile(UserProfile::GetSavePath(slot));
    // For the slot that is open the level comes from the profile in memory, otherwise from its
    // file; 0 means unknown. Slots count from 0 but are shown from 1.
    const int level = open && open->SlotIndex() == slot ? open->Game.Level()
                      : saved                           ? saved->Level
                                                        : 0;
    return level > 0 ? TextManager::Format("@UI_SaveSlot_WithLevel", slot + 1, level)
                     : TextManager::Format("@UI_SaveSlotNumber", slot + 1);
}

void AskToErase(Object& windows)
{
    const auto ask = [&windows, slot = NameOf(UserProfile::RecentSlotIndex())](
                         std::string_view question, MessageBox::Action go) {
        MessageBox::CreateMessageBox(TextManager::Format(question, slot), windows, "@UI_Yes",
                                     std::move(go), "@UI_No", {});
    };
    // The answer keeps its own copy of ask, as it may run after this function has returned. The
    // windows are held by reference and must outlive both boxes.
    ask("@UI_ProgressReset1", [&windows, ask] {
        ask("@UI_ProgressReset2",
            [&windows] { SceneTransition::Transition(windows.GetWorld(), "ProgressReset"); });
    });
}
