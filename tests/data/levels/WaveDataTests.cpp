/*
 * Checks how long a wave lasts, how many creatures it brings and which routes they take, and that
 * stage waves survive being read and written. Lengths and counts come from the spawn groups, and
 * the routes are gathered in two sets, for land and for flying creatures.
 */
#include "data/Creatures.h"
#include "data/levels/StageWaveData.h"
#include "engine/core/Fields.h"

#include <gtest/gtest.h>

// Makes a group that lasts exactly as long as asked, by using the length as its interval. An
// offset of -1 means untimed.
static SpawnData Group(float timeOffset, float length)
{
    SpawnData spawn(timeOffset, UnitType::Peasant, 0);
    spawn.Interval = length;
    return spawn;
}

TEST(Wave, LastsAsLongAsItsLastGroup)
{
    WaveData wave;
    wave.Spawns = {Group(-1, 3), Group(-1, 4), Group(-1, 5)};
    // Untimed groups follow one another: 3 + 4 + 5.
    EXPECT_EQ(wave.WaveLength(), 12);

    // Timed groups count from the one before.
    wave.Spawns = {Group(2, 10), Group(3, 1)};
    // The first runs from 2 to 12. The second starts 3 later, at 5, and ends at 6, so the first
    // decides.
    EXPECT_EQ(wave.WaveLength(), 12);
    wave.Spawns.push_back(Group(-1, 15));
    // The untimed group does not wait for the timed ones: its 15 count from the start of the wave.
    EXPECT_EQ(wave.WaveLength(), 15);
    // Keeps the length measured earlier, although the wave has grown.
    EXPECT_EQ(wave.OriginalWaveLength, 12);
}

TEST(Wave, CountsItsCreaturesAndKnowsTheirRoutes)
{
    SpawnData mixed;
    mixed.Types = {UnitType::Copter, UnitType::Warrior};
    mixed.Routes = {0, 2};
    mixed.Count = 3;
    mixed.Interval = 1;
    mixed.TypeInterval = 2;
    // Three rounds of 1 + 2 x 2.
    EXPECT_EQ(mixed.Length(), 15);

    WaveData wave;
    wave.Spawns = {mixed, SpawnData(0, UnitType::Ballooneer, 1), SpawnData(0, UnitType::King, 3)};
    wave.Spawns[2].Count = 0;
    // Three rounds of two types on two routes make 12, and the Ballooneer is one more. The King
    // counts as one despite his Count of 0.
    EXPECT_EQ(wave.TotalSpawnCount(), 14);
    wave.GenerateRouteCache();
    // Each type of a mixed group uses each of its routes, so 0 and 2 appear in both sets.
    EXPECT_EQ(wave.LandUnitRoutes, (std::set{0, 2, 3}));
    EXPECT_EQ(wave.FlyingUnitRoutes, (std::set{0, 1, 2}));
}

TEST(StageWaves, ComeBackAsTheyWereWritten)
{
    // Compared letter by letter at the end, so the order of fields, the nulls and the lack of
    // spaces are part of the test.
    const std::string text =
        R"({"maxWaveCount":2,"allowedUnitTypes":[3],"useOriginalWaves":true,"waves":[{"wave":1,)"
        R"("name":"","replaceGeneratedWave":true,"appendToGeneratedWave":false,)"
        R"("spawnPercentagePerRoute":null,"postDelay":0,"additionalUnitLevel":0,"spawn":[)"
        R"({"interval":0.5,"timeOffset":-1,"type":"Knight","types":null,"typeInterval":0,)"
        R"("route":1,"routes":null,"count":4},{"interval":0,"timeOffset":0,"type":"Count",)"
        R"("types":["Copter"],"typeInterval":0,"route":0,"routes":[2],"count":0}],)"
        R"("boss":25,"boss_route":0},null]})";
    const JsonDocument document(text);
    Reading reading("waves", Reading::Mode::Tolerant);
    StageWaveData waves;
    Read(document.Root(), waves, reading);
    EXPECT_TRUE(reading.Errors().empty());
    EXPECT_TRUE(waves.Waves->front()->IsBossWave());
    // Reading has filled the route sets by itself. In the second group the lists win over the
    // single type and route, so the Copter flies on 2, and neither that group's route 0 nor the
    // boss's appears.
    EXPECT_EQ(waves.LandUnitRoutes, std::set{1});
    EXPECT_EQ(waves.FlyingUnitRoutes, std::set{2});

    JsonWriter json;
    Write(waves, json);
    EXPECT_EQ(json.Written(), text);
}
