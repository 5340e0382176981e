#include "battle/grid/DoorPlace.h"

#include "data/GameConstants.h"
#include "data/levels/FieldData.h"

#include <optional>

using GameConstants::TileHalfSize;

namespace
{
struct Around
{
    char Left, Right, Below, Above;
};

bool IsWall(char sign) { return sign == '1' || sign == '@'; }

// The first tile of a wide door stands for both.
std::optional<DoorPlace> DoorOf(Cell at, bool isFirst, bool isSecond, int turns, Vec2 way)
{
    if (isFirst)
        return DoorPlace{at, 2, turns, way * TileHalfSize};
    return isSecond ? std::nullopt : std::optional(DoorPlace{at, 1, turns, {}});
}

// One that looks for itself stands between walls.
std::optional<DoorPlace> AutomaticDoor(Cell at, const Around& around)
{
    constexpr char Sign = '4';
    const bool isLeftEnd = around.Right == Sign && around.Left != Sign;
    if (around.Above == Sign && around.Below != Sign)
        return DoorPlace{at, 2, 1, {isLeftEnd ? TileHalfSize : 0, TileHalfSize}};
    if (isLeftEnd)
        return DoorPlace{at, 2, 0, {TileHalfSize, 0}};
    if (around.Left == Sign || around.Below == Sign || around.Above == Sign)
        return std::nullopt;
    const bool isUpright =
        IsWall(around.Above) + IsWall(around.Below) > IsWall(around.Left) + IsWall(around.Right);
    return DoorPlace{at, 1, isUpright ? 1 : 0, {}};
}
} // namespace

std::vector<Cell> DoorPlace::Cells() const
{
    if (Size < 2)
        return {At};
    const bool isUpright = QuarterTurns % 2 == 1;
    return {At, At + (isUpright ? Cell{0, Offset.Y < 0 ? -1 : 1} : Cell{1, 0})};
}

std::vector<DoorPlace> FindDoors(const FieldData& level)
{
    const auto sign = [&](Cell cell) {
        return level.Contains(cell.Row, cell.Column) ? level.At(cell.Row, cell.Column) : '?';
    };
    std::vector<DoorPlace> doors;
    for (int row = 0; row < level.Height(); ++row)
        for (int column = 0; column < level.Width(); ++column)
        {
            const Cell at{column, row};
            const Around around{sign(at - Cell{1, 0}), sign(at + Cell{1, 0}), sign(at - Cell{0, 1}),
                                sign(at + Cell{0, 1})};
            std::optional<DoorPlace> door;
            switch (const char own = sign(at))
            {
            case '^':
                door = DoorOf(at, around.Right == own, around.Left == own, 0, {1, 0});
                break;
            case 'V':
                door = DoorOf(at, around.Right == own, around.Left == own, 2, {1, 0});
                break;
            case '<':
                door = DoorOf(at, around.Above == own, around.Below == own, 1, {0, 1});
                break;
            case '>':
                door = DoorOf(at, around.Below == own, around.Above == own, 3, {0, -1});
                break;
            case '4':
                door = AutomaticDoor(at, around);
                break;
            default:
                break;
            }
            if (door)
                doors.push_back(*door);
        }
    return doors;
}
