// The kinds of creatures, their sides, and how they are hurt. Count stands for none.
#pragma once

#include "engine/core/Enum.h"

// Declared only, since references are enough here; whoever includes this header for the enums need
// not pull in the JSON code.
class Json;
class JsonWriter;
class Reading;

// Files hold a kind by its position in this list, so new kinds belong right before Count. One put
// in the middle would shift those behind it, and saved numbers would then mean other creatures.
// Names count as well, because Read also accepts a kind as text.
ENUM(UnitType, Peasant, Adventurer, Warrior, Knight, Priest, Thief, Wizard, Golem, Copter, Dwarf,
     Marksman, Demon, Skeleton, Necromancer, Firebat, King, PathWisp, Warrior_Veteran, Horseman,
     HeavyArmor, Druid, Journeyman, Brute, Drummer, Critter, Boss_Robot, Bobomb, Midasman, Bloon,
     Boss_Knight, Digger, BridgeSquad, JungleWarrior, Bison, Vanguard, Berserker, Static, Bandit,
     MasterThief, DemonLord, BlackKnight, Ram, Boss_Frog, Boss_Archmage, EnemySkeleton,
     Boss_ShieldMaster, BlueKnight, Ninja, Sharpshooter, Heroic_Necromancer, Heroic_Fisherman,
     Sorcerer, Mauler, Ballooneer, SkeletonWarrior, LureGhost, Dummy, ArsenalSword, Ballista,
     Charger, BloodGolem, ArsenalAxe, ArsenalBow, ArsenalHammer, PetrifiedUnit, Boss_Centipede,
     Slime, SlimeKing, Orc, MrMoneybags, TreasureGoblin, Boss_Shaper, Assassin, Abomination, Count);

// Their numbers in files: see SavedKinds.
void Read(const Json& json, UnitType& type, Reading& reading);
void Write(UnitType type, JsonWriter& json);

// The one list here without Count: None is a value of its own, and All stands among the sides, so
// a loop over the values meets both.
ENUM(SideType, Player, Enemy, Ally, Opponent, All, None, NonTargetable);

ENUM(AttackType, Physical, Magic, Explosive, Removal, SpikeTrap, Lightning, Poison, Beam, Fire,
     Count);
ENUM(DamageType, Once, Tick, Count); // Tick is damage over time

ENUM(UnitDeathReason, Damage, Fall, EnterPortal, CrushedByBarricade, SpawnerRemoved, StuckInWall,
     Hex, ImpaledOnSpikedWall, ArrivedAtGoal, CrushedByMovingWall, Skill, Count);

ENUM(UnitAnimation, Idle, Walk, Cast0, Cast1, Cast2, Cast3, Dead, Spawn, Count);
