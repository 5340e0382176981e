/*
 * Works out where enemies walk and fly, as a list of gates, each with the cells of its way and how
 * many tread them. Learn does it all anew: it drops old sightings when the length of the ways has
 * changed, turns sightings into averages, finds the gates by following the flow field from the
 * entrances and crypts, and guesses a crowd where nobody was seen. Then it shares out the counts
 * on foot among the gates and adds one more for the air. Look does the counting of enemies that
 * such averages are made of.
 */
#include "balance/Ways.h"

#include "battle/control/Battle.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/units/Units.h"
#include "engine/core/Contains.h"

#include <algorithm>
#include <deque>

namespace
{
constexpr float LateWeight = 0.6f; // of a gate that opens later

// From every entrance to the portal that is nearest on foot.
std::vector<std::vector<Cell>> FindWays(std::optional<Cell> closed = {})
{
    // Holds one way for each starting point of each route. It is left empty where no finish can be
    // reached, which SumOfLengths takes as a sign that somebody is shut out.
    std::vector<std::vector<Cell>> ways;
    const Field& field = *Field::Instance();
    for (int route : SpawnManager::Instance()->Played().LandUnitRoutes)
    {
        const RouteInfo* info = field.GetRouteInfo(route);
        if (!info)
            continue;
        for (const IPathfindingTile* start : info->StartingPoints)
        {
            std::vector<Cell> shortest;
            for (const IPathfindingTile* finish : info->FinishPoints)
            {
                const Cell from = {start->Col(), start->Row()}, to = {finish->Col(), finish->Row()};
                auto way = closed ? field.Paths().PathfindWithBlock(from, to, *closed, false)
                                  : field.Paths().Pathfind(from, to, false);
                if (!way.empty() && (shortest.empty() || way.size() < shortest.size()))
                    shortest = std::move(way);
            }
            ways.push_back(std::move(shortest));
        }
    }
    return ways;
}

// Ways of 20 and 35 cells give 55, but 20 and an empty one give 0, so 0 must not be read as a very
// short way.
std::size_t SumOfLengths(const std::vector<std::vector<Cell>>& ways)
{
    std::size_t length = 0;
    for (const auto& way : ways)
    {
        if (way.empty())
            return 0; // somebody is shut out
        length += way.size();
    }
    return length;
}

// What the wave bar tells.
bool ComesSoon(int route)
{
    constexpr int Seen = 4; // waves
    const SpawnManager& spawner = *SpawnManager::Instance();
    // Before the first wave the number may be negative, and it is an index below. In wave 5 of 7
    // the loop looks at 5 and 6 only.
    const int first = std::max(spawner.CurrentWave(), 0);
    for (int i = first; i < std::min(first + Seen, spawner.WaveCount()); ++i)
        if (const auto& wave = spawner.Waves()[static_cast<std::size_t>(i)];
            wave && wave->LandUnitRoutes.contains(route))
            return true;
    return false;
}

// Where feet will tread from there, which is seldom the middle of the shortest way.
std::optional<Ways::Gate> Follow(Cell entrance, int route, float weight)
{
    // With at most 5,000 steps of 0.08 a walk ends after 400 units, even if the flow leads in a
    // circle.
    constexpr float Step = 0.08f; // units
    constexpr int Longest = 5000; // steps
    const Field& field = *Field::Instance();
    const FlowField* flow = field.Paths().GetFlowField(route);
    const Tile* tile = field.GetTile(entrance);
    if (!flow || !tile)
        return {};
    Ways::Gate gate{.Entrance = entrance, .Way = {}, .Weight = weight};
    Vec2 place = tile->Position();
    for (int step = 0; step < Longest && tile && !tile->IsFinishPoint(); ++step)
    {
        // Many steps fall on the same tile, but the cell is kept once, so the size of Way counts
        // cells. The finish itself is not among them, as the loop ends there.
        gate.Way.insert(tile->GetCell());
        const Vec2 target = flow->GetRecentTargetPoint(false, place);
        if (target == Vec2{})
            break; // there is no way on
        place += (target - place).Normalized() * Step;
        tile = field.GetTile(place);
    }
    return gate;
}
} // namespace

// True if less than a third of this way's cells have no cell of the other within one tile,
// diagonals included. Of 12 cells, 3 apart still count as beside (9 < 12), 4 don't. It isn't
// symmetric: a short way may run beside a long one that goes on elsewhere.
bool Ways::Gate::RunsBeside(const Gate& other) const
{
    const auto apart = std::ranges::count_if(Way, [&](const auto& cell) {
        for (int row = -1; row <= 1; ++row)
            for (int column = -1; column <= 1; ++column)
                if (other.Way.contains(cell + Cell{column, row}))
                    return false;
        return true;
    });
    return static_cast<std::size_t>(3 * apart) < Way.size();
}

// Adds to the counts that are there already, so one look after another sums up. Without air,
// flyers are passed over and don't make the result true; nor does anybody who is off the field.
bool Ways::Look(Traffic& sum, Traffic* air)
{
    bool isAnybodyThere = false;
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        if (unit && (!unit->IsFlying() || air) && Field::Instance()->GetTile(unit->Position()))
        {
            isAnybodyThere = true;
            ++(unit->IsFlying() ? *air : sum)[PathfindingLibrary::CellOf(unit->Position())];
        }
    return isAnybodyThere;
}

// In cells, summed over all entrances; 0 if closing this cell would shut somebody out.
std::size_t Ways::LengthWithout(Cell closed) { return SumOfLengths(FindWays(closed)); }

bool Ways::HaveJustChanged() const
{
    constexpr double Just = 30; // seconds
    return Battle::Now() < _changedAt + Just;
}

void Ways::FindGates(bool knowsTombs)
{
    _gates.clear();
    for (int route : SpawnManager::Instance()->Played().LandUnitRoutes)
        if (const RouteInfo* info = Field::Instance()->GetRouteInfo(route))
        {
            // From two tiles of an entrance the ways may part. Most come near its middle.
            auto entrances = info->StartingPoints;
            // The list is a copy, so the route keeps its order. Of five tiles the third goes
            // first: the first way followed is kept, and the others only if they part from it.
            if (!entrances.empty())
                std::swap(entrances.front(), entrances[entrances.size() / 2]);
            // An index and not an iterator, since push_back may move the gates. Ways are compared
            // only within their route, so two routes that run side by side both keep a gate.
            const auto first = static_cast<std::ptrdiff_t>(_gates.size());
            for (const IPathfindingTile* entrance : entrances)
            {
                const auto gate = Follow({entrance->Col(), entrance->Row()}, route,
                                         ComesSoon(route) ? 1 : LateWeight);
                if (gate &&
                    std::none_of(_gates.begin() + first, _gates.end(),
                                 [&](const Gate& other) { return gate->RunsBeside(other); }))
                    _gates.push_back(*gate);
            }
        }
    AddCrypts(knowsTombs);
}

// Troops will come out of crypts, and others through the gap that these leave: by the nearest way.
// Who reads their plates gets ready in time.
void Ways::AddCrypts(bool knowsTombs)
{
    constexpr int Warned = 5; // waves
    constexpr float WarnedWeight = 3;
    const Field& field = *Field::Instance();
    const auto& things = field.GetFieldData().Decorations;
    if (!things)
        return;
    for (const DecorationData& thing : *things)
    {
        if (thing.Type != "Crypt" && !(knowsTombs && thing.Type == "Tomb"))
            continue;
        // With an IntProperty of 12, the weight rises to 3 from wave 7 on (left is 5). The gate
        // still counts in wave 13 and is gone in wave 14, when left is -2; one with an IntProperty
        // of 0 stays.
        const int left = thing.IntProperty - SpawnManager::Instance()->CurrentWave();
        std::optional<Gate> best;
        // Tries the passable tiles among 4 by 4 cells around the thing and keeps the one with the
        // shortest way.
        for (int row = -2; row <= 1; ++row)
            for (int column = -1; column <= 2; ++column)
            {
                const Cell cell{thing.Col + column, thing.Row + row};
                const Tile* tile = field.GetTile(cell);
                if (!tile || !tile->IsPassable())
                    continue;
                const auto gate = Follow(cell, thing.SpawnerRouteIndex,
                                         left <= Warned ? WarnedWeight : LateWeight);
                if (gate && (!best || gate->Way.size() < best->Way.size()))
                    best = gate;
            }
        if (best && (left > -2 || thing.IntProperty == 0))
            _gates.push_back(*best);
    }
}

// A thing is safe if few reach it. The way to one of them is enough: the longest.
void Ways::AddWayTo(const std::vector<Cell>& forbidden)
{
    std::optional<Gate> longest;
    for (const Gate& gate : _gates)
    {
        // Spreads from the entrance over the cells of the gate's way, diagonals included, but
        // never enters a forbidden one. So before holds what can be reached without crossing the
        // thing, and a wide way may lead on around it.
        std::deque<Cell> open{gate.Entrance};
        Gate before{.Entrance = gate.Entrance, .Way = {gate.Entrance}};
        bool reachesThing = false;
        for (; !open.empty(); open.pop_front())
            for (int row = -1; row <= 1; ++row)
                for (int column = -1; column <= 1; ++column)
                {
                    const Cell next{open.front().Column + column, open.front().Row + row};
                    if (!gate.Way.contains(next))
                        continue;
                    if (Contains(forbidden, next))
                        reachesThing = true;
                    else if (before.Way.insert(next).second)
                        open.push_back(next);
                }
        if (reachesThing && (!longest || before.Way.size() >= longest->Way.size()))
            longest = before;
    }
    if (longest)
        _gates.push_back(*longest);
}

// Whoever was seen somewhere came from the gate whose way leads closest by, or from several.
void Ways::AssignToGates()
{
    // Counts a diagonal step as one: a cell 3 columns and 1 row away is at 3.
    const auto distance = [](const Gate& gate, Cell cell) {
        int least = 1000;
        for (const auto& [column, row] : gate.Way)
            least =
                std::min(least, std::max(std::abs(column - cell.Column), std::abs(row - cell.Row)));
        return least;
    };
    for (const auto& [cell, count] : _onFoot)
    {
        int least = 1000;
        for (const Gate& gate : _gates)
            least = std::min(least, distance(gate, cell));
        // Gates at distances 2, 3 and 5 are measured against the least, 2, so the first two get
        // the cell. Each gets the full count, not a share.
        for (Gate& gate : _gates)
            if (distance(gate, cell) <= least + 1)
                gate.Trodden[cell] = count;
    }
}

// Where nobody was seen yet, as many are expected as elsewhere.
void Ways::AddUnseen()
{
    constexpr int Near = 2; // tiles
    float throng = 0.4f;    // enemies on a tile
    // The average over the scouted cells replaces the 0.4: cells with 0.1 and 0.5 give 0.3.
    if (!_scouted.empty())
    {
        throng = 0;
        for (const auto& [cell, count] : _scouted)
            throng += count / static_cast<float>(_scouted.size());
    }
    // A gate counts as seen if any scouted cell lies within two tiles of its entrance. For the
    // others the guess is added to each cell of the way, so where two such ways cross it counts
    // twice.
    for (const Gate& gate : _gates)
        if (std::ranges::none_of(_scouted, [&](const auto& seen) {
                return std::abs(seen.first.Column - gate.Entrance.Column) <= Near &&
                       std::abs(seen.first.Row - gate.Entrance.Row) <= Near;
            }))
            for (const auto& cell : gate.Way)
                _onFoot[cell] += throng;
}

void Ways::AddAir()
{
    if (_seenInAir.empty() && _scoutedInAir.empty())
        return;
    // This gate has no Way, only Trodden, so code that goes through the gates must not expect a
    // path in it.
    Gate& air = _gates.emplace_back();
    air.IsInAir = true;
    air.Trodden = _scoutedInAir;
    for (const auto& [cell, count] : _seenInAir)
        air.Trodden[cell] += count / static_cast<float>(std::max(_looks, 1));
}

// What was scouted holds until a way is closed. Then it is guessed, until enough have walked there.
void Ways::Learn(Knowledge knowledge)
{
    constexpr int EnoughLooks = 8, TrustedLooks = 60; // better than what was scouted
    const std::size_t length = SumOfLengths(FindWays());
    // The new length is stored at once, so a change is noticed by one call only. While _onFoot is
    // empty, as before anything was learnt, a first length is no change.
    if (length != std::exchange(_length, length) && !_onFoot.empty())
    {
        _changedAt = Battle::Now();
        _scouted.clear();
        _seen.clear();
        _looks = 0;
    }
    // After 8 looks there is a first estimate if nothing was scouted; from then on it takes 60 to
    // replace it. A cell with 12 sightings in 60 looks gets 0.2.
    if (_looks >= (_scouted.empty() ? EnoughLooks : TrustedLooks))
        for (const auto& [cell, count] : _seen)
            _scouted[cell] = count / static_cast<float>(_looks);
    FindGates(knowledge.OfTombs);
    if (!knowledge.Forbidden.empty())
        AddWayTo(knowledge.Forbidden);
    // The order matters from here: the gates must be known, then guesses join the scouted counts,
    // and only then are cells assigned, or the guessed ones would belong to no gate.
    _onFoot = _scouted;
    AddUnseen();
    AssignToGates();
    AddAir();
}
