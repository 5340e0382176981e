#include "battle/level/labyrinth/Map.h"

#include "engine/core/Contains.h"

#include <algorithm>

namespace
{
using Track = std::vector<Cell>;

// In tiles, along the sides.
int Distance(Cell from, Cell to)
{
    const Cell way = to - from;
    return std::abs(way.Column) + std::abs(way.Row);
}

// Cuts it at a tile, which becomes the end of the longer part.
void EndAt(Track& track, Cell corner)
{
    const auto at = std::ranges::find(track, corner);
    if (track.end() - at - 1 > at - track.begin())
    {
        track.erase(track.begin(), at);
        std::ranges::reverse(track);
    }
    else
        track.erase(at + 1, track.end());
}

// Each run takes a corner with the first one that it crosses.
std::vector<Track> JoinAtCorners(std::vector<Track> runs)
{
    constexpr std::size_t Shortest = 8;
    std::vector<Track> joined;
    for (Track& run : runs)
        for (const Track& other : runs)
        {
            const auto corner =
                std::ranges::find_if(run, [&other](Cell cell) { return Contains(other, cell); });
            if (&other == &run || corner == run.end())
                continue;
            Track rest = other;
            EndAt(rest, *corner);
            EndAt(run, *corner);
            Track track = run;
            track.insert(track.end(), rest.rbegin() + 1, rest.rend());
            if (track.size() >= Shortest)
                joined.push_back(std::move(track));
            break;
        }
    return joined;
}
} // namespace

// Straight runs over open floor, away from gates, things and other rails.
std::vector<std::vector<Cell>> Map::FindRuns() const
{
    constexpr std::size_t Shortest = 5;
    std::vector<Track> runs;
    for (Cell step : {Cell{1, 0}, Cell{0, 1}})
        for (std::size_t i = 0; i < _ground.Cells().size(); ++i)
        {
            Cell cell = _ground.CellAt(i);
            if (CanCarryRail(cell - step))
                continue; // it began earlier
            Track run;
            for (; CanCarryRail(cell); cell = cell + step)
                run.push_back(cell);
            if (run.size() >= Shortest)
                runs.push_back(std::move(run));
        }
    return runs;
}

// The ground around gates and portals stays as it is.
bool Map::CanCarryRail(Cell cell) const
{
    return GetTile(cell) == '0' && !_ground[cell].IsGuarded && IsRailFree(cell);
}

// Beside another track, or where that comes out of the rock, carts would go astray.
bool Map::IsRailFree(Cell cell) const
{
    const bool isBesideStation = std::ranges::any_of(
        _stations, [cell](Cell station) { return Distance(station, cell) == 1; });
    if (isBesideStation || HasNeighbor(cell, '6') || IsTaken(cell))
        return false;
    for (int row = -1; row <= 1; ++row)
        for (int column = -1; column <= 1; ++column)
            if (const char sign = GetTile(cell + Cell{column, row}); sign >= 'A' && sign <= 'C')
                return false;
    return true;
}

// Carts come out of rock and vanish in it: straight on if they can, or round a corner, and then
// perhaps a few tiles on, to which the track is laid.
std::optional<Cell> Map::FindStation(std::vector<Cell>& track) const
{
    constexpr std::size_t Farthest = 4; // tiles
    const auto isOne = [this](Cell wall, Cell step, bool maySeeEdge) {
        const char behind = GetTile(wall + step);
        return GetTile(wall) == '1' && !::Contains(_stations, wall) && IsRailFree(wall) &&
               (behind == '1' || (maySeeEdge && behind == 'X'));
    };
    // Beside another part of the track, carts would leave it.
    const auto isOpen = [&](Cell cell, Cell before) {
        return CanCarryRail(cell) && std::ranges::none_of(track, [=](Cell other) {
                   return other != before && Distance(other, cell) <= 1;
               });
    };
    const Cell end = track.back(), on = end - track[track.size() - 2];
    if (isOne(end + on, on, true))
        return end + on;
    Track shortest;
    for (Facing side : {Facing::Down, Facing::Up, Facing::Right, Facing::Left})
    {
        const Cell step = StepOf(side);
        Track way = {end + step};
        while (!isOne(way.back(), step, false) && isOpen(way.back(), way.back() - step) &&
               way.size() <= Farthest)
            way.push_back(way.back() + step);
        if (isOne(way.back(), step, false) && way.size() <= Farthest &&
            (shortest.empty() || way.size() < shortest.size()))
            shortest = std::move(way);
    }
    if (shortest.empty())
        return std::nullopt;
    track.insert(track.end(), shortest.begin(), shortest.end() - 1);
    return shortest.back();
}

bool Map::CreateMinecartTrack(Random& random)
{
    const std::vector<Track> tracks = JoinAtCorners(FindRuns());
    for (std::size_t tries = tracks.size(); tries > 0; --tries)
    {
        Track track = random.Item(tracks);
        const auto last = FindStation(track);
        std::ranges::reverse(track);
        const auto first = FindStation(track);
        if (!first || !last || Distance(*first, *last) <= 1)
            continue;
        for (Cell cell : track)
            SetTile(cell, '6');
        _stations.insert(_stations.end(), {*first, *last});
        const auto [start, end] =
            random.Next(2) ? std::pair(*first, *last) : std::pair(*last, *first);
        constexpr float PerTile = 0.15f; // seconds
        _rails.push_back(
            {.StartRow = start.Row,
             .StartCol = start.Column,
             .EndRow = end.Row,
             .EndCol = end.Column,
             .Interval = random.Range(1, 5) + PerTile * static_cast<float>(track.size())});
        return true;
    }
    return false;
}
