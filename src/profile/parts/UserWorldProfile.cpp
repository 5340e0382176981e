/*
 * Keeps the campaign's land in order and works out which units the land and buildings around a
 * stage add to its battle. PostProcess drops unusable tiles and then lets UpdateWorldStats fill
 * _worldAdditionalUnits, which GetWorldAdditionalUnits only reads, so the table has to be rebuilt
 * when buildings change. CalcAdditionalUnits goes from the stage's tile to the groups of like land
 * near it and then to the buildings beside it. Tile lookups go through Belongings(), while counts
 * and building lists read Campaign directly. The last part sees to the cards owed after an
 * ascension.
 */
#include "profile/parts/UserWorldProfile.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/utilities/Counting.h"
#include "data/world/WorldMapBuildingData.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/math/Looks.h"
#include "profile/Belongings.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "profile/parts/Bounds.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/world/WorldMapSession.h"

#include <algorithm>
#include <set>

namespace
{
constexpr auto Plains = WorldMapTileType::Plains;
// Thirteen tiles in three rows about the origin: columns -2 to 2 in row 0, -2 to 1 in row 1 and -1
// to 2 in row -1. PostProcess lays them out when no land is left.
const WorldMapTileInfo StartingBoard[] = { // row, column, picture
    {Plains, 0, 0, 0},  {Plains, 1, 0, 1},  {Plains, 1, -1, 2}, {Plains, 0, -1, 2},
    {Plains, -1, 0, 2}, {Plains, -1, 1, 0}, {Plains, 0, 1, 1},  {Plains, 1, 1, 1},
    {Plains, 0, 2, 0},  {Plains, -1, 2, 2}, {Plains, 1, -2, 0}, {Plains, 0, -2, 1},
    {Plains, -1, -1, 0}};

// Of groups that are equal otherwise, the family that stands later here comes first.
constexpr std::array RankOfLand = {WorldMapTileType::Plains,      WorldMapTileType::Wasteland,
                                   WorldMapTileType::Mountain,    WorldMapTileType::River,
                                   WorldMapTileType::Forest,      WorldMapTileType::Desert,
                                   WorldMapTileType::Sea,         WorldMapTileType::Snow,
                                   WorldMapTileType::VolcanicAsh, WorldMapTileType::FloatingIsland};

// A family that is not in the list gets -1 and so stands behind all that are.
std::ptrdiff_t RankOf(WorldMapTileType type)
{
    const auto place = std::ranges::find(RankOfLand, type);
    return place == RankOfLand.end() ? -1 : place - RankOfLand.begin();
}

bool HasHigherRank(const TileEffectGroup& one, const TileEffectGroup& other)
{
    const auto rank = [](const TileEffectGroup& group) {
        // Tuples compare from left to right: size first, then variants, then family. A group of 5
        // with one variant beats a group of 4 with three; with both equal, Snow (7) goes before
        // Forest (4).
        return std::tuple(group.RawSize(), group.VariantCount(), RankOf(group.TileType));
    };
    return rank(one) > rank(other);
}
} // namespace

void UserWorldProfile::Describe(Fields& field)
{
    using Self = UserWorldProfile;
    field("ReclaimSpellCardStack", &Self::ReclaimSpellCardStack);
    field("ascShopGranted", &Self::AscensionShopGranted);
    field("ascLibraryGranted", &Self::AscensionLibraryGranted);
}

void UserWorldProfile::PostProcess()
{
    Bounds::Keep(ReclaimSpellCardStack);
    auto& land = Slot().Campaign.TileInfos;
    std::set<Cell> taken; // of two at one place, the first one counts
    std::erase_if(land, [&](const WorldMapTileInfo& tile) {
        // The second part of what insert returns is false if the place was already there, which
        // marks the later tile for removal.
        return !WorldMapSession::IsInWorld(tile.GridPos()) || !taken.insert(tile.GridPos()).second;
    });
    // Asked only after the removal, so land of which no tile was usable gets the starting board
    // too. The statistics come last because they are made from the final tiles.
    if (land.empty())
        land.assign(std::begin(StartingBoard), std::end(StartingBoard));
    UpdateWorldStats();
}

// --------------------------------------------------------------------------------- land and cards

WorldMapTileInfo* UserWorldProfile::GetTileInfo(Cell gridPos) const
{
    // The pointer leads into the stored list itself: writing through it changes the land, and
    // adding or removing tiles can make it invalid.
    auto& tiles = Slot().Belongings().TileInfos;
    const auto tile = std::ranges::find(tiles, gridPos, &WorldMapTileInfo::GridPos);
    return tile == tiles.end() ? nullptr : &*tile;
}

WorldMapTileInfo* UserWorldProfile::GetTileInfo(std::string_view stageID, int roguelikeIndex) const
{
    WorldMapTileInfo* tile = nullptr; // a stage may come twice in a run: the last one counts
    // An index of -1 accepts every placement of the stage, any other only the one with that index.
    for (const WorldMapSession::PlacedStage& placed : WorldMapSession(Slot()).Stages())
        if (placed.Stage->UniqueID == stageID &&
            (roguelikeIndex == -1 || placed.Index == roguelikeIndex))
            tile = GetTileInfo(placed.Place);
    return tile;
}

std::vector<std::pair<WorldMapBuildingType, Cell>> UserWorldProfile::AllBuildings() const
{
    std::vector<std::pair<WorldMapBuildingType, Cell>> buildings;
    for (const WorldMapTileInfo& tile : Slot().Campaign.TileInfos)
        if (tile.HasBuilding())
            buildings.emplace_back(tile.Building, tile.GridPos());
    return buildings;
}

int UserWorldProfile::GetTileCount() const
{
    return static_cast<int>(
        std::ranges::count_if(Slot().Campaign.TileInfos, &WorldMapTileInfo::IsLand));
}
int UserWorldProfile::GetTileCount(WorldMapTileType type) const
{
    // This compares the exact type, whereas GetTileGroupWithSameType goes by the family that
    // GetTileGroupType gives.
    return static_cast<int>(
        std::ranges::count(Slot().Campaign.TileInfos, type, &WorldMapTileInfo::TileType));
}

int UserWorldProfile::GetBuildingCount(WorldMapBuildingType type) const
{
    return static_cast<int>(
        std::ranges::count(Slot().Campaign.TileInfos, type, &WorldMapTileInfo::Building));
}

WorldMapCard UserWorldProfile::GiveCard(const WorldMapTileItem& card)
{
    // The inventory gets a new item made from the argument, so later changes to the caller's own
    // object do not reach it.
    return Slot().Campaign.TileInventory.emplace_back(std::make_shared<WorldMapTileItem>(card));
}

// ----------------------------------------------------------- what land and buildings do to battles

std::optional<TileEffectGroup> UserWorldProfile::GetTileGroupWithSameType(Cell gridPos) const
{
    const WorldMapTileInfo* start = GetTileInfo(gridPos);
    if (!start || !start->IsLand())
        return std::nullopt;
    const auto family = WorldMapTileData::GetTileGroupType(start->TileType);
    // The list is both the queue and the record of what was visited. For three like tiles in a
    // row, A finds B, B finds C and meets A again, C finds nothing new, and the loop ends. It must
    // go by index, because push_back may move the elements.
    std::vector<WorldMapTileInfo> found = {*start};
    for (std::size_t next = 0; next < found.size(); ++next)
        for (Cell step : TileOffsets)
        {
            const WorldMapTileInfo* tile = GetTileInfo(found[next].GridPos() + step);
            if (tile && WorldMapTileData::GetTileGroupType(tile->TileType) == family &&
                std::ranges::find(found, tile->GridPos(), &WorldMapTileInfo::GridPos) ==
                    found.end())
                found.push_back(*tile);
        }
    return TileEffectGroup(std::move(found), *this);
}

std::vector<TileEffectGroup> UserWorldProfile::GetTileEffectGroupsForStage(Cell gridPos) const
{
    constexpr std::size_t MostGroups = 3;

    std::vector<TileEffectGroup> found;
    const auto collect = [&](Cell place) {
        // A place inside a group already found is passed over, so a group that touches the stage
        // with several tiles enters once.
        if (std::ranges::any_of(found, [=](const auto& group) { return group.Contains(place); }))
            return;
        if (auto group = GetTileGroupWithSameType(place); group && group->HasEffect())
            found.push_back(std::move(*group));
    };
    collect(gridPos);
    for (Cell step : TileOffsets)
        collect(gridPos + step);

    // Of each family the foremost, and then in the order of their numbers.
    std::vector<const TileEffectGroup*> ranked;
    // These pointers lead into found, which must not grow from here on.
    for (const TileEffectGroup& group : found)
        ranked.push_back(&group);
    std::ranges::stable_sort(ranked,
                             [](auto* one, auto* other) { return HasHigherRank(*one, *other); });
    OrderedMap<WorldMapTileType, const TileEffectGroup*> kept;
    // The best come first, so the first group of a type is the one that stays. Forest 6, Sea 4,
    // Forest 3, Plains 2 and Snow 1 leave Forest 6, Sea 4 and Plains 2.
    for (const TileEffectGroup* group : ranked)
        if (kept.Size() < MostGroups && !kept.Contains(group->TileType))
            kept[group->TileType] = group;
    auto types = kept.Keys();
    std::ranges::sort(types);
    std::vector<TileEffectGroup> groups;
    // The groups are copied out, since found ends with this call.
    for (WorldMapTileType type : types)
        groups.push_back(**kept.Find(type));
    return groups;
}

int UserWorldProfile::CountAdjacentBonusTiles(Cell gridPos,
                                              const WorldMapBuildingData& building) const
{
    std::vector<WorldMapTileType> land;
    // Places without a tile are left out, so at the edge of the land the list is shorter.
    const auto collect = [&](const WorldMapTileInfo* tile) {
        if (tile)
            land.push_back(tile->TileType);
    };
    collect(GetTileInfo(gridPos));
    for (Cell step : TileOffsets)
        collect(GetTileInfo(gridPos + step));
    return building.GetAdjacentBonusTilesCount(land);
}

void UserWorldProfile::UpdateWorldStats()
{
    // The table is built from nothing each time; without clearing it, a second call would add the
    // same buildings again.
    _worldAdditionalUnits.Clear();
    for (const WorldMapTileInfo& tile : Slot().Campaign.TileInfos)
        if (const auto* building =
                tile.HasBuilding() ? DataManager::GetWorldMapBuildingData(tile.Building) : nullptr)
            for (const auto& unit : building->AdditionalUnits)
            {
                if (unit.TargetTile == WorldMapTileType::Empty)
                    continue; // they go to the stages beside it
                auto& units = _worldAdditionalUnits[unit.TargetTile];
                auto same = std::ranges::find(units, unit.UnitType, &AdditionalUnitData::UnitType);
                // A new entry starts at 0, so the limit below holds for the first building as
                // well. With 4 there, 3 more and a limit of 5, the count becomes 5.
                if (same == units.end())
                    same = units.insert(same, {unit.UnitType, 0});
                same->Count = std::min(same->Count + unit.Count, unit.MaxCount);
            }
}

const WorldMapTileData::UnitList&
UserWorldProfile::GetWorldAdditionalUnits(WorldMapTileType type) const
{
    // The result is a reference, so the empty list must outlive the call. It is also the answer
    // throughout a run.
    static const WorldMapTileData::UnitList Nobody;
    const auto* units = IsInRun() ? nullptr : _worldAdditionalUnits.Find(type);
    return units ? *units : Nobody;
}

void UserWorldProfile::CalcAdditionalUnits(std::string_view stageID, UnitCounts& output,
                                           bool includeTerrainUnits) const
{
    // A stage without a tile leaves output as it came; otherwise units are added to what the
    // caller already has in it.
    const WorldMapTileInfo* stageTile = GetTileInfo(stageID);
    if (!stageTile)
        return;
    for (const TileEffectGroup& group : GetTileEffectGroupsForStage(stageTile->GridPos()))
        for (const auto& unit : group.GetTotalAdditionalUnits(includeTerrainUnits))
        {
            AddOrIncrease(output, unit.UnitType, unit.Count);
            LogInfo("[UserWorldProfile] Added units from {}: {} +{}", NameOf(group.TileType),
                    NameOf(unit.UnitType), unit.Count);
        }
    for (Cell step : TileOffsets)
    {
        // Only buildings directly beside the stage count here, not one on its own tile.
        const WorldMapTileInfo* tile = GetTileInfo(stageTile->GridPos() + step);
        const auto* building = tile && tile->HasBuilding()
                                   ? DataManager::GetWorldMapBuildingData(tile->Building)
                                   : nullptr;
        if (!building)
            continue;
        for (const auto& unit : building->AdditionalUnits)
            if (unit.TargetTile == WorldMapTileType::Empty)
            {
                int& count = output[unit.UnitType].first;
                // The limit applies to the total in output, with units from the land included: 4
                // from there and 3 from the building with a limit of 5 make 5.
                count = std::min(count + unit.Count, unit.MaxCount);
                LogInfo("[UserWorldProfile] Added units from {}: {} +{} max:{}",
                        NameOf(tile->Building), NameOf(unit.UnitType), unit.Count, unit.MaxCount);
            }
    }
}

// -------------------------------------------------------------------------------------- ascension

bool UserWorldProfile::HasBuildingUnlock(WorldMapBuildingType buildingType) const
{
    // A card not yet placed counts as much as a building that stands on the land.
    return std::ranges::any_of(
               Slot().Campaign.TileInventory,
               [=](const auto& card) { return card->BuildingType == buildingType; }) ||
           std::ranges::any_of(Slot().Campaign.TileInfos,
                               [=](const auto& tile) { return tile.Building == buildingType; });
}

// Who has ascended never lacks these two.
bool UserWorldProfile::EnsureAscensionBuildingUnlocks()
{
    if (!Slot().Game.DidAscended())
        return false;
    // Both results are taken before they are joined: with the calls inside the ||, a new shop
    // would keep the library from being looked at.
    const bool isShopNew =
        EnsureAscensionBuildingUnlock(WorldMapBuildingType::Shop, AscensionShopGranted);
    const bool isLibraryNew =
        EnsureAscensionBuildingUnlock(WorldMapBuildingType::Library, AscensionLibraryGranted);
    return isShopNew || isLibraryNew;
}

bool UserWorldProfile::EnsureAscensionBuildingUnlock(WorldMapBuildingType buildingType,
                                                     bool& wasGranted)
{
    // The flag is set in every case, but it does not hold back the card: if neither card nor
    // building is there, one is given even when the flag was set before.
    const bool wasSet = std::exchange(wasGranted, true);
    if (!HasBuildingUnlock(buildingType))
    {
        GiveCard({.BuildingType = buildingType});
        LogInfo("[Ascension] Granted {} card to ascended profile.", NameOf(buildingType));
        return true;
    }
    if (!wasSet)
        LogInfo("[Ascension] {} already unlocked; synced grant flag.", NameOf(buildingType));
    // True also when only the flag changed, so the caller learns of that as well; false means that
    // nothing was altered.
    return !wasSet;
}

void UserWorldProfile::Ascension()
{
    // With the flags cleared, the next EnsureAscensionBuildingUnlocks for an ascended profile
    // reports a change even if both buildings are still there.
    ReclaimSpellCardStack = 0;
    AscensionShopGranted = AscensionLibraryGranted = false;
}
