/*
 * Loads the kits, stages, relics, shop goods and wave patterns of the runs into one instance and
 * answers questions about them. Init must come first: without an instance, lookups of records give
 * null or empty lists. The records are handed out as pointers into the instance's maps, which end
 * with Clear. Wave queries read only the patterns that _current points to, which
 * UseRoguelikeWaveDataForStage chooses for a stage. Random choices draw from the Random that the
 * caller passes in.
 */
#include "data/roguelike/RoguelikeDataManager.h"

#include "data/DataManager.h"
#include "data/Tables.h"
#include "data/roguelike/RelicName.h"
#include "data/utilities/PickByWeight.h"
#include "engine/core/Contains.h"
#include "engine/core/Log.h"
#include "engine/core/ParseNumber.h"

#include <algorithm>
#include <cmath>

namespace
{
struct TrapCategory
{
    RoguelikeTrapCategory Category;
    std::vector<TrapType> Traps;
};

const std::vector<TrapCategory>& TrapCategories()
{
    using enum TrapType;
    // Built on the first call. A trap that stands in none of these lists is never offered by
    // GetRoguelikeAvailableTrapPerCategory.
    static const std::vector<TrapCategory> categories = {
        {RoguelikeTrapCategory::Damage_Wall, {Dart, Bolt, Inferno, Axe, Arcane, Beam, Chakram}},
        {RoguelikeTrapCategory::Damage_Floor, {Spike, Poison, Grind, Lightning}},
        {RoguelikeTrapCategory::Versatile, {Harpoon, Spin, Spawner_Demon, Push, Spring, Blackhole}},
        {RoguelikeTrapCategory::Utility, {Chain, Barricade, Harvester, Tar, Lure, Wind}}};
    return categories;
}

template <class Map> auto ValuesOf(const Map& map)
{
    // The pointer type follows the map: a const map gives pointers to const, which is what
    // std::as_const at the callers is for.
    std::vector<decltype(&map.begin()->Value)> values;
    for (const auto& entry : map)
        values.push_back(&entry.Value);
    return values;
}

template <class Map, class Test> auto ValuesWhere(const Map& map, Test test)
{
    auto values = ValuesOf(map);
    std::erase_if(values, [&](const auto* value) { return !test(*value); });
    return values;
}

// Lists become maps by a key of their records; a later record takes the place of an earlier one.
template <class T>
OrderedMap<std::string, T> ReadByKey(const std::string& table, std::string T::*key)
{
    OrderedMap<std::string, T> map;
    // A missing table gives an empty map instead of a failure, and a record with an empty key is
    // dropped.
    if (Tables::Find(table))
        for (T& record : Tables::Read<std::vector<T>>(table))
            if (!(record.*key).empty())
                map[record.*key] = std::move(record);
    return map;
}
} // namespace

std::unique_ptr<RoguelikeDataManager> RoguelikeDataManager::_instance;

void RoguelikeDataManager::Init()
{
    // A second call keeps what is loaded; to load anew, Clear must come first. If the constructor
    // throws, _instance stays null.
    if (!_instance)
        _instance.reset(new RoguelikeDataManager);
}

void RoguelikeDataManager::Clear() { _instance.reset(); }

RoguelikeDataManager::RoguelikeDataManager()
    : _roguelikeKitData(ReadByKey("RoguelikeKitData", &RoguelikeKitData::Index)),
      _roguelikeStagePoolData(
          ReadByKey("RoguelikeStageData", &RoguelikeStagePoolData::StageUniqueID))
{
    // Gathers the faults of the relic table, so that the loops can run to the end before
    // ThrowErrors reports them.
    Reading faults("tables/RelicItemData.json");
    for (RelicItemData& relic : Tables::Read<std::vector<RelicItemData>>("RelicItemData"))
    {
        Reading::Step step(faults, relic.Index);
        if (relic.Index.empty())
            faults.Fail("a relic has no index");
        else if (_relicItemData.Contains(relic.Index))
            faults.Fail("there is another relic of this index");
        for (const StatMap& values : relic.Values)
            CheckStatKeys(values, faults);
        _relicItemData[relic.Index] = std::move(relic);
    }
    // Catches at startup a name that rules may use but that has no record. The reverse, a record
    // that isn't in RelicName::All, is accepted.
    for (std::string_view relic : RelicName::All)
        if (!_relicItemData.Contains(relic))
            faults.Fail("'" + std::string(relic) + "' is missing, which a rule asks for");
    faults.ThrowErrors();

    _roguelikeShopItemData =
        Tables::Read<OrderedMap<std::string, ShopItemData>>("RoguelikeShopItemData");
    // ShopItemData::Describe doesn't bind Type, yet Name and Desc are built from it, so the key of
    // the map is copied in.
    for (auto& [key, item] : _roguelikeShopItemData)
        item.Type = key;
    LoadWavePatterns();
}

// ---------------------------------------------------------------------------------------- kits

const RoguelikeKitData* RoguelikeDataManager::GetRoguelikeKitData(std::string_view index)
{
    return _instance ? _instance->_roguelikeKitData.Find(index) : nullptr;
}

std::vector<const RoguelikeKitData*> RoguelikeDataManager::GetAllRoguelikeKitData()
{
    return _instance ? ValuesOf(std::as_const(_instance->_roguelikeKitData))
                     : std::vector<const RoguelikeKitData*>{};
}

std::vector<const RoguelikeKitData*>
RoguelikeDataManager::GetUnlockedRoguelikeKits(const PlayerProgress& progress)
{
    auto kits = GetAllRoguelikeKitData();
    // A kit without a condition stays, as it is open from the start.
    std::erase_if(kits, [&](const RoguelikeKitData* kit) {
        return kit->UnlockCondition && !kit->UnlockCondition->IsUnlocked(progress);
    });
    return kits;
}

// -------------------------------------------------------------------------------------- stages

const RoguelikeStagePoolData*
RoguelikeDataManager::GetRoguelikeStagePoolData(std::string_view stageID)
{
    return _instance ? _instance->_roguelikeStagePoolData.Find(stageID) : nullptr;
}

RoguelikeDataManager::StagePool RoguelikeDataManager::GetAllRoguelikeStagePoolData()
{
    return _instance ? ValuesOf(std::as_const(_instance->_roguelikeStagePoolData)) : StagePool{};
}

RoguelikeDataManager::StagePool
RoguelikeDataManager::GetFilteredRoguelikeStagePool(int maxDifficulty,
                                                    std::span<const std::string> excludeStageIDs)
{
    auto pool = GetAllRoguelikeStagePoolData();
    // Only the upper bound filters. Stages that are too easy remain, and CalculateRuneCompensation
    // makes up for them with runes.
    std::erase_if(pool, [&](const RoguelikeStagePoolData* stage) {
        return stage->BaseDifficulty > maxDifficulty ||
               Contains(excludeStageIDs, stage->StageUniqueID);
    });
    return pool;
}

int RoguelikeDataManager::CalculateRuneCompensation(const RoguelikeStagePoolData& stage,
                                                    int rangeMinDifficulty)
{
    constexpr float DifficultyPerRune = 2.5f;
    const int missing = rangeMinDifficulty - stage.BaseDifficulty;
    // A stage that reaches the lower end of the range gets no runes, even if its MinRuneCount is
    // above 0.
    if (missing < 1)
        return 0;
    // For a stage of difficulty 10 where the range starts at 16, 6 / 2.5 = 2.4 is rounded up to 3
    // runes. The stage's own bounds come last: with a MaxRuneCount of 2 it gets 2.
    const int runes = static_cast<int>(std::ceil(static_cast<float>(missing) / DifficultyPerRune));
    return runes < stage.MinRuneCount ? stage.MinRuneCount : std::min(runes, stage.MaxRuneCount);
}

std::vector<RoguelikeDataManager::SelectedStage>
RoguelikeDataManager::SelectRoguelikeStages(int count, int minDifficulty, int maxDifficulty,
                                            std::span<const std::string> excludeStageIDs,
                                            Random& random)
{
    std::vector<SelectedStage> selected;
    auto pool = GetFilteredRoguelikeStagePool(maxDifficulty, excludeStageIDs);
    // Draws without putting back, so a stage comes up once at most; when the pool runs dry, the
    // result is shorter than count.
    while (std::ssize(selected) < count && !pool.empty())
    {
        const auto* stage = PickByWeight(pool, &RoguelikeStagePoolData::SelectionWeight, random);
        selected.push_back({stage, CalculateRuneCompensation(*stage, minDifficulty)});
        std::erase(pool, stage);
    }
    return selected;
}

// --------------------------------------------------------------------------------------- waves

// "RoguelikeWaveData" serves where no stage has patterns of its own, "RoguelikeWaveData_L3" from
// the third stage on.
void RoguelikeDataManager::LoadWavePatterns()
{
    constexpr std::string_view General = "RoguelikeWaveData", OfStage = "RoguelikeWaveData_L";
    for (const std::string& table : Tables::In(""))
    {
        // "RoguelikeWaveData_L3" gives 3, and a name without that beginning gives 0. If what
        // follows the L isn't a number, the table is skipped.
        const auto stage = table.starts_with(OfStage)
                               ? ParseNumber<int>(std::string_view(table).substr(OfStage.size()))
                               : std::optional(0);
        // The test for General is still needed, as unrelated tables got 0 above, too.
        if (!table.starts_with(General) || !stage)
            continue;
        const auto list = Tables::Read<std::vector<RoguelikeWaveData>>(table);
        WavePatterns& patterns = _wavePatterns[*stage];
        // minmax must not be given an empty list; the tiers are then left as they are.
        if (!list.empty())
        {
            const auto [least, most] = std::ranges::minmax(list, {}, &RoguelikeWaveData::Tier);
            patterns.MinTier = least.Tier;
            patterns.MaxTier = most.Tier;
        }
        // A pattern without a name can't be looked up and is not kept, though its tier has counted
        // above.
        for (const RoguelikeWaveData& pattern : list)
            if (!pattern.Name.empty())
                patterns.Patterns[pattern.Name] = pattern;
    }
}

void RoguelikeDataManager::UseRoguelikeWaveDataForStage(int stageNumber)
{
    if (!_instance || _instance->_wavePatterns.empty())
        return;
    const auto& all = _instance->_wavePatterns;
    // Finds the last key that isn't above the stage: with keys 0 and 3, stage 2 uses 0 and stage 5
    // uses 3. If even the first key is above it, that first one serves; it exists because the map
    // isn't empty here.
    const auto next = all.upper_bound(std::max(stageNumber, 1));
    _instance->_current = next == all.begin() ? &next->second : &std::prev(next)->second;
}

int RoguelikeDataManager::RoguelikeMinWaveTier()
{
    // Without an instance the defaults of WavePatterns answer.
    return _instance ? _instance->_current->MinTier : WavePatterns().MinTier;
}
int RoguelikeDataManager::RoguelikeMaxWaveTier()
{
    return _instance ? _instance->_current->MaxTier : WavePatterns().MaxTier;
}

const RoguelikeWaveData* RoguelikeDataManager::GetRoguelikeWavePattern(std::string_view name)
{
    return _instance ? _instance->_current->Patterns.Find(name) : nullptr;
}

std::vector<const RoguelikeWaveData*> RoguelikeDataManager::GetAllRoguelikeWaveData()
{
    return _instance ? ValuesOf(_instance->_current->Patterns)
                     : std::vector<const RoguelikeWaveData*>{};
}

std::vector<const RoguelikeWaveData*>
RoguelikeDataManager::GetRoguelikeWaveDataByCategory(RoguelikeWaveCategory category)
{
    auto patterns = GetAllRoguelikeWaveData();
    std::erase_if(patterns, [&](const auto* pattern) { return pattern->Category != category; });
    return patterns;
}

const RoguelikeWaveData*
RoguelikeDataManager::GetRandomRoguelikeWaveData(RoguelikeWaveCategory category, int tier,
                                                 Random& random)
{
    const auto patterns = GetRoguelikeWaveDataByCategory(category);
    // Looks for the tier itself first, then for those one below or above alike: for tier 4,
    // patterns of tiers 3 and 5 go into one draw. Farther ones are never used, so callers must
    // expect null.
    for (int distance : {0, 1})
    {
        // A copy, since erase_if shrinks it and the second round needs the full list.
        auto near = patterns;
        std::erase_if(
            near, [&](const auto* pattern) { return std::abs(pattern->Tier - tier) != distance; });
        if (!near.empty())
            return random.Item(near);
    }
    // A category that has no patterns at all gives null without a warning.
    if (!patterns.empty())
        LogWarning("No wave pattern found for category: {}, tier: {}", NameOf(category), tier);
    return nullptr;
}

// --------------------------------------------------------------------------------------- goods

OrderedMap<RoguelikeTrapCategory, std::vector<TrapType>>
RoguelikeDataManager::GetRoguelikeAvailableTrapPerCategory(std::span<const TrapType> owned,
                                                           bool hasBlessingOfMidas)
{
    OrderedMap<RoguelikeTrapCategory, std::vector<TrapType>> available;
    for (const auto& [category, traps] : TrapCategories())
    {
        // list refers to the copy within available, so erasing leaves the shared categories as
        // they are. A category whose traps are all gone keeps its entry, with an empty list.
        auto& list = available[category] = traps;
        std::erase_if(list, [&](TrapType trap) {
            return !DataManager::IsBuildable(trap) || Contains(owned, trap) ||
                   (hasBlessingOfMidas && trap == TrapType::Harvester);
        });
    }
    return available;
}

const RelicItemData* RoguelikeDataManager::GetRelicItemData(std::string_view index)
{
    return _instance ? _instance->_relicItemData.Find(index) : nullptr;
}
const OrderedMap<std::string, RelicItemData>* RoguelikeDataManager::GetRelicItemDatas()
{
    // Null means that nothing is loaded, unlike an empty map.
    return _instance ? &_instance->_relicItemData : nullptr;
}
std::vector<const RelicItemData*> RoguelikeDataManager::GetRelicItemDatas(RuneRarityType rarityType)
{
    if (!_instance)
        return {};
    // The pointers come in the map's order; the list is empty when no relic has that rarity.
    return ValuesWhere(std::as_const(_instance->_relicItemData),
                       [=](const RelicItemData& relic) { return relic.RarityType == rarityType; });
}

const ShopItemData* RoguelikeDataManager::GetShopItemData(std::string_view typeName)
{
    return _instance ? _instance->_roguelikeShopItemData.Find(typeName) : nullptr;
}
const OrderedMap<std::string, ShopItemData>* RoguelikeDataManager::GetShopItemDatas()
{
    return _instance ? &_instance->_roguelikeShopItemData : nullptr;
}
std::vector<const ShopItemData*>
RoguelikeDataManager::GetShopItemDatas(ShopItemData::CategoryType category)
{
    if (!_instance)
        return {};
    return ValuesWhere(std::as_const(_instance->_roguelikeShopItemData),
                       [=](const ShopItemData& item) { return item.Category == category; });
}
