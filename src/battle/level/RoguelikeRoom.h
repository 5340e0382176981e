// A room of a lair that grows: a small level with doorways in its walls, in each of four turns.
// Whoever draws a file below levels/lair adds one.
#pragma once

#include "data/levels/FieldData.h"
#include "data/types/Directions.h"

#include <array>

struct RoguelikeRoomAnchor // an open tile in the outer wall
{
    RoomSide Side;
    Cell Place; // within the room

    bool operator==(const RoguelikeRoomAnchor&) const = default;
};

struct RoguelikeRoom
{
    RoguelikeRoom(std::string name, FieldData data);

    std::string Name;
    FieldData Data;                           // turned with all that stands there
    std::vector<RoguelikeRoomAnchor> Anchors; // side by side, on each from the middle outwards

    int Width() const { return Data.Width(); }
    int Height() const { return Data.Height(); }
    bool LeadsTo(RoomSide side) const;

    // ---------------------------------------------------------------------------- the library

    using Turns = std::array<RoguelikeRoom, 4>; // by quarter turns

    static constexpr std::string_view Portal = "Room_Portal_0", Entrance = "Room_Entrance_0";
    static const Turns& WithName(std::string_view name); // throws a LevelError: there is none
    static const std::vector<const Turns*>& Numbered();  // "Room_7": those that come by lot
};

constexpr RoomSide Opposite(RoomSide side)
{
    return static_cast<RoomSide>((static_cast<int>(side) + 2) % 4);
}

bool IsFloorSign(char sign);
bool IsWallSign(char sign);

FieldData Turned(const FieldData& room); // once
