// While a player tries a map that he has drawn: what the game knows it by, and whether it is ready
// to be published.
#pragma once

#include "battle/control/TimeManager.h"
#include "ui/framework/UIWindow.h"

class TextMesh;
class UIButton;
class UIItem;

class MapEditorInfoWindow : public UIWindow
{
public:
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnHideStarted() override { _pause = {}; }

private:
    void Publish();

    // Given by the template
    Ref<TextMesh> _titleMesh, _uidMesh, _workshopIdMesh, _readyMesh;
    Ref<UIButton> _publishButton, _doneButton;

    TimeManager::Request _pause;
};

// The way there, beside the battle's other buttons.
class MapEditorMenuButton : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Ref<UIItem> _button;
    Ref<MapEditorInfoWindow> _window; // made when it is first wanted
};
