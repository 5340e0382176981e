// Where a player who is in his game puts a copy of it into the cloud, takes one over, or goes back
// to what he had before he did so.
#pragma once

#include "ui/framework/UIWindow.h"

class CloudImportWindow;
class UIButton;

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
