/*
 * Checks the levels drawn by hand and the campaign stages that play on them. The first tests go
 * through the level files, build a field from each and look at its routes, its vaults and the data
 * it names. The campaign tests start from the stage data instead and compare missions, vault
 * contents and the tiles used by lessons with the level. The helpers change copies of a level, so
 * that things and a portal are in place before ways are sought.
 */
#include "../grid/FieldFixture.h"
#include "Ways.h"

#include "battle/level/LevelSource.h"
#include "battle/traps/Trap.h"
#include "data/levels/VaultContent.h"
#include "data/stages/StageData.h"
#include "data/stages/StageMissionData.h"
#include "data/stages/TilesetData.h"
#include "data/traps/TrapData.h"
#include "data/units/EnemyData.h"
#include "engine/core/Contains.h"
#include "engine/core/Log.h"
#include "engine/scene/Template.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fmt/ranges.h>
#include <iostream>
#include <set>

namespace
{
// Those that somebody drew; runs have rooms of their own.
std::vector<std::string> DrawnLevels()
{
    // Takes only .json and .ldtkl files whose name begins with L. The names come back without
    // folder and extension, as LevelSource::GetFieldData is given them below.
    std::vector<std::string> names;
    for (const std::string& path : Resources::List("levels"))
        if (const std::filesystem::path file = path;
            (file.extension() == ".json" || file.extension() == ".ldtkl") &&
            file.stem().string()[0] == 'L') // the title's are not played
            names.push_back(file.stem());
    return names;
}

// The tiles that a thing keeps from being walked on.
std::vector<Cell> TilesClosedBy(const DecorationData& thing)
{
    // A type in neither set closes just its own tile, so a new kind that can be walked over, or
    // that is larger, has to be entered here.
    static const std::set<std::string> flat = {"Torch", "FloorDecal", "UnitGroup", "WallButton"};
    static const std::set<std::string> large = {"Tomb", "Vault", "Crypt"};
    if (flat.contains(thing.Type))
        return {};
    const Cell cell{thing.Col, thing.Row};
    if (!large.contains(thing.Type))
        return {cell};
    // Column and row name the upper left of the four tiles, and rows count upwards: a vault at
    // column 5, row 3 closes columns 5 and 6 in rows 3 and 2.
    return {cell, cell + Cell{1, 0}, cell + Cell{0, -1}, cell + Cell{1, -1}};
}

// As it is with everything in its place.
FieldData WithThingsClosed(FieldData level)
{
    // The field keeps its top row first, while cells count rows from the bottom: in a level 10
    // rows high, row 2 is Field[7]. The level came by value, so the caller's own stays unchanged.
    for (const DecorationData& thing : *level.Decorations)
        for (Cell cell : TilesClosedBy(thing))
            level.Field[level.Height() - 1 - cell.Row][cell.Column] = '5';
    return level;
}

// Where the player places the portal, it is put as far from all gates as there is room.
FieldData WithPortal(FieldData level)
{
    const auto isDrawn = [&](const std::string& row) { return row.find('9') != row.npos; };
    if (std::ranges::any_of(level.Field, isDrawn))
        return level;
    Cell best;
    float most = 0;
    for (int row = 1; row < level.Height() - 1; ++row)
        for (int column = 1; column < level.Width() - 1; ++column)
        {
            // This becomes the distance to the closest gate, such as 5 for one that is 3 columns
            // and 4 rows away. Anything but '0' within one tile, diagonals included, makes it 0,
            // and as the best distance begins at 0 too, such a place is never chosen.
            float nearest = 1000;
            for (int otherRow = 0; otherRow < level.Height(); ++otherRow)
                for (int other = 0; other < level.Width(); ++other)
                {
                    const Cell away{other - column, otherRow - row};
                    const bool isNear = std::max(std::abs(away.Column), std::abs(away.Row)) < 2;
                    if (isNear && level.At(otherRow, other) != '0')
                        nearest = 0;
                    // Each character from 'A' on counts as a gate here, so '^' and '{' do as well.
                    if (level.At(otherRow, other) >= 'A')
                        nearest = std::min(nearest, std::hypot(static_cast<float>(away.Column),
                                                               static_cast<float>(away.Row)));
                }
            // Only a greater distance replaces the best one, so among equal places the lowest row
            // wins, and in it the leftmost column.
            if (nearest > most)
            {
                most = nearest;
                best = {column, row};
            }
        }
    // The portal takes nine tiles, with '9' in the middle and '3' around it, hence the free
    // surroundings asked for above.
    for (int row = best.Row - 1; row <= best.Row + 1; ++row)
        for (int column = best.Column - 1; column <= best.Column + 1; ++column)
            level.Field[level.Height() - 1 - row][column] = Cell{column, row} == best ? '9' : '3';
    return level;
}

// Whether a machine of this kind can stand anywhere from where it strikes one of the places.
bool CanStrike(const Field& field, const TrapData& data, const std::vector<Cell>& cells)
{
    // A kind without a template, or one that strikes no objects, is ruled out before the costly
    // search.
    const Trap* asked = Template::Get<Trap>("Trap_" + std::string(NameOf(data.Type)));
    if (!asked || !asked->StrikesObjects())
        return false;
    // Every tile is tried with all four facings. One tile where the machine may be built is
    // enough, if from there its range contains the position of a single cell and it can aim at it.
    for (const Tile* tile : field.Tiles())
        for (Facing facing : {Facing::Down, Facing::Left, Facing::Up, Facing::Right})
            if (tile->IsTrapBuildAvailable(data) && std::ranges::any_of(cells, [&](Cell cell) {
                    const Vec2 place = field.GetTile(cell)->Position();
                    return asked->RangeAt(*tile, facing)
                               .Hit.Moved(tile->Position())
                               .Contains(place) &&
                           asked->CanAim(tile->Position(), place);
                }))
                return true;
    return false;
}

// What the log complains of meanwhile.
struct LogWatch
{
    LogWatch()
    {
        // The listener keeps the address of this object, so the destructor has to take it away
        // before the object is gone.
        ListenToLog([this](LogLevel level, std::string_view line) {
            if (level != LogLevel::Info)
                Complaints += std::string(line) + "\n";
        });
    }
    ~LogWatch() { ListenToLog(nullptr); }

    std::string Complaints;
};
} // namespace

TEST(DrawnLevel, HasWaysForEverybody)
{
    for (const std::string& name : DrawnLevels())
    {
        SCOPED_TRACE(name);
        FieldFixture drawn(WithPortal(WithThingsClosed(LevelSource::GetFieldData(name))));
        const Field& field = *drawn.TheField;
        const Ways ways(field);

        Grid<char> isEntered(field.Width(), field.Height());
        for (const Ways::Way& way : ways.All())
        {
            // An empty way has to end the test here, since front() needs a tile.
            ASSERT_FALSE(way.OnFoot.empty()) << "route " << way.Route;
            ASSERT_FALSE(way.OnWings.empty()) << "route " << way.Route;
            isEntered[way.OnFoot.front()] = true;
            EXPECT_GE(way.OnFoot.size(), 20u) << "too short to defend";
        }
        // The comparison works in both directions: it finds a starting point where no way begins,
        // and a way that begins on any other tile.
        for (const Tile* tile : field.Tiles())
            EXPECT_EQ(tile->IsStartingPoint, isEntered[tile->GetCell()]) << "nobody comes in";

        // One line is printed whenever the route changes: exchange stores the new route and gives
        // back the previous one, and -1 makes the first way differ. The steps are one fewer than
        // the tiles, so 21 tiles are 20 steps.
        for (int route = -1; const Ways::Way& way : ways.All())
            if (std::exchange(route, way.Route) != way.Route)
                std::cout << fmt::format("{} {}: {} steps on foot, {} on wings\n", name,
                                         fmt::join(field.GetFieldData().Routes[route], "-"),
                                         way.OnFoot.size() - 1, way.OnWings.size() - 1);
        // The variable only has to be set; its value is not looked at.
        if (std::getenv("DRAW_WAYS"))
            std::cout << ways.Draw();
    }
}

TEST(DrawnLevel, LetsSeveralKindsOfMachinesBreakItsVaults)
{
    for (const std::string& name : DrawnLevels())
    {
        const FieldData level = LevelSource::GetFieldData(name);
        if (level.VictoryCondition == VictoryCondition::Destroy)
            continue; // machines stand on conquered land only
        FieldFixture drawn(level);
        for (const DecorationData& thing : *level.Decorations)
        {
            if (thing.Type != "Vault")
                continue;
            // A kind counts once if it can strike at least one of the four tiles of this vault.
            int kinds = 0;
            for (const auto& [type, data] : DataManager::GetTrapDatas())
                kinds += CanStrike(*drawn.TheField, data, TilesClosedBy(thing));
            EXPECT_GE(kinds, 4) << name;
        }
    }
}

TEST(DrawnLevel, NamesOnlyWhatThereIs)
{
    DataManager::Init();
    const auto tilesets = DataManager::GetTilesetNames();
    Random random(1);
    for (const std::string& name : DrawnLevels())
    {
        SCOPED_TRACE(name);
        // Listening starts before the level is read, so complaints from reading it and from
        // building its field are both caught.
        LogWatch log;
        const FieldData level = LevelSource::GetFieldData(name);
        FieldFixture drawn(level);
        EXPECT_EQ(log.Complaints, "");
        // The test must stop without decorations, because the loop below goes through them.
        ASSERT_TRUE(level.Decorations) << "it lies in the dark";
        EXPECT_NE(std::ranges::find(tilesets, level.Tileset), tilesets.end()) << level.Tileset;
        EXPECT_FALSE(level.Title.empty());
        EXPECT_FALSE(level.AllowedUnitTypes->empty());
        EXPECT_TRUE(std::ranges::is_sorted(*level.AllowedUnitTypes, {}, [](UnitType type) {
            return DataManager::GetEnemyData(type)->Exp;
        })) << "the waves go from the weakest to the strongest";

        // Marks the tiles that earlier things have closed. Torches and the other flat things close
        // none, so they may share a tile with something else.
        Grid<char> isTaken(level.Width(), level.Height());
        for (const DecorationData& thing : *level.Decorations)
        {
            SCOPED_TRACE(fmt::format("{} at row {}, column {}", thing.Type, thing.Row, thing.Col));
            // These two hang in walls; a button may stand on the floor as well.
            const char ground = level.At(thing.Row, thing.Col);
            const bool isInWall =
                ground == '1' && (thing.Type == "WallTotem" || thing.Type == "WallButton");
            EXPECT_TRUE(ground == '0' || isInWall) << ground;
            for (Cell cell : TilesClosedBy(thing))
            {
                // A tile outside the field has to end the test before the level and the grid are
                // asked about it.
                ASSERT_TRUE(level.Contains(cell.Row, cell.Column));
                EXPECT_TRUE(level.At(cell.Row, cell.Column) == '0' || isInWall);
                EXPECT_FALSE(std::exchange(isTaken[cell], true)) << "something stands there";
            }
            EXPECT_TRUE(thing.Type != "Obstacle" ||
                        DataManager::GetObstacleData(thing.ObstacleType, random));
            if (thing.Type == "Torch")
            {
                static constexpr Cell Walls[] = {{0, 1}, {-1, 0}, {0, -1}, {1, 0}};
                // Rotation 0 needs a wall above, 90 to the left, 180 below and 270 to the right;
                // the table has no place for a full turn.
                const Cell wall = Cell{thing.Col, thing.Row} + Walls[thing.Rotation / 90];
                EXPECT_EQ(level.At(wall.Row, wall.Column), '1') << "it hangs in the air";
            }
        }
    }
}

TEST(Campaign, FindsWhatItsMissionsSpeakOf)
{
    DataManager::Init();
    int levels = 0;
    for (const StageData& stage : DataManager::GetStageDatas())
    {
        // Stages whose level has no text to read are passed over, and the count at the end keeps
        // the test from passing with hardly any levels.
        if (!LevelSource::ReadText(stage.Level))
            continue;
        ++levels;
        const FieldData level = LevelSource::GetFieldData(stage.Level);
        for (const auto& mission : DataManager::GetStageMissionData(stage.UniqueID)->Datas)
        {
            const std::string& wanted = mission.ObjectiveDecorationType;
            // Without a DestroyCount one thing of the wanted type is enough, and without a wanted
            // type none is needed.
            const float* count = mission.ObjectiveValues.Find("DestroyCount");
            std::ptrdiff_t found = std::ranges::count(*level.Decorations, wanted,
                                                      [](const auto& thing) { return thing.Type; });
            // Doors are also drawn right into the rows, as any of these five characters, so those
            // are added to the decorations found.
            if (wanted == "Door")
                for (const std::string& row : level.Field)
                    for (const char door : std::string_view("^V<>4"))
                        found += std::ranges::count(row, door);
            EXPECT_GE(found, wanted.empty() ? 0 : count ? *count : 1) << stage.UniqueID << wanted;
            int fillings = 0; // that count for missions
            // Pits with an effect of 0 or above do not count. One that can be filled repeatedly
            // stands for 1000 fillings and any other for one, so one of the former and two of the
            // latter make 1002.
            for (const SacrificialPitData& pit : level.SacrificialPitDatas)
                if (pit.EffectID < 0)
                    fillings += pit.IsRepeatable ? 1000 : 1;
            EXPECT_GE(fillings, mission.ObjectiveValue("ActivateCount")) << stage.UniqueID;
        }
    }
    EXPECT_GE(levels, 7);
}

// Which is worth some work from Shaper's Stand on, and can be used.
TEST(Campaign, KeepsSomethingInItsVaults)
{
    DataManager::Init();
    constexpr int LeastHealth = 4500;
    bool isLate = false;
    int vaults = 0;
    for (const StageData& stage : DataManager::GetStageDatas())
    {
        SCOPED_TRACE(stage.UniqueID);
        // This is set before unread levels are passed over, so the higher bound holds from this
        // stage on even if its own level has no text. It relies on the order of the stages.
        isLate |= stage.UniqueID == "ShapersStand";
        if (!LevelSource::ReadText(stage.Level))
            continue;
        const FieldData level = LevelSource::GetFieldData(stage.Level);
        for (const DecorationData& thing : *level.Decorations)
        {
            if (thing.Type != "Vault")
                continue;
            ++vaults;
            // IntProperty is the health of the vault: 1 will do in the early stages, the later
            // ones need 4500.
            EXPECT_GE(thing.IntProperty, isLate ? LeastHealth : 1);
            const VaultContent content(thing);
            EXPECT_NE(content.What, VaultContent::Kind::Nothing);
            if (content.What == VaultContent::Kind::Consumable)
            {
                EXPECT_TRUE(Contains(GameConstants::ValidConsumableTrapSet, content.Consumable));
            }
        }
    }
    EXPECT_GE(vaults, 10);
}

// The first lessons point at these tiles, as they are seen with the field in the middle.
TEST(Campaign, KeepsThePlacesOfTheFirstLesson)
{
    const FieldData level = LevelSource::GetFieldData("L1_OriginDepths");
    // The middle of 27 by 19 tiles is column 13, row 9, so the tiles checked below lie 3 to the
    // right and 2 up, and 1 to the right and 2 up. Another size would shift them against the
    // middle.
    EXPECT_EQ(std::pair(level.Width(), level.Height()), std::pair(27, 19));
    EXPECT_EQ(std::ranges::count(*level.Decorations, "Cage", &DecorationData::Type), 1);
    const FieldFixture drawn(level);
    EXPECT_TRUE(drawn.At(16, 11).IsWallTrapInstallable());
    EXPECT_TRUE(drawn.At(14, 11).IsFloorTrapInstallable());
}

TEST(Campaign, KeepsThePlacesOfTheLessonOnBarricades)
{
    const FieldData level = LevelSource::GetFieldData("L2_RuinedPassages");
    EXPECT_EQ(std::pair(level.Width(), level.Height()), std::pair(19, 17));
    ASSERT_EQ(level.PrebuiltTrapDatas.size(), 1u); // it is sold to make room
    const PrebuiltTrapData& trap = level.PrebuiltTrapDatas[0];
    const Cell gap{8, 8}, aside{6, 9};
    EXPECT_EQ((Cell{trap.Col, trap.Row}), gap);

    const FieldFixture drawn(level);
    const Ways ways(*drawn.TheField);
    // Everybody on foot passes the gap, so closing it concerns each way. It must still be allowed
    // to close it, and doing so has to cost at least 10.
    for (const Ways::Way& way : ways.All())
        EXPECT_NE(std::ranges::find(way.OnFoot, gap), way.OnFoot.end());
    EXPECT_TRUE(drawn.TheField->IsBlockable(gap));
    EXPECT_GE(ways.CostOfClosing(gap), 10);
    EXPECT_TRUE(drawn.At(aside.Column, aside.Row).IsFloorTrapInstallable());
}
