// Effects on all who are near, which several kinds of traps, creatures and things share. A burst
// is a Blast.
#pragma once

#include "battle/control/hits/EffectSourceContext.h"
#include "battle/units/UnitBuffs.h"
#include "data/types/UnitTypes.h"
#include "engine/math/Vector.h"

class HittableObject;

namespace GameUtilities
{
// Freezes everybody near who isn't on the player's side.
void Frost(Vec2 place, float range, float seconds, const EffectSourceContext& source,
           HittableObject* ignored = nullptr);

// Both answer how many were killed. All stands for every side.
int DamageUnits(Vec2 place, float range, float damage, const EffectSourceContext& source,
                SideType side = SideType::Enemy, HittableObject* ignored = nullptr,
                bool hurtsObjects = false);

// Bursts of shots into all directions, a tenth of a second apart.
void SpawnPoisonCloud(Vec2 place, const BuffProfile& buff, const EffectSourceContext& source,
                      int bursts, int perBurst);

// Each flies to somebody near, to where he will be in a second, or else to some place beside.
void SpawnPoisonBolt(Vec2 place, const EffectSourceContext& source);
void SpawnOverkillProjectile(const Unit& dying, float damage, const EffectSourceContext& source);

// By the present table of modifiers.
BuffProfile FlameBuffProfile();
BuffProfile IceBuffProfile(float seconds = 3.5f);
BuffProfile HasteBuffProfile();
BuffProfile PoisonBoltBuff();
} // namespace GameUtilities
