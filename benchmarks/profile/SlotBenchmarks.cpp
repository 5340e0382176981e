/*
 * Builds a profile slot as full as a very long game would leave it and times how long one save of
 * it holds up the caller. The storage folder, encryption and game data are set up first, then the
 * slot is filled and saved once before the clock runs. Each timed round changes a few numbers and
 * saves; the flush that follows is kept off the clock. At the end the size of the written parts is
 * reported and the folder removed.
 */
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "engine/storage/Files.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/ProfileParts.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

namespace
{
// The argument shifts only MaxEXP, so records differ in a single figure: 12 gives 123468.
StageClearInfo RecordOf(int stage)
{
    StageClearInfo info;
    info.Gem = 3;
    info.MaxEXP = 123456 + stage;
    info.MaxEXPMultiplier = 3.17f;
    info.ClearCount = 40;
    info.MaxTotalDamageDealt = 9'876'543'210;
    for (DifficultyType rune : GameConstants::AllRunes)
        info.ClearRunesHistory[rune] = info.ClearRunes[rune] = 5;
    return info;
}

// After three hundred hours: every stage won with all runes, hundreds of maps by other players and
// from tokens, a full world, all presets, and a run before its last battle.
void PlayForThreeHundredHours(UserProfile& slot)
{
    for (const StageData& stage : DataManager::GetStageDatas())
    {
        slot.Game.StageClearInfo[stage.UniqueID] = RecordOf(1);
        for (int key = 0; key < 10; ++key)
            slot.Stat.AddStageCommonStat(stage.UniqueID, static_cast<StageCommonStatKey>(key), 999);
    }
    // Each map adds one entry to RandomStages and two clear records under different keys, so 300
    // maps make 600 records.
    for (int map = 0; map < 300; ++map)
    {
        RandomStageInfo info;
        info.RandomSeed = map;
        info.CustomName = "The Forgotten Depths of Somebody";
        slot.Game.RandomStages.push_back(info);
        slot.Game.StageClearInfo["Random" + std::to_string(map) + "_12"] = RecordOf(map);
        slot.Game.CustomStageClearInfo["Map-" + std::to_string(map)] = RecordOf(map);
    }
    for (auto& row : slot.Stat.TrapStats)
        row.assign(row.size(), 123'456'789);
    for (auto& row : slot.Stat.UnitDeathStats)
        row.assign(row.size(), 1'234'567);
    // Fills a block of 20 by 20 without overlaps, from 5 to 24 both ways: tile 43 lies at 7, 8.
    for (int tile = 0; tile < 400; ++tile)
        slot.Belongings().TileInfos.push_back(
            {WorldMapTileType::Forest, 5 + tile / 20, 5 + tile % 20});
    for (int card = 0; card < 200; ++card)
        slot.World.GiveCard({.TileType = WorldMapTileType::River});

    slot.Stage.Run.Begin("warden", 20);
    for (int stage = 0; stage < RoguelikeRun::StageCount; ++stage)
    {
        WorldMapTileItem card;
        card.StageUniqueID = "Respite";
        slot.Stage.Run.SetNextStage(card, stage);
        for (int relic = 0; relic < 10; ++relic)
            slot.Stage.Run.AddRelicItem("Common_SecondChance");
    }
    // CreateFromCurrentProfile takes no slot, so a current profile has to be set up before the
    // presets are made.
    UserProfile::InitForTitle();
    for (int preset = 0; preset < GameConstants::PresetSlotCount; ++preset)
        slot.Game.BuildDatas[preset] = *GamePresetData::CreateFromCurrentProfile();
}
} // namespace

// What a frame feels of a late slot's save: at most 2 ms.
static void SaveSlot(benchmark::State& state)
{
    // The process id keeps runs at the same time out of each other's folder.
    const auto folder =
        std::filesystem::temp_directory_path() / ("tarnholt-slots-" + std::to_string(getpid()));
    Files::SetPersistentFolder(folder);
    UserProfile::SetEncryption(true);
    DataManager::Init();
    {
        // The inner block ends the slot's life before its folder is deleted.
        UserProfile slot(0);
        PlayForThreeHundredHours(slot);
        slot.Save();
        for (auto _ : state)
        {
            // Campaign, run and world each change, so no round saves the same state as the one
            // before.
            ++slot.Campaign.Gems;
            ++slot.Stage.Run.Gold;
            slot.World.EarnShopGold(1);
            slot.Save();

            // Finishing the write here keeps it out of the measured time and stops it from piling
            // up into the next round.
            state.PauseTiming();
            SaveFile::Flush();
            state.ResumeTiming();
        }
        std::size_t size = 0;
        // Counts the text of the parts without their names, in units of 1000 bytes.
        for (const auto& [name, text] : slot.Parts.Write())
            size += text.size();
        state.counters["KB"] = static_cast<double>(size) / 1000;
    }
    Files::Delete(folder);
}
BENCHMARK(SaveSlot)->Unit(benchmark::kMillisecond);
