// The rooms of labyrinths, of which each attempt at one has copies of its own: they are turned and
// mirrored on the way. Whoever draws a file below levels/labyrinth adds one: with an entrance A it
// is a gate, with a 9 it holds the portal.
#pragma once

#include "battle/level/labyrinth/Room.h"

class RoomManager
{
public:
    RoomManager(); // in the order of their names

    Room& GetRandomEntranceRoom(Random& random) { return ItemOf(_entrances, random); }
    Room& GetRandomExitRoom(Random& random) { return ItemOf(_exits, random); }

    // One that is no larger and can be joined to an exit which leads there, and that goes on to the
    // preferred side. It may have been turned. None fits: nothing is drawn.
    Room* GetRandomGeneralConnectingRoom(Cell maxSize, Facing parentExit, Facing preferred,
                                         Random& random);

private:
    static Room& ItemOf(std::vector<Room>& rooms, Random& random)
    {
        return rooms[static_cast<std::size_t>(random.Next(static_cast<int>(rooms.size())))];
    }

    std::vector<Room> _entrances, _exits, _generals;
};
