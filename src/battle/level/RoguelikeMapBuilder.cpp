/*
 * Grows a lair by laying rooms doorway to doorway on a square drawing of signs. A candidate place
 * is computed from two facing doorways, tested against the drawing for free rock, and scored; the
 * best one is registered, which draws its signs and marks the tiles its things occupy. Each later
 * test reads that drawing, so a room must be registered before the next is fitted. The order of
 * placements matters too: the first is the portal, from which distances are measured, and the
 * newest is where the initial lair goes on. Draw finally turns the result into level data.
 */
#include "battle/level/RoguelikeMapBuilder.h"

#include "battle/level/LevelCheck.h"

#include <algorithm>

namespace
{
// Neither a space nor a wall sign, so IsRock refuses it and no room gets onto the outermost tiles.
// Draw shows it as '1'.
constexpr char Border = 'X';
constexpr int ExitSpace = 4; // tiles a side, so that it can go on there

char SignOf(const RoguelikeRoom& room, Cell cell) // a space: outside
{
    // At takes the row first, whereas a Cell has its column first.
    return room.Data.Contains(cell.Row, cell.Column) ? room.Data.At(cell.Row, cell.Column) : ' ';
}

// It can't be left early; a visitor that has seen enough has to do nothing by itself.
template <class F> void ForEachCell(const RoguelikeRoom& room, F visit)
{
    for (int row = 0; row < room.Height(); ++row)
        for (int column = 0; column < room.Width(); ++column)
            visit(Cell{column, row});
}
} // namespace

// Of several places for a room the best one, and of equal ones the first.
class RoguelikeMapBuilder::Best
{
public:
    // More meeting doorways win over any distance: 2 at distance 9 beat 1 at distance 3. Distance
    // decides between equal counts. An empty fit is passed over, so results of a search can be
    // offered unchecked.
    void Offer(const std::optional<Fit>& fit)
    {
        if (fit && (!_best || fit->AlignmentCount > _best->AlignmentCount ||
                    (fit->AlignmentCount == _best->AlignmentCount &&
                     fit->DistanceToPortal < _best->DistanceToPortal)))
            _best = fit;
    }
    const std::optional<Fit>& Get() const { return _best; }
    std::optional<RoguelikeRoomPlacement> Room() const
    {
        return _best ? std::optional(_best->Room) : std::nullopt;
    }

private:
    std::optional<Fit> _best;
};

RoguelikeMapBuilder::RoguelikeMapBuilder() : _signs(Side, Side, ' '), _isTaken(Side, Side)
{
    for (int i = 0; i < Side; ++i)
        for (Cell cell : {Cell{i, 0}, {i, Side - 1}, {0, i}, {Side - 1, i}})
            _signs[cell] = Border;
}

// --------------------------------------------------------------------------------- how it begins

RoguelikeMapBuilder RoguelikeMapBuilder::BuildInitialDungeon(Random& random, int roomCount)
{
    // Rooms are drawn by lot and may block each other, so a failed attempt is thrown away whole
    // and a new lair begun.
    constexpr int MostAttempts = 50, TriesForRoom = 10;
    std::vector<const RoguelikeRoom::Turns*> inner; // that can hang between two others
    // The unturned room is enough to look at, since turning keeps doorways opposite each other.
    for (const auto* room : RoguelikeRoom::Numbered())
        if (room->front().LeadsTo(RoomSide::East) && room->front().LeadsTo(RoomSide::West))
            inner.push_back(room);
    const RoguelikeRoom::Turns& portal = RoguelikeRoom::WithName(RoguelikeRoom::Portal);
    const RoguelikeRoom::Turns& entrance = RoguelikeRoom::WithName(RoguelikeRoom::Entrance);

    for (int attempt = 0; attempt < MostAttempts && !inner.empty(); ++attempt)
    {
        RoguelikeMapBuilder lair;
        const RoguelikeRoom& first = portal[static_cast<std::size_t>(random.Next(4))];
        // In the middle: a width of 7 gives column (40 - 7) / 2 = 16. Connected keeps {-1, -1},
        // which is no doorway, so the first room may be left by any of its doorways.
        lair.RegisterRoom({&first, {(Side - first.Width()) / 2, (Side - first.Height()) / 2}});
        const auto attach = [&](auto choose) {
            // The choice is made anew at each try, so another room may come up after one that
            // didn't fit.
            for (int tries = 0; tries < TriesForRoom; ++tries)
                if (lair.TryToAttach(choose(), random))
                    return true;
            return false;
        };
        bool isWhole = true;
        for (int rooms = 0; isWhole && rooms < roomCount; ++rooms)
            isWhole = attach([&]() -> auto& { return *random.Item(inner); });
        // Attached last, because Entrance() returns the newest placement.
        if (isWhole && attach([&]() -> auto& { return entrance; }))
            return lair;
    }
    // Also reached at once if there is no room with doorways to both east and west.
    throw LevelError("the rooms of this lair don't fit together");
}

// To the newest room, on any of its free sides.
bool RoguelikeMapBuilder::TryToAttach(const RoguelikeRoom::Turns& room, Random& random)
{
    const RoguelikeRoomPlacement last = _placements.back();
    std::vector<RoomSide> sides;
    // The doorway already in use is left out. A side is listed once per doorway, so one with
    // several is more likely to come first.
    for (const RoguelikeRoomAnchor& anchor : last.Room->Anchors)
        if (anchor.Place != last.Connected)
            sides.push_back(anchor.Side);
    random.Shuffle(sides);
    for (RoomSide side : sides)
    {
        std::array turns = {0, 1, 2, 3};
        // Best keeps the first of equal fits, so this order decides between them.
        random.Shuffle(turns);
        Best best;
        for (int turn : turns)
            if (const auto fit =
                    CheckRoomEligibility(last, room[static_cast<std::size_t>(turn)], side);
                fit && HasViableExit(fit->Room))
                best.Offer(fit);
        // The first side with a fit is taken; turns are weighed within one side, not between
        // sides.
        if (const auto found = best.Room())
        {
            RegisterRoom(*found);
            return true;
        }
    }
    return false;
}

// Doesn't test whether the room fits; the place should come from CheckRoomEligibility.
void RoguelikeMapBuilder::RegisterRoom(const RoguelikeRoomPlacement& room)
{
    _placements.push_back(room);
    ForEachCell(*room.Room, [&](Cell cell) {
        const char sign = SignOf(*room.Room, cell);
        char& there = _signs[room.Origin + cell];
        // Rooms may overlap in their walls. A '1' laid on a '0' leaves the '0', while a '0' laid
        // on a '1' opens the wall.
        if (!IsWallSign(sign) || !IsFloorSign(there)) // nobody's doorway is closed
            there = sign;
    });
    // IsRock refuses a wall with something in it, so a later room can't be built over these tiles.
    if (room.Room->Data.Decorations)
        for (const DecorationData& thing : *room.Room->Data.Decorations)
            _isTaken[room.Origin + Cell{thing.Col, thing.Row}] = true;
    // Index 0 is the ground. Other traps ride on a platform and count their tiles from there, so
    // their place means nothing on this grid.
    for (const PrebuiltTrapData& trap : room.Room->Data.PrebuiltTrapDatas)
        if (trap.FieldIndex == 0)
            _isTaken[room.Origin + Cell{trap.Col, trap.Row}] = true;
}

void RoguelikeMapBuilder::RemoveCurrentEntrance()
{
    // The signs beneath a room are lost when it is drawn, so it can't be wiped out again. The
    // whole lair is drawn afresh from the other placements, which keep their order and with it the
    // portal in front. They are taken out first, as the assignment empties the list.
    const auto rooms = std::exchange(_placements, {});
    *this = RoguelikeMapBuilder();
    for (const RoguelikeRoomPlacement& room : rooms)
        if (room.Room->Name != RoguelikeRoom::Entrance)
            RegisterRoom(room);
}

// ------------------------------------------------------------------------------- where rooms fit

bool RoguelikeMapBuilder::IsRock(Cell cell) const
{
    // Blank tiles and walls that hold nothing. Tiles off the grid are refused as well, so callers
    // needn't check the range.
    return _signs.Contains(cell) &&
           (_signs[cell] == ' ' || (IsWallSign(_signs[cell]) && !_isTaken[cell]));
}

// The square goes up and to the right from its first tile, which is its lower left one.
bool RoguelikeMapBuilder::IsRock(Cell first, int side) const
{
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column)
            if (!IsRock(first + Cell{column, row}))
                return false;
    return true;
}

bool RoguelikeMapBuilder::HasRoom(const RoguelikeRoom& room, Cell origin) const
{
    bool hasRoom = true;
    // Each tile of the room counts, its walls included.
    ForEachCell(room, [&](Cell cell) { hasRoom = hasRoom && IsRock(origin + cell); });
    return hasRoom;
}

bool RoguelikeMapBuilder::HasAnyAnchorWithEmptySquare(const RoguelikeRoom& room, Cell origin) const
{
    return std::ranges::any_of(room.Anchors, [&](const RoguelikeRoomAnchor& anchor) {
        // The room isn't registered yet at this point, so its own tiles still count as they are in
        // the drawing.
        return IsRock(origin + anchor.Place - StepOf(anchor.Side), ExitSpace);
    });
}

// Whether it could go on from there, so that nobody gets stuck at the next growth.
bool RoguelikeMapBuilder::HasViableExit(const RoguelikeRoomPlacement& room) const
{
    // From a doorway to the lower left tile of the square outside it, indexed by the number of the
    // side, so it has to keep the order of RoomSide. A doorway at {10, 20} with {-1, 1} asks for
    // columns 9 to 12 and rows 21 to 24; with {-4, -2} for columns 6 to 9 and rows 18 to 21.
    static constexpr Cell Corners[] = {{-1, 1}, {1, -2}, {-1, -ExitSpace}, {-ExitSpace, -2}};
    // Nothing is built behind the entrance, so it needs no exit.
    return room.Room->Name == RoguelikeRoom::Entrance ||
           std::ranges::any_of(room.Room->Anchors, [&](const RoguelikeRoomAnchor& anchor) {
               return anchor.Place != room.Connected &&
                      IsRock(room.Origin + anchor.Place + Corners[static_cast<int>(anchor.Side)],
                             ExitSpace);
           });
}

float RoguelikeMapBuilder::DistanceToPortal(const RoguelikeRoomPlacement& room) const
{
    // Origin plus End is twice the middle of a room, which keeps whole numbers until the halving
    // below. A portal of 8 by 8 at {16, 16} gives {40, 40}, a room of that size at {24, 16} gives
    // {56, 40}: 16 apart, so the distance is 8.
    const Cell away = room.Origin + room.End() - _placements[0].Origin - _placements[0].End();
    return std::hypot(static_cast<float>(away.Column), static_cast<float>(away.Row)) / 2;
}

// Doorway at doorway, in all ways that there are; the first room may still be a mere plan.
std::optional<RoguelikeMapBuilder::Fit>
RoguelikeMapBuilder::CheckRoomEligibility(const RoguelikeRoomPlacement& current,
                                          const RoguelikeRoom& room, RoomSide side) const
{
    Best best;
    for (const RoguelikeRoomAnchor& from : current.Room->Anchors)
        for (const RoguelikeRoomAnchor& to : room.Anchors)
        {
            if (from.Side != side || to.Side != Opposite(side))
                continue;
            // Puts the new doorway on the tile just beyond the old one. With the current room at
            // {10, 10}, its doorway at {5, 2}, a step of {1, 0} and the other doorway at {0, 3},
            // the origin is {16, 9}, and the doorways lie at {15, 12} and {16, 12}.
            const Cell origin = current.Origin + from.Place + StepOf(side) - to.Place;
            if (!HasRoom(room, origin) || (room.Name != RoguelikeRoom::Entrance &&
                                           !HasAnyAnchorWithEmptySquare(room, origin)))
                continue;
            int alignment = 0; // doorways that meet
            // Looks from each doorway on this side one step out into the new room. The pair that
            // was joined counts too, so the result is at least 1; beyond the room SignOf gives a
            // space, which is no floor.
            for (const RoguelikeRoomAnchor& open : current.Room->Anchors)
                alignment +=
                    open.Side == side &&
                    IsFloorSign(SignOf(room, current.Origin + open.Place + StepOf(side) - origin));
            const RoguelikeRoomPlacement placement = {&room, origin, to.Place};
            best.Offer(Fit{placement, alignment, DistanceToPortal(placement)});
        }
    return best.Get();
}

std::optional<RoguelikeRoomPlacement>
RoguelikeMapBuilder::FindEntranceBehind(const RoguelikeRoomPlacement& room) const
{
    const RoguelikeRoom::Turns& entrance = RoguelikeRoom::WithName(RoguelikeRoom::Entrance);
    Best best;
    // The room is a plan and not in the drawing; its doorways are used, but the entrance is tested
    // against registered rooms alone.
    for (RoomSide side : {RoomSide::North, RoomSide::East, RoomSide::South, RoomSide::West})
        for (const RoguelikeRoom& turned : entrance)
            best.Offer(CheckRoomEligibility(room, turned, side));
    return best.Room();
}

// ----------------------------------------------------------------------------------- how it grows

std::vector<RoguelikeExpansionOption::Candidate>
RoguelikeMapBuilder::FindCandidates(const RoguelikeRoomPlacement& source, RoomSide side,
                                    Random& random) const
{
    constexpr std::size_t Enough = 3;
    // A copy, since the shared list must not be shuffled.
    auto rooms = RoguelikeRoom::Numbered();
    random.Shuffle(rooms);
    std::vector<RoguelikeExpansionOption::Candidate> candidates;
    for (const RoguelikeRoom::Turns* room : rooms)
    {
        std::vector<RoguelikeExpansionOption::Candidate> turns;
        // A turn counts only if an entrance still fits behind it, so that the lair can be closed
        // again whichever candidate is taken.
        for (const RoguelikeRoom& turned : *room)
            if (const auto fit = CheckRoomEligibility(source, turned, side))
                if (const auto entrance = FindEntranceBehind(fit->Room))
                    turns.push_back({fit->Room, *entrance});
        // One turn for each room, by lot, so the candidates are different rooms.
        if (!turns.empty())
            candidates.push_back(random.Item(turns));
        if (candidates.size() == Enough)
            return candidates;
    }
    return {}; // less is no choice
}

std::vector<RoguelikeExpansionOption> RoguelikeMapBuilder::GetExpansionOptions(Random& random) const
{
    std::vector<RoguelikeExpansionOption> options;
    // From the newest room back. An older one gets its chance at a side if the newer ones have no
    // doorway there or too few candidates.
    for (auto source = _placements.rbegin(); source != _placements.rend(); ++source)
        for (RoomSide side : {RoomSide::North, RoomSide::East, RoomSide::South, RoomSide::West})
        {
            const auto& anchors = source->Room->Anchors;
            // Anchors are sorted with the middle ones first within a side, so this is the doorway
            // nearest to the middle.
            const auto anchor = std::ranges::find(anchors, side, &RoguelikeRoomAnchor::Side);
            if (anchor == anchors.end() ||
                std::ranges::find(options, side, &RoguelikeExpansionOption::Side) != options.end())
                continue;
            auto candidates = FindCandidates(*source, side, random);
            if (!candidates.empty())
                options.push_back({side, source->Origin + anchor->Place, std::move(candidates)});
        }
    return options;
}

// ------------------------------------------------------------------------------------ as a level

FieldData RoguelikeMapBuilder::Draw(FieldData level) const
{
    level.Field.clear();
    // Row 0 is at the bottom here, but the first string of a level is its top row.
    for (int row = Side - 1; row >= 0; --row)
    {
        std::string& signs = level.Field.emplace_back();
        for (int column = 0; column < Side; ++column)
        {
            const char sign = _signs[{column, row}];
            signs += sign == ' ' || sign == Border ? '1' : sign;
        }
    }
    level.Routes = {{"A", "0", "9"}};
    // Makes an empty list, which AddThings needs, as it appends without asking whether there is
    // one.
    level.Decorations.emplace();
    level.PrebuiltTrapDatas.clear();
    level.Rails.clear();
    level.MovingPlatformDatas.clear();
    for (const RoguelikeRoomPlacement& room : _placements)
        AddThings(room, level);
    return level;
}

void RoguelikeMapBuilder::AddThings(const RoguelikeRoomPlacement& room, FieldData& level)
{
    const auto shift = [&room](int& row, int& column) {
        row += room.Origin.Row;
        column += room.Origin.Column;
    };
    const FieldData& data = room.Room->Data;
    // Counted before this room's own platforms are added, because its trap indices begin at 1
    // again. With 2 platforms present, a trap on the room's platform 1 belongs to platform 3 of
    // the level.
    const int platforms = static_cast<int>(level.MovingPlatformDatas.size());
    // Things are copied before they are shifted, here and below, as the room's data is shared by
    // all placements of it.
    for (DecorationData thing : data.Decorations.value_or(std::vector<DecorationData>{}))
    {
        shift(thing.Row, thing.Col);
        level.Decorations->push_back(std::move(thing));
    }
    for (PrebuiltTrapData trap : data.PrebuiltTrapDatas)
    {
        if (trap.FieldIndex > 0)
            trap.FieldIndex += platforms;
        else
            shift(trap.Row, trap.Col);
        level.PrebuiltTrapDatas.push_back(trap);
    }
    for (MovingPlatformData platform : data.MovingPlatformDatas)
    {
        shift(platform.Row, platform.Col);
        // A negative row or column names no place, and shifting could turn it into one.
        for (InGameEventData& event : platform.UncoverConditions)
            if (event.Row >= 0 && event.Col >= 0)
                shift(event.Row, event.Col);
        level.MovingPlatformDatas.push_back(std::move(platform));
    }
    for (RailData rail : data.Rails)
    {
        shift(rail.StartRow, rail.StartCol);
        shift(rail.EndRow, rail.EndCol);
        level.Rails.push_back(rail);
    }
}
