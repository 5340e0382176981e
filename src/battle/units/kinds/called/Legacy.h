// What the player's skills make of the death of those whom his machines have called.
#pragma once

class Unit;

namespace Legacy
{
void HealFriends(const Unit& fallen);
}
