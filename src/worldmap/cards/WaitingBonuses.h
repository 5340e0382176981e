// What cards have given for the next battle, and waits for it beside the hand.
#pragma once

#include "engine/scene/Component.h"

class UILayoutGroup;

class WaitingBonuses : public Component
{
public:
    void Show();    // what there is now
    void Sparkle(); // one has just come

    static void Describe(Fields& field);

private:
    Ref<UILayoutGroup> _slots; // given by the template
};
