/*
 * Offers replacements for a save slot, a local backup and a copy from the cloud, and puts the
 * chosen one in its place. Start connects the buttons and then looks for both; what it finds is
 * kept in _bestBackup and _bestCloudData, and a restore button does nothing while its own is
 * empty. A restored backup leads to the title, an imported copy to CloudImport, and starting anew
 * to a question first.
 */
#include "data/texts/LocalizedTextMesh.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/ui/UIButton.h"
#include "online/CloudImport.h"
#include "online/SavedCopy.h"
#include "profile/UserProfile.h"
#include "profile/slots/CloudManager.h"
#include "profile/slots/SlotRecovery.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/options/EraseQuestion.h"
#include "ui/framework/transitions/SceneTransition.h"

class TextMesh;

// Brings back the slot that was chosen last and can't be read, from its best backup or from a copy
// in the cloud. Whoever could not open it stops there, and changes to this scene.
class DataRecover : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void LoadLocalBackupData();
    void LoadCloudData();
    void OnClickRestore();
    void OnClickRestoreFromCloud();
    void OnClickStartAnew();
    void OnClickCancel();

    Ref<TextMesh> _name, _message;
    Ref<Object> _backup, _cloud; // what each would bring back
    Ref<SlicedSprite> _frame;
    Vec2 _narrowFrame = {290, 299}; // around one copy, in base pixels
    Ref<UIButton> _startButton, _backButton;

    // Taken once, when the component is made, so that searching and restoring mean the same slot
    // throughout.
    const int _targetSlot = UserProfile::RecentSlotIndex();
    // Stays empty if the slot can be read after all, or if no backup is found.
    std::optional<SlotRecovery::Backup> _bestBackup;
    std::optional<CloudSaveData> _bestCloudData;
    // Tells which of the copies _bestCloudData is, and means nothing while that is empty.
    CloudManager::SaveSlotType _bestCloudSlotType = CloudManager::SaveSlotType::SlotAuto;
};

COMPONENT(DataRecover, Component, _name, _message, _backup, _cloud, _frame, _narrowFrame,
          _startButton, _backButton);

void DataRecover::Start()
{
    // Puts the same sound before each action. The handler copies the action, since the parameter
    // is gone by the time of the click.
    const auto connect = [this](UIButton& button, void (DataRecover::*action)()) {
        button.Clicked.Add(this, [this, action] {
            Sound::Play("metal_lock");
            (this->*action)();
        });
    };
    // Both copies must have a child named Use that carries a UIButton.
    connect(*_backup->FindChild("Use")->GetComponent<UIButton>(), &DataRecover::OnClickRestore);
    connect(*_cloud->FindChild("Use")->GetComponent<UIButton>(),
            &DataRecover::OnClickRestoreFromCloud);
    connect(*_startButton, &DataRecover::OnClickStartAnew);
    connect(*_backButton, &DataRecover::OnClickCancel);

    // Slots count from 0, but are shown from 1: slot 0 reads as 1.
    _name->SetText(TextManager::Format("@UI_SaveSlotNumber", _targetSlot + 1));
    LoadLocalBackupData();
    LoadCloudData();
}

void DataRecover::LoadLocalBackupData()
{
    // It may have been out of reach for a moment only.
    if (SlotRecovery::CheckFile(UserProfile::GetSavePath(_targetSlot)))
    {
        // _bestBackup is still empty here, which keeps OnClickRestore from replacing a file that
        // can be read.
        _message->SetText("@UI_DataRecover_FileOK");
        SavedCopy::ShowNothing(*_backup, "@UI_DataRecover_FileOK");
        return;
    }
    _bestBackup = SlotRecovery::FindBestBackup(_targetSlot);
    if (_bestBackup)
        SavedCopy::Show(*_backup, _bestBackup->Game);
    else
        SavedCopy::ShowNothing(*_backup, "@UI_DataRecover_NoFile");
}

void DataRecover::LoadCloudData()
{
    if (!CloudManager::IsCloudAvailable())
    {
        _cloud->SetActive(false);
        _frame->SetSize(_narrowFrame);
        // The backup now stands alone, so it moves to the middle and keeps its height.
        _backup->GetTransform().SetLocalPosition({0, _backup->GetTransform().LocalPosition().Y});
        return;
    }
    CloudManager::Init();
    using enum CloudManager::SaveSlotType;
    for (const auto type : {SlotAuto, SlotManual})
    {
        auto copy = CloudManager::LoadSaveData(type, _targetSlot);
        // The first copy found is taken as it is, and a second replaces it only if CompareProfiles
        // answers true. Without an automatic copy, the manual one is therefore taken uncompared.
        if (!copy || (_bestCloudData && !CloudManager::CompareProfiles(*_bestCloudData, *copy)))
            continue;
        _bestCloudData = std::move(copy);
        // Import is later told the type and not given the copy, so the two must change together.
        _bestCloudSlotType = type;
    }
    if (_bestCloudData)
        SavedCopy::Show(*_cloud, *_bestCloudData);
    else
        SavedCopy::ShowNothing(*_cloud, "@UI_DataRecover_NoCloudData");
}

void DataRecover::OnClickRestore()
{
    // Restore stands last because it acts on the slot: it must not run without a backup, or while
    // the scene is already being left. If it fails, the scene stays and another way can be chosen.
    if (_bestBackup && !SceneTransition::IsUnderWay() &&
        SlotRecovery::Restore(_targetSlot, _bestBackup->File))
        OnClickCancel();
}

void DataRecover::OnClickRestoreFromCloud()
{
    // The order matters as in OnClickRestore: Import runs only once the other two conditions hold.
    if (_bestCloudData && !SceneTransition::IsUnderWay() &&
        CloudManager::Import(_bestCloudSlotType, _targetSlot))
        CloudImport::Open(GetObject().GetWorld(), _targetSlot, true);
}

// Where nothing is left to go back to, it is the only way on.
void DataRecover::OnClickStartAnew() { AskToErase(GetObject()); }

void DataRecover::OnClickCancel() { SceneTransition::Transition(GetObject().GetWorld(), "Title"); }

void DataRecover::Update()
{
    // ControllerManager has the first claim on the press, and the scene is left only if it has no
    // use for it.
    if (BackNavigationInput::TryConsumePressedThisFrame() && !ControllerManager::TryHandleBack())
        OnClickCancel();
}
