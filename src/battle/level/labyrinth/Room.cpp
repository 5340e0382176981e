/*
 * Holds a room's grid of signs and answers where one can walk out of it. The signs are copied from
 * the drawn field once; after that, turns, mirrors and replaced signs change this copy in place,
 * so exits must be asked for again after each of them.
 */
#include "battle/level/labyrinth/Room.h"

#include "battle/level/labyrinth/QuarterTurns.h"
#include "data/levels/FieldData.h"
#include "engine/core/Contains.h"

#include <string_view>

Room::Room(const FieldData& drawn) : _signs(drawn.Width(), drawn.Height())
{
    for (std::size_t i = 0; i < _signs.Cells().size(); ++i)
        _signs.Cells()[i] = drawn.At(_signs.CellAt(i).Row, _signs.CellAt(i).Column);
}

bool Room::IsPassable(char sign) { return Contains(std::string_view("0ABC39876"), sign); }

// The edge test runs on the room's own cells; only the answer is moved by the given origin.
std::vector<PosDir> Room::Exits(Cell at) const
{
    std::vector<PosDir> exits;
    for (std::size_t i = 0; i < _signs.Cells().size(); ++i)
        for (Facing side : Sides)
            if (const Cell cell = _signs.CellAt(i);
                IsPassable(_signs[cell]) && !_signs.Contains(cell + StepOf(side)))
                exits.push_back({at + cell, side});
    return exits;
}

bool Room::HasExit(Facing side) const
{
    // For a step of {0, 1} this starts at {0, Height() - 1} and walks by {1, 0}, along that whole
    // edge.
    const Cell out = StepOf(side), along = {std::abs(out.Row), std::abs(out.Column)};
    const Cell first = {out.Column > 0 ? Width() - 1 : 0, out.Row > 0 ? Height() - 1 : 0};
    for (Cell cell = first; _signs.Contains(cell); cell = cell + along)
        if (IsPassable(_signs[cell]))
            return true;
    return false;
}

void Room::Rotate() { _signs = Turned(_signs); }

void Room::FlipX()
{
    // Half the rows are enough, as going on would swap each pair back. With an odd height the
    // middle row stays.
    for (int row = 0; row < Height() / 2; ++row)
        for (int column = 0; column < Width(); ++column)
            std::swap(_signs[{column, row}], _signs[{column, Height() - 1 - row}]);
}

void Room::FlipY()
{
    for (int row = 0; row < Height(); ++row)
        for (int column = 0; column < Width() / 2; ++column)
            std::swap(_signs[{column, row}], _signs[{Width() - 1 - column, row}]);
}

void Room::RandomizeDirection(Random& random)
{
    for (int turns = 0; turns < random.Next(4); ++turns)
        Rotate();
}

void Room::ReplaceTiles(char sign, char by) { std::ranges::replace(_signs.Cells(), sign, by); }
