/*
 * Builds the objects that a level's data names, either for the whole field at the start or for
 * ground that appears later. The later pass hands a table of new cells to the same helpers, so
 * that records on old ground aren't built twice. Decorations go in before prebuilt traps, and both
 * leave out a record whose tile is taken, so a decoration wins over a trap on the same cell.
 * Clutter is scattered last.
 */
#include "battle/decorations/LevelObjects.h"

#include "battle/control/PrefabManager.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/decorations/Clutter.h"
#include "battle/decorations/Decoration.h"
#include "battle/decorations/platforms/MovingPlatform.h"
#include "battle/decorations/rolling/MineCart.h"
#include "battle/grid/Field.h"
#include "battle/level/LevelRemarks.h"
#include "battle/lighting/Decoration_Torch.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "data/stages/StageMissionData.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"

static constexpr const char* SomethingElse = "something else stands there";

// Without a table every cell is wanted. The arguments are row first, but the grid takes the column
// first.
static bool IsWanted(const Grid<char>* only, int row, int column)
{
    return !only || (*only)[{column, row}];
}

// Looks at the template's prototype, so nothing is built just to ask about a type. Null means that
// there is no such template or that it holds no Decoration.
static const Decoration* KindOf(std::string_view type)
{
    const Template* prefab = PrefabManager::GetDecorationPrefab(type);
    return prefab ? prefab->Prototype().GetComponent<Decoration>() : nullptr;
}

bool IsWithheld(std::string_view type, const FieldData& level, const StageData* stage)
{
    // Where gold is the goal, it comes from such things.
    const UserProfile* profile = UserProfile::Instance();
    if (!BattleEconomy::PreventsHelpfulObjects(profile) ||
        level.VictoryCondition == VictoryCondition::CollectGold)
        return false;
    const Decoration* kind = KindOf(type);
    const bool isDoor = type == "Door"; // which has a template for each width
    const auto* missions =
        stage ? DataManager::GetStageMissionData(stage->UniqueID, profile->IsInRun()) : nullptr;
    // A door is named outright because KindOf may find no template under the bare word. Being
    // spoken of by a mission outweighs both grounds for withholding, as the mission couldn't be
    // fulfilled otherwise.
    return (isDoor || (kind && kind->IsHelpfulForPlayer())) &&
           !(missions && missions->SpeaksOf(type));
}

static void InstallDecorations(Field& field, const Grid<char>* only)
{
    const FieldData& level = field.GetFieldData();
    if (!level.Decorations)
        return;
    for (const DecorationData& data : *level.Decorations)
    {
        Tile* tile = field.GetTile(Cell{data.Col, data.Row});
        // These cases pass without a remark. A taken tile, tested below, is reported, since there
        // the level asks for two things on one cell.
        if (!KindOf(data.Type) || !tile || !IsWanted(only, data.Row, data.Col) ||
            IsWithheld(data.Type, level, UserProfile::SelectedStage()))
            continue; // torches and obstacles came with the ground
        if (tile->InstalledDecoration() || tile->InstalledTrap())
            LevelRemarks::Add("{} is left out: {}", data.Type, SomethingElse);
        else
            Decoration::Install(data.Type, *tile, data);
    }
}

static void InstallBuildings(const Field& field)
{
    DecorationData theirs;
    theirs.IntProperty = field.GetFieldData().TheirStronghold;
    // Index 0 holds the player's building tiles and 1 the enemy's. Only the enemy's get a record,
    // which carries TheirStronghold in IntProperty.
    for (IPathfindingTile* tile : field.BuildingTiles(0))
        Decoration::Install("Building_Player", static_cast<Tile&>(*tile));
    for (IPathfindingTile* tile : field.BuildingTiles(1))
        Decoration::Install("Building_Enemy", static_cast<Tile&>(*tile), theirs);
}

static void InstallRails(const Field& field, const Grid<char>* only)
{
    // Each bison rail has a route number by its place among the bison rails. Unwanted ones are
    // counted too: if the first two are old and the third is new, the third still gets
    // SPECIAL_BISON + 2, as it would in a full build. Cart rails take no number.
    int bisonRoute = PathfindingManager::SPECIAL_BISON;
    for (const RailData& rail : field.GetFieldData().Rails)
        if (!IsWanted(only, rail.StartRow, rail.StartCol))
            bisonRoute += rail.Type == RailType::Bison;
        else if (rail.Type == RailType::Cart)
            field.ParentOfDecorations().AddChild("Rail").Add<CartRail>(rail);
        else
        {
            // A rail has no decoration record, so one is made up here: the route goes into
            // SpawnerRouteIndex and the duration into FloatProperty. The start cell has to lie on
            // the field.
            DecorationData gong;
            gong.SpawnerRouteIndex = bisonRoute++;
            gong.SpawnerInterval = rail.Interval;
            gong.FloatProperty = rail.Duration;
            Decoration::Install("BisonSpawner", *field.GetTile(Cell{rail.StartCol, rail.StartRow}),
                                gong);
        }
}

static void InstallPitIndicators(const Field& field)
{
    for (const SacrificialPitData& pit : field.GetFieldData().SacrificialPitDatas)
        Decoration::Install("SacrificalPitIndicator", *field.GetTile(Cell{pit.Left, pit.Top}));
}

// FieldIndex 0 is the field itself, and n is the platform at n - 1, with the cell counted within
// that platform. So 2 means platforms[1]. An index beyond the list gives null, and so does a
// negative one, which turns into a huge unsigned number.
static TileBase* TileOf(const PrebuiltTrapData& data, const Field& field)
{
    const Cell cell = {data.Col, data.Row};
    if (data.FieldIndex == 0)
        return field.GetTile(cell);
    const auto index = static_cast<std::size_t>(data.FieldIndex - 1);
    const auto& platforms = field.MovingPlatforms();
    const auto* platform =
        index < platforms.size() ? dynamic_cast<const MovingPlatform*>(platforms[index]) : nullptr;
    return platform ? platform->GetTile(cell) : nullptr;
}

static void InstallTrap(const PrebuiltTrapData& data, const Field& field)
{
    TileBase* tile = TileOf(data, field);
    const TrapData* kind = DataManager::GetTrapData(data.Type);
    const bool growsByTiers = kind && kind->Tiers.Size() > 0;
    // A trap without tiers of its own gets its TraitIndex at installation already, if it has been
    // upgraded at all; -1 stands for no charm.
    const int charm = data.Tier > 0 && !growsByTiers ? data.TraitIndex : -1;
    Trap* trap = tile && !tile->InstalledTrap()
                     ? Traps::Install(*tile, data.Type, data.Direction,
                                      {.IsPrebuilt = true, .PrebuiltCharm = charm})
                     : nullptr;
    // A missing tile, a taken one and a refused installation all end here with the same remark.
    if (!trap)
        return LevelRemarks::Add("{} is left out: {}", NameOf(data.Type), SomethingElse);
    // Traps with tiers jump straight to theirs. Others get the same trait at each tier up to their
    // own: Tier 3 with TraitIndex 1 adds 1.1, 2.1 and 3.1, as far as TrapLastTier allows. A trait
    // that is missing is logged and the next tier is still tried.
    if (growsByTiers)
    {
        if (data.Tier > 0)
            trap->SetTier(data.Tier, 0);
    }
    else
        for (int tier = 1; tier <= std::min(data.Tier, GameConstants::TrapLastTier); ++tier)
            if (!trap->AddTrait(tier, data.TraitIndex, 0))
                LogWarning("[Level] a {} has no trait {}.{}", NameOf(data.Type), tier,
                           data.TraitIndex);
    // Such a trap waits for the player to pick a spot. Here the nearest suitable tile is picked in
    // the player's place; if there is none, the trap stays without a target.
    if (trap->Data() && trap->Data()->RequirePositionInput)
        if (const Tile* nearest = field.FindNearestSuitableUnitSummonTile(tile->GetCell()))
            trap->OnClickAction(nearest->Position());
}

namespace
{
// Before an audience, traps are built one after the other.
class SlowBuilder : public Component
{
protected:
    void Start() override { StartRoutine(Coroutine_Build()); }

private:
    Routine Coroutine_Build()
    {
        constexpr float Interval = 0.33f; // seconds
        const Field& field = *Field::Instance();
        // The loop keeps its place in the level's list across the waits, so that list must not
        // change until the last trap is built.
        for (const PrebuiltTrapData& data : field.GetFieldData().PrebuiltTrapDatas)
        {
            InstallTrap(data, field);
            co_await GameSeconds(Interval);
        }
    }
};
} // namespace

void InstallLevelObjects(Field& field)
{
    // Platforms come first because TileOf looks them up for traps with a FieldIndex above 0.
    for (const MovingPlatformData& data : field.GetFieldData().MovingPlatformDatas)
        field.GetObject().AddChild("MovingPlatform").Add<MovingPlatform>(data);
    InstallBuildings(field);
    InstallRails(field, nullptr);
    InstallPitIndicators(field);
    InstallDecorations(field, nullptr);
    // In cinematic mode the traps are still to come when this function returns.
    if (GameConstants::IsCinematicMode)
        field.GetObject().AddChild("Builder").Add<SlowBuilder>();
    else
        for (const PrebuiltTrapData& data : field.GetFieldData().PrebuiltTrapDatas)
            InstallTrap(data, field);
    if (field.GetFieldData().Decorations)
        Clutter::Scatter(field);
}

void InstallLaterObjects(Field& field, const Grid<char>& isNew)
{
    Decoration_Torch::PlaceAll(field, &isNew);
    InstallRails(field, &isNew);
    InstallDecorations(field, &isNew);
    // The table speaks of cells of the field. Records with another FieldIndex count their cells
    // within a platform and would be matched against the wrong ground.
    for (const PrebuiltTrapData& data : field.GetFieldData().PrebuiltTrapDatas)
        if (data.FieldIndex == 0 && isNew[{data.Col, data.Row}])
            InstallTrap(data, field);
    Clutter::Scatter(field, &isNew);
}
