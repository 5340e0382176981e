/*
 * Compares a slot's own progress with its automatic and manual copies in the cloud and marks the
 * best. Choosing a copy asks first, then fetches it, backs up what is there and hands over to
 * CloudImport. Outside the title scene the open game is replaced, in the title the slot that was
 * chosen.
 */
#include "online/CloudImportWindow.h"

#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/UIButton.h"
#include "online/CloudImport.h"
#include "online/SavedCopy.h"
#include "profile/UserProfile.h"
#include "profile/slots/SlotRecovery.h"
#include "ui/framework/MessageBox.h"

COMPONENT(CloudImportWindow, UIWindow, _current, _auto, _manual, _best);

using Type = CloudManager::SaveSlotType;

void CloudImportWindow::ShowWindow(int slotIndex)
{
    // Set before the window is shown, because OnInitialize loads all three copies by it.
    _slotIndex = slotIndex;
    UIWindow::ShowWindow();
}

void CloudImportWindow::OnInitialize(bool isFirstTime)
{
    // The handlers are added once; added at each opening, one click would ask several times.
    if (isFirstTime)
        for (const auto& [copy, type] :
             {std::pair(_auto, Type::SlotAuto), std::pair(_manual, Type::SlotManual)})
            copy->FindChild("Use")->GetComponent<UIButton>()->Clicked.Add(
                this, [this, type = type] { OnClick(type); });

    const auto here = SlotRecovery::CheckFile(UserProfile::GetSavePath(_slotIndex));
    _here = here ? std::optional<GameProgress>(*here) : std::nullopt;
    _autoData = CloudManager::LoadSaveData(Type::SlotAuto, _slotIndex);
    _manualData = CloudManager::LoadSaveData(Type::SlotManual, _slotIndex);

    const GameProgress* best = nullptr;
    const auto show = [&](Object& copy, const GameProgress* progress) {
        if (!progress)
            return SavedCopy::ShowNothing(copy, "-");
        SavedCopy::Show(copy, *progress);
        if (best && !CloudManager::CompareProfiles(*best, *progress))
            return; // of equal ones the first
        best = progress;
        _best->GetTransform().SetPosition(copy.GetTransform().Position());
    };
    // The order settles ties: the slot itself comes first, so a cloud copy that is merely equal
    // doesn't take the mark.
    show(*_current, _here ? &*_here : nullptr);
    show(*_auto, _autoData ? &*_autoData : nullptr);
    show(*_manual, _manualData ? &*_manualData : nullptr);
    // Without any progress best stays null and the mark is hidden.
    _best->SetActive(best);
    // The slot's own progress is there to compare with, not to be taken over.
    _current->FindChild("Use")->SetActive(false);
}

void CloudImportWindow::OnClick(Type type)
{
    OptionManager::PlaySFXTitle("metal_lock");
    const auto& copy = type == Type::SlotAuto ? _autoData : _manualData;
    if (!copy)
        return;
    // Runs only after a yes. The copy is fetched first, so a failed fetch leaves before any backup
    // or scene change.
    const auto import = [this, type] {
        if (!CloudManager::Import(type, _slotIndex))
            return;
        World& world = GetObject().GetWorld();
        if (world.SceneName() != "Title") // the player is in his game
        {
            CloudManager::BackupCurrentProgress(_slotIndex);
            return CloudImport::Open(world, CloudImport::IntoOpenSlot, false);
        }
        CloudManager::BackupSlot(_slotIndex);
        // A file that exists but gave no progress is broken; an empty slot has no file and gives
        // false.
        const bool isBroken = !_here && SaveFile(UserProfile::GetSavePath(_slotIndex)).Exists();
        CloudImport::Open(world, _slotIndex, isBroken);
    };
    // A slot without readable progress is summed up as a default GameProgress.
    MessageBox::CreateMessageBox(
        TextManager::Format("@UI_CloudSave_ConfirmImport",
                            SavedCopy::Summary(_here.value_or(GameProgress())),
                            SavedCopy::Summary(*copy)),
        *GetObject().Parent(), "@UI_Yes", import, "@UI_No", {});
}
