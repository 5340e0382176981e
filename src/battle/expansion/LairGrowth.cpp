/*
 * Takes a lair through one growth after another while the battle runs. Open strips the entrance
 * from a copy of the lair, collects the options and draws that copy on the field. Draw and Foresee
 * try out a room without changing anything, until Choose or Cancel draws a complete lair again and
 * Close drops the copy. A growth is open exactly while _bare holds a value, and _lair stays the
 * last complete lair until a choice replaces it. Init must come before all this, as it sets _lair.
 */
#include "battle/expansion/LairGrowth.h"

#include "battle/control/Battle.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/decorations/LevelObjects.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/grid/TileKind.h"
#include "battle/lighting/Decoration_Torch.h"
#include "battle/scenery/FieldScenery.h"
#include "battle/scenery/FloorDecals.h"
#include "battle/traps/Traps.h"
#include "battle/units/UnitCorpse.h"
#include "battle/units/Units.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "ui/framework/input/IBattleView.h"

#include <algorithm>
#include <map>

COMPONENT(LairGrowth);

namespace
{
// The shortest way on foot through a drawing, from the portal on. Where it differs from the field
// nothing stands yet. Where barricades close all ways, it leads through as few as can be.
std::vector<Cell> FindWay(const Field& field, const FieldData& drawn)
{
    // Marks a cell that has not been reached, so that the grid of predecessors also serves as the
    // set of visited cells.
    constexpr Cell None = {-1, -1};
    constexpr int Barricade = 10'000; // steps that one counts for: no way is as long
    Grid<Cell> from(field.Width(), field.Height(), None);
    // Serves as a priority queue, as its first entry has the fewest steps. Portals go in as their
    // own predecessors, which is where the walk back ends.
    std::multimap<int, std::pair<Cell, Cell>> open; // by steps: where to, and from where
    for (const Tile* tile : field.Tiles())
        if (tile->IsFinishPoint())
            open.emplace(0, std::pair(tile->GetCell(), tile->GetCell()));
    while (!open.empty())
    {
        const int steps = open.begin()->first;
        const auto [cell, before] = open.extract(open.begin()).mapped();
        // A cell may be queued from several sides. The entry that comes out first has the fewest
        // steps, and the later ones are dropped here.
        if (from[cell] != None)
            continue;
        from[cell] = before;
        // Entries come out by steps, so the first entrance is the nearest one. The way then runs
        // from it to the portal and contains both.
        if (Field::IsEntrance(drawn.At(cell.Row, cell.Column)))
        {
            std::vector<Cell> way{cell};
            while (from[way.back()] != way.back())
                way.push_back(from[way.back()]);
            return way;
        }
        for (Neighbour side : Orthogonal)
        {
            const Cell next = cell + StepOf(side);
            if (!from.Contains(next))
                continue;
            const char sign = drawn.At(next.Row, next.Column);
            // Where the sign stays the same, the tile is judged as it stands, with all that closes
            // it. Where it changes, only the kind of ground in the drawing counts.
            const Tile* tile = sign == field.GetFieldData().At(next.Row, next.Column)
                                   ? field.GetTile(next)
                                   : nullptr;
            const bool isBarred = tile && tile->HasBarricade();
            // A detour of 50 free tiles costs 50 and wins over one barricade at 10,000, which in
            // turn wins over two at 20,000.
            if (isBarred ||
                (tile ? tile->IsUnitPassable(false) : TileKind::Of(Field::TypeOf(sign)).IsPassable))
                open.emplace(steps + (isBarred ? Barricade : 1), std::pair(next, cell));
        }
    }
    return {};
}

bool Reaches(const Trap& trap, const std::vector<Cell>& way)
{
    // Nobody walks in the middle of his tile.
    const Rect reach = trap.Range().Hit.Moved(trap.Position()).Grown(GameConstants::TileSize);
    return std::ranges::any_of(
        way, [&](Cell cell) { return reach.Contains(PathfindingLibrary::CentreOf(cell)); });
}

// Whoever stands in rock now finds himself on the nearest ground, which is his post from then on.
void LeadOut(const Field& field)
{
    for (const Ref<Unit>& unit : Units::All(SideType::All))
    {
        if (!unit || unit->IsDead())
            continue;
        const Tile* nearest = nullptr;
        const auto distance = [&unit](const Tile& tile) {
            return Distance(tile.Position(), unit->Position());
        };
        // Flying units are judged by their own rule, so one may stay where a walking unit has to
        // move.
        const Tile* own = field.GetTile(unit->Position());
        if (own && own->IsUnitPassable(unit->IsFlying()))
            continue;
        for (const Tile* tile : field.Tiles())
            if (tile->IsUnitPassable(unit->IsFlying()) &&
                (!nearest || distance(*tile) < distance(*nearest)))
                nearest = tile;
        if (!nearest)
            continue;
        unit->SetPlace(nearest->Position());
        unit->SpawnedPosition = nearest->Position();
    }
    for (UnitCorpse* corpse : Battle::Instance()->GetObject().GetAllInChildren<UnitCorpse>())
        if (field.GetTile(corpse->Position())->IsWall())
            corpse->GetObject().Destroy();
}

// The doorway bursts, and dust falls from the walls.
void ShowBreakthrough(const Field& field, const RoguelikeRoomPlacement& room)
{
    constexpr int Puffs = 2;
    // Only an anchor with passable ground on its far side gets rubble.
    for (const RoguelikeRoomAnchor& anchor : room.Room->Anchors)
        if (const Cell cell = room.Origin + anchor.Place;
            field.GetTile(cell + StepOf(anchor.Side))->IsPassable())
            EffectManager::SpawnRubble(field.GetTile(cell)->Position());
    for (Cell cell = room.Origin; cell.Row < room.End().Row; ++cell.Row)
        for (cell.Column = room.Origin.Column; cell.Column < room.End().Column; ++cell.Column)
            if (const Tile* tile = field.GetTile(cell);
                tile->GetType() == TileType::Wall && tile->HasOpenNeighbor())
                EffectManager::SpawnSmallSmoke(tile->Position(), Puffs);
    Sound::Play("boulder_smash", field.GetTile(room.Origin)->Position());
    EffectManager::ShakeCamera(0.3f, 0.006f);
}
} // namespace

void LairGrowth::Init(RoguelikeMapBuilder lair, std::int32_t seed)
{
    _lair = std::move(lair);
    _random = Random(seed);
    LookForRoom();
}

int LairGrowth::RemainingGrowths() const
{
    const SpawnManager* spawner = SpawnManager::Instance();
    // Without a limit the result is -1, so callers must compare with 0 and not ask for more than
    // 0. The lower bound of 0 keeps an overrun count from looking like NoLimit.
    return spawner && spawner->IsEndlessMode()
               ? std::max(GameConstants::EndlessMaxRoguelikeExpansions - _growths, 0)
               : NoLimit;
}

// Takes the lair by value, so that the caller's own keeps its entrance.
static RoguelikeMapBuilder WithoutEntrance(RoguelikeMapBuilder lair)
{
    lair.RemoveCurrentEntrance();
    return lair;
}

// With chances of its own: whoever asks changes nothing.
void LairGrowth::LookForRoom()
{
    Random random = _random;
    _hasRoom = !WithoutEntrance(*_lair).GetExpansionOptions(random).empty();
}

// The smallest rectangle around all rooms. Origins at (2, 3) and (5, 1) with ends at (6, 7) and
// (9, 4) give the corners of (2, 1) and (9, 7). It needs at least one room.
Rect LairGrowth::Area() const
{
    Cell least = _lair->Placements()[0].Origin, most = least;
    for (const RoguelikeRoomPlacement& room : _lair->Placements())
    {
        least = {std::min(least.Column, room.Origin.Column), std::min(least.Row, room.Origin.Row)};
        most = {std::max(most.Column, room.End().Column), std::max(most.Row, room.End().Row)};
    }
    return {FieldGrid::CornerOf(least), FieldGrid::CornerOf(most)};
}

// ------------------------------------------------------------------------------------- one growth

bool LairGrowth::Open()
{
    if (IsOpen() || RemainingGrowths() == 0)
        return false;
    RoguelikeMapBuilder bare = WithoutEntrance(*_lair);
    _options = bare.GetExpansionOptions(_random);
    if (_options.empty())
        return false;
    // Must be found before Redraw takes the entrance off the field. Foresee measures each room
    // against this way.
    _way = FindWay(*Field::Instance(), Field::Instance()->GetFieldData());
    _bare = std::move(bare);
    Redraw(*_bare, {});
    return true;
}

static RoguelikeMapBuilder With(RoguelikeMapBuilder lair, const LairGrowth::Candidate& room)
{
    lair.RegisterRoom(room.Room);
    lair.RegisterRoom(room.Entrance);
    return lair;
}

// Only while a growth is open, since _bare is empty otherwise.
FieldData LairGrowth::Draw(const Candidate& room) const
{
    return With(*_bare, room).Draw(Field::Instance()->GetFieldData());
}

LairGrowth::Prospect LairGrowth::Foresee(const Candidate& room) const
{
    const FieldData drawn = Draw(room);
    const FieldData& now = Field::Instance()->GetFieldData();
    const std::vector<Cell> way = FindWay(*Field::Instance(), drawn);
    int idle = 0;
    Traps::ForEach([&](const Trap& trap) {
        const auto [column, row] = trap.ParentTile().GetCell();
        const bool stays = drawn.At(row, column) == now.At(row, column);
        // A trap counts if its tile is drawn differently, or if it reached the old way and misses
        // the new one. One that reached neither loses nothing and is not counted.
        idle += !stays || (Reaches(trap, _way) && !Reaches(trap, way));
    });
    const auto steps = [](const std::vector<Cell>& tiles) {
        // A way contains both its ends, so 12 cells are 11 steps. An empty one, where no way was
        // found, gives 0 and not -1.
        return std::max(static_cast<int>(tiles.size()) - 1, 0);
    };
    return {steps(_way), steps(way), idle};
}

bool LairGrowth::Choose(const Candidate& room)
{
    // The room must be an element of _options itself, not an equal copy: its address has to lie
    // between the first and the last candidate of one option.
    const bool isOffered = std::ranges::any_of(_options, [&room](const auto& option) {
        return !option.Candidates.empty() && &room >= &option.Candidates.front() &&
               &room <= &option.Candidates.back();
    });
    if (!IsOpen() || !isOffered)
        return false;
    const Candidate chosen = room; // which ends with the options
    _lair = With(*_bare, chosen);
    // Both rooms are named as new, so that their cells are furnished even where the sign has not
    // changed.
    Redraw(*_lair, {chosen.Room, chosen.Entrance});
    ++_growths;
    // Looks at the lair just built, so that HasRoom already speaks of the next growth.
    LookForRoom();
    Close();
    ShowBreakthrough(*Field::Instance(), chosen.Room);
    return true;
}

// Open never touched _lair, so drawing it again restores the entrance. The growth is not counted,
// but the random numbers that Open drew stay used, and the next offer can differ.
void LairGrowth::Cancel()
{
    if (!IsOpen())
        return;
    Redraw(*_lair, {_lair->Entrance()});
    Close();
}

void LairGrowth::Close()
{
    _bare.reset();
    _options.clear();
}

// In one step, so that nobody ever sees a half of it.
void LairGrowth::Redraw(const RoguelikeMapBuilder& lair,
                        const std::vector<RoguelikeRoomPlacement>& anew)
{
    Field& field = *Field::Instance();
    const Grid<char> isNew = field.Redraw(lair.Draw(field.GetFieldData()), [&anew](Cell cell) {
        return std::ranges::any_of(anew, [cell](const auto& room) { return room.Contains(cell); });
    });
    LeadOut(field);
    // Open names nothing as new and stops here: no entrance needs torches, and the view keeps its
    // area until a choice or a cancel.
    if (anew.empty())
        return;
    InstallLaterObjects(field, isNew);
    std::vector<Tile*> entrances;
    for (IPathfindingTile* tile : field.StartPoints())
        entrances.push_back(static_cast<Tile*>(tile));
    Decoration_Torch::PlaceEntranceTorches(field, entrances);
    if (const auto* scenery = GetObject().GetComponent<FieldScenery>())
        scenery->Decals().InitOverlayDecals(&isNew);
    if (IBattleView* view = IBattleView::Present.Get())
        view->SetArea(Area());
}
