/*
 * Shoots one or two harpoons, which hook a unit, drag him toward the trap and hurt him with tugs
 * at intervals. The trap counts a rope when it hooks somebody, not when it is shot, and doesn't
 * attack again until the last one has let go. The projectile holds one unit, or two with a trait,
 * and ends for both as soon as either is lost. It raises a count on each unit it holds and lowers
 * it when it is destroyed; that count, which ropes of other harpoons raise too, decides whether a
 * tug tears.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/shapes/TiledSprite.h"
#include "profile/parts/UserStatProfile.h"

namespace
{
constexpr TraitID StrongWinch{1, 0}, LightLine{1, 1}, ByCatch{1, 2}, StrongerWinch{2, 0},
    BigFish{2, 1}, OldAcquaintance{2, 2}, TwinBarrels{3, 0}, CatchAndRelease{3, 1};
constexpr int QuickReel = 0, ElectricEel = 1; // charms
} // namespace

// Shoots a harpoon on a rope, and drags whoever it hooks to itself.
class Trap_Harpoon : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("pullDamage", &Trap_Harpoon::_pullDamage);
    }

    std::string GetTopPanelStat1String() const override
    {
        return Trap::GetTopPanelStat1String() + "\n" + ForceText();
    }

    // Of each tug, where it hurts.
    float PullDamage() const
    {
        // Mastery raises just the base; the 1 and the traits are added afterwards. With 0.5, no
        // mastery and both traits it is 0.5 + 1 + 2 = 3.5.
        return _pullDamage * (1 + MasteryBonus("damageBonusPerLevel")) + 1 +
               static_cast<float>(HasTrait(StrongWinch) + HasTrait(StrongerWinch));
    }
    float DamageByForce() const
    {
        constexpr float PerWhip = 0.05f;
        // Two whips at a force of 3 give 0.05 * 2 * 3 = 0.3.
        return PerWhip * static_cast<float>(RelicCount("Uncommon_PurpleWhip")) * ModifiedForce();
    }

    // Whoever was hooked by any of them before suffers more.
    static float FactorAgainst(const Unit& unit)
    {
        constexpr float PerHook = 0.2f;
        // The count is kept on the unit, so it holds for each harpoon trap, also for one without
        // the trait that raises it. Three earlier hooks make a factor of 1.6.
        return 1 + PerHook * static_cast<float>(unit.Known.Hooks);
    }

    void OnHooked(Unit& unit)
    {
        // Paired with OnLetGo, which a projectile calls just when it had hooked somebody; a miss
        // touches neither.
        ++_ropesOut;
        PlayAnimation("Pull");
        unit.Known.Hooks += HasTrait(OldAcquaintance);
    }
    void OnLetGo()
    {
        if (--_ropesOut > 0)
            return;
        // An attack still under way is ended properly; otherwise just the pulling animation is
        // replaced, so that some other one isn't cut off.
        if (IsAttacking())
            EndAttack();
        else if (GetAnimator()->CurrentClip().starts_with("Pull"))
            PlayAnimation("Idle");
    }
    void OnKilledByHook()
    {
        if (HasCharm(QuickReel))
            ResetCooldown();
    }

    void NoteHit(float damage, bool isKill, AttackType attack) override
    {
        constexpr float Bounty = 10; // gold for each note
        Trap::NoteHit(damage, isKill, attack);
        // Hold also reports a kill here with no damage, for a unit that died on the rope by other
        // means, and that pays as well: two notes bring 20 gold.
        const int notes = isKill ? RelicCount("Common_BountyNote") : 0;
        if (GameManager* manager = GameManager::Instance(); manager && notes > 0)
            manager->AddGoldAt(Position(), Bounty * static_cast<float>(notes),
                               GoldChangeReason::Misc);
    }

protected:
    float ForceBonus() const override { return IsAscensionUpgraded() ? 0.5f : 0; }
    float RangeBonus() const override { return IsAscensionUpgraded() ? 1 : 0; }

    // While somebody hangs on a rope there is no new attack, even if others are in range.
    bool IsUnitInSight() const override { return _ropesOut <= 0 && Trap::IsUnitInSight(); }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr float Depth = -0.12f, Barrel = 0.05f; // of the muzzles, units
        std::vector<Vec2> targets;
        // The pointers handed to Shoot point into this list, so it mustn't grow once the shooting
        // starts.
        for (const HittableObject& target : FindTargets())
            targets.push_back(target.Position());
        if (!HasTrait(TwinBarrels))
            return Shoot({0, Depth}, targets.empty() ? nullptr : &targets[0]);
        Shoot({Barrel, Depth}, targets.empty() ? nullptr : &targets[0]);
        // With a single target the second barrel still fires, but unaimed, with a spread.
        Shoot({-Barrel, Depth}, targets.size() < 2 ? nullptr : &targets[1]);
    }
    void OnLoadAction(const AnimationClip::Frame&) override
    {
        Sound::Play("harpoon_reload", Position());
    }

private:
    void Shoot(Vec2 muzzle, const Vec2* target)
    {
        constexpr float Spread = 3; // degrees
        // Aimed from the harpoon's own place, not from the trap's, because the muzzles lie to the
        // side and the line would miss otherwise.
        if (Projectile* harpoon = CreateProjectile(muzzle, target ? 0 : Spread); harpoon && target)
            harpoon->SetDirection(*target - harpoon->Position());
    }

    float _pullDamage = 0.5f;
    int _ropesOut = 0;
};
COMPONENT(Trap_Harpoon);

// Flies on its rope, hooks somebody, and pulls until he is dead, gone or too far away.
class Projectile_Harpoon : public Projectile
{
public:
    static void Describe(Fields& field)
    {
        Projectile::Describe(field);
        field("rope", &Projectile_Harpoon::_rope);
        field("ropeAnimator", &Projectile_Harpoon::_ropeAnimator);
        field("holdTime", &Projectile_Harpoon::_holdTime);
        field("maxRopeLength", &Projectile_Harpoon::_longest);
    }

    void Init(Flight flight) override
    {
        constexpr float Haste = 2;
        Projectile::Init(std::move(flight));
        if (Trap_Harpoon* trap = Launcher())
        {
            // Must follow the base's Init, which sets up the flight. Kept as an offset so that the
            // rope's beginning goes along with the trap.
            _fromTrap = Position() - trap->Position();
            if (trap->HasTrait(LightLine))
                Hurry(Haste);
        }
    }

protected:
    void Update() override
    {
        Trap_Harpoon* trap = Launcher();
        if (!trap)
            return End();
        if (!_isHooked)
            Projectile::Update();
        else
            Hold(*trap, Time::Game.Delta);
        if (IsLiving())
            ShowRope(*trap);
    }

    void OnHitObject(HittableObject& target) override
    {
        Trap_Harpoon* trap = Launcher();
        Unit* unit = dynamic_cast<Unit*>(&target);
        if (unit && trap)
            Hook(*unit, *trap);
        else
            Strike(target, Damage(), Attack());
    }

    void OnProjectileDestroy() override
    {
        constexpr float BetweenPuffs = 0.1f; // units
        // Undoes the one count that each of the two got when it was hooked. Without this a later
        // single rope would be taken for a second one and tear.
        for (const Ref<Unit>& unit : {_first, _second})
            if (unit)
                --unit->HarpoonCount;
        Trap_Harpoon* trap = Launcher();
        if (!_isHooked)
            EffectManager::SpawnImpact(Position(), 0.25f);
        else if (trap)
            trap->OnLetGo();
        Sound::Play("ropebreak", Position());
        if (!trap)
            return;
        const Vec2 from = trap->Position() + _fromTrap, way = Position() - from;
        // A puff each 0.1 units: a rope of 0.45 leaves five, at 0 to 0.4. A rope without length
        // leaves none, so no direction is needed for it.
        for (float far = 0; far < way.Length(); far += BetweenPuffs)
            EffectManager::SpawnDust(from + way.Normalized() * far, 0.5f);
    }

private:
    Trap_Harpoon* Launcher() const { return dynamic_cast<Trap_Harpoon*>(SourceTrap()); }

    void Hook(Unit& unit, Trap_Harpoon& trap)
    {
        constexpr float ShareOfHealth = 0.1f;
        IgnoreCollision();
        GetObject().GetComponent<Body>()->SetVelocity({});
        _isHooked = true;
        _first = &unit;
        ++unit.HarpoonCount;
        _ropeAnimator->Play("RopeTensioned");
        EffectManager::SpawnImpactDust(
            Position(), {.Count = Looks::Random().Within(2, 4), .Direction = Direction()});
        EffectManager::SpawnBloodExplosion(Position() + Direction() * 0.07f, {.Scale = 0.5f});

        // The share of health is capped by the harpoon's own damage: at 20 damage, a unit with 500
        // hit points suffers min(50, 20) = 20 more.
        const float share =
            trap.HasTrait(BigFish) ? std::min(unit.MaxHP() * ShareOfHealth, Damage()) : 0;
        const float damage = (Damage() + share + trap.DamageByForce()) * trap.FactorAgainst(unit);
        // Worked out once and kept for the whole hold; a second unit is later pulled with the
        // strength found for the first.
        _strength = StrengthAgainst(unit, trap);
        _isKillNoted = Tear(unit, trap, damage, DamageType::Once);
        if (_isKillNoted)
            trap.OnKilledByHook();
        // After the damage, so that this hook counts for the next harpoon but not for itself.
        trap.OnHooked(unit);
        if (trap.HasTrait(ByCatch))
            StartRoutine(Coroutine_SearchForTarget());
    }

    static float StrengthAgainst(const Unit& unit, const Trap_Harpoon& trap)
    {
        constexpr float Reel = 2, ThinLine = 0.66f, OfTheLight = 1.5f, OfBosses = 0.2f;
        const bool isLight =
            unit.GetType() == UnitType::Adventurer || unit.GetType() == UnitType::Thief;
        // A light unit gets 1.5 even if he were a boss. With both the charm and the trait he is
        // pulled at 2 * 0.66 * 1.5 = 1.98.
        return (trap.HasCharm(QuickReel) ? Reel : 1) * (trap.HasTrait(LightLine) ? ThinLine : 1) *
               (isLight             ? OfTheLight
                : unit.IsBossUnit() ? OfBosses
                                    : 1);
    }

    static bool IsLost(const Ref<Unit>& unit)
    {
        return !unit || unit->IsDead() || unit->IsFalling();
    }

    void Hold(Trap_Harpoon& trap, float seconds)
    {
        constexpr float Interval = 0.2f; // seconds between two tugs that hurt
        // An empty second reference is normal as long as nobody was found; the flag tells that
        // from a second unit who has vanished.
        if (IsLost(_first) || (_hasSecond && IsLost(_second)))
        {
            // Who falls is thanked for already.
            const Ref<Unit>& lost = IsLost(_first) ? _first : _second;
            // A death by this rope's own damage has been noted by then. Here the kill is credited
            // that came from elsewhere while he hung on the rope.
            if (!_isKillNoted && !(lost && lost->IsFalling()))
                trap.NoteHit(0, true, AttackType::Physical);
            trap.AddStat(UserStatProfile::Key_Harpoon_PulledToDeath, 1);
            return End();
        }
        if (seconds <= 0)
            return;
        // With this trait he may walk on: the rope tears at him but doesn't drag him.
        if (!trap.HasTrait(CatchAndRelease))
            Pull(trap);
        if ((_untilTug -= seconds) <= 0)
        {
            _untilTug = Interval;
            for (const Ref<Unit>& unit : {_first, _second})
                if (unit && !unit->IsDead())
                    Tug(*unit, trap);
        }
        // The tugs may have killed and removed him.
        if (!_first)
            return;
        SetPosition(_first->Position());
        const float length = Distance(_first->Position(), trap.Position() + _fromTrap);
        // Measured once, in the first frame of the hold, so that somebody hooked far out isn't
        // lost at once: at 1.5 units the rope may reach 1.65, at 0.5 it keeps its usual limit.
        if (!std::exchange(_isMeasured, true))
            _longest = std::max(_longest, length * 1.1f);
        if (length > _longest || (_holdTime -= seconds) <= 0)
            End();
    }

    void Pull(Trap_Harpoon& trap)
    {
        const Vec2 end = trap.Position() + _fromTrap;
        const float force = trap.ModifiedForce() * _strength;
        if (!_second)
            return _first->Pull((end - _first->Position()).Normalized() * force, &trap);
        const Vec2 one = _first->Position(), other = _second->Position();
        // Both are drawn home from the middle between them and also toward each other. With one at
        // (-1, 0), the other at (1, 0) and home straight up, the first is pulled along (1, 1) and
        // the second along (-1, 1).
        const Vec2 home = (end - Lerp(one, other, 0.5f)).Normalized(),
                   together = (other - one).Normalized();
        _first->Pull((home + together) * force, &trap);
        _second->Pull((home - together) * force, &trap);
    }

    // The rope may give shocks; two ropes, or one that only tears, tear.
    void Tug(Unit& unit, Trap_Harpoon& trap)
    {
        constexpr float LastStraw = 2, Finish = 15, Shock = 2; // hit points; a factor
        const Ref<Unit> victim = &unit;
        if (trap.HasCharm(ElectricEel))
        {
            EffectManager::SpawnElectricity(Lerp(Position(), trap.Position(), 0.5f), 0.2f);
            // With |= the damage is dealt in any case; a short-circuiting || would skip it once a
            // kill is noted.
            _isKillNoted |= trap.DamageUnit(unit, trap.PullDamage() * Shock, AttackType::Lightning,
                                            DamageType::Tick);
        }
        // The shock may have killed him. The count of two may come from two harpoons, each with
        // its own rope.
        if (!victim || victim->IsDead() ||
            (victim->HarpoonCount < 2 && !trap.HasTrait(CatchAndRelease)))
            return;
        EffectManager::SpawnBlood(Position(), {});
        // Whoever has less than 2 hit points left gets 15 as a single blow instead of one more
        // small tick.
        if (victim->HP() < LastStraw)
            _isKillNoted |= Tear(*victim, trap, Finish, DamageType::Once);
        else
            _isKillNoted |= Tear(*victim, trap, trap.PullDamage(), DamageType::Tick);
    }

    // Whom it tears to death without pulling is worth more.
    bool Tear(Unit& unit, Trap_Harpoon& trap, float damage, DamageType kind)
    {
        constexpr float Bonus = 10; // gold
        const float bonus = trap.HasTrait(CatchAndRelease) ? Bonus : 0;
        const Ref<Unit> victim = &unit;
        // The bonus lies on the unit just for the length of this blow, so a kill by somebody else
        // doesn't pay it. It has to be taken off even if he survives.
        unit.KillBonusGold += bonus;
        const bool isKilled = trap.DamageUnit(unit, damage, AttackType::Physical, kind);
        if (victim)
            victim->KillBonusGold -= bonus;
        return isKilled;
    }

    Routine Coroutine_SearchForTarget()
    {
        constexpr float Reach = 0.4f, Interval = 0.1f; // units, seconds
        // Looks ten times, 0.1 seconds apart, so for about a second after the hook. It takes the
        // first that fits in the list, not the nearest.
        for (int tries = 0; tries < 10; ++tries)
        {
            for (Unit& unit : Units::Within(Position(), Reach, MaskOf(Layer::GroundUnit)))
                if (&unit != _first.Get() && unit.IsTrapTarget())
                {
                    _second = &unit;
                    _hasSecond = true;
                    ++unit.HarpoonCount;
                    co_return;
                }
            co_await GameSeconds(Interval);
        }
    }

    void ShowRope(const Trap_Harpoon& trap)
    {
        constexpr float PixelsPerUnit = 100, Width = 32;
        const Vec2 from = trap.Position() + _fromTrap, way = Position() - from;
        Transform& rope = _rope->GetTransform();
        rope.SetPosition(from + way * 0.5f);
        // The rope's sprite stands upright, so it is turned by 90 degrees more than the angle of
        // its way.
        rope.SetRotation(way.Angle() + 90);
        // The height is in pixels: a way of 0.8 units makes 80.
        _rope->SetSize({Width, PixelsPerUnit * way.Length()});
    }

    Ref<TiledSprite> _rope;
    Ref<Animator> _ropeAnimator;
    float _holdTime = 5, _longest = 1; // seconds, units

    Vec2 _fromTrap; // where the rope begins
    Ref<Unit> _first, _second;
    // The first tug waits a full interval, as the hook itself has just done its damage.
    float _strength = 1, _untilTug = 0.2f;
    bool _isHooked = false, _hasSecond = false, _isMeasured = false;
    bool _isKillNoted = false; // a kill counts once
};
COMPONENT(Projectile_Harpoon);
