/*
 * A floor trap that the player fires by clicking and that wears out with use. OnClickAction loads
 * it and starts the skill, OnSkillAction hurts everything in range when the clip's event comes,
 * and OnAttackOver counts the attack in _snapped. That count picks the clips through ClipOf,
 * closes the trap to further clicks and, at three, starts the coroutine that ends by removing it.
 */
#include "battle/effects/EffectManager.h"
#include "battle/traps/Traps.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

// A stone on three ropes. It drops when the player says so, and each time a rope snaps; with the
// last one it all comes down.
class Trap_Crusher : public Trap
{
public:
    bool IsManualSkillUsable() const override { return _snapped < Ropes; }
    void OnClickAction(Vec2) override
    {
        if (IsAttacking() || IsStunned() || _snapped >= Ropes)
            return;
        PlayAnimation("Idle");
        // Loaded by hand, so that the reload time doesn't hold back a click.
        SetLoaded(true);
        UseSkill();
    }

    std::string GetTopPanelStat2String() const override { return {}; } // it waits for the player

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        Sound::Play("boulder_smash", Position());
        EffectManager::ShakeCamera(0.02f, 0.1f);
        for (HittableObject& target : FindTargets())
        {
            // Taken before the damage, so that the blood appears where the target stood, whatever
            // the blow does to it.
            const Vec2 place = target.Position();
            DamageUnit(target, ModifiedDamage(), AttackType::Physical);
            EffectManager::SpawnBlood(place, {.Count = Looks::Random().Within(2, 5)});
            EffectManager::SpawnBloodExplosion(place, {.Scale = 0.5f});
        }
    }
    void OnAttackOver() override
    {
        ++_snapped; // unless somebody has held it up
        PlayAnimation("Idle");
        if (_snapped >= Ropes)
            StartRoutine(Coroutine_Destruction());
    }
    std::string ClipOf(std::string_view name) const override
    {
        // "Attack" stays as it is at first, becomes "Attack_1" after one rope and "Attack_2" after
        // two. The cap keeps it at "_2" when the count reaches three, while the stone comes down.
        return _snapped > 0 ? fmt::format("{}_{}", name, std::min(_snapped, Ropes - 1))
                            : std::string(name);
    }

private:
    static constexpr int Ropes = 3;

    Routine Coroutine_Destruction()
    {
        constexpr float Duration = 3, BetweenSmoke = 0.1f, BetweenBursts = 0.33f; // seconds
        constexpr float Spread = 0.24f, Below = 0.3f;                             // units
        const Vec2 place = Position() - Vec2{0, Below};
        Random& random = Looks::Random();
        Sound::Play("boulder_smash", place);
        float smoke = 0, burst = 0;
        for (Passage way(Time::Game, Duration); way.GoesOn(); co_await NextFrame())
        {
            // The sum starts again from zero and drops what was over, so there is at most one puff
            // a step, and the gaps are a little longer than 0.1 seconds.
            if ((smoke += Time::Game.Delta) > BetweenSmoke)
            {
                smoke = 0;
                EffectManager::SpawnTombDestructionSmoke(place);
            }
            if ((burst += Time::Game.Delta) > BetweenBursts)
            {
                burst = 0;
                EffectManager::SpawnExplosion(
                    place + Vec2{random.Range(-Spread, Spread), random.Range(-Spread, Spread)},
                    {.Scale = random.Range(0.3f, 0.6f), .Order = 16});
            }
        }
        EffectManager::SpawnImpact(place, 2);
        EffectManager::SpawnStoneFragments(place, 20);
        EffectManager::SpawnDistortionRing(
            place,
            {.InitialScale = 0.2f, .FinalScale = 2, .Duration = 0.4f, .Distortion = 1, .Order = 2});
        Sound::Play("boulder_smash", place);
        Sound::Play("explosion", place);
        // Stays last, so that no step after it uses a trap that has been removed.
        Traps::Remove(*this);
    }

    int _snapped = 0;
};
COMPONENT(Trap_Crusher);
