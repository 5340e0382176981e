// Tells what was just achieved, one after the other. It lies over the game and is in nobody's way:
// taps go through it, and it takes no keys.
#pragma once

#include "engine/scene/Component.h"

class UIRow;

class AchievementToastPopup : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    bool IsPressed() const; // in this frame
    Routine Coroutine_Life();
    Routine Coroutine_Slide(float from, float to);

    Ref<UIRow> _achievementItem;
    Running _life;
};
