// Which template makes a thing of some kind: "Trap_Spike" makes a spike trap, and so on. None where
// there is no such template.
#pragma once

#include "data/types/FieldTypes.h"
#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"

#include <string_view>

class Template;

ENUM(ProjectileType, BoltSmall, Dart, Flame, Necroball, Boulder, Harpoon, FlameSpread, Poison,
     Firebat, BridgeBox, Rope, Bola, Chakram, Rocket, Grenade, NecroballFire, Arcane, Chain,
     PoisonBolt, EnergyBall, ArcaneBall_Jumper, BloodOrb, KineticBall, ArsenalBowBolt, Barrage,
     OverkillProjectile, Hook, Count);

namespace PrefabManager
{
const Template* GetTrapPrefab(TrapType type);
const Template* GetConsumableTrapPrefab(ConsumableTrapType type);
const Template* GetUnitPrefab(UnitType type); // the thief dresses up for the season
const Template* GetProjectilePrefab(ProjectileType type);
const Template* GetMineCartPrefab(MineCartType type);
const Template* GetWeatherEffectPrefab(WeatherEffectType type);
const Template* GetDecorationPrefab(std::string_view name); // as levels name it
const Template* GetObstaclePrefab(std::string_view name);   // a plain one if it has none of its own

// Reads all templates, so that no spawn waits for a file during the battle.
void LoadAll();
} // namespace PrefabManager
