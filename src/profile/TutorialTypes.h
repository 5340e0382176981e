// The steps of the guided tutorial, and the help pages that are shown once. Saves keep their
// numbers and names.
#pragma once

#include "engine/core/Enum.h"

ENUM(TutorialType, None, Hello, Cage, ThankYou, LoadOutQuestion, LoadOutOpen, LoadOutCover,
     SelectTraps, LoadOutClose, FocusWall, BuildTrapWall, FocusFloor, BuildTrapFloor, Start,
     InstallStage, ClickStage, RouteQuestion, RouteExplain, HighlightBarricade, BuildBarricade,
     MoveToEmptyArea, RouteChanged, TrapUpgrade, TrapUpgradeOpened, InstallTile, Count);

ENUM(StandaloneTutorialType, ConsumableDesc, SpawnerDesc, Boulder, TrapMastery, NextWave,
     TrapMasteryLevel5, SkillTree, Item, MovingWall, DestroyableWall, Decoration, Difficulty,
     Endless, Wrath, BarricadeBlocking, Portal, EnemyInfo, Combo, DuplicateTrapCostMultiplier,
     Damage, Armor, MonsterLevel, PoisonDamage, Shield, UITips, Sigil, Necromancer, ShopGold,
     Memoir1, Memoir2, Memoir3, Memoir4, Memoir5, Memoir6, Memoir7, Memoir8, Memoir9, TerrainGroups,
     UsefulTips1, UsefulTips2, UsefulTips3, Achievement, Relic, TerrainEffects, Protip, Lives,
     Selling, Count);
