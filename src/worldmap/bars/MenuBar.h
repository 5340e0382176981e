// The buttons above the map: each opens a window, and those that lead nowhere yet are missing.
// Marks on them count what waits to be spent.
#pragma once

#include "engine/scene/Component.h"

class TextMesh;
class UILayoutGroup;
class WindowButton;

class MenuBar : public Component
{
public:
    void Refresh(); // the player has come farther, or spent something
    void OpenMenu();
    WindowButton& MasteryButton() const { return *_mastery; }
    WindowButton& ShopButton() const { return *_shop; }

    static void Describe(Fields& field);

private:
    // Given by the template
    Ref<UILayoutGroup> _buttons;
    Ref<WindowButton> _mastery, _shop, _ascension, _stages, _workshop, _menu;
};
