/*
 * Shoots a chain at a target in view, ties the unit it hits to the trap for a time, and yanks him
 * back when he strays beyond the leash. The trap counts its chains and remembers whom they hold,
 * so that it doesn't aim at them again; the projectile does the holding, and goes from flying to
 * holding to returning. What one side opens the other must close: a chain counted at the shot is
 * uncounted when the projectile is destroyed, and what is laid upon a unit at the catch is taken
 * off when he is let go. The trap may go first, so the projectile looks up its launcher anew.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/traps/ropes/Chain.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

namespace
{
constexpr TraitID HoldsLonger{1, 0}, Weakens{1, 2}, SecondLeash{2, 0}, HurtsAtLast{2, 1},
    SlowsForGood{2, 2}, PullsStrings{3, 0}, ThreeMore{3, 1};
constexpr int NoDoctor = 0, ShortLeash = 1, LinksOfSouls = 2; // charms
} // namespace

// A kennel out of which a chain shoots. It holds an enemy where he is, and yanks him back when he
// strays.
class Trap_Chain : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("roof", &Trap_Chain::_roof);
        field("holdTime", &Trap_Chain::_holdTime);
    }

    float HoldTime() const { return HoldTime(MasteryBonus("durationBonusPerLevel")); }
    float HoldTime(float mastery) const // seconds
    {
        // The factors multiply: 10 seconds with the trait and a mastery bonus of 0.1 make 10 * 2 *
        // 1.1 = 22 seconds, before the battle's own factor.
        return _holdTime * (HasTrait(HoldsLonger) ? 2.0f : 1.0f) * (1 + mastery) *
               Battle::Stats().Factor(StatType::TrapDebuffDuration);
    }
    std::vector<OwnNumber> OwnNumbers(float mastery) const override
    {
        return {{"@UI_Duration", SecondsText(HoldTime(mastery), "F2")}};
    }
    std::string GetTopPanelStat1String() const override
    {
        return Trap::GetTopPanelStat1String() +
               Format("\n{0}: {1}", TextManager::GetLocalizedText("@UI_Duration"),
                      SecondsText(HoldTime()));
    }

    void OnChainAttached(Unit& unit) { _held.emplace_back(&unit); }
    // Comes once for a destroyed projectile, also for one that caught nobody; the unit is null
    // then. The place for a new chain is free at once, while the unit is forgotten by a routine
    // that may wait.
    void OnChainDestroyed(const Ref<Unit>& unit)
    {
        --_chainsOut;
        StartRoutine(Coroutine_Forget(unit));
    }
    // Hold calls this also when the unit is falling or already gone, not just when he is dead.
    void OnChainedUnitDead()
    {
        constexpr float PerSoul = 0.1f;
        if (HasCharm(LinksOfSouls))
            Strengthen({.Damage = PerSoul});
    }

    int TensionFangs() const { return RelicCount("Common_TensionFang"); }

    // Its roof jumps.
    void TiltCover(float degrees)
    {
        // Two tilts at once would both write the roof's rotation, so the older one stops first.
        StopRoutine(_tilting);
        _tilting = StartRoutine(Coroutine_Tilt(degrees));
    }

protected:
    void Update() override
    {
        Trap::Update();
        ShowWhoIsBelow();
    }

    // Uses the same search as the shot itself, so a unit that is held already, or stands behind a
    // wall, doesn't set off an attack.
    bool IsUnitInSight() const override { return _chainsOut < ChainCount() && FindTarget(); }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr float Tilt = 20, Spread = 3; // degrees
        // The target may be gone since the attack began. Then the chain still flies, with a spread
        // of 3 degrees, and the roof doesn't recoil.
        const HittableObject* target = FindTarget();
        Projectile* chain = CreateProjectile({0, 0}, target ? 0 : Spread);
        if (!chain)
            return;
        // Counted after the null check: a chain that was never made would never report its end,
        // and its place would stay taken.
        ++_chainsOut;
        if (target)
        {
            chain->SetDirection(target->Position() - Position());
            StartRoutine(Coroutine_Recoil(chain->Direction()));
        }
        EffectManager::SpawnMuzzleParticle(
            Position(), {.Count = 4, .Direction = chain->Direction(), .Speed = 3});
        constexpr Vec2 Muzzle = {0, -0.08f}; // of a kennel that looks down
        constexpr int Order = 11;
        // The muzzle's offset is given for a shot straight down, at -90 degrees; adding 90 makes
        // that a turn of 0.
        const float angle = chain->Direction().Angle() + 90;
        EffectManager::SpawnAnimatedStationaryParticle(
            Position() + Muzzle.Turned(angle),
            Looks::Random().OneIn(2) ? "ChainTrapMuzzleFlash1" : "ChainTrapMuzzleFlash2",
            {Order, angle});
        TiltCover(Tilt * Looks::Random().Range(0.7f, 1.3f));
    }
    void OnTraitAdded(int tier, int) override
    {
        // Tier 1 shows chaintrap_cover_2 and tier 2 chaintrap_cover_3; from tier 3 on the roof
        // keeps its sprite.
        if (tier < 3)
            _roof->SetSprite(fmt::format("chaintrap_cover_{}", tier + 1));
    }

private:
    int ChainCount() const
    {
        // The traits count as 0 or 1, so the number runs from 1 to 1 + 1 + 3 + 1 = 6.
        return 1 + HasTrait(SecondLeash) + 3 * HasTrait(ThreeMore) + IsAscensionUpgraded();
    }

    // Creatures first, then things; nobody whom it holds, and nobody behind a wall.
    HittableObject* FindTarget() const
    {
        HittableObject* thing = nullptr;
        for (HittableObject& target : FindTargets())
        {
            if (Contains(_held, &target) || !CanAim(Position(), target.Position()))
                continue;
            if (target.IsUnit())
                return &target;
            // Keeps the first thing in the list and goes on looking, since a unit further down
            // still goes before it.
            thing = thing ? thing : &target;
        }
        return thing;
    }

    // Who has been a puppet may get away first, or he would be one for ever.
    Routine Coroutine_Forget(Ref<Unit> unit)
    {
        // The unit is taken by value because the routine can outlast the projectile whose
        // reference it was given.
        constexpr double HeadStart = 4; // seconds
        if (HasTrait(PullsStrings))
            co_await GameSeconds(HeadStart);
        // Sweeps out units that no longer exist as well, so the list doesn't fill up with empty
        // references.
        std::erase_if(_held, [&](const Ref<Unit>& held) { return !held || held == unit; });
    }

    // The roof fades while it would hide somebody, or the head of somebody tall.
    void ShowWhoIsBelow()
    {
        constexpr float Reach = 0.5f, Rim = 0.03f;     // units
        constexpr float Faded = 0.35f, Seconds = 0.2f; // alpha; from one to the other
        // Shrunk by the rim on each side, so that somebody who merely touches the roof's edge
        // doesn't make it fade.
        const Rect hidden = _roof->Bounds().Grown(-Rim);
        bool hidesSomebody = false;
        for (const Unit& unit : Units::Within(Position(), Reach))
            hidesSomebody |= unit.Visual().Body().Bounds().Meets(hidden);
        // Alpha changes by 5 a second, so the way from 1 down to 0.35 takes 0.13 seconds. The
        // clamp lets this run each frame without a state of its own.
        const float change = Time::Game.Delta / Seconds * (hidesSomebody ? -1.f : 1.f);
        _roof->SetAlpha(std::clamp(_roof->Alpha() + change, Faded, 1.f));
    }

    Routine Coroutine_Tilt(float degrees)
    {
        constexpr float Up = 0.04f, Down = 0.3f; // seconds
        const float most = Looks::Random().Within(0, 1) ? degrees : -degrees;
        Transform& roof = _roof->GetTransform();
        for (float time = 0; time < Up + Down; time += Time::Game.Delta)
        {
            // Rises in a straight line to the full angle within 0.04 seconds, then sinks back: at
            // 0.19 seconds it is at 1 - 0.15 / 0.3, half the angle.
            roof.SetLocalRotation(most * (time < Up ? time / Up : 1 - (time - Up) / Down));
            co_await NextFrame();
        }
        // The last frame of the loop comes before the end of the time, so a small angle would be
        // left without this.
        roof.SetLocalRotation(0);
    }
    Routine Coroutine_Recoil(Vec2 shot)
    {
        constexpr float Way = 0.02f, BackTime = 0.1f; // units, seconds
        Transform& roof = _roof->GetTransform();
        Vec2 moved; // by this shot: another may still move it
        for (Passage back(Time::Game, BackTime); back.GoesOn(); co_await NextFrame())
        {
            // Adds just the difference to the last frame's offset instead of setting a position.
            // That way the recoils of several chains can overlap without wiping each other out.
            const Vec2 before = std::exchange(moved, shot * (-Way * (1 - back)));
            roof.SetLocalPosition(roof.LocalPosition() + moved - before);
        }
    }

    Ref<Sprite> _roof;
    Running _tilting;
    float _holdTime = 10; // seconds
    int _chainsOut = 0;
    std::vector<Ref<Unit>> _held;
};
COMPONENT(Trap_Chain);

// Flies for half a second at most, and holds whom it catches on a leash.
class Projectile_Chain : public Projectile
{
public:
    static void Describe(Fields& field)
    {
        Projectile::Describe(field);
        field("chain", &Projectile_Chain::_chain);
        field("leash", &Projectile_Chain::_leash);
    }

    void Init(Flight flight) override
    {
        Projectile::Init(std::move(flight));
        // Both ends begin at the projectile, so the chain starts with no length and is drawn out
        // by the head.
        _chain->SetStartPosition(Position());
        _chain->SetHead(Position());
    }

protected:
    void Update() override
    {
        // Without its trap there is nothing to hang on; ending here leads to OnProjectileDestroy,
        // which still lets the unit go.
        Trap_Chain* trap = Launcher();
        if (!trap)
            return End();
        const float seconds = Time::Game.Delta;
        if (seconds <= 0) // nobody is yanked in a pause
            return;
        if (_isReturning)
        {
            // The time limit is a second way out, in case the chain doesn't come home soon enough.
            if (_chain->IsRetracted() || (_timeLeft -= seconds) < 0)
                End();
            return;
        }
        if (!_isHolding)
            Projectile::Update();
        else
            Hold(*trap, seconds);
        // The flight or the hold may have ended the projectile in this very frame.
        if (IsLiving())
            _chain->SetHead(Position());
    }

    void OnHitObject(HittableObject& target) override
    {
        Trap_Chain* trap = Launcher();
        Unit* unit = dynamic_cast<Unit*>(&target);
        EffectManager::SpawnImpactDust(
            Position(), {.Count = Looks::Random().Within(2, 4), .Direction = Direction()});
        // Stands before the catch so that bosses are slowed too, though they can't be caught.
        if (unit && trap && trap->HasTrait(SlowsForGood))
            SlowForGood(*unit);
        if (unit && trap && !unit->IsBossUnit())
            Catch(*unit, *trap);
        else
            Strike(target, Damage(), Attack());
    }

    void OnProjectileDestroy() override
    {
        if (!_isHolding && !_isReturning)
            EffectManager::SpawnImpact(Position(), 0.25f);
        // Needed when the projectile ends in the middle of a hold, for example with its trap.
        // After Return it does nothing, as the hold is over already.
        LetGo();
        Sound::Play("ropebreak", Position());
        if (Trap_Chain* trap = Launcher())
            trap->OnChainDestroyed(_unit);
    }

private:
    Trap_Chain* Launcher() const { return dynamic_cast<Trap_Chain*>(SourceTrap()); }

    static void SlowForGood(Unit& unit)
    {
        constexpr float Speed = 0.8f;
        // The mark is on the unit, not on the chain, so a second chain or another trap doesn't
        // slow him again.
        if (!std::exchange(unit.IsSlowedForGood, true))
            unit.IncreaseMoveSpeed(Speed);
    }

    void Catch(Unit& unit, Trap_Chain& trap)
    {
        // From here on the projectile no longer flies by itself but is set onto the unit, and
        // mustn't hit anybody else.
        IgnoreCollision();
        GetObject().GetComponent<Body>()->SetVelocity({});
        _isHolding = true;
        _unit = &unit;
        _timeLeft = trap.HoldTime();
        _lastPlace = unit.Position();
        // The leash is never shorter than the distance at the catch, or he would be yanked at
        // once. Caught at 1.2 units he gets 1.32; caught at 0.5 he keeps the usual 0.9.
        _leash = std::max(_leash, Distance(unit.Position(), trap.Position()) * 1.1f);
        // Noted down at the catch, so that LetGo takes off exactly what was laid on, even if the
        // trap has gained traits since or is gone.
        _holds = {trap.HasTrait(Weakens), trap.HasCharm(NoDoctor), trap.HasTrait(PullsStrings),
                  trap.HasTrait(HurtsAtLast)};
        // Before the strike, so that the weakness is already in force for it.
        SetHolds(unit, 1);
        trap.OnChainAttached(unit);
        _chain->ApplyRandomForceToChains(0.2f);
        Strike(unit, Damage(), AttackType::Physical);
        if (_holds.IsPuppet) // only now: machines don't hurt their own side
            unit.SetPuppetCount(unit.PuppetCount() + 1);
    }

    void SetHolds(Unit& unit, int change)
    {
        // Counts, not flags: several chains or other effects may hold the same unit, and one that
        // ends mustn't undo the others.
        unit.WeaknessCount += change * _holds.IsWeak;
        unit.NoHealingCount += change * _holds.IsWithoutHealing;
    }

    void Hold(Trap_Chain& trap, float seconds)
    {
        constexpr float Shortest = 0.1f, Shortening = 0.05f; // units, and a second
        if (!_unit || _unit->IsDead() || _unit->IsFalling())
        {
            trap.OnChainedUnitDead();
            return Return();
        }
        // When the time runs out he is let go without OnChainedUnitDead, which is for units that
        // were lost.
        if ((_timeLeft -= seconds) < 0)
            return Return();
        // Runs on below zero while he stays within the leash, so his first step outside is
        // answered with a yank at once.
        _untilYank -= seconds;
        const float length = Distance(_unit->Position(), trap.Position());
        if (length > _leash)
            PullBack(trap);
        else
            _lastPlace = _unit->Position();
        // At 0.05 units a second, a leash of 0.9 is down to 0.4 after 10 seconds. He is checked
        // again here and below because the strike in PullBack may have been his last.
        if (_unit && trap.HasCharm(ShortLeash) && _leash > Shortest)
            _leash -= Shortening * seconds;
        if (_unit)
            SetPosition(_unit->Position());
    }

    void PullBack(Trap_Chain& trap)
    {
        constexpr float Interval = 0.3f, Impatience = 0.1f; // seconds
        constexpr int MostRaises = 5;
        // He is put back in each frame in which he is outside, whether or not a yank is due.
        _unit->SetPlace(_lastPlace);
        if (_untilYank > 0)
        {
            // Straying again before the next yank is due makes it stronger and brings it nearer by
            // 0.1 seconds. The raises aren't reset, so there are five in a whole hold, and the
            // strength ends at 1.1 to the fifth, about 1.61.
            if (_raises < MostRaises)
            {
                ++_raises;
                _strength *= 1.1f;
                _untilYank -= Impatience;
            }
            return;
        }
        _untilYank = Interval;
        Sound::Play("chain_yank", Position());
        trap.TiltCover(10 * Looks::Random().Range(0.7f, 1.3f));
        _chain->ApplyRandomForceToChains(0.09f);
        // He may resist what throws him, but not his collar.
        constexpr float OfTheLight = 1.5f;
        const bool isLight =
            _unit->GetType() == UnitType::Adventurer || _unit->GetType() == UnitType::Thief;
        _unit->Knockback((trap.Position() - _unit->Position()).Normalized(),
                         trap.ModifiedForce() * _strength * (isLight ? OfTheLight : 1), 0, &trap,
                         true);
        // Each fang adds a fifth of the damage: three make 60 percent. It comes last because it
        // may kill him.
        if (const int fangs = trap.TensionFangs(); fangs > 0)
            Strike(*_unit, Damage() * 0.2f * static_cast<float>(fangs), AttackType::Physical);
    }

    void LetGo()
    {
        constexpr float LastFactor = 5;
        // Clearing the flag first makes a second call harmless, so both Return and the destruction
        // may call this.
        if (!std::exchange(_isHolding, false) || !_unit)
            return;
        // Before the last strike, since machines don't hurt their own side and he has to be an
        // enemy again to feel it.
        if (_holds.IsPuppet)
            _unit->SetPuppetCount(_unit->PuppetCount() - 1);
        if (_holds.Snaps && !_unit->IsDead())
            Strike(*_unit, Damage() * LastFactor, AttackType::Physical); // while he is still weak
        // Asked again, as the strike above may have removed him.
        if (_unit)
            SetHolds(*_unit, -1);
    }

    void Return()
    {
        constexpr float Longest = 0.5f; // seconds
        LetGo();
        _isReturning = true;
        // The same clock that measured the hold now limits the way back.
        _timeLeft = Longest;
        _chain->ReturnToOrigin();
    }

    Ref<Chain> _chain;
    float _leash = 0.9f; // units

    // What he suffers as long as he is held, and at the end; also when the trap is sold meanwhile.
    struct Holds
    {
        bool IsWeak = false, IsWithoutHealing = false, IsPuppet = false, Snaps = false;
    } _holds;
    Ref<Unit> _unit;
    Vec2 _lastPlace; // where he was within the leash
    // The first is set by Catch and again by Return; the second is the wait until the next yank.
    float _timeLeft = 0, _untilYank = 0;
    float _strength = 1; // of its yanks
    int _raises = 0;
    bool _isHolding = false, _isReturning = false;
};
COMPONENT(Projectile_Chain);
