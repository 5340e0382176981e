// A lair that grows from room to room, as a drawing: it knows no battlefield. Copies are cheap, so
// whoever tries something tries it on a copy.
#pragma once

#include "battle/level/RoguelikeRoom.h"
#include "engine/math/Grid.h"
#include "engine/math/Random.h"

struct RoguelikeRoomPlacement
{
    const RoguelikeRoom* Room = nullptr;
    Cell Origin;               // of its lower left tile
    Cell Connected = {-1, -1}; // within it: the doorway by which it hangs on another one

    Cell End() const { return Origin + Cell{Room->Width(), Room->Height()}; } // not included
    bool Contains(Cell cell) const
    {
        return cell.Column >= Origin.Column && cell.Row >= Origin.Row &&
               cell.Column < End().Column && cell.Row < End().Row;
    }
};

// One direction in which a lair may grow, and what may be built there.
struct RoguelikeExpansionOption
{
    struct Candidate
    {
        RoguelikeRoomPlacement Room, Entrance; // which is built behind it
    };
    RoomSide Side;
    Cell Doorway;
    std::vector<Candidate> Candidates; // no two of the same room
};

class RoguelikeMapBuilder
{
public:
    static constexpr int Side = 40; // tiles; the outermost ones stay rock

    // The portal in the middle, some rooms in a row, and the entrance. Throws a LevelError.
    static RoguelikeMapBuilder BuildInitialDungeon(Random& random, int roomCount = 1);

    const std::vector<RoguelikeRoomPlacement>& Placements() const { return _placements; }
    const RoguelikeRoomPlacement& Entrance() const { return _placements.back(); }

    void RegisterRoom(const RoguelikeRoomPlacement& room);
    void RemoveCurrentEntrance();

    // At most one for each direction, from the newest room that has a doorway there. To be asked
    // while there is no entrance.
    std::vector<RoguelikeExpansionOption> GetExpansionOptions(Random& random) const;

    FieldData Draw(FieldData level) const; // the ground, and what the rooms bring along
    static void AddThings(const RoguelikeRoomPlacement& room, FieldData& level);

private:
    struct Fit // better: more doorways meet, or it is nearer to the portal
    {
        RoguelikeRoomPlacement Room;
        int AlignmentCount;
        float DistanceToPortal;
    };
    class Best;

    RoguelikeMapBuilder();
    bool TryToAttach(const RoguelikeRoom::Turns& room, Random& random);
    std::optional<Fit> CheckRoomEligibility(const RoguelikeRoomPlacement& current,
                                            const RoguelikeRoom& room, RoomSide side) const;
    std::optional<RoguelikeRoomPlacement>
    FindEntranceBehind(const RoguelikeRoomPlacement& room) const;
    std::vector<RoguelikeExpansionOption::Candidate>
    FindCandidates(const RoguelikeRoomPlacement& source, RoomSide side, Random& random) const;

    bool IsRock(Cell cell) const; // that may be built in
    bool IsRock(Cell first, int side) const;
    bool HasRoom(const RoguelikeRoom& room, Cell origin) const;
    bool HasAnyAnchorWithEmptySquare(const RoguelikeRoom& room, Cell origin) const;
    bool HasViableExit(const RoguelikeRoomPlacement& room) const;
    float DistanceToPortal(const RoguelikeRoomPlacement& room) const;

    std::vector<RoguelikeRoomPlacement> _placements; // the portal's first, the entrance last
    Grid<char> _signs;                               // a space: no room lies there
    Grid<char> _isTaken;                             // by something that a room has brought along
};
