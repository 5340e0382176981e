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

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void UpdateButtonStates(int level, int ascensionLevel);
    void OnClickRoguelikeMode();
    void OpenKitSelectionWindow();

    Ref<Object> _run, _campaign; // ModeCard
    Ref<KitSelectionWindow> _kitSelectionWindow;
};
