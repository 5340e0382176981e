/*
 * Turns the tiles on the world map into stat changes and extra units for battles. Calculate runs
 * in two passes: CountTiles first finds what each tile becomes beside its neighbours and how much
 * of each kind there is, then each kind is turned into a source whose effects are capped and added
 * to the totals. The caps depend on the active interactions of the whole board, so the counting
 * has to be finished before any source is made. NextStep and MostTiles use a finished result and
 * the same cap rules to tell what more land would bring.
 */
#include "profile/world/WorldTerrainEffects.h"

#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "data/utilities/Counting.h"
#include "engine/core/Contains.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "profile/world/WorldMapSession.h"

#include <algorithm>
#include <cmath>

namespace
{
using Result = WorldTerrainEffectResult;

// Rules with the same unit and the same frequency are merged: 2 each wave and 1 more each wave
// become 3. Different frequencies stay apart, as they can't be added up.
void AddUnitRule(Result::UnitRules& rules, const Result::AdditionalUnitRule& added)
{
    const auto same = std::ranges::find_if(rules, [&](const Result::AdditionalUnitRule& rule) {
        return rule.UnitType == added.UnitType && rule.WaveFrequency == added.WaveFrequency;
    });
    if (same == rules.end())
        rules.push_back(added);
    else
        same->Count += added.Count;
}

// What neighbours make of a tile; none: it stays what it is. Of several the first kind counts.
const WorldMapTileData* InteractionAt(WorldMapTileType parent,
                                      const std::vector<WorldMapTileType>& neighbours)
{
    // Goes through the kinds in the order of the enum, so reordering it can change which
    // interaction wins where several apply.
    for (int i = 0; i < static_cast<int>(WorldMapTileType::Count); ++i)
        if (const auto* data = DataManager::GetWorldMapTileData(static_cast<WorldMapTileType>(i));
            data && data->Interaction &&
            WorldTerrainEffects::IsInteractionActive(*data->Interaction, parent, neighbours))
            return data;
    return nullptr;
}

// Fills DisplayTypes, ActiveInteractions and TerrainCounts, in one pass for the tiles themselves
// and a second for their neighbours, since a tile's neighbours may come later in the list.
void CountTiles(Result& result, const std::vector<WorldMapTileInfo>& tiles,
                const std::vector<Cell>& stages)
{
    constexpr int DungeonTerrainContribution = 2;
    for (const WorldMapTileInfo& tile : tiles)
        if (tile.IsLand())
        {
            // If two tiles lie on one cell the later one replaces the earlier, so each cell is
            // shown and counted once.
            std::erase_if(result.DisplayTypes, [&](const Result::ShownTile& before) {
                return before.GridPos == tile.GridPos();
            });
            result.DisplayTypes.push_back({tile.GridPos(), tile.TileType});
        }
    // A copy, because the loop below rewrites the types. Neighbours are judged by the land as it
    // was laid; otherwise the result would depend on the order of the tiles.
    const std::vector<Result::ShownTile> laid = result.DisplayTypes;
    for (Result::ShownTile& tile : result.DisplayTypes)
    {
        std::vector<WorldMapTileType> neighbours;
        // Cells without land add nothing, so an empty list means that the tile stands alone.
        // Neighbours are entered by their group, which is what the interactions are compared with.
        for (const Cell step : UserWorldProfile::TileOffsets)
            if (const auto found =
                    std::ranges::find(laid, tile.GridPos + step, &Result::ShownTile::GridPos);
                found != laid.end())
                neighbours.push_back(WorldMapTileData::GetTileGroupType(found->Type));

        const WorldMapTileType parent = WorldMapTileData::GetTileGroupType(tile.Type);
        const WorldMapTileData* own = DataManager::GetWorldMapTileData(tile.Type);
        // A kind that has an interaction of its own is counted as itself; others are counted under
        // their group.
        WorldMapTileType counted = own && own->Interaction ? tile.Type : parent;
        const int weight = Contains(stages, tile.GridPos) ? DungeonTerrainContribution : 1;
        if (const WorldMapTileData* made = InteractionAt(parent, neighbours))
        {
            // The same weight goes into both tallies, and the tile counts as what it has become,
            // no longer as its group. A forming tile under a stage thus adds 2 to each.
            result.ActiveInteractions[made->TileType] += weight;
            tile.Type = counted = made->TileType;
        }
        result.TerrainCounts[counted] += weight;
    }
}

// How far interactions raise what the land below them may do at most.
struct RaisedCaps
{
    OrderedMap<WorldMapTileType, StatMap> Values;
    OrderedMap<WorldMapTileType, int> Units;

    explicit RaisedCaps(const Result& result)
    {
        for (const auto& [type, count] : result.ActiveInteractions)
        {
            // Needs no null test: types get into ActiveInteractions only through InteractionAt,
            // which has checked both the data and its interaction.
            const auto& interaction = *DataManager::GetWorldMapTileData(type)->Interaction;
            // Without a base tile there is no land whose limits could rise.
            if (interaction.BaseTile == WorldMapTileType::Empty)
                continue;
            // Grows with the number of tiles: 3 with a bonus of 0.05 raise the base tile's cap by
            // 0.15.
            for (const auto& [key, value] : interaction.ValueCapBonus)
                Values[interaction.BaseTile][key] += static_cast<float>(count) * value;
            Units[interaction.BaseTile] += count * interaction.UnitCapBonus;
        }
    }

    float Of(WorldMapTileType type, const std::string& key) const
    {
        const StatMap* values = Values.Find(type);
        return values ? ValueIn(*values, key) : 0;
    }
};

// What a given amount of one kind does, in whole steps and within its caps. The count is passed in
// rather than read from a result, so NextStep can ask about land that isn't there yet.
Result::SourceContribution SourceOfLand(const WorldMapTileData& data, int count,
                                        const RaisedCaps& raised)
{
    Result::SourceContribution source = {.TileType = data.TileType, .Count = count};
    // Divides as integers before the cast, so 7 tiles at 3 a step make 2 steps. A step size of 0
    // is taken as 1.
    const auto steps = static_cast<float>(count / std::max(data.GlobalStepTiles, 1));
    for (const auto& [key, perStep] : data.GlobalValues)
    {
        float value = steps * perStep;
        // Leaves no entry for a stat that isn't changed yet, so AddSource can tell that the source
        // does nothing.
        if (value == 0)
            continue;
        if (const float* cap = data.GlobalValueCaps.Find(key))
        {
            const float most = *cap + raised.Of(data.TileType, key);
            // For a negative effect the cap is a lower bound: 10 steps of -0.02 would give -0.2,
            // and a cap of -0.15 holds it at -0.15.
            value = perStep > 0 ? std::min(value, most) : std::max(value, most);
        }
        source.StatModifiers[key] += value;
    }
    for (const GlobalAdditionalUnitData& unit : data.GlobalAdditionalUnits)
    {
        int units = unit.Count * (count / std::max(unit.TilesPerStep, 1));
        // A MaxCount of 0 means no limit, and then the raised caps don't matter either.
        if (unit.MaxCount > 0)
            units = std::min(units, unit.MaxCount + ValueIn(raised.Units, data.TileType));
        if (units > 0)
            AddUnitRule(source.AdditionalUnits,
                        {unit.UnitType, units, std::max(unit.WaveFrequency, 1)});
    }
    return source;
}

// What it brings besides where its neighbours have made it.
void AddInteraction(Result::SourceContribution& source, const TerrainInteractionData& interaction,
                    int count)
{
    source.IsInteraction = true;
    // Added for each tile without steps or caps, on top of what SourceOfLand has entered for the
    // same kind.
    for (const auto& [key, value] : interaction.Values)
        source.StatModifiers[key] += static_cast<float>(count) * value;
    if (interaction.UnitCapBonus != 0)
    {
        source.UnitCapBonus = count * interaction.UnitCapBonus;
        source.UnitCapBaseTile = interaction.BaseTile;
    }
}

void AddSource(Result& result, Result::SourceContribution source)
{
    // Land that is too little for a first step brings nothing to explain, so it gets no entry in
    // Sources.
    if (source.StatModifiers.Size() == 0 && source.AdditionalUnits.empty() &&
        source.UnitCapBonus == 0)
        return;
    for (const auto& [key, value] : source.StatModifiers)
        result.StatModifiers[key] += value;
    for (const Result::AdditionalUnitRule& rule : source.AdditionalUnits)
        AddUnitRule(result.AdditionalUnits, rule);
    // Moved last, since the totals above still read from it.
    result.Sources.push_back(std::move(source));
}
} // namespace

WorldMapTileType WorldTerrainEffectResult::GetDisplayType(Cell gridPos,
                                                          WorldMapTileType fallback) const
{
    const auto shown = std::ranges::find(DisplayTypes, gridPos, &ShownTile::GridPos);
    return shown == DisplayTypes.end() ? fallback : shown->Type;
}

bool WorldTerrainEffects::EffectsUnlocked(const UserProfile& profile)
{
    // True once that tutorial is no longer available. Calculate doesn't ask this itself and gives
    // its result either way.
    return !profile.Game.IsStandaloneTutorialAvailable(StandaloneTutorialType::TerrainGroups);
}

bool WorldTerrainEffects::IsInteractionActive(const TerrainInteractionData& interaction,
                                              WorldMapTileType parent,
                                              const std::vector<WorldMapTileType>& neighbours)
{
    // An isolated interaction looks at nothing but the absence of neighbours; base tile and
    // partners play no part.
    if (interaction.Isolated)
        return neighbours.empty();
    // Without the last test a count of 0 would be met by a tile with no partner at all.
    if (interaction.BaseTile == WorldMapTileType::Empty || interaction.BaseTile != parent ||
        interaction.NeighborCount <= 0)
        return false;
    // Counts tiles, not kinds, so two neighbours of the same listed type are two partners.
    const auto partners = std::ranges::count_if(neighbours, [&](WorldMapTileType type) {
        return Contains(interaction.NeighborTiles, type);
    });
    return partners >= interaction.NeighborCount;
}

WorldTerrainStep WorldTerrainEffects::NextStep(const WorldTerrainEffectResult& land,
                                               WorldMapTileType type)
{
    constexpr float Least = 0.0001f; // that isn't only rounding
    // The type must have tile data; it is dereferenced unchecked here and in MostTiles.
    const WorldMapTileData& data = *DataManager::GetWorldMapTileData(type);
    const RaisedCaps raised(land);
    const int count = ValueIn(land.TerrainCounts, type);
    // From 1 up to a full step: 7 tiles at 3 a step lack 2, while 6 lack 3, because their step is
    // already complete.
    const int tiles = std::max(data.GlobalStepTiles, 1), missing = tiles - count % tiles;
    // Both amounts are worked out with the same raised caps, so the difference comes from the
    // added tiles alone.
    const auto with = [&](int more) {
        return SourceOfLand(data, count + more, raised).StatModifiers;
    };
    WorldTerrainStep step = {missing, tiles, with(0), with(missing), {}};
    const auto growing = std::ranges::find_if(step.Then, [&](const auto& value) {
        return std::abs(value.Value - ValueIn(step.Now, value.Key)) > Least;
    });
    // If no stat differs, the caps hold them where they are and more tiles would not help, so
    // Missing goes to 0.
    if (growing == step.Then.end())
        step.Missing = 0;
    else
        step.Grows = growing->Key;
    return step;
}

int WorldTerrainEffects::MostTiles(const WorldTerrainEffectResult& land, WorldMapTileType type,
                                   const std::string& key)
{
    const WorldMapTileData& data = *DataManager::GetWorldMapTileData(type);
    const float* cap = data.GlobalValueCaps.Find(key);
    if (!cap)
        return 0;
    // The key must be among the kind's values, as the result of Find is used directly. Cap and
    // step share their sign, so the quotient is positive for harmful stats too.
    const float steps = (*cap + RaisedCaps(land).Of(type, key)) / *data.GlobalValues.Find(key);
    // Rounded instead of cut off, because a cap of 0.3 over steps of 0.1 may come out just below 3
    // in floats. At 3 tiles a step that makes 9.
    return std::max(data.GlobalStepTiles, 1) * static_cast<int>(std::lround(steps));
}

WorldTerrainEffectResult WorldTerrainEffects::Calculate(UserProfile& profile)
{
    const WorldMapSession map(profile);
    std::vector<Cell> stages;
    // Only the places matter here; CountTiles looks them up to weigh the tiles under stages.
    for (const WorldMapSession::PlacedStage& stage : map.Stages())
        stages.push_back(stage.Place);
    return Calculate(map.Land(), stages);
}

WorldTerrainEffectResult WorldTerrainEffects::Calculate(const std::vector<WorldMapTileInfo>& tiles,
                                                        const std::vector<Cell>& stages)
{
    WorldTerrainEffectResult result;
    CountTiles(result, tiles, stages);
    // Must follow CountTiles, whose interactions it reads, and precede the loop, where each source
    // needs the caps.
    const RaisedCaps raised(result);
    for (const auto& [type, count] : result.TerrainCounts)
        if (const WorldMapTileData* data = DataManager::GetWorldMapTileData(type))
        {
            Result::SourceContribution source = SourceOfLand(*data, count, raised);
            // A made kind is in both tallies under the same type, so its land effects and its
            // interaction end up in one source.
            if (const int* made = result.ActiveInteractions.Find(type))
                AddInteraction(source, *data->Interaction, *made);
            AddSource(result, std::move(source));
        }
    return result;
}
