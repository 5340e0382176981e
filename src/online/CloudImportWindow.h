// The slot's progress beside its two copies in the cloud, to take over one of them. The one that
// has come farthest is marked.
#pragma once

#include "profile/slots/CloudManager.h"
#include "ui/framework/UIWindow.h"

class CloudImportWindow : public UIWindow
{
public:
    void ShowWindow(int slotIndex);

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void OnClick(CloudManager::SaveSlotType type);

    Ref<Object> _current, _auto, _manual, _best;

    int _slotIndex = 0;
    std::optional<GameProgress> _here; // none: the slot is empty, or can't be read
    std::optional<CloudSaveData> _autoData, _manualData;
};
