/*
 * Keeps the ground of a labyrinth as a grid and lets its callers lay rooms, dig tunnels, measure
 * free space, test the ways and hand out the level. Laying a room or digging from one exit to
 * another claims tiles, and later placements read those marks, while ways are searched over the
 * signs alone. RemoveEmptyArea moves just the ground and so belongs before things are strewn;
 * WrapWithWalls takes things, traps, rails and stations along.
 */
#include "battle/level/labyrinth/Map.h"

#include "data/DataManager.h"

#include <algorithm>
#include <deque>

// Changes the sign alone: a caller that claims the tile must set IsFree and Region itself, as
// DigFromAToB does. The cell must lie on the map, since Contains isn't asked here.
bool Map::SetTile(Cell cell, char sign)
{
    if (_ground[cell].IsGuarded)
        return false;
    _ground[cell].Sign = sign;
    return true;
}

bool Map::HasNeighbor(Cell cell, char sign) const
{
    return std::ranges::any_of(Room::Sides,
                               [&](Facing side) { return GetTile(cell + StepOf(side)) == sign; });
}

// ------------------------------------------------------------------------------------- its rooms

bool Map::IsRoomPlacementPossible(const Room& room, Cell origin, Over over) const
{
    // Contains comes first, so that the ground isn't read outside the map. Over::Rooms lifts just
    // the demand for free tiles; the edge and guarded tiles still forbid the room.
    for (std::size_t i = 0; i < room.Signs().Cells().size(); ++i)
        if (const Cell cell = origin + room.Signs().CellAt(i);
            !Contains(cell) || _ground[cell].IsGuarded ||
            (over == Over::Nothing && !_ground[cell].IsFree))
            return false;
    return true;
}

// Checks nothing itself, so IsRoomPlacementPossible has to be asked first, with the same origin.
void Map::PlaceRoom(const Room& room, Cell origin, int region, bool isGuarded)
{
    for (std::size_t i = 0; i < room.Signs().Cells().size(); ++i)
    {
        Ground& ground = _ground[origin + room.Signs().CellAt(i)];
        ground.Sign = room.Signs().Cells()[i];
        ground.IsFree = false;
        ground.IsGuarded = ground.IsGuarded || isGuarded;
        // Walls keep the region that was there, which is NoRegion on fresh rock. The number must
        // fit into a signed char, so it can be 127 at most.
        if (ground.Sign == '0')
            ground.Region = static_cast<signed char>(region);
    }
    ++_roomCount;
}

// Walks away from the exit line by line and counts how far each is free to both sides. The answers
// are sizes, not places. Spans of 9, 9, 5 and 5 give two rectangles, 9 wide and 2 deep, then 5
// wide and 4 deep: one ends where the next line is narrower, and the last runs the full depth.
std::vector<Cell> Map::MeasureEmptySpaceFromPosDir(const PosDir& exit) const
{
    const bool isUpright = exit.Direction == Facing::Up || exit.Direction == Facing::Down;
    const Cell left = isUpright ? Cell{-1, 0} : Cell{0, -1}, right = Cell{} - left;
    const auto isFree = [this](Cell cell) { return Contains(cell) && _ground[cell].IsFree; };

    // Each line away from the exit is no longer than the one before it.
    std::vector<int> spans;
    int leftLimit = Width() + Height(), rightLimit = leftLimit;
    for (Cell line = exit.AheadPosition(); isFree(line); line = line + StepOf(exit.Direction))
    {
        const auto reach = [&](Cell step, int& limit) {
            int count = 0;
            for (Cell cell = line + step; count < limit && isFree(cell); cell = cell + step)
                ++count;
            // What this line reached limits the next, as free tiles behind a narrow spot can't
            // belong to a rectangle that starts at the exit.
            limit = count;
        };
        reach(left, leftLimit);
        reach(right, rightLimit);
        spans.push_back(leftLimit + 1 + rightLimit);
    }

    std::vector<Cell> spaces;
    const auto add = [&](int span, int depth) {
        spaces.push_back(isUpright ? Cell{span, depth} : Cell{depth, span});
    };
    const int count = static_cast<int>(spans.size());
    for (int line = 1; line < count; ++line)
    {
        const auto at = static_cast<std::size_t>(line);
        if (spans[at] < spans[at - 1])
            add(spans[at - 1], line);
        if (line + 1 == count)
            add(spans[at], count);
    }
    return spaces;
}

// The way back counts as 0, and a tie goes to the side listed first. On a map of 20 x 15, an exit
// at column 4, row 10 has 4 up, 11 down, 4 left and 16 right, so Right wins; if the exit faces
// left, Right counts 0 and Down wins.
Facing Map::GetNextRoomPreferredExitDirection(const PosDir& exit) const
{
    const auto [column, row] = exit.Position;
    Facing best = Facing::Up;
    int most = -1;
    for (auto [side, space] : {std::pair(Facing::Up, Height() - 1 - row),
                               {Facing::Down, row + 1},
                               {Facing::Left, column},
                               {Facing::Right, Width() - column}})
        if (const int left = side == Opposite(exit.Direction) ? 0 : space; left > most)
        {
            best = side;
            most = left;
        }
    return best;
}

// Across first, then up or down. What it has dug stays when it meets a gate.
bool Map::DigFromAToB(const PosDir& from, const PosDir& to, int region)
{
    // With both ends on the map, every tile between them is too, which is why dig needn't check.
    // Ends that share one tile are refused.
    const Cell end = to.AheadPosition();
    Cell cell = from.AheadPosition();
    if (!Contains(cell) || !Contains(end) || cell == end)
        return false;
    const auto dig = [&] {
        if (!SetTile(cell, '0'))
            return false;
        _ground[cell].IsFree = false;
        _ground[cell].Region = static_cast<signed char>(region);
        return true;
    };
    // A guarded first tile stays as it is and doesn't stop the tunnel; a later one does.
    dig();
    while (cell != end)
    {
        if (cell.Column != end.Column)
            cell.Column += cell.Column < end.Column ? 1 : -1;
        else
            cell.Row += cell.Row < end.Row ? 1 : -1;
        if (!dig())
            return false;
    }
    return true;
}

bool Map::DigTunnelFromPosDir(const PosDir& exit)
{
    const Cell step = StepOf(exit.Direction), first = exit.Position + step, second = first + step;
    if (GetTile(first) != '1' || GetTile(second) != '1' || GetTile(second + step) != '0')
        return false;
    SetTile(first, '0');
    SetTile(second, '0');
    return true;
}

// -------------------------------------------------------------------------------------- its ways

Grid<int> Map::StepsFrom(Cell start, bool overBridges) const
{
    // Breadth first: tiles leave the queue in order of distance, so the first number a tile gets
    // is its smallest. That number also marks it as seen, and it is queued once.
    Grid<int> steps(Width(), Height(), -1);
    std::deque<Cell> open{start};
    for (steps[start] = 0; !open.empty(); open.pop_front())
        for (Facing side : Room::Sides)
        {
            const Cell next = open.front() + StepOf(side);
            const char sign = GetTile(next);
            if (!Contains(next) || steps[next] >= 0 ||
                !(Room::IsPassable(sign) || (overBridges && sign == '#')))
                continue;
            steps[next] = steps[open.front()] + 1;
            open.push_back(next);
        }
    return steps;
}

// One must get there without bridges, which may fall. Enemies use them all the same, and a way of
// few steps can't be defended.
bool Map::HasGoodWays() const
{
    constexpr int FewestSteps = 20;
    std::vector<Cell> gates, portals;
    for (std::size_t i = 0; i < _ground.Cells().size(); ++i)
    {
        const char sign = _ground.Cells()[i].Sign;
        if (sign >= 'A' && sign <= 'C')
            gates.push_back(_ground.CellAt(i));
        else if (sign >= '7' && sign <= '9')
            portals.push_back(_ground.CellAt(i));
    }
    for (Cell gate : gates)
    {
        // Bridges can make a way shorter but not longer: 34 safe steps that a bridge cuts to 15
        // fail the map. Without portals there is nothing to fail, and the answer is true.
        const Grid<int> safe = StepsFrom(gate, false), shortest = StepsFrom(gate, true);
        for (Cell portal : portals)
            if (safe[portal] < 0 || shortest[portal] < FewestSteps)
                return false;
    }
    return true;
}

// Being reached from one gate is enough. Bridges aren't walked here, so floor that lies behind one
// and has no other way becomes rock.
void Map::RemoveTilesUnreachableFromEntrances()
{
    Grid<char> isReached(Width(), Height());
    for (std::size_t i = 0; i < _ground.Cells().size(); ++i)
        if (const char sign = _ground.Cells()[i].Sign; sign >= 'A' && sign <= 'C')
        {
            const Grid<int> steps = StepsFrom(_ground.CellAt(i), false);
            for (std::size_t cell = 0; cell < steps.Cells().size(); ++cell)
                isReached.Cells()[cell] |= steps.Cells()[cell] >= 0;
        }
    for (std::size_t i = 0; i < _ground.Cells().size(); ++i)
        if (Ground& ground = _ground.Cells()[i];
            Room::IsPassable(ground.Sign) && !isReached.Cells()[i])
            ground.Sign = '1';
}

// --------------------------------------------------------------------------------------- its size

void Map::CropTo(Cell first, Cell size)
{
    // Tiles with no counterpart in the old grid keep the defaults of Ground, free rock without a
    // region. A negative first therefore adds a border.
    Grid<Ground> ground(size.Column, size.Row);
    for (std::size_t i = 0; i < ground.Cells().size(); ++i)
        if (const Cell old = first + ground.CellAt(i); Contains(old))
            ground.Cells()[i] = _ground[old];
    _ground = std::move(ground);
}

// If columns 5 to 20 are in use on a width of 30, columns 3 to 22 stay, which makes 20. A map of
// nothing but rock is left as it is.
void Map::RemoveEmptyArea()
{
    constexpr int Margin = 2;
    Cell least{Width(), Height()}, most{-1, -1};
    for (std::size_t i = 0; i < _ground.Cells().size(); ++i)
        if (_ground.Cells()[i].Sign != '1')
        {
            const Cell cell = _ground.CellAt(i);
            least = {std::min(least.Column, cell.Column), std::min(least.Row, cell.Row)};
            most = {std::max(most.Column, cell.Column), std::max(most.Row, cell.Row)};
        }
    if (most.Column < 0)
        return;
    least = {std::max(least.Column - Margin, 0), std::max(least.Row - Margin, 0)};
    most = {std::min(most.Column + Margin, Width() - 1), std::min(most.Row + Margin, Height() - 1)};
    CropTo(least, most - least + Cell{1, 1});
}

void Map::WrapWithWalls(int thickness)
{
    // What lay at 0, 0 now lies at thickness, thickness, so whatever holds coordinates must move
    // as far. A new list of placed things would have to be shifted here too.
    CropTo({-thickness, -thickness}, {Width() + 2 * thickness, Height() + 2 * thickness});
    const auto shift = [thickness](int& row, int& column) {
        row += thickness;
        column += thickness;
    };
    for (DecorationData& thing : _things)
        shift(thing.Row, thing.Col);
    for (PrebuiltTrapData& trap : _traps)
        shift(trap.Row, trap.Col);
    for (RailData& rail : _rails)
    {
        shift(rail.StartRow, rail.StartCol);
        shift(rail.EndRow, rail.EndCol);
    }
    for (Cell& station : _stations)
        shift(station.Row, station.Column);
}

// -------------------------------------------------------------------------------------- the level

static PitType GetPitTypeForTileset(std::string_view tileset, Random& random)
{
    const auto oneOf = [&random](std::initializer_list<PitType> types) {
        return random.Item(std::vector(types));
    };
    const auto is = [tileset](std::string_view name) { return tileset.find(name) != tileset.npos; };
    if (is("ash"))
        return PitType::Lava;
    if (is("forest") || is("desert") || is("dungeon"))
        return oneOf({PitType::BlueWater, PitType::Slime});
    if (is("mines"))
        return oneOf({PitType::BlueWater, PitType::Slime, PitType::Abyss});
    if (is("snow"))
        return oneOf({PitType::BlueWater, PitType::LightBlueWater});
    return static_cast<PitType>(random.Next(5));
}

FieldData Map::GetFieldData(int entranceCount, Random& random) const
{
    FieldData level;
    // Rows count upwards on the map, but the field is filled from the highest one down, so row 0
    // becomes the last string.
    for (int row = Height() - 1; row >= 0; --row)
    {
        std::string& signs = level.Field.emplace_back();
        for (int column = 0; column < Width(); ++column)
            signs += _ground[{column, row}].Sign;
    }
    for (int gate = 0; gate < entranceCount; ++gate)
        level.Routes.push_back({std::string(1, static_cast<char>('A' + gate)), "0", "9"});
    level.Decorations = _things;
    level.PrebuiltTrapDatas = _traps;
    level.Rails = _rails;
    level.Tileset = random.Item(DataManager::GetTilesetNames());
    level.PitType = GetPitTypeForTileset(level.Tileset, random);
    return level;
}
