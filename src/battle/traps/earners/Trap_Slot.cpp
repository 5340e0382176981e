/*
 * Runs a game of chance that a click starts. OnSkillAction first sees the arm's clip, then counts
 * the ticks of the looping reels; at the last tick Draw fixes the prize and Coroutine_Pay shows
 * its symbol, pays and ends the attack. Until then further clicks do nothing. _explosionChance
 * links the games: it starts low, grows with large prizes and with experience that comes too late,
 * and is never lowered, until a draw below it removes the machine.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Traps.h"
#include "battle/units/Unit.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

// A slot machine. It pays with gold, experience or lightning, mostly with nothing, and one day
// with itself: each large payment makes that more likely.
class Trap_Slot : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("symbol", &Trap_Slot::_symbol);
    }

    void OnClickAction(Vec2) override
    {
        // The attack lasts until the prize is paid out, so this also keeps a second game from
        // starting during the first.
        if (IsLoaded() && !IsAttacking() && !IsStunned())
            UseSkill();
    }

protected:
    // A scale of 0 hides the symbol; Coroutine_Pay shows it just for its jump and the pause after
    // it.
    void OnInstalled() override { _symbol->SetScale(0); }

    // The arm comes down, the reels turn, and stop after so many ticks.
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr int TicksPerSpin = 30;
        // Both clips report here. The one of the arm resets the count and starts the loop, and
        // after that each report is one tick.
        if (GetAnimator()->CurrentClip().starts_with("Attack"))
        {
            _ticks = 0;
            PlayAnimation("Loop");
            Sound::Play("slottrap_reels", Position());
        }
        else if (++_ticks == TicksPerSpin)
            StartRoutine(Coroutine_Pay(Draw()));
    }

private:
    enum class Prize { Explosion, Lightning, SmallCoin, BigCoin, Experience, Nothing };

    Prize Draw()
    {
        constexpr int All = 1000;
        struct Chance
        {
            int Below; // of all
            Prize Won;
            const char* Symbol;
        };
        // The limits are cumulative and the first one above the number drawn wins. At the start 0
        // to 4 explodes, 5 to 149 is lightning, 150 to 399 a small coin, 400 to 449 a big one, 450
        // to 649 experience and the other 350 nothing. A growing first limit eats into lightning
        // first. The last row takes whatever is left, so the search always finds one.
        const Chance chances[] = {{_explosionChance, Prize::Explosion, "slot_death"},
                                  {150, Prize::Lightning, "slot_lightning"},
                                  {400, Prize::SmallCoin, "slot_cherry"},
                                  {450, Prize::BigCoin, "slot_gold"},
                                  {650, Prize::Experience, "slot_exp"},
                                  {All, Prize::Nothing, "slot_seven"}};
        const int drawn = Battle::Random().Next(All);
        const Chance& chance = *std::find_if(std::begin(chances), std::end(chances),
                                             [=](const Chance& one) { return drawn < one.Below; });
        // The condition adds 1 or 0, a tenth of a percent for each large prize. It counts from the
        // next draw on, as this one is decided.
        _explosionChance += chance.Won == Prize::BigCoin || chance.Won == Prize::Experience;
        _symbol->SetSprite(chance.Symbol);
        return chance.Won;
    }

    // The symbol jumps out of the machine before it pays.
    Routine Coroutine_Pay(Prize prize)
    {
        constexpr float JumpTime = 0.75f, Height = 12, Suspense = 1, HalfTurn = 3.1415927f;
        PlayAnimation("Result");
        _symbol->SetScale(1);
        // Half a sine wave lifts the symbol by 12 pixels, 0.12 units, at mid-time and brings it
        // down again.
        for (Passage way(Time::Game, JumpTime); way.GoesOn(); co_await NextFrame())
            _symbol->GetTransform().SetLocalPosition(Vec2{0, Height * std::sin(way * HalfTurn)} /
                                                     PixelsPerUnit);
        // The last frame needn't fall exactly on the end of the wave, so the symbol is put back by
        // hand.
        _symbol->GetTransform().SetLocalPosition({});
        co_await GameSeconds(Suspense);
        _symbol->SetScale(0);
        // After an explosion the machine is removed, so there is no clip to play and no attack to
        // end.
        if (prize == Prize::Explosion)
        {
            Explode();
            co_return;
        }
        // The prize is handed over before the clip is chosen, because experience can turn out to
        // be worth nothing.
        const bool isGood = Pay(prize);
        PlayAnimation(isGood ? "Result Good" : "Result Bad");
        Sound::Play(!isGood                      ? "slot_beep"
                    : prize == Prize::Experience ? "shaker"
                    : prize == Prize::Lightning  ? "zap"
                                                 : "cashregister");
        constexpr float Applause = 1; // seconds
        co_await GameSeconds(Applause);
        // Not before this can a new game be started.
        EndAttack();
    }

    bool Pay(Prize prize)
    {
        constexpr float SmallCoin = 50, BigCoin = 200;
        switch (prize)
        {
        case Prize::Lightning:
            return Strike();
        case Prize::SmallCoin:
            return Earn(SmallCoin);
        case Prize::BigCoin:
            return Earn(BigCoin);
        case Prize::Experience:
            return Teach();
        default:
            return false;
        }
    }

    bool Earn(float amount)
    {
        GameManager* manager = GameManager::Instance();
        const auto gold =
            manager ? static_cast<int>(manager->AddGold(amount, GoldChangeReason::Misc)) : 0;
        AddStat(TrapCommonStatKey::Gold, gold);
        Tell(Format("${0}", gold));
        return true;
    }

    // Nobody learns anything when all are here, and it gets angry.
    bool Teach()
    {
        constexpr int Experience = 500, Anger = 100;
        const SpawnManager* spawner = SpawnManager::Instance();
        // Drawn too late, experience costs dearly: with the 1 from Draw, a chance of 5 becomes
        // 106, more than ten percent.
        const bool isInTime = spawner && !spawner->IsSpawnFinished();
        if (isInTime)
            GameManager::Instance()->AddExperience(Experience);
        else
            _explosionChance += Anger;
        Tell(Format("@{0}", isInTime ? Experience : 0));
        return isInTime;
    }

    bool Strike()
    {
        constexpr int Most = 20;
        constexpr float HealthShare = 0.1f, MostOfHealth = 100, StunTime = 0.3f;
        int count = 0;
        for (HittableObject& target : FindTargets())
        {
            const auto* unit = dynamic_cast<Unit*>(&target);
            // Objects that aren't units are passed over and don't use up the limit of 20.
            if (!unit || ++count > Most)
                continue;
            // A tenth of the full hit points comes on top of the damage, up to 100: 40 for a unit
            // with 400, 100 for one with 5000, nothing extra for a boss.
            const float share =
                unit->IsBossUnit() ? 0 : std::min(unit->MaxHP() * HealthShare, MostOfHealth);
            EffectManager::CreateLightning(target,
                                           {.Source = EffectSourceContext::FromTrap(this),
                                            .Damage = ModifiedDamage() + share,
                                            .Stun = StunTime},
                                           *this);
        }
        return true;
    }

    void Explode()
    {
        EffectManager::SpawnExplosion(Position(), {.Order = 18});
        // The statistics are booked while the trap is still in place.
        AddStat(TrapCommonStatKey::Destroy, 1);
        Traps::Remove(*this);
    }

    void Tell(const std::string& words) const
    {
        EffectManager::SpawnTextEffect(words, Position(), {}, 0.5f);
    }

    static constexpr float PixelsPerUnit = 100;

    Ref<Sprite> _symbol;
    int _ticks = 0;
    int _explosionChance = 5; // in a thousand
};
COMPONENT(Trap_Slot);
