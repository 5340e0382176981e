// The catalog of everything the game is played with. It is read once from content/tables/ and never
// changes. What a table lacks is answered with none; before Init everything is.
#pragma once

#include "data/progress/ShopItemData.h"
#include "data/types/ProgressTypes.h"
#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"
#include "engine/core/OrderedMap.h"
#include "engine/math/Random.h"

#include <memory>
#include <optional>

struct AchievementData;
struct CharmData;
struct ConquerorSkillData;
struct ConsumableTrapData;
struct ConsumableUpgradeGroupData;
struct DifficultyData;
struct EnemyData;
struct HeroSkillData;
struct KillStreakData;
struct ObstacleData;
struct RuneItemData;
struct ScalableUpgradeData;
struct SigilData;
struct SkillData;
struct StageData;
struct StageMissionDataGroup;
struct TilesetData;
struct TrapData;
struct UpgradeGroupData;
struct UserLevelData;
enum class WorldMapBuildingType : int;
enum class WorldMapSpellType : int;
enum class WorldMapTileType : int;
struct WorldMapBuildingData;
struct WorldMapSpellData;
struct WorldMapTileData;
struct WorldMapTileItem;

class DataManager
{
public:
    // Reads all tables, or throws an error that names the table, the place and the reason; then a
    // later call begins anew. Once it has succeeded, further calls do nothing.
    static void Init();
    static void Clear(); // for tests that read other tables

    // ------------------------------------------------------------------------ traps
    static const TrapData* GetTrapData(TrapType type);
    // Whether battles know how to make one. Nothing else may be offered, given or sold.
    static bool IsBuildable(TrapType type);
    static bool IsBuildable(ConsumableTrapType type);
    static const OrderedMap<TrapType, TrapData>& GetTrapDatas(); // in the order of the kinds
    static const CharmData* GetTrapCharmData(TrapType type, int index);
    static const ConsumableTrapData* GetConsumableTrapData(ConsumableTrapType type);
    static const UpgradeGroupData* GetUpgradeGroupData(TrapType type);
    static const ConsumableUpgradeGroupData* GetConsumableUpgradeGroupData(ConsumableTrapType type);

    // ------------------------------------------------------- creatures, stages, ground
    static const EnemyData* GetEnemyData(UnitType type);
    static const StageData* GetStageData(std::string_view uniqueID);
    static const StageData* GetStageDataForUniqueMapToken(std::string_view uniqueID);
    static const std::vector<StageData>& GetStageDatas();
    static const std::vector<StageData>& GetStageDatasForUniqueMapToken();

    // The missions of a stage. In a run, a stage without any has one plain one.
    static const StageMissionDataGroup* GetStageMissionData(std::string_view uniqueID,
                                                            bool isRoguelikeMode = false);

    // Unknown names get the first tileset.
    static const TilesetData* GetTilesetData(std::string_view name);
    static std::vector<std::string> GetTilesetNames();
    static const ObstacleData* GetObstacleData(std::string_view typeName, Random& random);
    static const ObstacleData* GetRandomObstacleData(const TilesetData& tileset, Random& random);

    // --------------------------------------------------------------------- progress
    static const DifficultyData* GetDifficultyData(DifficultyType type);
    static const RuneItemData* GetRuneItemData(std::string_view name);
    static const ScalableUpgradeData* GetScalableUpgradeData(ScalableUpgradeType type);
    static const AchievementData* GetAchievementData(AchievementType type);
    static const OrderedMap<AchievementType, AchievementData>& GetAchievementDictionary();
    static const KillStreakData*
    GetKillStreakData(AnimaTrackType track = AnimaTrackType::Apprentice);
    static const SigilData* GetSigilData(std::string_view typeName);
    static const OrderedMap<std::string, SigilData>& GetSigilDatas();
    static const ShopItemData* GetShopItemData(std::string_view typeName);
    static const OrderedMap<std::string, ShopItemData>& GetShopItemDatas();
    static std::vector<const ShopItemData*> GetShopItemDatas(ShopItemData::CategoryType category);

    static const SkillData* GetSkillData(SkillType type);
    static const SkillData* GetSkillData(SkillTreeType treeType, int index); // from 1
    static const ConquerorSkillData* GetConquerorSkillData(std::string_view skillType);
    static const OrderedMap<std::string, ConquerorSkillData>& GetConquerorSkillDatas();
    static const HeroSkillData* GetHeroSkillData(std::string_view skillId);
    static const OrderedMap<std::string, HeroSkillData>& GetHeroSkillDatas();
    static std::vector<const HeroSkillData*> GetHeroSkillDatas(HeroSkillOwnerType ownerType);

    static std::string GetRandomTip(Random& random); // empty: there is none
    static const std::vector<std::string>& GetAllTips();

    // -------------------------------------------------------------------- world map
    static const WorldMapTileData* GetWorldMapTileData(WorldMapTileType type);
    static const WorldMapBuildingData* GetWorldMapBuildingData(WorldMapBuildingType type);
    static const WorldMapSpellData* GetWorldMapSpellData(WorldMapSpellType type);

    // One by the weights with which cards are rewarded. Who has ascended owns shop and library.
    static const WorldMapTileData* GetRandomWorldMapTileData(Random& random);
    static const WorldMapBuildingData* GetRandomWorldBuildingData(Random& random, bool didAscend);

    // The card that a shop sells under this name; none if it is no card.
    static std::optional<WorldMapTileItem> ShopItemTypeToTileItem(std::string_view itemIndex);

    // ----------------------------------------------------------------------- levels
    static const UserLevelData* GetUserLevelData(int level);
    static int CalcCurrentLevel(std::int64_t exp);                           // 1 to 50
    static int CalcContinuousLevel(std::int64_t exp, std::int64_t accExp);   // and beyond
    static float CalcCurrentLevelProgress(std::int64_t exp);                 // within the level
    static std::int64_t CalcLevelRequiredEXP(int level, int conquerorLevel); // in all

    // Conquerors count from 0 behind level 50, by the experience gained since.
    static int CalcCurrentConquerorLevel(std::int64_t exp);

    static int CalcRoguelikeConquerorLevel(std::int64_t exp);
    static float CalcRoguelikeConquerorLevelProgress(std::int64_t exp);    // within the level
    static std::int64_t CalcRoguelikeLevelRequiredEXP(int conquerorLevel); // in all
    static std::int64_t GetRoguelikeEXPToNextLevel(int conquerorLevel);

private:
    struct Catalog;
    static std::unique_ptr<Catalog> _catalog;
    static const Catalog& All(); // an empty catalog before Init
};
