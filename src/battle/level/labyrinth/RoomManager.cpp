/*
 * Sorts the drawn rooms into gates, portal rooms and general ones, and finds a general one that
 * can be joined to an exit. The search turns and mirrors the stored rooms themselves, including
 * those that aren't picked, so their direction carries over to the next search.
 */
#include "battle/level/labyrinth/RoomManager.h"

#include "battle/level/LevelSource.h"
#include "engine/core/Contains.h"

RoomManager::RoomManager()
{
    // The files are read once for all managers; each then copies the rooms.
    static const OrderedMap<std::string, FieldData> Drawn = LevelSource::GetRooms("labyrinth");
    for (const auto& [name, drawn] : Drawn)
    {
        const Room room(drawn);
        const auto& signs = room.Signs().Cells();
        (Contains(signs, 'A')   ? _entrances
         : Contains(signs, '9') ? _exits
                                : _generals)
            .push_back(room);
    }
    if (_entrances.empty() || _exits.empty())
        throw LevelError("there are no rooms for a gate and a portal");
}

Room* RoomManager::GetRandomGeneralConnectingRoom(Cell maxSize, Facing parentExit, Facing preferred,
                                                  Random& random)
{
    const auto fits = [maxSize](int width, int height) {
        return width <= maxSize.Column && height <= maxSize.Row;
    };
    const Facing back = Opposite(parentExit);
    const bool isUpright = parentExit == Facing::Down || parentExit == Facing::Up;
    std::vector<Room*> fitting;
    for (Room& room : _generals)
    {
        if (!fits(room.Width(), room.Height()))
        {
            // In a space of 6 by 8, a room of 7 by 5 fits only after a quarter turn, as 5 by 7.
            if (!fits(room.Height(), room.Width()))
                continue;
            room.Rotate();
        }
        // Only a square room can take further quarter turns and still fit. Others are mirrored,
        // which swaps opposite sides and keeps the size.
        if (room.Width() == room.Height())
            for (int turns = 0; turns < 3 && !room.HasExit(back); ++turns)
                room.Rotate();
        else if (!room.HasExit(back))
        {
            // Another mirror may still open it to the preferred side.
            if (!room.HasExit(parentExit))
                continue;
            const bool leadsOn = room.HasExit(preferred);
            isUpright ? room.FlipX() : room.FlipY();
            // The second mirror swaps the other two sides, so the way back stays open.
            if (!leadsOn)
                isUpright ? room.FlipY() : room.FlipX();
            fitting.push_back(&room);
            continue;
        }
        if (room.HasExit(preferred))
            fitting.push_back(&room);
    }
    return random.Item(fitting);
}
