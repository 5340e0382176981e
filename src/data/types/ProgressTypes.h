// What players collect, learn and unlock. Count stands for none.
#pragma once

#include "engine/core/Enum.h"

// The runes that make stages harder.
ENUM(DifficultyType, Breeze, Infinity, Blood, Scythe, Fort, Anchor, Nil, Shell, Vine, Swarm, Chase,
     Helm, Veil, Temper, Enigma, Frenzy, Tower, Trinity, Rust, Purity, Hoard, Gale, Sacrifice,
     Stampede, Pressure, Berserk, Death, Faith, Count);

// Numbered from Common as 0 to Unique as 3, so Count is both "none" and the number of rarities.
ENUM(RuneRarityType, Common, Uncommon, Rare, Unique, Count);

// What an item in the rune inventory is.
ENUM(RuneItemActionType, Difficulty, Equipment, MapToken, TileToken, Sigil, Charm, Relic, Count);

ENUM(ScalableUpgradeType, LifeBonus, GoldBonus, Count);

// The reward tracks of the kill streak.
ENUM(AnimaTrackType, Apprentice, Brute, Elite, Greed);

// Has no Apprentice, so its numbers are one lower than those of AnimaTrackType: Brute is 0 here
// and 1 there.
ENUM(SkillTreeType, Brute, Elite, Greed, Count);
// Eleven skills for each tree, in the order of SkillTreeType: Brute starts at 0, Elite at 11,
// Greed at 22. None is a value of its own before Count, so Count is 34 for 33 skills.
ENUM(SkillType, Brute_1, Brute_2, Brute_3, Brute_4, Brute_5, Brute_6, Brute_7, Brute_8, Brute_9,
     Brute_10, Brute_11, Elite_1, Elite_2, Elite_3, Elite_4, Elite_5, Elite_6, Elite_7, Elite_8,
     Elite_9, Elite_10, Elite_11, Greed_1, Greed_2, Greed_3, Greed_4, Greed_5, Greed_6, Greed_7,
     Greed_8, Greed_9, Greed_10, Greed_11, None, Count);
ENUM(HeroSkillOwnerType, Familiar, Heroic_Necromancer, Heroic_Fisherman, Count);

// A new entry in the middle shifts the numbers of all behind it; Count has to stay last to remain
// their number.
ENUM(AchievementType, DefeatHolyProtector, UseTwoSaveSlots, StartEndGame, ArmoredUnitArmor0,
     BuildTiles10, FinishEndGame, UsePowerEverySingleWave, UnlockSigil, UnlockAllSigils,
     UnlockAllSigilSlots, UnlockCharm, Achieve9ComboKill, EndlessWave50, FreeFamiliar,
     ReachSoulGear6, Kill10UnitsWithSingleBarricade, Lure500UnitsWithSingleLureTrap, Ascension1,
     Ascension20, RuneClear8, UnlockAllRunes, ReclaimTile, DefeatFrog, DefeatWorm,
     UnlockAllConsumableTraps, Kill300UnitsWithFalling, Kill10UnitsWithMindControl,
     Kill300UnitsWithAlly, FreeNecromancer, DiscoverSecretStage, UnlockAllCharms,
     PlaceTileWith3Effects, PlaceAllSpecialTiles, DefeatShaper, Count);
