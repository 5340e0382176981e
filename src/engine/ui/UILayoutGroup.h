// Puts the active children of its object in a row, a column or a grid of equal cells.
#pragma once

#include "engine/core/Enum.h"
#include "engine/scene/Object.h"

class UILayoutGroup : public Component
{
public:
    MEMBER_ENUM(LayoutType, Horizontal, Vertical, Grid);
    MEMBER_ENUM(HorizontalAlignmentType, Left, Center, Right);
    MEMBER_ENUM(VerticalAlignmentType, Top, Center, Bottom);

    // Base pixels. Children follow each other to the right and upwards; with a negative height they
    // go down, as lists do.
    Vec2 ItemSize = {32, 32}, ItemSpacing = {4, 4};
    LayoutType Layout = LayoutType::Horizontal;
    HorizontalAlignmentType HorizontalAlignment = HorizontalAlignmentType::Left;
    VerticalAlignmentType VerticalAlignment = VerticalAlignmentType::Top;
    int ItemPerRow = 3; // of a grid

    // Whoever switches, adds or removes children calls this afterwards. A list around it learns
    // how long it is.
    void Refresh();
    Vec2 Extent() const { return _extent; } // of all cells together, in base pixels

    // The first child is a hidden pattern, the rows are copies of it. They are kept and used again;
    // those that are too many are switched off. A pattern "Row" has the rows "Row1", "Row2", ...
    // Refreshes as well.
    void SetRowCount(int count);
    int RowCount() const { return _rowCount; }
    Object& Row(int index) const;
    template <class T> T& Row(int index) const { return *Row(index).template GetComponent<T>(); }

    // A row for each thing, shown by `show(row, thing)`. Clicks are connected there with Set.
    template <class T, class Things, class Show> void Fill(const Things& things, Show&& show)
    {
        SetRowCount(static_cast<int>(std::size(things)));
        for (int i = 0; const auto& thing : things)
            show(Row<T>(i++), thing);
    }

    static void Describe(Fields& field);

protected:
    void Awake() override { Refresh(); }

private:
    int _rowCount = 0;
    Vec2 _extent;
};
