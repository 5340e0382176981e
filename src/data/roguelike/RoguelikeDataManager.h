// The catalog of runs: kits, stages, relics, the run's shop, and the patterns of its waves.
#pragma once

#include "data/progress/ShopItemData.h"
#include "data/roguelike/RelicItemData.h"
#include "data/roguelike/RoguelikeKitData.h"
#include "data/roguelike/RoguelikeWaveData.h"
#include "engine/math/Random.h"

#include <map>
#include <memory>
#include <span>

// The shelves from which a run's traps are drawn.
ENUM(RoguelikeTrapCategory, Damage_Wall, Damage_Floor, Versatile, Utility);

class RoguelikeDataManager
{
public:
    static void Init(); // reads the tables once
    static void Clear();

    static const RoguelikeKitData* GetRoguelikeKitData(std::string_view index);
    static std::vector<const RoguelikeKitData*> GetAllRoguelikeKitData();
    static std::vector<const RoguelikeKitData*>
    GetUnlockedRoguelikeKits(const PlayerProgress& progress);

    using StagePool = std::vector<const RoguelikeStagePoolData*>;
    static const RoguelikeStagePoolData* GetRoguelikeStagePoolData(std::string_view stageID);
    static StagePool GetAllRoguelikeStagePoolData();

    // Stages that are too easy stay in and are made up for with runes.
    static StagePool GetFilteredRoguelikeStagePool(int maxDifficulty,
                                                   std::span<const std::string> excludeStageIDs);
    static int CalculateRuneCompensation(const RoguelikeStagePoolData& stage,
                                         int rangeMinDifficulty);
    struct SelectedStage
    {
        const RoguelikeStagePoolData* Stage;
        int RuneCompensation;
    };
    static std::vector<SelectedStage>
    SelectRoguelikeStages(int count, int minDifficulty, int maxDifficulty,
                          std::span<const std::string> excludeStageIDs, Random& random);

    // Each stage of a run has patterns of its own; the builder of its waves chooses them first.
    static void UseRoguelikeWaveDataForStage(int stageNumber);
    static int RoguelikeMinWaveTier();
    static int RoguelikeMaxWaveTier();
    static const RoguelikeWaveData* GetRoguelikeWavePattern(std::string_view name);
    static std::vector<const RoguelikeWaveData*> GetAllRoguelikeWaveData();
    static std::vector<const RoguelikeWaveData*>
    GetRoguelikeWaveDataByCategory(RoguelikeWaveCategory category);
    static const RoguelikeWaveData* GetRandomRoguelikeWaveData(RoguelikeWaveCategory category,
                                                               int tier, Random& random);

    // What a run may still be offered: without the traps it owns, and without the harvester once
    // the blessing of Midas does its work.
    static OrderedMap<RoguelikeTrapCategory, std::vector<TrapType>>
    GetRoguelikeAvailableTrapPerCategory(std::span<const TrapType> owned, bool hasBlessingOfMidas);

    static const RelicItemData* GetRelicItemData(std::string_view index);
    static const OrderedMap<std::string, RelicItemData>* GetRelicItemDatas();
    static std::vector<const RelicItemData*> GetRelicItemDatas(RuneRarityType rarityType);

    static const ShopItemData* GetShopItemData(std::string_view typeName);
    static const OrderedMap<std::string, ShopItemData>* GetShopItemDatas();
    static std::vector<const ShopItemData*> GetShopItemDatas(ShopItemData::CategoryType category);

private:
    struct WavePatterns
    {
        OrderedMap<std::string, RoguelikeWaveData> Patterns;
        int MinTier = 1, MaxTier = 3;
    };
    RoguelikeDataManager();
    void LoadWavePatterns();

    static std::unique_ptr<RoguelikeDataManager> _instance;

    OrderedMap<std::string, RoguelikeKitData> _roguelikeKitData;
    OrderedMap<std::string, RoguelikeStagePoolData> _roguelikeStagePoolData;
    OrderedMap<std::string, RelicItemData> _relicItemData;
    OrderedMap<std::string, ShopItemData> _roguelikeShopItemData;
    std::map<int, WavePatterns> _wavePatterns; // by the stage from which on they serve
    const WavePatterns _none;
    const WavePatterns* _current = &_none;
};
