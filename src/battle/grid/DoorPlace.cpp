/*
 * Reads the doors out of the signs of a level. FindDoors goes through all cells and asks Drawing
 * for the door that begins there; the second tile of a wide door gives nothing, so each is listed
 * once. Drawing first settles which automatic doors stand upright, because two of them are joined
 * only if they agree on that.
 */
#include "battle/grid/DoorPlace.h"

#include "data/GameConstants.h"
#include "data/levels/FieldData.h"
#include "engine/math/Grid.h"

#include <optional>

using GameConstants::TileHalfSize;

namespace
{
constexpr char Automatic = '4';

class Drawing
{
public:
    explicit Drawing(const FieldData& level)
        : _level(level), _isUpright(level.Width(), level.Height())
    {
        for (std::size_t i = 0; i < _isUpright.Cells().size(); ++i)
            if (const Cell at = _isUpright.CellAt(i); SignAt(at) == Automatic)
                _isUpright[at] = IsUpright(at);
    }

    char SignAt(Cell cell) const
    {
        // Beyond the edge it gives '?', which is neither door nor wall, so the searches may step
        // outside and end there.
        return _level.Contains(cell.Row, cell.Column) ? _level.At(cell.Row, cell.Column) : '?';
    }

    // The first tile of a wide door stands for both.
    std::optional<DoorPlace> DoorOf(Cell at, int turns, Cell way) const
    {
        const char own = SignAt(at);
        // With '^' in columns 4 and 5, column 4 finds its like ahead and becomes a door of two
        // tiles, shifted by half a tile. Column 5 finds it behind and gives none.
        if (SignAt(at + way) == own)
            return DoorPlace{at, 2, turns, HalfOf(way)};
        return SignAt(at - way) == own ? std::nullopt : std::optional(DoorPlace{at, 1, turns, {}});
    }

    // One that looks for itself reaches from wall to wall. Others may stand behind it.
    std::optional<DoorPlace> AutomaticDoor(Cell at) const
    {
        const char isUpright = _isUpright[at];
        const Cell way = isUpright ? Cell{0, 1} : Cell{1, 0};
        const auto goesOn = [&](Cell cell) {
            return SignAt(cell) == Automatic && _isUpright[cell] == isUpright;
        };
        bool isSecond = false;
        // Counts the run off in pairs. In a run of five, tiles 0 and 2 begin wide doors, 1 and 3
        // are second halves, and 4 becomes a single door.
        for (Cell before = at - way; goesOn(before); before = before - way)
            isSecond = !isSecond;
        if (isSecond)
            return std::nullopt;
        const int turns = isUpright ? 1 : 0;
        return goesOn(at + way) ? DoorPlace{at, 2, turns, HalfOf(way)}
                                : DoorPlace{at, 1, turns, {}};
    }

private:
    static Vec2 HalfOf(Cell way)
    {
        return Vec2{static_cast<float>(way.Column), static_cast<float>(way.Row)} * TileHalfSize;
    }

    bool IsUpright(Cell at) const
    {
        const int across = WallsAtTheEnds(at, {1, 0}), along = WallsAtTheEnds(at, {0, 1});
        const auto isLong = [&](Cell way) {
            return SignAt(at + way) == Automatic || SignAt(at - way) == Automatic;
        };
        // Walls above and below but none beside make it upright. At equal counts the direction in
        // which automatic signs adjoin decides; if they adjoin in both or in neither, it is not
        // upright.
        return along != across ? along > across : isLong({0, 1}) && !isLong({1, 0});
    }

    int WallsAtTheEnds(Cell at, Cell way) const
    {
        int walls = 0;
        for (const Cell step : {way, Cell{} - way})
        {
            Cell end = at;
            // Passes over the whole run, so that each of its tiles finds the same ends. The count
            // is 0, 1 or 2.
            while (SignAt(end) == Automatic)
                end = end + step;
            walls += SignAt(end) == '1' || SignAt(end) == '@';
        }
        return walls;
    }

    const FieldData& _level;
    Grid<char> _isUpright; // automatic doors that bar who goes left and right
};
} // namespace

std::vector<Cell> DoorPlace::Cells() const
{
    if (Size < 2)
        return {At};
    // An odd number of turns is an upright door, whose second tile lies in the next row, or in the
    // row before if the offset is negative, as with '>'.
    const bool isUpright = QuarterTurns % 2 == 1;
    return {At, At + (isUpright ? Cell{0, Offset.Y < 0 ? -1 : 1} : Cell{1, 0})};
}

std::vector<DoorPlace> FindDoors(const FieldData& level)
{
    const Drawing drawing(level);
    std::vector<DoorPlace> doors;
    for (int row = 0; row < level.Height(); ++row)
        for (int column = 0; column < level.Width(); ++column)
        {
            const Cell at{column, row};
            std::optional<DoorPlace> door;
            switch (drawing.SignAt(at))
            {
            case '^':
                door = drawing.DoorOf(at, 0, {1, 0});
                break;
            case 'V':
                door = drawing.DoorOf(at, 2, {1, 0});
                break;
            case '<':
                door = drawing.DoorOf(at, 1, {0, 1});
                break;
            case '>':
                door = drawing.DoorOf(at, 3, {0, -1});
                break;
            case Automatic:
                door = drawing.AutomaticDoor(at);
                break;
            default:
                break;
            }
            if (door)
                doors.push_back(*door);
        }
    return doors;
}
