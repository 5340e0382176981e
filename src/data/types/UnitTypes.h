// That there are kinds of creatures; their sides, and how they are hurt.
#pragma once

#include "engine/core/Enum.h"

class Json;
class JsonWriter;
class Reading;

enum class UnitType : int; // Creatures.h names them all
extern const UnitType NoUnit;
const EnumNames& NamesOf(UnitType type);

// Their numbers in files: see SavedKinds.
void Read(const Json& json, UnitType& type, Reading& reading);
void Write(UnitType type, JsonWriter& json);

ENUM(SideType, Player, Enemy, Ally, Opponent, All, None, NonTargetable);

ENUM(AttackType, Physical, Magic, Explosive, Removal, SpikeTrap, Lightning, Poison, Beam, Fire,
     Count);
ENUM(DamageType, Once, Tick, Count); // Tick is damage over time

ENUM(UnitDeathReason, Damage, Fall, EnterPortal, CrushedByBarricade, SpawnerRemoved, StuckInWall,
     Hex, ImpaledOnSpikedWall, ArrivedAtGoal, CrushedByMovingWall, Skill, Count);

ENUM(UnitAnimation, Idle, Walk, Cast0, Cast1, Cast2, Cast3, Dead, Spawn, Count);
