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
    // Given by the window. Traps and sigils share a line; what is longer shrinks.
    Ref<UILayoutGroup> _traps, _relics, _sigils;
    float _width = 314; // of a line, in base pixels
};
