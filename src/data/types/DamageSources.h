// Who has hurt somebody is told by one number, GameConstants::GetDamageSourceIndex: this tells what
// kind of attacker it stands for.
#pragma once

#include "data/GameConstants.h"

namespace DamageSources
{
constexpr int PerKind = GameConstants::GetDamageSourceIndex(ConsumableTrapType{});

constexpr bool IsTrap(int index) { return index >= 0 && index < PerKind; }
constexpr bool IsConsumable(int index) { return index / PerKind == 1; }
constexpr bool IsUnit(int index) { return index / PerKind == 2; }
} // namespace DamageSources
