/*
 * Pays out experience once if the battle is won while the orb still stands. Start enters it among
 * the battle's screens, and through that OnPhaseChanged learns of the victory. Hits only make
 * noise and call for help, while its destruction leaves the object in place, so IsDead is what
 * decides about the reward.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/effects/EffectManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

// Full of experience for whoever wins while it is whole.
class Decoration_Orb : public Decoration_Destroyable, public BattleScreen
{
public:
    static void Describe(Fields& field)
    {
        Decoration_Destroyable::Describe(field);
        field("animator", &Decoration_Orb::_animator);
        field("clearReward", &Decoration_Orb::_clearReward);
    }

    bool IsActivated() const override { return !IsDead(); }

protected:
    void Start() override
    {
        Decoration_Destroyable::Start();
        Battle::Instance()->AddScreen(*this);
    }

    // Before the results are reckoned.
    void OnPhaseChanged(BattleState state) override
    {
        // The flag comes last in the test, so it is set only when the reward is really paid. A
        // later report of the same victory then changes nothing.
        if (state != BattleState::Won || IsDead() || std::exchange(_isRewarded, true))
            return;
        GameManager::Instance()->AddExperience(_clearReward);
        EffectManager::SpawnTextEffect(Format("@{0}", _clearReward), Position(), {}, 0.5f);
    }

    void OnHit() override
    {
        Sound::Play("dig_1", Position(), 1, Looks::Random().Range(2, 2.3f));
        ShowSplinters();
        CallForHelp();
    }

    void DestroyDecoration() override
    {
        EffectManager::SpawnIcyExplosion(Position());
        Sound::Play("shatter", Position());
        _animator->Play("Dead");
    }

private:
    Ref<Animator> _animator;
    // What the template gives as clearReward takes its place.
    int _clearReward = 50000;
    bool _isRewarded = false;
};
COMPONENT(Decoration_Orb);
