/*
 * Shows the title, id, workshop number and readiness of the level on the field, and offers to
 * publish it. The menu button makes the window at its first click and shows the same one again
 * later. Level and file come from the running field and the selected stage, asked for at the
 * moment of use. Without either of them the texts are left as they are, and the publish button
 * only makes its sound.
 */
#include "online/maps/MapEditorInfoWindow.h"

#include "battle/grid/Field.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "online/maps/MapPublishing.h"
#include "profile/UserProfile.h"
#include "ui/framework/widgets/UIColors.h"

COMPONENT(MapEditorInfoWindow, UIWindow, _titleMesh, _uidMesh, _workshopIdMesh, _readyMesh,
          _publishButton, _doneButton);
COMPONENT(MapEditorMenuButton, Component, _button);

void MapEditorInfoWindow::OnInitialize(bool isFirstTime)
{
    // The window is kept and shown again, so its handlers are added just once; added at each
    // opening, they would run several times for one click.
    if (isFirstTime)
    {
        _publishButton->Clicked.Add(this, [this] { Publish(); });
        _doneButton->Clicked.Add(this, [this] { TryHandleBack(); });
    }
    // Taken anew at each opening, because OnHideStarted gives it up. It stands before the early
    // return so that time is held even where there is no level to show.
    _pause = TimeManager::Hold(0);
    const auto& stage = UserProfile::SelectedStageData;
    if (!Field::Instance() || !stage)
        return; // shown alone
    const FieldData& level = Field::Instance()->GetFieldData();
    // The level's own id is looked up first, then the stage's name for it, so a map without an id
    // can still be found. 0 means that neither is known.
    const std::uint64_t number =
        MapPublishing::NumberOf(MapPublishing::ReadUploadInfo(MapPublishing::UploadInfoFile()),
                                level.LDtkUID, stage->Level);
    _titleMesh->SetText(level.Title);
    _uidMesh->SetText(level.LDtkUID.empty() ? stage->Level : level.LDtkUID);
    _workshopIdMesh->SetText(number > 0 ? std::to_string(number) : "@UI_MapEditor_NotPublished");

    const std::string_view objection =
        MapPublishing::Objection(level, MapPublishing::For::Publishing, GetObject().GetWorld());
    _readyMesh->SetText(objection.empty() ? "@UI_MapEditor_Ready" : std::string(objection));
    _readyMesh->SetColor(objection.empty() ? UIColors::Good : UIColors::Bad);
}

void MapEditorInfoWindow::Publish()
{
    Sound::Play("metal_lock");
    const auto& stage = UserProfile::SelectedStageData;
    if (Field::Instance() && stage)
        MapPublishing::Publish(Field::Instance()->GetFieldData(),
                               std::filesystem::path(stage->RootFolder) / stage->Level,
                               *GetObject().Parent());
}

void MapEditorMenuButton::Awake()
{
    _button->Clicked.Add(this, [this] {
        Sound::Play("metal_lock");
        if (!_window)
            _window = Spawn<MapEditorInfoWindow>("MapEditorInfoWindow", *GetObject().Parent());
        _window->ShowWindow();
    });
}
