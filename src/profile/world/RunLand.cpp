/*
 * Builds a land of up to 36 tiles from a seed. Maker draws which kinds are lacking, sets two small
 * groups in advance and chooses where in a plane of noise the heights are read. Grow then spreads
 * tiles outward from the middle and asks TypeAt for the kind of each, and EnsureGroups mends the
 * result if too few kinds form a large enough group. All steps draw from the same _random, so
 * their order and the number of draws shape the result: changing either gives a known seed another
 * land.
 */
#include "profile/world/RunLand.h"

#include "engine/core/Contains.h"
#include "engine/math/Noise.h"
#include "engine/math/Random.h"
#include "profile/parts/UserWorldProfile.h"

#include <algorithm>
#include <numbers>

namespace
{
using Type = WorldMapTileType;
using Land = std::vector<WorldMapTileInfo>;

// From the lowest places to the highest; each kind ends where its number does.
constexpr std::pair<float, Type> Bands[] = {{0.12f, Type::VolcanicAsh}, {0.22f, Type::Wasteland},
                                            {0.33f, Type::Desert},      {0.39f, Type::Snow},
                                            {0.44f, Type::Mountain},    {0.5f, Type::Sea},
                                            {0.57f, Type::Forest},      {1.001f, Type::Plains}};

// Grow admits 41 cells, those within four steps of the middle, so a full land leaves five of them
// out.
constexpr int LandSize = 36;
constexpr std::size_t GroupSize = 3; // from which land of a kind does something

// The pointer leads into the vector and holds only until a tile is added.
WorldMapTileInfo* At(Land& land, Cell place)
{
    const auto tile = std::ranges::find(land, place, &WorldMapTileInfo::GridPos);
    return tile == land.end() ? nullptr : &*tile;
}

class Maker
{
public:
    explicit Maker(std::int32_t seed) : _random(seed) {}

    Land Make()
    {
        // Comes first, since ForceGroups and TypeAt both pass over the kinds in _removed. The land
        // is moved out at the end, so a Maker serves for one call.
        RemoveKinds();
        ForceGroups();
        ChooseHeights();
        Grow();
        EnsureGroups();
        return std::move(_land);
    }

private:
    // Each run lacks a kind or two.
    void RemoveKinds()
    {
        std::vector<Type> kinds;
        for (const auto& [height, type] : Bands)
            kinds.push_back(type);
        // The upper end is excluded. A drawn kind leaves the list at once, so it can't be drawn
        // twice; Plains can go too.
        for (int count = _random.Next(1, 3); count > 0; --count)
        {
            const auto place = kinds.begin() + _random.Next(static_cast<int>(kinds.size()));
            _removed.push_back(*place);
            kinds.erase(place);
        }
    }

    // A small group in the middle and one beside it, whatever the heights say.
    void ForceGroups()
    {
        std::vector<Type> kinds;
        for (const auto& [height, type] : Bands)
            if (type != Type::Plains && !Contains(_removed, type))
                kinds.push_back(type);
        // At least five kinds are left here, the seven besides Plains less two at most, so the
        // first two entries exist.
        _random.Shuffle(kinds);
        Force({0, 0}, kinds[0]);
        const int column = _random.Next(-2, 3);
        // A Cell takes the column first, while a tile takes the row first. This middle may fall on
        // the first group, even on {0, 0}.
        Force({column, _random.Next(-2, 3)}, kinds[1]);
    }
    void Force(Cell middle, Type type)
    {
        const auto isForced = [this](Cell place) { return At(_forced, place) != nullptr; };
        // A middle that is already forced changes its kind, so the second group can take a tile
        // from the first. The neighbours below are only taken where nothing is forced yet.
        if (WorldMapTileInfo* before = At(_forced, middle))
            before->TileType = type;
        else
            _forced.push_back({type, middle.Row, middle.Column});
        int missing = GroupSize - 1;
        for (Cell step : UserWorldProfile::TileOffsets)
            if (const Cell place = middle + step; missing > 0 && !isForced(place))
            {
                _forced.push_back({type, place.Row, place.Column});
                --missing;
            }
    }

    void ChooseHeights()
    {
        constexpr double Span = 200'000;
        _offset.X = static_cast<float>(_random.NextDouble() * Span - Span / 2);
        _offset.Y = static_cast<float>(_random.NextDouble() * Span - Span / 2);
        const double angle = _random.NextDouble() * 2 * std::numbers::pi;
        // Cosine and sine of one angle: with them TypeAt turns the plane without stretching it.
        _across = {static_cast<float>(std::cos(angle)), static_cast<float>(std::sin(angle))};
    }
    Type TypeAt(Cell place)
    {
        if (const WorldMapTileInfo* forced = At(_forced, place))
            return forced->TileType;
        constexpr float Scale = 0.4f;
        const auto x = static_cast<float>(place.Column), y = static_cast<float>(place.Row);
        // Turned first, then shifted. Neighbouring cells lie 1 / 0.4 = 2.5 apart in the plane.
        const float height = Noise({(x * _across.X - y * _across.Y) / Scale + _offset.X,
                                    (y * _across.X + x * _across.Y) / Scale + _offset.Y});
        // A height of 0.36 gives Snow, or Mountain if Snow is removed. If Plains is removed, 0.8
        // finds no band, and the second pass with -1 takes the lowest kind that is left.
        for (const float least : {height, -1.f}) // above the last kind that is left, the first one
            for (const auto& [end, type] : Bands)
                if (end > least && !Contains(_removed, type))
                    return type;
        return Type::Plains;
    }

    void Grow()
    {
        std::vector<Cell> candidates = {{0, 0}};
        while (std::ssize(_land) < LandSize && !candidates.empty())
        {
            // The first tile is the middle and uses up no random number.
            const int drawn = _land.empty() ? 0 : _random.Next(static_cast<int>(candidates.size()));
            const Cell place = candidates[static_cast<std::size_t>(drawn)];
            candidates.erase(candidates.begin() + drawn);
            _land.push_back({TypeAt(place), place.Row, place.Column});
            // A new candidate touches a tile just laid, so the land stays in one piece. The checks
            // keep any cell from being laid or waiting twice.
            for (Cell step : UserWorldProfile::TileOffsets)
                if (const Cell next = place + step;
                    std::abs(next.Column) + std::abs(next.Row) <= 4 && !At(_land, next) &&
                    !Contains(candidates, next))
                    candidates.push_back(next);
        }
    }

    // Two kinds at least have to do something: as long as they don't, the largest group grows.
    void EnsureGroups()
    {
        // A round brings at most one more kind up to size, so it takes two to get from none to
        // two.
        for (int i = 0; i < 2; ++i)
        {
            std::vector<std::vector<Cell>> groups = FindGroups();
            std::vector<Type> kinds;
            std::vector<Cell> kept;
            for (const auto& group : groups)
                if (group.size() >= GroupSize)
                {
                    if (const Type type = At(_land, group[0])->TileType; !Contains(kinds, type))
                        kinds.push_back(type);
                    // Widen may not take these cells, or helping one kind could spoil another that
                    // already counts.
                    kept.insert(kept.end(), group.begin(), group.end());
                }
            // A further group of a kind that already counts wouldn't raise the number of kinds, so
            // it isn't a choice for widening.
            std::erase_if(groups, [&](const auto& group) {
                return Contains(kinds, At(_land, group[0])->TileType);
            });
            const auto largest =
                std::ranges::max_element(groups, std::less(), &std::vector<Cell>::size);
            if (kinds.size() > 1 || largest == groups.end())
                return;
            Widen(*largest, kept);
        }
    }
    std::vector<std::vector<Cell>> FindGroups()
    {
        std::vector<std::vector<Cell>> groups;
        std::vector<Cell> visited;
        for (const WorldMapTileInfo& tile : _land)
        {
            if (tile.TileType == Type::Plains || Contains(visited, tile.GridPos()))
                continue;
            std::vector<Cell>& group = groups.emplace_back(1, tile.GridPos());
            // The group is its own queue: cells added at the end get their turn in the same loop.
            // It goes by index because push_back may move the elements.
            for (std::size_t next = 0; next < group.size(); ++next)
                for (Cell step : UserWorldProfile::TileOffsets)
                {
                    const Cell place = group[next] + step;
                    const WorldMapTileInfo* neighbour = At(_land, place);
                    if (neighbour && neighbour->TileType == tile.TileType &&
                        !Contains(group, place))
                        group.push_back(place);
                }
            visited.insert(visited.end(), group.begin(), group.end());
        }
        return groups;
    }
    void Widen(std::vector<Cell>& group, const std::vector<Cell>& kept)
    {
        const Type type = At(_land, group[0])->TileType;
        while (group.size() < GroupSize)
        {
            // Gathered anew for each tile, since the group has grown. What is taken over may be
            // Plains or part of another group that is too small.
            std::vector<Cell> around;
            for (Cell place : group)
                for (Cell step : UserWorldProfile::TileOffsets)
                    if (const Cell next = place + step; At(_land, next) && !Contains(group, next) &&
                                                        !Contains(kept, next) &&
                                                        !Contains(around, next))
                        around.push_back(next);
            // Shut in by kept groups and the edge of the land, the group stays as small as it is.
            if (around.empty())
                return;
            group.push_back(_random.Item(around));
            At(_land, group.back())->TileType = type;
        }
    }

    Random _random;
    Land _land, _forced;
    std::vector<Type> _removed;
    Vec2 _offset, _across; // how the plane of heights is shifted and turned
};
} // namespace

std::vector<WorldMapTileInfo> MakeRunLand(std::int32_t seed) { return Maker(seed).Make(); }
