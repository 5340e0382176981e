// The kinds of creatures by name, for sources that name one. Headers do with UnitTypes.h, so that a
// new creature compiles little.
#pragma once

#include "data/types/UnitTypes.h"

#define CREATURES                                                                                  \
    Peasant, Adventurer, Warrior, Knight, Priest, Thief, Wizard, Golem, Copter, Dwarf, Marksman,   \
        Demon, Skeleton, Necromancer, Firebat, King, PathWisp, Warrior_Veteran, Horseman,          \
        HeavyArmor, Druid, Journeyman, Brute, Drummer, Critter, Boss_Robot, Bobomb, Midasman,      \
        Bloon, Boss_Knight, Digger, BridgeSquad, JungleWarrior, Bison, Vanguard, Berserker,        \
        Static, Bandit, MasterThief, DemonLord, BlackKnight, Ram, Boss_Frog, Boss_Archmage,        \
        EnemySkeleton, Boss_ShieldMaster, BlueKnight, Ninja, Sharpshooter, Heroic_Necromancer,     \
        Heroic_Fisherman, Sorcerer, Mauler, Ballooneer, SkeletonWarrior, LureGhost, Dummy,         \
        ArsenalSword, Ballista, Charger, BloodGolem, ArsenalAxe, ArsenalBow, ArsenalHammer,        \
        PetrifiedUnit, Boss_Centipede, Slime, SlimeKing, Orc, MrMoneybags, TreasureGoblin,         \
        Boss_Shaper, Assassin, Abomination

enum class UnitType : int {
    CREATURES,
    Count // stands for none, and for all
};
