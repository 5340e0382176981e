// What a sensible player takes of all that a run offers. He asks each thing what it does for the
// traps that he has, and no more: he keeps no plan from stage to stage, sees no two relics that go
// together, has no use for consumables, and pays for no second look.
#pragma once

#include "engine/math/Random.h"
#include "profile/world/WorldMapRecords.h"
#include "roguelike/RoguelikeRewards.h"

namespace RunChoices
{
// Stages, runes, relics or traps.
int Choose(const std::vector<WorldMapCard>& cards, Random& taste);

int Choose(const std::vector<RoguelikeRewards::Option>& options, Random& taste); // of a parcel

std::vector<int> Wares(); // places in the shop's stock, what he wants most first
} // namespace RunChoices
