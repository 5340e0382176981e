// Brings back the slot that was chosen last and can't be read, from its best backup or from a copy
// in the cloud. Whoever could not open it stops there, and changes to this scene.
#pragma once

#include "engine/scene/Component.h"
#include "profile/UserProfile.h"
#include "profile/slots/CloudManager.h"
#include "profile/slots/SlotRecovery.h"

class SlicedSprite;
class TextMesh;
class UIButton;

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

    const int _targetSlot = UserProfile::RecentSlotIndex();
    std::optional<SlotRecovery::Backup> _bestBackup;
    std::optional<CloudSaveData> _bestCloudData;
    CloudManager::SaveSlotType _bestCloudSlotType = CloudManager::SaveSlotType::SlotAuto;
};
