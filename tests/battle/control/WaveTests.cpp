/*
 * Pins down how the waves of a battle come about: generated by WaveGenerator, written by hand,
 * combined by StageWaves, or continued without end by EndlessWaves. Small helpers build waves by
 * hand, and the tests compare counts, lengths and experience rather than whole waves.
 * GenerateWaves merges written waves into its own by wave number, and EndlessWaves takes a
 * generator and the number of the last wave played. Tests that only reshape written waves, and the
 * one for Map, do without DataManager::Init.
 */
#include "battle/control/stats/GameStats.h"
#include "battle/control/waves/AuthoredWaves.h"
#include "battle/control/waves/EndlessWaves.h"
#include "battle/control/waves/StageWaves.h"
#include "battle/level/LevelSource.h"
#include "battle/level/labyrinth/Map.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "data/units/EnemyData.h"

#include <gtest/gtest.h>

#include <set>

// Gives a shared pointer because that is what StageWaveData keeps. Number counts from 1, so wave 2
// is found at index 1 of the generated list.
static std::shared_ptr<WaveData> WaveOf(int number, std::vector<SpawnData> groups)
{
    auto wave = std::make_shared<WaveData>();
    wave->Wave = number;
    wave->Spawns = std::move(groups);
    return wave;
}

static SpawnData GroupOf(UnitType type, int count, float interval = 0)
{
    SpawnData group(-1, type, 0);
    group.Count = count;
    group.Interval = interval;
    return group;
}

// Sums ReleaseCount, what a group really lets out. A group with a list of Types is judged by its
// Type alone.
static int CountIn(const WaveData& wave, UnitType type)
{
    int count = 0;
    for (const SpawnData& group : wave.Spawns)
        count += group.Type == type ? group.ReleaseCount() : 0;
    return count;
}

TEST(Waves, AreTheSameWheneverAStageIsPlayed)
{
    DataManager::Init();
    WaveConditions at;
    at.Routes = {0, 1, 2};
    // Builds a new generator on each call, so the second result can't lean on anything the first
    // one left behind.
    const auto make = [&] { return WaveGenerator(7, at).GenerateWaves(2, {}); };
    const auto one = make(), other = make();
    ASSERT_EQ(one.size(), 15u);
    std::set<int> routes;
    for (std::size_t wave = 0; wave < one.size(); ++wave)
    {
        // Both lists are walked with one index, so a differing size has to end the test before the
        // groups are read.
        ASSERT_EQ(one[wave]->Spawns.size(), other[wave]->Spawns.size());
        EXPECT_FALSE(one[wave]->Spawns.empty());
        for (std::size_t i = 0; i < one[wave]->Spawns.size(); ++i)
        {
            EXPECT_EQ(one[wave]->Spawns[i].Type, other[wave]->Spawns[i].Type);
            EXPECT_EQ(one[wave]->Spawns[i].Interval, other[wave]->Spawns[i].Interval);
            routes.insert(one[wave]->Spawns[i].Route);
        }
        EXPECT_LE(one[wave]->WaveLength(), 65) << "wave " << wave;
    }
    // Three routes are on offer, and the groups of a stage must not all take the same one.
    EXPECT_GT(routes.size(), 1u);
}

TEST(Waves, GrowFromAFewPeasantsToACrowd)
{
    DataManager::Init();
    WaveGenerator generator(1, {});
    const auto waves = generator.GenerateWaves(1, {});
    ASSERT_EQ(waves.size(), 11u);
    // Read after GenerateWaves, which sets it.
    EXPECT_NEAR(generator.LastExperience(), 346, 1);
    EXPECT_GE(CountIn(*waves[0], UnitType::King), 10); // the first ones bring pocket money
    EXPECT_GT(waves[10]->TotalSpawnCount(), 10);
}

TEST(Waves, WrittenOnesReplaceThoseOfTheirNumberOrJoinThem)
{
    DataManager::Init();
    StageWaveData written;
    written.Waves.emplace();
    written.Waves->push_back(WaveOf(2, {GroupOf(UnitType::Golem, 3)}));
    written.Waves->push_back(WaveOf(3, {GroupOf(UnitType::Golem, 4)}));
    // Concerns wave 3 only. Wave 2 keeps the default and loses its generated groups, which leaves
    // exactly 3 golems; wave 3 has its 4 golems on top of the generated ones, hence more than 4 in
    // all.
    written.Waves->back()->ReplaceGeneratedWave = false;
    const auto waves = WaveGenerator(1, {}).GenerateWaves(1, written);
    EXPECT_EQ(waves[1]->TotalSpawnCount(), 3);
    EXPECT_EQ(CountIn(*waves[2], UnitType::Golem), 4);
    EXPECT_GT(waves[2]->TotalSpawnCount(), 4);
}

TEST(Waves, SpreadWhatMultipliesThemOverAllThatHaveTheKind)
{
    StageWaveData waves;
    waves.Waves = {WaveOf(1, {GroupOf(UnitType::Warrior, 10)}), WaveOf(2, {}),
                   WaveOf(3, {GroupOf(UnitType::Warrior, 30), GroupOf(UnitType::King, 5)})};
    // Each wave grows by its own share: half of 10 is 5 and half of 30 is 15. The empty wave keeps
    // its place in the result, so that an index means the same wave in both lists. The king gets
    // no addition.
    const auto more = AuthoredWaves::MultiplySpawns(waves, 1.5f);
    ASSERT_EQ(more.size(), 3u);
    EXPECT_EQ(*more[0].Find(UnitType::Warrior), 5);
    EXPECT_EQ(*more[2].Find(UnitType::Warrior), 15);
    EXPECT_FALSE(more[2].Contains(UnitType::King));
    // With nothing to add the list itself is empty, so a caller can't index it by wave.
    EXPECT_TRUE(AuthoredWaves::MultiplySpawns(waves, 1).empty());
}

// Written or made up: whoever plays with more enemies meets more.
TEST(Waves, AreMultipliedOnEveryStage)
{
    DataManager::Init();
    GameStats swarm;
    // A share of 1 on top of the base, which means twice as many.
    swarm.Add(StatType::SpawnCount, {1, 0});
    struct Size
    {
        // Longest starts at 32 so that short waves have room to grow: if the longest plain one
        // takes 10 seconds, the fuller one may still take nearly 42.
        float Count = 0, Longest = 32; // creatures, seconds
    };
    const auto measure = [](const StageWaves& waves) {
        Size size;
        for (const auto& wave : *waves.Played.Waves)
        {
            size.Count += static_cast<float>(wave->TotalSpawnCount());
            size.Longest = std::max(size.Longest, wave->OriginalWaveLength);
        }
        return size;
    };
    for (const StageData& stage : DataManager::GetStageDatas())
    {
        if (stage.Wave.empty())
            continue;
        const FieldData level = LevelSource::LevelOf(stage);
        const Size plain = measure(StageWaves::Of(stage, level, {}));
        const Size more = measure(StageWaves::Of(stage, level, swarm));
        // Well below the double that was asked for, because some kinds, such as the king above,
        // get no addition.
        EXPECT_GT(more.Count, 1.2f * plain.Count) << stage.UniqueID;
        EXPECT_LT(more.Longest, plain.Longest + 10) << stage.UniqueID;
    }
}

TEST(Waves, AreMultipliedWhereTheyNeverEnd)
{
    DataManager::Init();
    const StageData& stage = *DataManager::GetStageData("SunkenCourt");
    const FieldData level = LevelSource::LevelOf(stage);
    const auto count = [&](float more) {
        GameStats stats;
        stats.Add(StatType::SpawnCount, {more, 0});
        // Made anew for each count, so that both start from the same state and differ only in
        // SpawnCount. It has to stay alive while endless works with its parts.
        StageWaves waves = StageWaves::Of(stage, level, stats);
        EndlessWaves endless(waves.Generator, waves.Original, waves.Difficulty, 0);
        int sum = 0;
        for (int i = 0; i < 30; ++i)
            sum += endless.MakeNext()->TotalSpawnCount();
        return sum;
    };
    EXPECT_GT(count(1), 1.5f * static_cast<float>(count(0)));
}

TEST(Waves, WrittenOnesTakeTheTimeOfWhoeverLandAdds)
{
    DataManager::Init();
    StageWaveData written;
    written.Waves.emplace();
    written.Waves->push_back(WaveOf(1, {GroupOf(UnitType::Golem, 3, 1)}));
    AuthoredWaves::MakePlayable(written, {});
    WaveConditions at;
    at.AdditionalUnits[UnitType::Dwarf].Count = 24;
    const auto waves = WaveGenerator(1, at).GenerateWaves(1, written);
    // The golems take 3 * 1 seconds and the 24 dwarves 0.2 each, so the length becomes 3 + 4.8 =
    // 7.8.
    EXPECT_NEAR(waves[0]->OriginalWaveLength, 3 + 24 * 0.2f, 0.01f);
}

TEST(Waves, HurryWhatWasAddedWhenTheyGetTooLong)
{
    // Ten warriors at 3 seconds nearly fill the wave by themselves, so the time has to be won from
    // the dwarves and the pause.
    const auto wave = WaveOf(1, {GroupOf(UnitType::Warrior, 10, 3)});
    wave->Spawns.push_back(MakeAdditionalGroup(UnitType::Dwarf, {20, 0}, 0));
    wave->PostDelay = 20;
    AuthoredWaves::LimitLength(*wave);
    // Only the added group is hurried and the written one keeps its pace. The pause shrinks as
    // well, until it makes 35 seconds together with the groups.
    EXPECT_NEAR(wave->Spawns[1].Interval, 0.1f, 0.001f);
    EXPECT_NEAR(wave->Spawns[0].Interval, 3, 0.001f);
    EXPECT_NEAR(wave->PostDelay + wave->WaveLength(), 35, 0.01f);
}

// From outside come routes that the level lacks, and groups that begin at given times.
TEST(Waves, CanBePlayedWhateverTheirMakerWrote)
{
    SpawnData late = GroupOf(UnitType::Knight, 1), lost = GroupOf(UnitType::Warrior, 2);
    late.TimeOffset = 5;
    lost.Route = 77;
    StageWaveData waves;
    waves.Waves = {WaveOf(1, {late, lost})};
    // Given empty conditions, which know nothing of route 77, so the lost group is moved to route
    // 0.
    AuthoredWaves::MakePlayable(waves, {});
    int count = 0;
    for (const SpawnData& group : waves.Waves->front()->Spawns)
    {
        // Below zero means that no time is given, so the group takes its turn in the order of the
        // list.
        EXPECT_LT(group.TimeOffset, 0);
        EXPECT_EQ(group.Route, 0);
        count += group.ReleaseCount();
    }
    // Repairing a group must not drop it: 1 knight and 2 warriors are still there.
    EXPECT_EQ(count, 3);
}

TEST(Waves, GoOnWithoutEndAndGetStronger)
{
    DataManager::Init();
    WaveGenerator generator(5, {});
    StageWaveData played;
    played.AllowedUnitTypes = {UnitType::Peasant, UnitType::Warrior, UnitType::Boss_Frog};
    // The last argument is the wave already reached, so the first new one is 13.
    EndlessWaves endless(generator, played, 1, 12);
    const auto first = endless.MakeNext();
    EXPECT_EQ(first->Wave, 13);
    std::shared_ptr<WaveData> last;
    for (int wave = 0; wave < 60; ++wave)
    {
        last = endless.MakeNext();
        EXPECT_FALSE(last->Spawns.empty());
        // The boss is among the allowed types and still must not appear in an endless wave.
        EXPECT_EQ(CountIn(*last, UnitType::Boss_Frog), 0);
    }
    EXPECT_GT(last->TotalSpawnCount(), first->TotalSpawnCount());
}

// A victory is no reason to send fewer.
TEST(Waves, GoOnAsTheyWereWhenABattleIsPlayedOn)
{
    DataManager::Init();
    constexpr float Difficulty = 6;
    StageWaveData played;
    played.AllowedUnitTypes = {UnitType::Peasant, UnitType::Warrior, UnitType::Knight,
                               UnitType::Priest};
    WaveGenerator generator(5, {});
    const auto waves = generator.GenerateWaves(Difficulty, played);
    // Measures a wave by the experience it brings, since a few strong creatures can outweigh a
    // crowd. A group with several Types counts each of them; one without falls back on its Type.
    const auto worth = [](const WaveData& wave) {
        int sum = 0;
        for (const SpawnData& group : wave.Spawns)
            for (UnitType type : group.Types.value_or(std::vector{group.Type}))
                sum += EnemyData::Of(type).Exp * group.ReleaseCount();
        return sum;
    };
    EndlessWaves endless(generator, played, Difficulty, static_cast<int>(waves.size()));
    // The last regular wave is the measure for all that follows.
    const int last = worth(*waves.back());
    int first = 0, later = 0;
    for (int wave = 0; wave < 5; ++wave)
        first += worth(*endless.MakeNext());
    for (int wave = 0; wave < 15; ++wave)
        later = worth(*endless.MakeNext());
    // A small drop is allowed: if the last wave was worth 300, the average has to be above 200.
    EXPECT_GT(first / 5, last * 2 / 3);
    EXPECT_GT(later, last);

    played.MaxWaveCount = 10; // who had to bear fewer goes on as strongly
    WaveGenerator shorter(5, {});
    EXPECT_EQ(shorter.GenerateWaves(Difficulty, played).size(), 10u);
    // Ten waves climb to the same final experience as the full number, so the limit makes the rise
    // steeper instead of stopping it early.
    EXPECT_EQ(shorter.LastExperience(), generator.LastExperience());
}

TEST(Map, LetsFewPlainKindsComeWhereItIsEasy)
{
    const auto easy = Map::GenerateAllowedUnitTypes(1, 3);
    EXPECT_EQ(easy.size(), 6u);
    // The same arguments must give the same kinds in the same order.
    EXPECT_EQ(easy, Map::GenerateAllowedUnitTypes(1, 3));
    const auto hard = Map::GenerateAllowedUnitTypes(20, 3);
    EXPECT_EQ(std::count(hard.begin(), hard.end(), UnitType::Peasant), 0);
    // A set drops repeats, so equal sizes mean that no kind is listed twice.
    EXPECT_EQ(std::set<UnitType>(hard.begin(), hard.end()).size(), hard.size());
}
