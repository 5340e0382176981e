// What belongs to the game and not to the world: options, encyclopedia, copies, and the way out,
// also of a run.
#pragma once

#include "ui/framework/UIWindow.h"

class UIButton;
class UILayoutGroup;

class WorldMapSystemMenu : public UIWindow
{
public:
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    void AskToGiveUp();

    // Given by the template
    Ref<UILayoutGroup> _buttons;
    Ref<UIButton> _cloud, _community, _giveUp, _quit;
};
