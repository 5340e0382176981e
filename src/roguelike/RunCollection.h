// What was collected on a run: traps with their charms, relics and sigils, each in a row.
#pragma once

#include "engine/scene/Component.h"

class UILayoutGroup;
struct RoguelikeRunLogEntry;

class RunCollection : public Component
{
public:
    void Show(const RoguelikeRunLogEntry& run);

    static void Describe(Fields& field);

private:
    Ref<UILayoutGroup> _traps, _relics, _sigils; // given by the window
    float _widest = 330;                         // base pixels; rows that are longer shrink
};
