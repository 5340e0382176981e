/*
 * Connects three buttons to the cloud copies of the open slot. Each action looks first at what the
 * cloud holds, and a message box asks before a copy that can be loaded is overwritten or a backup
 * restored. Export writes the manual copy from here, import leaves the choice to
 * CloudImportWindow, and restoring goes through CloudImport and its scene change. Where there is
 * nothing to work with, Tell gives the reason.
 */
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIButton.h"
#include "online/CloudImport.h"
#include "online/CloudImportWindow.h"
#include "online/SavedCopy.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/UIWindow.h"

// Where a player who is in his game puts a copy of it into the cloud, takes one over, or goes back
// to what he had before he did so.
class CloudSaveWindow : public UIWindow
{
public:
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void OnClickCloudExport();
    void OnClickCloudImport();
    void OnClickRestoreBackup();
    void CloudExport();
    void Tell(const char* message); // with a button to close it

    Ref<UIButton> _exportButton, _importButton, _restoreButton;
    Ref<CloudImportWindow> _cloudImportWindow; // made when it is first wanted
};

COMPONENT(CloudSaveWindow, UIWindow, _exportButton, _importButton, _restoreButton);

using Type = CloudManager::SaveSlotType;

// Needs an open profile, so the window belongs in a running game.
static int OpenSlot() { return UserProfile::Instance()->SlotIndex(); }

void CloudSaveWindow::OnInitialize(bool isFirstTime)
{
    // The buttons keep their handlers, so connecting them again would run each action twice.
    if (!isFirstTime)
        return;
    const auto connect = [this](UIButton& button, void (CloudSaveWindow::*action)()) {
        // The action is captured by value, because the parameter is gone by the time of a click.
        button.Clicked.Add(this, [this, action] {
            Sound::Play("metal_lock");
            // Comes before the action, which may ask CloudManager for copies right away.
            CloudManager::Init();
            (this->*action)();
        });
    };
    connect(*_exportButton, &CloudSaveWindow::OnClickCloudExport);
    connect(*_importButton, &CloudSaveWindow::OnClickCloudImport);
    connect(*_restoreButton, &CloudSaveWindow::OnClickRestoreBackup);
}

void CloudSaveWindow::Tell(const char* message)
{
    MessageBox::CreateMessageBox(message, *GetObject().Parent(), "@UI_Close", {});
}

void CloudSaveWindow::OnClickCloudExport()
{
    // Only a copy that can be loaded is worth a question. Without one the export goes ahead at
    // once.
    const auto copy = CloudManager::LoadSaveData(Type::SlotManual, OpenSlot());
    if (!copy)
        return CloudExport();
    MessageBox::CreateMessageBox(
        TextManager::Format("@UI_CloudSave_Overwrite",
                            SavedCopy::Summary(UserProfile::Instance()->Game),
                            SavedCopy::Summary(*copy)),
        *GetObject().Parent(), "@UI_Yes", [this] { CloudExport(); }, "@UI_No", {});
}

void CloudSaveWindow::CloudExport()
{
    // Whatever the reason for a failed export, the player reads that the cloud isn't available.
    Tell(CloudManager::Export(Type::SlotManual, OpenSlot(), false) ? "@UI_CloudSave_Success"
                                                                   : "@UI_CloudSave_NotAvailable");
}

void CloudSaveWindow::OnClickCloudImport()
{
    // Asked before the copies are loaded, so that an absent cloud isn't reported as absent saves.
    if (!CloudManager::IsCloudAvailable())
        return Tell("@UI_CloudSave_NotAvailable");
    // One copy is enough to go on; the import window shows a dash in place of the other.
    if (!CloudManager::LoadSaveData(Type::SlotAuto, OpenSlot()) &&
        !CloudManager::LoadSaveData(Type::SlotManual, OpenSlot()))
        return Tell("@UI_CloudSave_NoSaveDataExists");
    // Made once and then shown again. It gets this window's parent, so it stands beside this
    // window and not inside it.
    if (!_cloudImportWindow)
        _cloudImportWindow = Spawn<CloudImportWindow>("CloudImportWindow", *GetObject().Parent());
    _cloudImportWindow->ShowWindow(OpenSlot());
}

void CloudSaveWindow::OnClickRestoreBackup()
{
    const auto before = CloudManager::LoadSaveData(Type::SlotRestore, OpenSlot());
    if (!before)
        return Tell("@UI_CloudSave_NoBackupExists");
    // CloudImport installs what Import has fetched, so it is opened only after a success.
    // IntoOpenSlot makes it read the profile anew and go on to the map.
    const auto restore = [this] {
        if (CloudManager::Import(Type::SlotRestore, OpenSlot()))
            CloudImport::Open(GetObject().GetWorld(), CloudImport::IntoOpenSlot, false);
    };
    MessageBox::CreateMessageBox(
        TextManager::Format("@UI_CloudSave_ConfirmRestoration",
                            SavedCopy::Summary(UserProfile::Instance()->Game),
                            SavedCopy::Summary(*before)),
        *GetObject().Parent(), "@UI_Yes", restore, "@UI_No", {});
}
