// Tells what new levels bring, in a window over the map.
#pragma once

#include "ui/framework/UIWindow.h"

class TextMesh;
class UIButton;
class UILayoutGroup;

class LevelUpBox : public UIWindow
{
public:
    void Init(int lastLevel, int currentLevel, bool goesByItself = false);

    static void Describe(Fields& field);

private:
    Routine Coroutine_Go();

    // Given by the template
    Ref<TextMesh> _title;
    Ref<UILayoutGroup> _gains;
    Ref<UIButton> _good;
    Ref<Object> _risen; // star and light above it
};
