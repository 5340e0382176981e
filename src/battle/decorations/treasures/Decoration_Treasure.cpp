/*
 * Gives gold at intervals while the chest is alive and the battle runs. Update gathers game time
 * and pays through the GameManager; hits and destruction, which the base class handles, only add
 * sounds and effects here. Once IsDead is true, payment stops and the chest no longer counts as
 * activated.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/effects/EffectManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

// Pays the player every second, as long as it stands.
class Decoration_Treasure : public Decoration_Destroyable
{
public:
    static void Describe(Fields& field)
    {
        // The base fields must be described too, or they would be lost to this component.
        Decoration_Destroyable::Describe(field);
        field("animator", &Decoration_Treasure::_animator);
        field("goldPerTick", &Decoration_Treasure::_goldPerTick);
        field("secondPerTick", &Decoration_Treasure::_secondPerTick);
    }

    bool IsActivated() const override { return !IsDead(); }
    bool CountsAsHeadway() const override { return false; } // it bars nobody's way

protected:
    void Update() override
    {
        Decoration_Destroyable::Update();
        GameManager* manager = GameManager::Instance();
        // Time before the start and after the end isn't gathered, so nothing is paid for it later.
        if (IsDead() || !manager || !manager->IsStarted() || manager->IsOver())
            return;
        _passed += Time::Game.Delta;
        if (_passed <= _secondPerTick)
            return;
        // Starts again from 0, so one update pays at most once: at 1.02 seconds the default chest
        // pays 5 gold and the 0.02 are dropped.
        _passed = 0;
        constexpr Vec2 Above = {0, 0.3f}; // units; the chest stays to be seen
        manager->AddGoldAt(Position() + Above, static_cast<float>(_goldPerTick),
                           GoldChangeReason::Misc);
    }

    void OnHit() override
    {
        Sound::Play("doorhit", Position());
        ShowSplinters();
        EffectManager::SpawnCoinExplosion(Position(), 2);
        CallForHelp();
    }

    void DestroyDecoration() override
    {
        EffectManager::SpawnCoinExplosion(Position(), 10);
        EffectManager::SpawnRadialSmoke(Position(), 16, 0.13f);
        EffectManager::SpawnDoorFragments(Position(), 4);
        Sound::Play("woodsmash", Position());
        _animator->Play("Dead");
    }

private:
    Ref<Animator> _animator;
    int _goldPerTick = 5;
    float _secondPerTick = 1;
    float _passed = 0; // seconds since it paid
};
COMPONENT(Decoration_Treasure);
