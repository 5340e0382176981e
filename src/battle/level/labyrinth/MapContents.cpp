/*
 * Strews things over a map whose rooms are laid, and marks bedrock before that. Most placements
 * draw random tiles through FindPlace until one passes a test, then change signs or append to the
 * lists of things and traps; doors and torches scan the whole map instead. Later placements
 * consult those lists and the guarded marks, so the order of calls decides who gets a spot. A
 * failed search changes nothing and is reported to the caller, though it has used up draws.
 */
#include "battle/level/labyrinth/Map.h"
#include "data/Creatures.h"

#include <algorithm>
#include <deque>

namespace
{
constexpr int Tries = 100, TriesForLarge = 200;

// These two cover 2 x 2 tiles. Another large kind must be named here, or IsTaken and FreeAround
// will treat it as a single tile.
bool IsLarge(const DecorationData& thing) { return thing.Type == "Tomb" || thing.Type == "Vault"; }

// A large thing stands on its upper left tile, with one tile around it.
template <class F> void ForEachAround(Cell cell, bool isLarge, F visit)
{
    // One more row below and one more column to the right. A large thing at column 5, row 8 covers
    // columns 5 to 6 and rows 7 to 8, so columns 4 to 7 and rows 6 to 9 are visited.
    const int more = isLarge;
    for (int row = cell.Row - 1 - more; row <= cell.Row + 1; ++row)
        for (int column = cell.Column - 1; column <= cell.Column + 1 + more; ++column)
            visit(Cell{column, row});
}

// The greater of both distances, so a diagonal neighbor is 1 away.
int Apart(Cell cell, int row, int column)
{
    return std::max(std::abs(cell.Row - row), std::abs(cell.Column - column));
}
} // namespace

// The column is drawn before the row, and swapping them would turn a seed into another map. No
// result means that no draw hit a good tile, not that there is none.
template <class F> std::optional<Cell> Map::FindPlace(int tries, Random& random, F isGood) const
{
    while (tries-- > 0)
    {
        const int column = random.Next(Width());
        if (const Cell cell{column, random.Next(Height())}; isGood(cell))
            return cell;
    }
    return std::nullopt;
}

// ----------------------------------------------------------------------------------------- ground

bool Map::IsRockBesideFloor(Cell cell) const
{
    return GetTile(cell) == '1' && HasNeighbor(cell, '0');
}

void Map::CreateBedrockZone(int tileCount, Random& random)
{
    const int column = random.Next(Width());
    std::deque<Cell> open{{column, random.Next(Height())}};
    for (; tileCount > 0 && !open.empty(); --tileCount, open.pop_front())
    {
        // The sign stays '1', so bedrock looks like other rock. It is the lost IsFree that keeps
        // rooms off when they are laid with Over::Nothing.
        _ground[open.front()].IsFree = false;
        for (Facing side : Room::Sides)
            if (const Cell next = open.front() + StepOf(side);
                Contains(next) && _ground[next].IsFree)
                open.push_back(next);
    }
}

// Grows through the rock, from a wall of a room.
bool Map::CreateAbyss(int tileCount, Random& random)
{
    const auto start = FindPlace(Tries, random, [this](Cell cell) {
        return !_ground[cell].IsFree && IsRockBesideFloor(cell);
    });
    return start && GrowZone(*start, '2', tileCount, [](const auto&) { return 0; });
}

bool Map::CreateDestructibleFloorZone(int tileCount, Random& random)
{
    // Free rock beside floor is found along a tunnel, for instance, because digging claims the dug
    // tiles but not the rock next to them.
    const auto start = FindPlace(Tries, random, [this](Cell cell) {
        return _ground[cell].IsFree && IsRockBesideFloor(cell);
    });
    return start && GrowZone(*start, '#', tileCount, [&random](const std::vector<Cell>& open) {
               return random.Next(static_cast<int>(open.size()));
           });
}

bool Map::CreateDestructiveWallZone(int tileCount, Random& random)
{
    const auto start = FindPlace(Tries, random, [this](Cell cell) {
        return _ground[cell].IsFree && IsRockBesideFloor(cell);
    });
    return start && GrowZone(*start, '@', tileCount, [](const auto&) { return 0; });
}

// Turns rock into the given sign, tile by tile, and queues the rock beside each. Taking index 0
// spreads evenly from the start, while a random index makes a ragged shape. IsFree isn't asked, so
// a zone can eat through the walls of rooms. True means that it had a start, even if fewer tiles
// than wanted were changed.
template <class F> bool Map::GrowZone(Cell start, char sign, int tileCount, F choose)
{
    std::vector<Cell> open{start};
    for (int passes = Tries; passes > 0 && tileCount > 0 && !open.empty(); --passes)
    {
        const auto next = open.begin() + choose(open);
        const Cell cell = *next;
        open.erase(next);
        // A guarded tile refuses the sign and costs a pass, but none of the wanted tiles. The
        // limit on passes ends the loop in any case.
        tileCount -= SetTile(cell, sign);
        for (Facing side : Room::Sides)
            if (GetTile(cell + StepOf(side)) == '1')
                open.push_back(cell + StepOf(side));
    }
    return true;
}

// ----------------------------------------------------------------------------------------- things

bool Map::IsNearEntrance(Cell cell, bool isLarge) const
{
    bool isNear = false;
    ForEachAround(cell, isLarge,
                  [&](Cell at) { isNear = isNear || (Contains(at) && _ground[at].IsGuarded); });
    return isNear;
}

bool Map::IsThingNearby(Cell cell, int distance) const
{
    return std::ranges::any_of(_things, [&](const DecorationData& thing) {
        return Apart(cell, thing.Row, thing.Col) <= distance;
    });
}

bool Map::IsTaken(Cell cell) const
{
    return std::ranges::any_of(_things,
                               [cell](const DecorationData& thing) {
                                   const int more = IsLarge(thing);
                                   return cell.Column >= thing.Col &&
                                          cell.Column <= thing.Col + more &&
                                          cell.Row <= thing.Row && cell.Row >= thing.Row - more;
                               }) ||
           std::ranges::any_of(_traps, [cell](const PrebuiltTrapData& trap) {
               return cell == Cell{trap.Col, trap.Row};
           });
}

// The reference holds until the next thing is added, since the vector may then move its elements.
DecorationData& Map::Add(const char* type, Cell cell)
{
    DecorationData& thing = _things.emplace_back();
    thing.Type = type;
    thing.Row = cell.Row;
    thing.Col = cell.Column;
    return thing;
}

void Map::FreeAround(const DecorationData& thing)
{
    // Whatever sign is there becomes floor, pits and bridges too, but SetTile leaves guarded tiles
    // alone.
    ForEachAround({thing.Col, thing.Row}, IsLarge(thing), [this](Cell at) {
        if (Contains(at))
            SetTile(at, '0');
    });
}

bool Map::CreateThing(const char* type, Random& random)
{
    const auto place = FindPlace(Tries, random, [this](Cell cell) {
        return GetTile(cell) == '0' && !IsNearEntrance(cell, false) && !IsThingNearby(cell, 1);
    });
    if (place)
        FreeAround(Add(type, *place));
    return place.has_value();
}

DecorationData* Map::CreateLargeThing(const char* type, Random& random)
{
    // These are the upper left and lower right corners of the 4 x 4 tiles that FreeAround clears.
    // If both are on the map, so are all between them.
    const auto place = FindPlace(TriesForLarge, random, [this](Cell cell) {
        return GetTile(cell) == '0' && Contains(cell + Cell{-1, 1}) &&
               Contains(cell + Cell{2, -2}) && !IsNearEntrance(cell, true) &&
               !IsThingNearby(cell, 2);
    });
    if (!place)
        return nullptr;
    DecorationData& thing = Add(type, *place);
    FreeAround(thing);
    return &thing;
}

bool Map::CreateUnitGroup(Random& random)
{
    // Just the tile itself must be unguarded, so a group may stand right beside a gate. No walls
    // are cleared for it.
    const auto place = FindPlace(Tries, random, [this](Cell cell) {
        return GetTile(cell) == '0' && !_ground[cell].IsGuarded && !IsThingNearby(cell, 1);
    });
    if (place)
    {
        DecorationData& group = Add("UnitGroup", *place);
        group.UnitType = UnitType::Skeleton;
        group.Count = random.Next(2, 7);
    }
    return place.has_value();
}

bool Map::CreatePrebuiltFloorTrap(TrapType type, Random& random)
{
    const auto place = FindPlace(Tries, random, [this](Cell cell) {
        return GetTile(cell) == '0' && !IsNearEntrance(cell, false) && !IsTaken(cell);
    });
    if (place)
        _traps.push_back({.Row = place->Row, .Col = place->Column, .Type = type});
    return place.has_value();
}

// ------------------------------------------------------------------------------------------ doors

void Map::CreateRandomDoor(int count, Random& random)
{
    // Row 0 of a pattern lies lowest on the map, but as each one reads the same upside down, this
    // changes nothing.
    struct Doorway
    {
        std::vector<std::string_view> Rows; // an asterisk: anything
        std::vector<Cell> Doors;
    };
    static const std::array Kinds = {
        Doorway{{"*0*", "101", "*0*"}, {{1, 1}}},
        Doorway{{"*1*", "000", "*1*"}, {{1, 1}}},
        Doorway{{"*00*", "1001", "*00*"}, {{1, 1}, {2, 1}}},
        Doorway{{"*1*", "000", "000", "*1*"}, {{1, 1}, {1, 2}}},
    };
    // All spots are gathered before the first door is set, so a door can't spoil the pattern of a
    // spot next to it.
    std::vector<std::vector<Cell>> found;
    for (const auto& [rows, doors] : Kinds)
        for (std::size_t i = 0; i < _ground.Cells().size(); ++i)
        {
            // Beyond the edge GetTile answers 'X', which matches neither '0' nor '1', but an
            // asterisk accepts it.
            const Cell origin = _ground.CellAt(i);
            bool isOne = true;
            for (std::size_t row = 0; isOne && row < rows.size(); ++row)
                for (std::size_t column = 0; isOne && column < rows[row].size(); ++column)
                    isOne = rows[row][column] == '*' ||
                            rows[row][column] == GetTile(origin + Cell{static_cast<int>(column),
                                                                       static_cast<int>(row)});
            std::vector<Cell> tiles;
            for (Cell door : doors)
            {
                tiles.push_back(origin + door);
                isOne = isOne && !IsTaken(origin + door);
            }
            if (isOne)
                found.push_back(std::move(tiles));
        }

    while (count > 0 && !found.empty())
    {
        const auto next = found.begin() + random.Next(static_cast<int>(found.size()));
        const std::vector<Cell> doors = *next;
        found.erase(next);
        // A narrow passage fits the pattern on tile after tile. The first door there rules out the
        // spots beside it, and those are dropped without lowering count.
        if (doors.size() == 1 && (GetTile(doors[0]) == '4' || HasNeighbor(doors[0], '4')))
            continue; // another one is near enough
        for (Cell door : doors)
            _ground[door].Sign = '4';
        --count;
    }
}

// ----------------------------------------------------------------------------------------- lights

// On every wall, some six tiles apart.
void Map::HangTorches()
{
    constexpr int Distance = 6, FromGates = 4;
    std::vector<Cell> gates, torches;
    for (std::size_t i = 0; i < _ground.Cells().size(); ++i)
        if (const char sign = _ground.Cells()[i].Sign; sign >= 'A' && sign <= 'C')
            gates.push_back(_ground.CellAt(i)); // which bring torches of their own
    // The distance itself is no longer lit: a torch may hang 6 tiles from another or 4 from a
    // gate, but not 5 or 3.
    const auto isLit = [](Cell cell, const std::vector<Cell>& lights, int distance) {
        return std::ranges::any_of(
            lights, [&](Cell light) { return Apart(cell, light.Row, light.Column) < distance; });
    };
    for (int turns = 0; Facing side : Room::Sides)
    {
        // Swapping row and column turns the step by a quarter, so along runs beside the wall.
        const Cell toWall = StepOf(side), along = {toWall.Row, toWall.Column};
        for (std::size_t i = 0; i < _ground.Cells().size(); ++i)
        {
            const Cell cell = _ground.CellAt(i), wall = cell + toWall;
            // Three wall tiles in a row keep torches out of corners and away from openings.
            const bool isWallStraight = GetTile(wall) == '1' && GetTile(wall + along) == '1' &&
                                        GetTile(wall - along) == '1';
            if (!isWallStraight || GetTile(cell) != '0' || _ground[cell].IsGuarded ||
                IsTaken(cell) || isLit(cell, gates, FromGates) || isLit(cell, torches, Distance))
                continue;
            torches.push_back(cell);
            // The angle follows the order of Room::Sides: 0 for the first side, 90 for the second.
            // Reordering the sides would turn the torches away from their walls.
            Add("Torch", cell).Rotation = 90 * turns;
        }
        ++turns;
    }
}
