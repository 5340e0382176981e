// Blocks of different heights below each other, in a list: each is as high as what it shows. It
// stands beside the UILayoutGroup that makes them.
#pragma once

#include "engine/scene/Component.h"

class UIStack : public Component
{
public:
    void Refresh(); // whoever has filled or switched blocks calls this afterwards

    static void Describe(Fields& field);

private:
    float _gap = 8; // base pixels between two blocks
};
