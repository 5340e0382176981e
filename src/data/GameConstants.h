// Numbers and lists that many rules share, and the formulas that need no object.
#pragma once

#include "data/types/BuffTypes.h"
#include "data/types/Directions.h"
#include "data/types/ProgressTypes.h"
#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"
#include "data/utilities/TileGeometry.h"
#include "engine/core/OrderedMap.h"

#include <array>
#include <limits>
#include <span>

namespace GameConstants
{
// Switches of the build
constexpr bool IsReleaseVersion = true; // else everything counts as unlocked
constexpr bool CanAlwaysAscendDebug = false;
inline bool IsCinematicMode = false; // for recordings: no floating texts, no interface

// Levels and save slots
constexpr int MaxLevel = 50;
constexpr int MaxConquerorLevel = 5000;
constexpr int MaxSlotCount = 5;
constexpr int PresetSlotCount = 4;

// Screen, grid and motion, in world units
constexpr float BaseScreenWidth = 6.4f, BaseScreenHeight = 3.6f;
using ::TileSize, ::TileHalfSize;
constexpr float MoveMultiplier = 0.5f;
constexpr float Gravity = -10;
constexpr float MinimumMoveSpeedRatio = 0.3f;

// Waves and battle
constexpr float TimePerWave = 30;  // seconds
constexpr float InterWaveGap = 20; // seconds
constexpr int RoguelikeExpansionWaveInterval(bool isRoguelikeRun) { return isRoguelikeRun ? 2 : 3; }
constexpr int WaveRushGold = 200;
constexpr int MaxWrathLevel = 6;
constexpr float MaxWrathTimerSecond = 10;
constexpr int MovingPlatformWaveLimit = 50;
constexpr float DamageSourceDuration = 5; // seconds in which another source makes a combo
constexpr float FriendlyFireDamageRatio = 0;
constexpr int MaxEnemyLevel = 10;
constexpr float EnemyXPMultiplierPerLevel = 0.1f;
constexpr int ConsumableSlotSize = 2;

// Endless mode
constexpr int EndlessModeUnlockLevel = 30;
constexpr int EndlessUltimateLimitIncreaseWave = 50;
constexpr int EndlessUnitLevelIncreaseWaveCount = 5;
constexpr int EndlessUnitLevelIncrementIncreaseWaveCount = 20;
constexpr int EndlessMaxRoguelikeExpansions = 10;

// Traps and their prices
constexpr int TrapLastTier = 3;
constexpr int GoldSacrificeCost = 1000;
constexpr int MaximumMasteryTrapCostDiscount = 250;
constexpr int MinimumTrapCost = 50;
constexpr int MinimumTrapTraitCost = 25;
constexpr int TeleporterTrapMinimumTrapCount = 2;
constexpr int BaseTrapCostPenaltyThreshold = 5;
constexpr int MostPlacesOnBelt(int ascension) { return ascension < 18 ? 9 : 8; }
constexpr float HelpfulObjectDamageBonusPerLevel = 0.05f;
constexpr float RoguelikeHelpfulObjectDamageBonusPerLevel = 0.25f;
constexpr int ShiftClickLevelRepeatCount = 5;

// Gold, shop and feats
constexpr int StartingGoldBonusBase = 1000;
constexpr int StartingGoldBonusPerLevel = 100;
constexpr int StartingGoldBonusPerWorldMapTile = 50;
constexpr std::string_view StartingGoldBonusKey = "StartingGoldBonus"; // in values of land
constexpr int RoguelikeStartingGoldPerClear = 1000;
constexpr int ShopGoldForGrowingLair = 100; // in a run
constexpr int LevelOfFirstRun = 10;         // or after an ascension
constexpr int ShopGoldPerRune = 50;
constexpr int ShopGoldForFirstClear = 50;
constexpr int ShopGoldPerRuneBonusPercentagePerRune = 10;
constexpr int Shop_CardItemCount = 4;
constexpr int Shop_UnlockItemCount = 4;
constexpr float FeatFlawlessVictoryMultiplier = 1.1f;
constexpr float FeatRushAllWavesMultiplier = 1.1f;
constexpr float FeatNoBarricadeMultiplier = 1.1f;
constexpr float FeatMaxedEngineMultiplier = 1.1f;
constexpr float FeatMaxedWrathMultiplier = 1.1f;
constexpr float GoldMultiplierPerPermanentBonus = 0.01f;

// Runes, sigils and skills
constexpr int RuneDropUnlockLevel = 4;
constexpr float RuneExpGainRate = 0.1f;
constexpr int UnidentifiedRuneXPMultiplierBonusPercentage = 30;
constexpr int SkillCountPerTree = 11;

// Stages that rules name
constexpr std::string_view Stage_L1 = "OriginDepths";
constexpr std::string_view Stage_L2 = "RuinedPassages";
constexpr std::string_view Stage_L3 = "GroveVault";
constexpr std::string_view Stage_DemoEnd = "GridironFort";
constexpr std::string_view Stage_Last = "ThePeak";
constexpr std::string_view Stage_Created = "CreatedMap"; // a player's own

// Sources of damage: kinds of traps from 0, consumables from 1000, creatures from 2000, and these.
constexpr int DamageSourceIndex_Boulder = 5000;
constexpr int DamageSourceIndex_MineCart = 5001;
constexpr int DamageSourceIndex_Trap_Push_Trait = 5002;
constexpr int DamageSourceIndex_Trap_Lure_Trait = 5003;
constexpr int DamageSourceIndex_Trap_Spring_Trait = 5004;
constexpr int DamageSourceIndex_OverkillProjectile = 5005;
constexpr int GetDamageSourceIndex(TrapType type) { return static_cast<int>(type); }
constexpr int GetDamageSourceIndex(ConsumableTrapType type)
{
    return 1000 + static_cast<int>(type);
}
constexpr int GetDamageSourceIndex(UnitType type) { return 2000 + static_cast<int>(type); }

// The runes that players can own, in the order in which they are shown.
inline constexpr std::array AllRunes = {
    DifficultyType::Breeze, DifficultyType::Fort,   DifficultyType::Blood,   DifficultyType::Veil,
    DifficultyType::Swarm,  DifficultyType::Scythe, DifficultyType::Chase,   DifficultyType::Enigma,
    DifficultyType::Helm,   DifficultyType::Vine,   DifficultyType::Nil,     DifficultyType::Temper,
    DifficultyType::Anchor, DifficultyType::Shell,  DifficultyType::Infinity};
inline constexpr std::array SmallBoxRunes = {DifficultyType::Breeze, DifficultyType::Fort,
                                             DifficultyType::Blood, DifficultyType::Scythe};

// The traps as screens list them.
inline constexpr std::array OrderedTrapList = {
    TrapType::Dart,          TrapType::Spike,     TrapType::Push,      TrapType::Harpoon,
    TrapType::Spin,          TrapType::Barricade, TrapType::Harvester, TrapType::Tar,
    TrapType::Grind,         TrapType::Spring,    TrapType::Chain,     TrapType::Bolt,
    TrapType::Spawner_Demon, TrapType::Inferno,   TrapType::Lure,      TrapType::Wind,
    TrapType::Axe,           TrapType::Arcane,    TrapType::Beam,      TrapType::Poison,
    TrapType::Lightning,     TrapType::Blackhole, TrapType::Chakram,   TrapType::Barrage};

// Bonuses on range pass these by.
inline constexpr std::array NonEffectedByRangeStatTrapSet = {TrapType::Lure, TrapType::Inferno,
                                                             TrapType::Chain};

inline constexpr std::array ValidConsumableTrapSet = {
    ConsumableTrapType::Snare, ConsumableTrapType::Bomb,  ConsumableTrapType::SummonSkeleton,
    ConsumableTrapType::Fear,  ConsumableTrapType::Frost, ConsumableTrapType::Repair};

inline constexpr std::array CCBuffTypes = {
    BuffType::Frost, BuffType::Tar,      BuffType::Fear,        BuffType::Ice,
    BuffType::Lure,  BuffType::BeamSlow, BuffType::GravitySlow, BuffType::Mire};
inline constexpr std::array CCSubBuffTypes = {SubbuffType::SpringSlow, SubbuffType::InfernoSlow,
                                              SubbuffType::Fear};
BuffEffect SubbuffEffect(SubbuffType type);

// The clips of a creature's movement in one of its looks. The first one is the rule.
std::span<const std::string> AnimationName(int look, UnitAnimation animation);

// Which piece of a wall, and how far it is turned, fits neighbours on these sides.
struct WallState
{
    enum class Piece { Single, End, Corner, Straight, Junction, Cross };
    Piece Kind;
    int Rotation; // degrees

    bool operator==(const WallState&) const = default;
};
WallState CalcWallState(bool down, bool right, bool up, bool left);

// The stars of a victory, out of the lives with which the battle began.
int CalcGemCount(int remainLife, int life);
} // namespace GameConstants
