// The ground as it would be after a change that is only thought of, for whoever draws it. Nothing
// stands there, and nobody meets it.
#pragma once

#include "battle/grid/FieldGrid.h"

class Field;
struct FieldData;

class PlannedGround : public Component, public FieldGrid
{
public:
    void Init(const Field& field);

    // Follows the drawing where it differs from the field's own, and the field itself elsewhere.
    // The answer: the cells that differ.
    std::vector<Cell> Follow(const FieldData& drawn);
    void ShowThings(const FieldData& drawn); // that are new there, as pictures
    void Outline(Cell cell);                 // where it meets a wall, until the things are hidden
    void HideThings();

private:
    const Field* _field = nullptr;
    Ref<Object> _things;
};
