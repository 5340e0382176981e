// A new game in a slot that was played in: another run, which leaves the campaign alone, or the
// campaign from its first stage on.
#pragma once

#include "ui/framework/UIWindow.h"

class KitSelectionWindow;
class TitleManager;

class TitleNewGameSubMenu : public UIWindow
{
public:
    static constexpr const char* KitSelection = "KitSelectionWindow"; // from which a run begins

    void BeginRun(); // with a kit; a run that can go on is given up, if the player says so

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void UpdateButtonStates();
    void OpenKitSelectionWindow();

    Ref<Object> _run, _campaign; // ModeCard
    Ref<KitSelectionWindow> _kitSelectionWindow;
};
