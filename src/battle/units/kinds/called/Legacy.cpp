/*
 * Heals those near a fallen unit that are on its side and already have a buff with some Heal; the
 * amount is the stat PlayerHealOnDead, and below 1 nothing happens.
 */
#include "battle/units/kinds/called/Legacy.h"

#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/Units.h"

void Legacy::HealFriends(const Unit& fallen)
{
    constexpr float Range = 0.12f; // units
    const auto heal = static_cast<float>(Battle::Stats().Whole(StatType::PlayerHealOnDead));
    if (heal < 1)
        return;
    for (Unit& friendly : Units::Within(fallen.Position(), Range + fallen.BodyRadius()))
        if (&friendly != &fallen && friendly.Side() == fallen.Side() &&
            friendly.Buffs().Total().Heal > 0)
        {
            friendly.Heal(heal);
            EffectManager::AddEffectOnUnit(friendly, "Heal");
        }
}
