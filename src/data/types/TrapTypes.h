// The kinds of traps and consumables. Count stands for none.
#pragma once

#include "engine/core/Enum.h"

class Json;
class JsonWriter;
class Reading;

ENUM(TrapType, Spike, Push, Barricade, Wind, Grind, Bolt, Blade, Lightning, Dart, Inferno, Spring,
     Tar, Slot, Spawner_Demon, Circuit, Circuit_Wire, Circuit_Button, Circuit_Delay,
     Spawner_Necromancer, Spin, Harpoon, Harvester, Blackhole, Hex, Impale, Teleporter, Bola,
     Chakram, Rocket, Boulder, Shockwave, BarricadeSpawner, Axe, Custom, Beam, Arcane, Chain, Lure,
     Crusher, Poison, Barrage, DecorationBoulder, Count);

ENUM(ConsumableTrapType, Snare, Bomb, Repair, Fear, Midas, Firebat, Boost, Frost, Recall, Curse,
     Arc, SummonSkeleton, Count);

// Their numbers in files: see SavedKinds.
void Read(const Json& json, TrapType& type, Reading& reading);
void Write(TrapType type, JsonWriter& json);
void Read(const Json& json, ConsumableTrapType& type, Reading& reading);
void Write(ConsumableTrapType type, JsonWriter& json);

// What a consumable is used on; the first kind is laid down like a trap.
ENUM(ConsumableActionType, Install, InstantOnDestructible, InstantOnTrap, InstantOnFloorTile);

// Whom a trap, a shot or a skill can reach.
ENUM(TargetType, All, GroundOnly, AirOnly, Count);

// What is counted for every trap. A kind's own statistics are numbered behind these.
ENUM(TrapCommonStatKey, Activation, Kill, Damage, Install, Sell, Upgrade, FullUpgrade, SpentGold,
     Destroy, Summon, Gold, MaxKill, MaxDamage, Reserve1, Reserve2, Reserve3, Reserve4, Reserve5,
     Reserve6, Reserve7, Count);
