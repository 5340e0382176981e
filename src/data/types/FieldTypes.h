// What a battlefield is made of, and what is asked of the player on it.
#pragma once

#include "engine/core/Enum.h"

ENUM(TileType, Floor, Wall, Lava, Portal, Door, Obstacle, Rail, SpikedWall, SacrificialPit,
     DestroyableFloor, DestroyableWall, Count);

// What fills the pits.
ENUM(PitType, BlueWater, LightBlueWater, Slime, Lava, Abyss);

ENUM(WeatherEffectType, None, Rain, Snow, Ash, DustStorm, Sunshine, Fog);

ENUM(RailType, Cart, Bison);
ENUM(RailTileType, None, Enter, Exit); // the stations at a rail's ends
ENUM(MineCartType, Normal, Bomb, Gold);

ENUM(TotemType, Rejuvenation, Emboldening, Haste, Immortality, Stability, Shielding, Count);

ENUM(VictoryCondition, Defense, CollectGold, Destroy, Endless, Count);
