/*
 * Loads the rooms of which lairs are made, and holds each in its four quarter turns. Turning a
 * room means turning its rows of signs and, by the same quarter clockwise, whatever is placed on
 * it: decorations, traps, platforms and rails. The doorways are then read off the edges of each
 * turned drawing. The library is built at the first request and kept, so pointers to its rooms, as
 * placements hold them, stay valid.
 */
#include "battle/level/RoguelikeRoom.h"

#include "battle/level/LevelSource.h"
#include "battle/level/labyrinth/QuarterTurns.h"
#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"

#include <algorithm>
#include <tuple>

// A sign in neither this list nor the next is no floor and no wall, for instance a space.
bool IsFloorSign(char sign) { return Contains(std::string_view("06ABCDEF"), sign); }
bool IsWallSign(char sign) { return Contains(std::string_view("1@S"), sign); }

namespace
{
int FromMiddle(const RoguelikeRoomAnchor& anchor, const FieldData& room) // in half tiles
{
    // Doorways to the east and west lie along the rows, the others along the columns. Doubling
    // avoids halves: in a height of 7, row 3 gives 0 and row 4 gives 2; in a height of 8, rows 3
    // and 4 both give 1.
    const bool isUpright = anchor.Side == RoomSide::East || anchor.Side == RoomSide::West;
    return isUpright ? std::abs(2 * anchor.Place.Row - room.Height() + 1)
                     : std::abs(2 * anchor.Place.Column - room.Width() + 1);
}

std::vector<RoguelikeRoomAnchor> AnchorsOf(const FieldData& room)
{
    std::vector<RoguelikeRoomAnchor> anchors;
    const auto add = [&](RoomSide side, int column, int row) {
        if (IsFloorSign(room.At(row, column)))
            anchors.push_back({side, {column, row}});
    };
    // Corners are left out, since they would belong to two sides.
    for (int column = 1; column < room.Width() - 1; ++column)
    {
        add(RoomSide::North, column, room.Height() - 1);
        add(RoomSide::South, column, 0);
    }
    for (int row = 1; row < room.Height() - 1; ++row)
    {
        add(RoomSide::West, 0, row);
        add(RoomSide::East, room.Width() - 1, row);
    }
    // Within a side the doorway nearest to the middle comes first, and a search for a side finds
    // that one. Column and row settle ties, so the order is always the same.
    std::ranges::sort(anchors, {}, [&](const RoguelikeRoomAnchor& anchor) {
        return std::tuple(anchor.Side, FromMiddle(anchor, room), anchor.Place.Column,
                          anchor.Place.Row);
    });
    return anchors;
}

// Some signs look somewhere: spiked walls and doors for one direction.
char TurnedSign(char sign)
{
    for (std::string_view circle : {"W{M}", "V<^>"})
        if (const auto at = circle.find(sign); at != circle.npos)
            return circle[(at + 1) % 4];
    return sign;
}

std::vector<std::string> TurnedRows(const std::vector<std::string>& rows)
{
    // The width is taken from the first row, so there has to be one; the others must be as long.
    if (rows.empty())
        return {};
    const std::size_t width = rows[0].size(), height = rows.size();
    std::vector<std::string> turned(width, std::string(height, '0'));
    for (std::size_t row = 0; row < height; ++row)
        for (std::size_t column = 0; column < width; ++column)
            turned[column][height - 1 - row] = TurnedSign(rows[row][column]);
    return turned;
}

void Turn(int& column, int& row, int width)
{
    const Cell turned = Turned({column, row}, width);
    column = turned.Column;
    row = turned.Row;
}

void Turn(DecorationData& thing, int width)
{
    static constexpr std::array<std::string_view, 3> Large = {"Tomb", "Vault", "Crypt"};
    Turn(thing.Col, thing.Row, width);
    // Its upper left tile has become the upper right one, so the new upper left is one column
    // further left.
    thing.Col -= Contains(Large, thing.Type); // it stands on its upper left tile
    // It says where they come out: so many tiles away.
    thing.TargetRow = -std::exchange(thing.TargetCol, thing.TargetRow);
    // 270 is a quarter back: a torch at 0 goes to 270, a boulder at 0 to 90.
    if (thing.Type == "Torch") // counts the other way round
        thing.Rotation = (thing.Rotation + 270) % 360;
    else if (thing.Type == "Boulder")
        thing.Rotation = (thing.Rotation + 90) % 360;
}

// It stands on its lower left tile, and its route is one of steps.
void Turn(MovingPlatformData& platform, int width)
{
    Turn(platform.Col, platform.Row, width);
    // The lower left tile has become the upper left one, and the new height is the old width: at a
    // width of 3 the platform goes down 2 rows. This has to precede the turning of Terrain below.
    platform.Row -= platform.Width() - 1;
    // A step of 2 columns becomes one of -2 rows, and a step of rows becomes one of columns.
    // RouteV must be as long as RouteH.
    for (std::size_t i = 0; i < platform.RouteH.size(); ++i)
        platform.RouteV[i] = -std::exchange(platform.RouteH[i], platform.RouteV[i]);
    platform.Terrain = TurnedRows(platform.Terrain);
    for (InGameEventData& event : platform.UncoverConditions)
        if (event.Col >= 0 && event.Row >= 0)
            Turn(event.Col, event.Row, width);
}
} // namespace

FieldData Turned(const FieldData& room)
{
    FieldData turned = room;
    // The width before the turn, which all the places below are turned by.
    const int width = room.Width();
    turned.Field = TurnedRows(room.Field);
    if (turned.Decorations)
        for (DecorationData& thing : *turned.Decorations)
            Turn(thing, width);
    for (PrebuiltTrapData& trap : turned.PrebuiltTrapDatas)
    {
        // 0 is the ground, n the platform n - 1. A trap on a platform turns within that platform's
        // width, read from the unturned room.
        const auto platform = static_cast<std::size_t>(trap.FieldIndex);
        Turn(trap.Col, trap.Row,
             platform == 0 ? width : room.MovingPlatformDatas[platform - 1].Width());
        // A trap of unknown kind is turned as well; one whose kind has no use for a direction
        // keeps it.
        if (const TrapData* kind = DataManager::GetTrapData(trap.Type); !kind || kind->UseDirection)
            trap.Direction = Turned(trap.Direction);
    }
    for (MovingPlatformData& platform : turned.MovingPlatformDatas)
        Turn(platform, width);
    for (RailData& rail : turned.Rails)
    {
        Turn(rail.StartCol, rail.StartRow, width);
        Turn(rail.EndCol, rail.EndRow, width);
    }
    return turned;
}

// Anchors are read from the member Data, so Data has to be declared before them.
RoguelikeRoom::RoguelikeRoom(std::string name, FieldData data)
    : Name(std::move(name)), Data(std::move(data)), Anchors(AnchorsOf(Data))
{}

bool RoguelikeRoom::LeadsTo(RoomSide side) const
{
    return std::ranges::find(Anchors, side, &RoguelikeRoomAnchor::Side) != Anchors.end();
}

// ------------------------------------------------------------------------------------ the library

static const std::vector<RoguelikeRoom::Turns>& All()
{
    static const std::vector<RoguelikeRoom::Turns> Rooms = [] {
        std::vector<RoguelikeRoom::Turns> rooms;
        for (const auto& [name, drawn] : LevelSource::GetRooms("lair"))
        {
            // Each turn is made from the one before, so the index in Turns is the number of
            // quarter turns.
            const FieldData once = Turned(drawn), twice = Turned(once);
            rooms.push_back({RoguelikeRoom(name, drawn), RoguelikeRoom(name, once),
                             RoguelikeRoom(name, twice), RoguelikeRoom(name, Turned(twice))});
        }
        return rooms;
    }();
    return Rooms;
}

const RoguelikeRoom::Turns& RoguelikeRoom::WithName(std::string_view name)
{
    // All four turns bear the same name, so the first stands for them.
    for (const Turns& room : All())
        if (room[0].Name == name)
            return room;
    throw LevelError("there is no room " + std::string(name));
}

const std::vector<const RoguelikeRoom::Turns*>& RoguelikeRoom::Numbered()
{
    static const std::vector<const Turns*> Rooms = [] {
        constexpr std::string_view Prefix = "Room_", Digits = "0123456789";
        std::vector<const Turns*> rooms;
        // Takes "Room_12", but neither "Room_" nor "Room_1b"; so the portal and the entrance are
        // not drawn by lot. The pointers lead into All(), whose list doesn't change any more.
        for (const Turns& room : All())
            if (const std::string_view name = room[0].Name;
                name.starts_with(Prefix) && name.size() > Prefix.size() &&
                name.find_first_not_of(Digits, Prefix.size()) == name.npos)
                rooms.push_back(&room);
        return rooms;
    }();
    return Rooms;
}
