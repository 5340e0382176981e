// What lies on the world map, and the cards that change it. Empty and Count stand for none.
#pragma once

#include "engine/core/Enum.h"

#include <array>

ENUM(WorldMapTileType, Empty, Plains, Wasteland, Mountain, River, Forest, Desert, VolcanicAsh, Sea,
     Meadow, MountainPeak, Oasis, Snow, FloatingIsland, Swamp, Count);

ENUM(WorldMapBuildingType, Empty, TowerOfDoom, Armory, GoldMine, Treasury, OrbOfDecay, Watchtower,
     GemMine, Library, Forge, Camp, AltarOfSacrifice, Workshop, Farm, SoulForge, Shop, AnimaLab,
     Count);

ENUM(WorldMapSpellType, Empty, ReturnToHand, Gem, Story, Unlock, BonusGold, Count);
ENUM(WorldMapSpellTargetType, None, Tile, Building, Count);

// A slot may also hold kinds that only a newer game knows. Those are neither known nor none.
template <class T> constexpr bool IsKnownKind(T kind) { return kind > T::Empty && kind < T::Count; }
template <class T> constexpr bool IsNoKind(T kind) { return kind == T::Empty || kind == T::Count; }

namespace GameConstants
{
// Land that comes of other land, and is never dealt as a card.
inline constexpr std::array SpecialTiles = {
    WorldMapTileType::Meadow, WorldMapTileType::MountainPeak, WorldMapTileType::Oasis};
} // namespace GameConstants
