/*
 * Pays one gold for a blow that takes at least 1 health and one for the death, and stuns the unit
 * when another fifth of its health is gone. OnHPChanged does both jobs while it lives; a deadly
 * blow is left to OnDead.
 */
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/kinds/siege/Siege.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

// Pays for every blow that he feels, and stops to count what is left whenever a fifth is gone.
class Unit_MrMoneybags : public Unit_Besieger
{
public:
    void Init(int route, int wave) override
    {
        Unit::Init(route, wave);
        SetPhasing(true);
    }

protected:
    void OnHPChanged(float currentHP, float lastHP) override
    {
        constexpr float StunTime = 2; // seconds
        constexpr int MostFifths = 4, JingleChance = 20;
        Unit::OnHPChanged(currentHP, lastHP);
        if (IsDead() || HP() <= 0)
            return;
        constexpr float Rounding = 0.001f; // a fifth is a fifth
        // With 79 left of 100, 21 / 20 gives 1. A single blow from 100 to 30 gives 3, but stuns
        // him once.
        const int lost =
            std::min(static_cast<int>((MaxHP() - HP()) / (MaxHP() / 5) + Rounding), MostFifths);
        if (lost > _lostFifths)
        {
            // The count never goes down, so losing healed health again brings no new stun.
            _lostFifths = lost;
            ApplyStun(StunTime, {});
        }
        // Healing makes the difference negative and ends here too.
        if (lastHP - HP() < 1)
            return;
        if (Looks::Random().Next(100) < JingleChance)
            Sound::Play("coinpickup", Position());
        EffectManager::SpawnCoinExplosion(Position(), 1);
        Pay();
    }

    void OnDead(UnitDeathReason) override
    {
        // The hundred coins are for show; one gold is paid.
        EffectManager::SpawnCoinExplosion(Position(), 100);
        Pay();
    }

private:
    static void Pay()
    {
        if (GameManager* manager = GameManager::Instance())
            manager->AddGold(1, GoldChangeReason::Misc);
    }

    int _lostFifths = 0;
};
COMPONENT(Unit_MrMoneybags);
