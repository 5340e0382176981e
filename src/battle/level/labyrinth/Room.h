// A room of a labyrinth, as somebody has drawn it: a grid of signs.
#pragma once

#include "data/types/Directions.h"
#include "engine/math/Grid.h"
#include "engine/math/Random.h"

#include <array>
#include <vector>

struct FieldData;

// An open tile at a room's edge, and the side to which it opens.
struct PosDir
{
    Cell Position;
    Facing Direction = Facing::None;

    Cell AheadPosition() const { return Position + StepOf(Direction); }
};

class Room
{
public:
    static constexpr std::array Sides = {Facing::Up, Facing::Left, Facing::Down, Facing::Right};

    explicit Room(const FieldData& drawn);

    int Width() const { return _signs.Width(); }
    int Height() const { return _signs.Height(); }
    const Grid<char>& Signs() const { return _signs; }
    static bool IsPassable(char sign); // on foot; bridges don't count, as they may break

    std::vector<PosDir> Exits(Cell at = {}) const; // a corner opens to two sides
    bool HasExit(Facing side) const;

    void Rotate();
    void FlipX(); // top and bottom change places
    void FlipY(); // left and right
    void RandomizeDirection(Random& random);
    void ReplaceTiles(char sign, char by);

private:
    Grid<char> _signs;
};
