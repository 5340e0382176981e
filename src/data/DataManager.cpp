/*
 * Reads the game's tables into one Catalog and answers lookups from it. Init fills a new Catalog
 * aside and puts it into _catalog only when Load has gone through, so a faulty table leaves no
 * half filled one behind. While there is none, All hands out an empty Catalog, so that lookups by
 * key find nothing. Pointers and references given out lead into the Catalog, and Clear ends them.
 * Levels are counted with two LevelTables, one for the player and one for runs.
 */
#include "data/DataManager.h"

#include "data/GameConstants.h"
#include "data/Tables.h"
#include "data/TextKeys.h"
#include "data/progress/DifficultyData.h"
#include "data/progress/KillStreakData.h"
#include "data/progress/ProgressData.h"
#include "data/progress/RuneItem.h"
#include "data/progress/SigilData.h"
#include "data/progress/SkillData.h"
#include "data/progress/UserLevelData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/stages/StageData.h"
#include "data/stages/StageMissionData.h"
#include "data/stages/TilesetData.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "data/units/EnemyData.h"
#include "data/utilities/PickByWeight.h"
#include "data/world/WorldMapBuildingData.h"
#include "data/world/WorldMapTileData.h"
#include "data/world/WorldMapTileItem.h"
#include "engine/core/Log.h"
#include "engine/storage/Resources.h"

#include <algorithm>
#include <filesystem>
#include <set>

// Load fills it once and afterwards it is only read, except for RoguelikeMissions, which grows
// while the game asks for groups.
struct DataManager::Catalog
{
    OrderedMap<TrapType, TrapData> Traps;
    OrderedMap<ConsumableTrapType, ConsumableTrapData> Consumables;
    std::set<std::string> Machines; // that have a template
    OrderedMap<UnitType, EnemyData> Enemies;
    std::vector<StageData> Stages, MapTokenStages;
    OrderedMap<std::string, StageMissionDataGroup> Missions;
    // Held by pointer, so that a group already handed out stays where it is when the map grows.
    OrderedMap<std::string, std::unique_ptr<StageMissionDataGroup>> RoguelikeMissions; // as asked
    OrderedMap<TrapType, UpgradeGroupData> UpgradeGroups;
    OrderedMap<ConsumableTrapType, ConsumableUpgradeGroupData> ConsumableUpgradeGroups;
    // UserLevels begins at level 1 and RoguelikeLevels at level 0; both reach up to
    // MaxConquerorLevel.
    LevelTable UserLevels, RoguelikeLevels;
    OrderedMap<std::string, TilesetData> Tilesets;
    OrderedMap<std::string, std::vector<ObstacleData>> Obstacles;
    OrderedMap<DifficultyType, DifficultyData> Difficulties;
    OrderedMap<SkillType, SkillData> Skills;
    OrderedMap<std::string, ConquerorSkillData> ConquerorSkills;
    OrderedMap<std::string, HeroSkillData> HeroSkills;
    OrderedMap<ScalableUpgradeType, ScalableUpgradeData> ScalableUpgrades;
    std::vector<std::string> Tips;
    OrderedMap<AchievementType, AchievementData> Achievements;
    OrderedMap<std::string, RuneItemData> RuneItems;
    OrderedMap<AnimaTrackType, KillStreakData> KillStreaks;
    OrderedMap<WorldMapTileType, WorldMapTileData> Tiles;
    OrderedMap<WorldMapBuildingType, WorldMapBuildingData> Buildings;
    OrderedMap<WorldMapSpellType, WorldMapSpellData> Spells;
    OrderedMap<std::string, SigilData> Sigils;
    OrderedMap<std::string, ShopItemData> ShopItems;

    void Load();

private:
    void LoadTraps();
    void LoadStages();
    void LoadLevels();
    void LoadTilesets();
    void LoadSkills();
    void LoadRunes();
    void LoadWorldMap();
};

// Null before Init and after Clear. The level functions test it themselves, since they need an
// answer even when there are no tables to count with.
std::unique_ptr<DataManager::Catalog> DataManager::_catalog;

// ------------------------------------------------------------------------------------- loading

namespace
{
// Lists that become maps: no two records may have the same key.
template <class T>
void ReadByKey(const std::string& table, std::string T::*key, OrderedMap<std::string, T>& map)
{
    // The loop goes on past a doubled key and ThrowErrors comes only at its end, so one attempt to
    // load looks at the whole table.
    Reading faults("tables/" + table + ".json");
    for (T& record : Tables::Read<std::vector<T>>(table))
    {
        if (map.Contains(record.*key))
            faults.Fail("'" + record.*key + "' is there twice");
        // The move is only a cast until the assignment runs, so the key is still whole when the
        // map is indexed with it.
        map[record.*key] = std::move(record);
    }
    faults.ThrowErrors();
}

template <class Map> void ReadTable(const std::string& table, Map& map)
{
    // The type of the map tells Tables::Read what to make of the table, so the same call also
    // serves the plain vectors of stages.
    map = Tables::Read<Map>(table);
}

// Checks the stat maps of all records of a table: the function hands them over one by one.
template <class Map, class Visit>
void CheckStats(const std::string& table, const Map& records, Visit visit)
{
    Reading faults("tables/" + table + ".json");
    for (const auto& [key, record] : records)
    {
        // Names the record in hand, so that a fault found by the visit can be told from those of
        // other records.
        Reading::Step step(faults, Format("{0}", key));
        visit(record, faults);
    }
    faults.ThrowErrors();
}
} // namespace

void DataManager::Catalog::Load()
{
    LoadTraps();
    ReadTable("EnemyData", Enemies);
    // NameAfter needs the key under which the enemy stands, so it runs over the finished map. The
    // other tables with a NameAfter are treated the same way.
    for (auto& [type, enemy] : Enemies)
        enemy.NameAfter(type);
    LoadStages();
    LoadLevels();
    LoadTilesets();
    LoadRunes();
    LoadSkills();

    // Only the text is kept. Tips that aren't VisibleOnPC are dropped here, so neither
    // GetRandomTip nor GetAllTips can bring them up.
    for (const TipData& tip : Tables::Read<std::vector<TipData>>("TipData"))
        if (tip.VisibleOnPC)
            Tips.push_back(tip.Text);
    ReadTable("AchievementData", Achievements);
    for (auto& [type, achievement] : Achievements)
        achievement.NameAfter(type);

    // Each track has a table of its own. One without levels stops the loading, so once loaded
    // every track listed here has at least one, Apprentice included, on which GetKillStreakData
    // falls back.
    for (auto track : {AnimaTrackType::Apprentice, AnimaTrackType::Brute, AnimaTrackType::Elite,
                       AnimaTrackType::Greed})
    {
        const std::string table(TableOf(track));
        KillStreaks[track] = Tables::Read<KillStreakData>(table);
        if (KillStreaks[track].LevelDatas.empty())
            throw std::runtime_error("tables/" + table + ".json: LevelDatas: must hold a level");
    }
    LoadWorldMap();
}

void DataManager::Catalog::LoadTraps()
{
    // With an error code, a folder that can't be opened gives a loop without turns instead of an
    // exception. Machines then stays empty, and IsBuildable says yes to DecorationBoulder alone.
    std::error_code missing;
    for (const auto& file : std::filesystem::recursive_directory_iterator(
             Resources::Root() / "templates/traps", missing))
        Machines.insert(file.path().stem().string());

    // A type without a table is passed over, not reported, so Traps may lack some types and
    // GetTrapData gives null for them.
    for (std::string_view name : NamesOf(TrapType{}).All())
        if (const std::string table = "Trap/TrapData_" + std::string(name); Tables::Find(table))
        {
            // The name comes from the list of TrapType itself, so the value is found and can be
            // used without a test.
            const TrapType type = *FindValue<TrapType>(name);
            TrapData& trap = Traps[type] = Tables::Read<TrapData>(table);
            trap.NameAfter(type);
        }

    ReadTable("ConsumableData", Consumables);
    for (auto& [type, consumable] : Consumables)
        consumable.NameAfter(type);

    // Serves both kinds of groups. The type is copied from the key into the group, so that a group
    // handed out by pointer still tells what it belongs to.
    const auto readGroups = [](const std::string& table, auto& groups) {
        ReadTable(table, groups);
        for (auto& [type, group] : groups)
        {
            group.Type = type;
            FillIn(group.Icon, "TrapIcons.{0}.0", type);
        }
    };
    readGroups("UpgradeData", UpgradeGroups);
    readGroups("ConsumableUpgradeData", ConsumableUpgradeGroups);
}

void DataManager::Catalog::LoadStages()
{
    ReadTable("StageData", Stages);
    ReadTable("StageDataForUniqueMapToken", MapTokenStages);
    // Stages from both lists get their texts by the same pattern: for the UniqueID "X" the name is
    // made from "@Map_X_Name".
    for (auto* stages : {&Stages, &MapTokenStages})
        for (StageData& stage : *stages)
        {
            FillIn(stage.Name, "@Map_{0}_Name", stage.UniqueID);
            FillIn(stage.Desc, "@Map_{0}_Desc", stage.UniqueID);
        }
    ReadByKey("StageMissionData", &StageMissionDataGroup::UniqueID, Missions);
}

// Only the slots stand in the table, at the levels where their number changes.
void DataManager::Catalog::LoadLevels()
{
    // These hold until the table names a first change. The counts are carried from level to level:
    // with entries at 1 and 10, levels 2 to 9 keep what level 1 has.
    constexpr int FirstSlotCount = 2, FirstSigilCount = 3;
    const auto authored = Tables::Read<OrderedMap<int, UserLevelData>>("UserLevelData");

    int slots = FirstSlotCount, sigils = FirstSigilCount;
    std::vector<UserLevelData> levels;
    levels.reserve(GameConstants::MaxConquerorLevel);
    for (int level = 1; level <= GameConstants::MaxConquerorLevel; ++level)
    {
        // Beyond MaxLevel the table isn't asked any more, so all the levels above it keep the
        // slots and sigils reached by then.
        const auto* change = level <= GameConstants::MaxLevel ? authored.Find(level) : nullptr;
        if (change)
        {
            slots = change->SlotCount;
            sigils = change->SigilCount;
        }
        auto& data = levels.emplace_back(UserLevelData::OfPlayer(level));
        data.SlotCount = slots;
        data.SigilCount = sigils;
    }
    UserLevels = LevelTable(1, std::move(levels));

    // The list was moved from, so it is set to a known empty state before it is filled again. The
    // counts aren't reset: each level of a run gets those that the loop above ended with, which is
    // why this loop must come second.
    levels = {};
    levels.reserve(GameConstants::MaxConquerorLevel + 1);
    for (int level = 0; level <= GameConstants::MaxConquerorLevel; ++level)
    {
        auto& data = levels.emplace_back(UserLevelData::OfRun(level));
        data.SlotCount = slots;
        data.SigilCount = sigils;
    }
    RoguelikeLevels = LevelTable(0, std::move(levels));
}

// Tileset_dungeon is the tileset "dungeon".
void DataManager::Catalog::LoadTilesets()
{
    for (const std::string& table : Tables::In("Tileset"))
    {
        // The key is what stands between the first underscore and the second, if there is one.
        // "Tileset_dungeon_a" and "Tileset_dungeon_b" would both give "dungeon", and the second of
        // them stops the loading.
        const auto underscore = table.find('_');
        if (underscore == table.npos)
            throw std::runtime_error("tables/" + table + ".json: the name needs a '_'");
        const std::string name = table.substr(underscore + 1);
        const std::string key = name.substr(0, name.find('_'));
        if (Tilesets.Contains(key))
            throw std::runtime_error("tables/" + table + ".json: there is another one of its name");
        Tilesets[key] = Tables::Read<TilesetData>(table);
    }
    // Here records may share a Type: they become the variants among which GetObstacleData draws.
    for (ObstacleData& obstacle : Tables::Read<std::vector<ObstacleData>>("ObstacleData"))
        Obstacles[obstacle.Type].push_back(std::move(obstacle));
}

void DataManager::Catalog::LoadRunes()
{
    ReadTable("DifficultyData", Difficulties);
    for (auto& [type, difficulty] : Difficulties)
    {
        difficulty.Type = type;
        // A difficulty that gives values only by level takes those of its first level as Values,
        // so whoever reads Values alone finds something there. This comes before the check, which
        // looks at both.
        if (difficulty.Values.Size() == 0 && !difficulty.LevelValues.empty())
            difficulty.Values = difficulty.LevelValues.front();
    }
    CheckStats("DifficultyData", Difficulties, [](const auto& difficulty, Reading& faults) {
        CheckStatKeys(difficulty.Values, faults, {"EXPMultiplier", "EXPToNextLevel"});
        for (const StatMap& level : difficulty.LevelValues)
            CheckStatKeys(level, faults, {"EXPMultiplier", "EXPToNextLevel"});
    });

    ReadByKey("RuneItemData", &RuneItemData::Index, RuneItems);
    // The name is always made from the index, whatever the table says: index "5" gives
    // "RuneItem_5_Name".
    for (auto& [index, rune] : RuneItems)
        rune.Name = "RuneItem_" + index + "_Name";

    ReadTable("ScalableUpgradeData", ScalableUpgrades);
    for (auto& [type, upgrade] : ScalableUpgrades)
        upgrade.NameAfter(type);
}

void DataManager::Catalog::LoadSkills()
{
    ReadTable("SkillData", Skills);
    for (auto& [type, skill] : Skills)
    {
        FillIn(skill.Name, "@Skill_{0}_Name", type);
        FillIn(skill.Description, "@Skill_{0}_Desc", type);
    }

    ReadTable("ConquerorSkillData", ConquerorSkills);
    for (auto& [key, skill] : ConquerorSkills)
        skill.SkillType = key;
    CheckStats("ConquerorSkillData", ConquerorSkills, [](const auto& skill, Reading& faults) {
        CheckStatKeys(skill.Values, faults);
        CheckStatKeys(skill.ValueIncrementPerLevel, faults);
    });

    ReadTable("HeroSkillData", HeroSkills);
    for (auto& [key, skill] : HeroSkills)
        skill.NameAfter(key);
}

void DataManager::Catalog::LoadWorldMap()
{
    ReadTable("WorldMapTileData", Tiles);
    for (auto& [type, tile] : Tiles)
        tile.TileType = type;
    CheckStats("WorldMapTileData", Tiles, [](const auto& tile, Reading& faults) {
        for (const StatMap* stats : {&tile.Values, &tile.GroupValues, &tile.RoguelikeGroupValues,
                                     &tile.GlobalValues, &tile.GlobalValueCaps})
            CheckStatKeys(*stats, faults, {GameConstants::StartingGoldBonusKey});
        // Not every tile has an Interaction; its two stat maps are checked only where there is
        // one.
        if (tile.Interaction)
        {
            CheckStatKeys(tile.Interaction->Values, faults);
            CheckStatKeys(tile.Interaction->ValueCapBonus, faults);
        }
    });

    ReadTable("WorldMapBuildingData", Buildings);
    for (auto& [type, building] : Buildings)
        building.BuildingType = type;
    CheckStats("WorldMapBuildingData", Buildings, [](const auto& building, Reading& faults) {
        CheckStatKeys(building.Values, faults, {GameConstants::StartingGoldBonusKey});
        CheckStatKeys(building.AdjacentBonusValues, faults);
    });

    ReadTable("WorldMapSpellData", Spells);
    for (auto& [type, spell] : Spells)
        spell.SpellType = type;

    // _catalog isn't set until Load is over, so whatever asks DataManager during this call gets
    // the empty Catalog, not the tables read above.
    RoguelikeDataManager::Init();

    ReadTable("SigilData", Sigils);
    for (auto& [key, sigil] : Sigils)
        sigil.SigilType = key;
    CheckStats("SigilData", Sigils,
               [](const auto& sigil, Reading& faults) { CheckStatKeys(sigil.Values, faults); });
    ReadTable("ShopItemData", ShopItems);
    for (auto& [key, item] : ShopItems)
        item.Type = key;
}

// A second call does nothing as long as a Catalog is there; to read the tables anew, Clear must
// come first.
void DataManager::Init()
{
    if (_catalog)
        return;
    auto catalog = std::make_unique<Catalog>();
    try
    {
        catalog->Load();
    }
    catch (...)
    {
        // RoguelikeDataManager keeps its data outside the Catalog. The unfinished Catalog goes
        // away by itself when the exception passes, but that data has to be cleared by hand before
        // the fault is passed on.
        RoguelikeDataManager::Clear();
        throw;
    }
    _catalog = std::move(catalog);
}

void DataManager::Clear()
{
    _catalog.reset();
    RoguelikeDataManager::Clear();
}

const DataManager::Catalog& DataManager::All()
{
    // Lasts until the program ends, so a reference taken before Init stays valid. It goes on
    // showing the empty Catalog though, even after Init, and has to be fetched again.
    static const Catalog empty;
    return _catalog ? *_catalog : empty;
}

// --------------------------------------------------------------------------------------- traps

const TrapData* DataManager::GetTrapData(TrapType type) { return All().Traps.Find(type); }

// The type's name with "Trap_" before it must be the name of a template file without its ending,
// as LoadTraps collected them. Whether the type has a TrapData isn't asked.
bool DataManager::IsBuildable(TrapType type)
{
    return type == TrapType::DecorationBoulder || // which is a thing of the level
           All().Machines.contains("Trap_" + std::string(NameOf(type)));
}

bool DataManager::IsBuildable(ConsumableTrapType type)
{
    return All().Machines.contains("Consumable_" + std::string(NameOf(type)));
}

const OrderedMap<TrapType, TrapData>& DataManager::GetTrapDatas() { return All().Traps; }

// Null for a type without data; otherwise the trap itself judges the index.
const CharmData* DataManager::GetTrapCharmData(TrapType type, int index)
{
    const TrapData* trap = GetTrapData(type);
    return trap ? trap->GetCharmData(index) : nullptr;
}

const ConsumableTrapData* DataManager::GetConsumableTrapData(ConsumableTrapType type)
{
    return All().Consumables.Find(type);
}
const UpgradeGroupData* DataManager::GetUpgradeGroupData(TrapType type)
{
    return All().UpgradeGroups.Find(type);
}
const ConsumableUpgradeGroupData*
DataManager::GetConsumableUpgradeGroupData(ConsumableTrapType type)
{
    return All().ConsumableUpgradeGroups.Find(type);
}

// ------------------------------------------------------------------- creatures, stages, ground

const EnemyData* DataManager::GetEnemyData(UnitType type) { return All().Enemies.Find(type); }

namespace
{
const StageData* FindStage(const std::vector<StageData>& stages, std::string_view uniqueID)
{
    // Goes through the list from the front, so of two stages with one id the first is found. An
    // empty id finds nothing, even if some stage has an empty one.
    const auto found = std::ranges::find(stages, uniqueID, &StageData::UniqueID);
    return found != stages.end() && !uniqueID.empty() ? &*found : nullptr;
}
} // namespace

const StageData* DataManager::GetStageData(std::string_view uniqueID)
{
    return FindStage(All().Stages, uniqueID);
}
const StageData* DataManager::GetStageDataForUniqueMapToken(std::string_view uniqueID)
{
    return FindStage(All().MapTokenStages, uniqueID);
}
const std::vector<StageData>& DataManager::GetStageDatas() { return All().Stages; }
const std::vector<StageData>& DataManager::GetStageDatasForUniqueMapToken()
{
    return All().MapTokenStages;
}

const StageMissionDataGroup* DataManager::GetStageMissionData(std::string_view uniqueID,
                                                              bool isRoguelikeMode)
{
    // Without a Catalog there is nowhere to keep a new group, so even a run then looks in the
    // empty Missions and gets null.
    if (!isRoguelikeMode || !_catalog)
        return All().Missions.Find(uniqueID);
    // Makes a group at the first asking, for any id, and gives the same one ever after until
    // Clear. This writes to the Catalog, so unlike a plain lookup it must not run on two threads
    // at once.
    auto& group = _catalog->RoguelikeMissions[uniqueID];
    if (!group)
        group = std::make_unique<StageMissionDataGroup>(
            StageMissionDataGroup{std::string(uniqueID), {{}}, {{}}, 0});
    return group.get();
}

const TilesetData* DataManager::GetTilesetData(std::string_view name)
{
    const auto& tilesets = All().Tilesets;
    // Only the name asked for is put in lower case, not the keys, so that part of a table's name
    // has to be in lower case to be found.
    if (const auto* found = tilesets.Find(InLowerCase(name)))
        return found;
    if (tilesets.Size() == 0)
    {
        LogError("[DataManager] There is no tilesets.");
        return nullptr;
    }
    // An unknown name gets the first tileset and a line in the log. Null comes back only if there
    // are no tilesets at all.
    const auto& first = *tilesets.begin();
    LogError("[DataManager] Tileset {} is not found. Fallback to {}", name, first.Key);
    return &first.Value;
}
std::vector<std::string> DataManager::GetTilesetNames() { return All().Tilesets.Keys(); }

const ObstacleData* DataManager::GetObstacleData(std::string_view typeName, Random& random)
{
    const auto* variants = All().Obstacles.Find(typeName);
    // All variants are drawn alike, without weights. A type that has none gives null and takes no
    // number from random.
    return variants && !variants->empty()
               ? &(*variants)[random.Next(static_cast<int>(variants->size()))]
               : nullptr;
}

const ObstacleData* DataManager::GetRandomObstacleData(const TilesetData& tileset, Random& random)
{
    float left = 0;
    for (const auto& [type, weight] : tileset.ObstacleTable)
        left += weight;
    // The ranges are handed out from the top down. With weights 3 and 1, left starts at 4 and
    // drops to 1 for the first, which thus owns 1 to 4, three quarters; the second owns 0 to 1. An
    // empty table gives null, as does a drawn type without variants.
    const float drawn = static_cast<float>(left * random.NextDouble());
    for (const auto& [type, weight] : tileset.ObstacleTable) // the first owns the top of the range
        if (drawn >= (left -= weight))
            return GetObstacleData(type, random);
    return nullptr;
}

// ------------------------------------------------------------------------------------ progress

const DifficultyData* DataManager::GetDifficultyData(DifficultyType type)
{
    return All().Difficulties.Find(type);
}
const RuneItemData* DataManager::GetRuneItemData(std::string_view name)
{
    return All().RuneItems.Find(name);
}
const ScalableUpgradeData* DataManager::GetScalableUpgradeData(ScalableUpgradeType type)
{
    return All().ScalableUpgrades.Find(type);
}
const AchievementData* DataManager::GetAchievementData(AchievementType type)
{
    return All().Achievements.Find(type);
}
const OrderedMap<AchievementType, AchievementData>& DataManager::GetAchievementDictionary()
{
    return All().Achievements;
}
const KillStreakData* DataManager::GetKillStreakData(AnimaTrackType track)
{
    const auto* found = All().KillStreaks.Find(track);
    // A track without a table is treated as Apprentice, so null comes back only while nothing is
    // loaded.
    return found ? found : All().KillStreaks.Find(AnimaTrackType::Apprentice);
}
const SigilData* DataManager::GetSigilData(std::string_view typeName)
{
    return All().Sigils.Find(typeName);
}
const OrderedMap<std::string, SigilData>& DataManager::GetSigilDatas() { return All().Sigils; }
const ShopItemData* DataManager::GetShopItemData(std::string_view typeName)
{
    return All().ShopItems.Find(typeName);
}
const OrderedMap<std::string, ShopItemData>& DataManager::GetShopItemDatas()
{
    return All().ShopItems;
}
std::vector<const ShopItemData*> DataManager::GetShopItemDatas(ShopItemData::CategoryType category)
{
    std::vector<const ShopItemData*> items;
    // The items stay in the order of the map, and the pointers lead into the Catalog, so the list
    // must not outlive Clear.
    for (const auto& [key, item] : All().ShopItems)
        if (item.Category == category)
            items.push_back(&item);
    return items;
}

const SkillData* DataManager::GetSkillData(SkillType type) { return All().Skills.Find(type); }
const SkillData* DataManager::GetSkillData(SkillTreeType treeType, int index)
{
    // Joins tree and index with an underscore and looks for a SkillType of that name. An index
    // beyond the tree makes a name that no type has, which gives null.
    const auto type = FindValue<SkillType>(Format("{0}_{1}", treeType, index));
    return type ? GetSkillData(*type) : nullptr;
}
const ConquerorSkillData* DataManager::GetConquerorSkillData(std::string_view skillType)
{
    return All().ConquerorSkills.Find(skillType);
}
const OrderedMap<std::string, ConquerorSkillData>& DataManager::GetConquerorSkillDatas()
{
    return All().ConquerorSkills;
}
const HeroSkillData* DataManager::GetHeroSkillData(std::string_view skillId)
{
    return All().HeroSkills.Find(skillId);
}
const OrderedMap<std::string, HeroSkillData>& DataManager::GetHeroSkillDatas()
{
    return All().HeroSkills;
}
std::vector<const HeroSkillData*> DataManager::GetHeroSkillDatas(HeroSkillOwnerType ownerType)
{
    std::vector<const HeroSkillData*> skills;
    for (const auto& [key, skill] : All().HeroSkills)
        if (skill.OwnerType == ownerType)
            skills.push_back(&skill);
    // Sorted by Order, then Tier within the same Order, then SkillId, so that skills equal in the
    // first two still come in a fixed order. The tie holds references, so no text is copied for a
    // comparison.
    std::ranges::sort(skills, {}, [](const HeroSkillData* skill) {
        return std::tie(skill->Order, skill->Tier, skill->SkillId);
    });
    return skills;
}

std::string DataManager::GetRandomTip(Random& random) { return random.Item(All().Tips); }
const std::vector<std::string>& DataManager::GetAllTips() { return All().Tips; }

// ----------------------------------------------------------------------------------- world map

const WorldMapTileData* DataManager::GetWorldMapTileData(WorldMapTileType type)
{
    return All().Tiles.Find(type);
}
const WorldMapBuildingData* DataManager::GetWorldMapBuildingData(WorldMapBuildingType type)
{
    return All().Buildings.Find(type);
}
const WorldMapSpellData* DataManager::GetWorldMapSpellData(WorldMapSpellType type)
{
    return All().Spells.Find(type);
}

namespace
{
// Takes any map of records with a RandomRewardWeight and gives pointers to them. A weight of 0 or
// less keeps a record out of the draw altogether.
template <class Map> auto RewardsAmong(const Map& records)
{
    std::vector<decltype(&records.begin()->Value)> rewards;
    for (const auto& [type, record] : records)
        if (record.RandomRewardWeight > 0)
            rewards.push_back(&record);
    return rewards;
}
} // namespace

const WorldMapTileData* DataManager::GetRandomWorldMapTileData(Random& random)
{
    return PickByWeight(RewardsAmong(All().Tiles), &WorldMapTileData::RandomRewardWeight, random);
}

const WorldMapBuildingData* DataManager::GetRandomWorldBuildingData(Random& random, bool didAscend)
{
    // The whole pool is kept beside the filtered copy. If Shop and Library were the only rewards,
    // taking them out would leave nothing to draw, and the whole pool is used after all.
    const auto all = RewardsAmong(All().Buildings);
    auto buildings = all;
    if (didAscend)
        std::erase_if(buildings, [](const WorldMapBuildingData* building) {
            return building->BuildingType == WorldMapBuildingType::Shop ||
                   building->BuildingType == WorldMapBuildingType::Library;
        });
    if (buildings.empty() && !all.empty())
    {
        LogWarning("[Ascension] Building reward pool empty after filtering; falling back to "
                   "default pool.");
        buildings = all;
    }
    return PickByWeight(buildings, &WorldMapBuildingData::RandomRewardWeight, random);
}

std::optional<WorldMapTileItem> DataManager::ShopItemTypeToTileItem(std::string_view itemIndex)
{
    constexpr std::string_view Unlock = "Unlock_";
    WorldMapTileItem card;
    // The first match wins, so an id that names both a relic and a spell becomes the relic. After
    // relics come "Unlock_" ids, then spells, buildings and tiles; an id that is none of these
    // gives no card.
    if (RoguelikeDataManager::GetRelicItemData(itemIndex))
        card.StringValue = itemIndex;
    else if (itemIndex.starts_with(Unlock))
    {
        // What follows the prefix says what is unlocked: "Unlock_X" becomes the spell Unlock with
        // "X" as its StringValue.
        card.SpellType = WorldMapSpellType::Unlock;
        card.StringValue = itemIndex.substr(Unlock.size());
    }
    else if (auto spell = FindValue<WorldMapSpellType>(itemIndex))
        card.SpellType = *spell;
    else if (auto building = FindValue<WorldMapBuildingType>(itemIndex))
        card.BuildingType = *building;
    else if (auto tile = FindValue<WorldMapTileType>(itemIndex))
        card.TileType = *tile;
    else
        return std::nullopt;
    return card;
}

// -------------------------------------------------------------------------------------- levels

namespace
{
// How far the experience, counted from a level on, has come within the level it has reached.
float ProgressWithin(const LevelTable& levels, std::int64_t exp, int from)
{
    const int level = levels.LevelAt(exp, from);
    const auto* data = levels.Find(level);
    // Adding the sum before the starting level puts the experience on the scale of the whole
    // table. If levels 1 and 2 need 100 and 200, then 150 counted from level 1 reaches level 2,
    // with 50 gained there and a progress of 0.25.
    const std::int64_t gained = exp + levels.SumBefore(from) - levels.SumBefore(level);
    // Past the end of the table, or with the last level filled, the bar is full. A level that
    // needs 0 ends here too, so the division below can't be by zero.
    if (!data || gained >= data->EXPToNextLevel)
        return 1;
    return static_cast<float>(gained) / static_cast<float>(data->EXPToNextLevel);
}
} // namespace

const UserLevelData* DataManager::GetUserLevelData(int level)
{
    return All().UserLevels.Find(level);
}

int DataManager::CalcCurrentLevel(std::int64_t exp)
{
    // UserLevels goes on beyond MaxLevel for the conqueror levels, so the result is capped here.
    // Without tables everybody is level 1.
    return _catalog ? std::min(_catalog->UserLevels.LevelAt(exp, 1), GameConstants::MaxLevel) : 1;
}

// Runs on past MaxLevel without a break: below it accExp is ignored, from there on both amounts
// are added and counted through the whole table.
int DataManager::CalcContinuousLevel(std::int64_t exp, std::int64_t accExp)
{
    const int level = CalcCurrentLevel(exp);
    if (level < GameConstants::MaxLevel)
        return level;
    // _catalog needs no test here, because without it CalcCurrentLevel gives 1 and the return
    // above is taken. The lower bound keeps the result from falling under MaxLevel.
    return std::max(_catalog->UserLevels.LevelAt(exp + accExp, 1), GameConstants::MaxLevel);
}

float DataManager::CalcCurrentLevelProgress(std::int64_t exp)
{
    return _catalog ? ProgressWithin(_catalog->UserLevels, exp, 1) : 0;
}

std::int64_t DataManager::CalcLevelRequiredEXP(int level, int conquerorLevel)
{
    // Below MaxLevel the conqueror level is ignored. From there on the two are added, since
    // conqueror levels follow directly after MaxLevel in the same table.
    return All().UserLevels.SumBefore(level < GameConstants::MaxLevel ? level
                                                                      : level + conquerorLevel);
}

// Expects the experience gathered since MaxLevel, not the total: counting starts at that level,
// which is conqueror level 0.
int DataManager::CalcCurrentConquerorLevel(std::int64_t exp)
{
    constexpr int First = GameConstants::MaxLevel;
    return _catalog ? _catalog->UserLevels.LevelAt(exp, First) - First : 0;
}

int DataManager::CalcRoguelikeConquerorLevel(std::int64_t exp)
{
    return _catalog ? _catalog->RoguelikeLevels.LevelAt(exp, 0) : 1;
}
float DataManager::CalcRoguelikeConquerorLevelProgress(std::int64_t exp)
{
    return _catalog ? ProgressWithin(_catalog->RoguelikeLevels, exp, 0) : 0;
}
std::int64_t DataManager::CalcRoguelikeLevelRequiredEXP(int conquerorLevel)
{
    // The sum over all levels of a run before this one, so it is what a run needs in total to
    // reach it, not the step from the level before.
    return All().RoguelikeLevels.SumBefore(conquerorLevel);
}
std::int64_t DataManager::GetRoguelikeEXPToNextLevel(int conquerorLevel)
{
    const auto* level = All().RoguelikeLevels.Find(conquerorLevel);
    // A level outside the table gives 0, which a caller can't tell from a level that needs
    // nothing.
    return level ? level->EXPToNextLevel : 0;
}
