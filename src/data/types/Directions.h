// The ways one can look, walk or open. Each is an enumeration of its own, since files number them
// differently; they are turned into one another here and never cast.
#pragma once

#include "engine/core/Enum.h"
#include "engine/math/Vector.h"

// Where a trap, a spiked wall or a boulder looks.
ENUM(Facing, Down, Left, Up, Right, None);

// The eight cells around a cell.
ENUM(Neighbour, Right, UpRight, Up, UpLeft, Left, DownLeft, Down, DownRight, None);

// The sides of a room, where doorways are.
ENUM(RoomSide, North, East, South, West);

// The sides on which a cell's light may be cut off.
ENUM(LightSide, Down, Right, Up, Left);

constexpr Cell StepOf(Facing facing)
{
    constexpr Cell Steps[] = {{0, -1}, {-1, 0}, {0, 1}, {1, 0}, {0, 0}};
    return Steps[static_cast<int>(facing)];
}
constexpr Cell StepOf(Neighbour neighbour)
{
    constexpr Cell Steps[] = {{1, 0},   {1, 1},  {0, 1},  {-1, 1}, {-1, 0},
                              {-1, -1}, {0, -1}, {1, -1}, {0, 0}};
    return Steps[static_cast<int>(neighbour)];
}
constexpr Cell StepOf(RoomSide side)
{
    constexpr Cell Steps[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
    return Steps[static_cast<int>(side)];
}
constexpr Cell StepOf(LightSide side)
{
    constexpr Cell Steps[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
    return Steps[static_cast<int>(side)];
}

// Turns one kind into another by the way it leads: To<Facing>(RoomSide::North) is Facing::Up.
// Ways that the other kind lacks become its None.
template <IsEnumeration T, IsEnumeration From>
constexpr T To(From from) requires(!std::is_same_v<T, From>)
{
    constexpr int Last = std::is_same_v<T, Neighbour> ? 8 : std::is_same_v<T, Facing> ? 4 : 3;
    int value = 0;
    while (value < Last && StepOf(static_cast<T>(value)) != StepOf(from))
        ++value;
    return static_cast<T>(value);
}

constexpr Vec2 DirectionVector(Facing facing)
{
    const Cell step = StepOf(facing);
    return {static_cast<float>(step.Column), static_cast<float>(step.Row)};
}

constexpr Facing Opposite(Facing facing)
{
    return facing == Facing::None ? facing
                                  : static_cast<Facing>((static_cast<int>(facing) + 2) % 4);
}
