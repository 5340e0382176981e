/*
 * Throws a bola that wraps itself around the first unit it meets and ties a second one to it. It
 * flies as a plain projectile until Wrap; from then on Update keeps it at the first unit, while a
 * routine searches for the second. TieTo puts the hobble on both and shows the rope, and Tie draws
 * them together until the time is up, the rope is overstretched or one of them dies. The trap's
 * traits, hobble, force and time are copied in Init.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/shapes/TiledSprite.h"

namespace
{
constexpr TraitID WetRope{1, 0}, SailorsKnot{1, 1}, LonelyHeart{1, 2}, TillDeath{2, 0},
    EasyTarget{2, 1}, BarbedWire{3, 0}, Blackout{3, 1};
} // namespace

// Throws balls on a rope, which tie two enemies together.
class Trap_Bola : public Trap
{
public:
    float PullTime() const // seconds
    {
        // The two traits count as 0 or 1 each: 10 seconds plainly, 20 with one, 30 with both.
        constexpr float Plain = 10, More = 10;
        return Plain + More * static_cast<float>(HasTrait(SailorsKnot) + HasTrait(Blackout));
    }

    // On both whom it ties.
    BuffProfile Hobble() const
    {
        constexpr float ForEver = 1000000; // seconds
        // Blackout is asked before WetRope, so with both the value is 0.3 while the tier is still
        // 1. With TillDeath the hobble outlasts the rope, whose time comes from PullTime() in any
        // case.
        BuffProfile hobble = {.Type = BuffType::Bola,
                              .Tier = HasTrait(WetRope) ? 1 : 0,
                              .Duration = HasTrait(TillDeath) ? ForEver : PullTime(),
                              .Effect = BuffEffectType::MoveSpeed,
                              .Value = HasTrait(Blackout)  ? 0.3f
                                       : HasTrait(WetRope) ? 0.5f
                                                           : 0.8f};
        if (HasTrait(EasyTarget))
            hobble.Subeffects.push_back(SubbuffType::LureDamageAmplify);
        return hobble;
    }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr float Spread = 3; // degrees
        const Hits<HittableObject> targets = FindTargets();
        const HittableObject* target = targets.IsEmpty() ? nullptr : &*targets.begin();
        // The spread is for a shot at nobody; with a target the bola is turned straight at him.
        Projectile* bola = CreateProjectile({0, -0.12f}, target ? 0 : Spread);
        if (bola && target)
            bola->SetDirection(target->Position() - Position());
    }
};
COMPONENT(Trap_Bola);

// Wraps itself around the first whom it meets, and looks for a second one near him.
class Projectile_Bola : public Projectile
{
public:
    static void Describe(Fields& field)
    {
        Projectile::Describe(field);
        field("rope", &Projectile_Bola::_rope);
    }

    void Init(Flight flight) override
    {
        Projectile::Init(std::move(flight));
        const auto* trap = dynamic_cast<const Trap_Bola*>(SourceTrap());
        if (!trap)
            return;
        _craft = trap->Craft();
        _hobble = trap->Hobble();
        _force = trap->ModifiedForce();
        _timeLeft = trap->PullTime() * Battle::Stats().Factor(StatType::TrapDebuffDuration);
    }

protected:
    void Update() override
    {
        const float seconds = Time::Game.Delta;
        if (!_isWrapped)
            return Projectile::Update();
        if (!_first || _first->IsDead() || (_isTied && (!_second || _second->IsDead())))
            return End();
        SetPosition(_first->Position());
        if (_isTied)
            Tie(seconds);
    }

    void OnHitObject(HittableObject& target) override
    {
        Unit* unit = dynamic_cast<Unit*>(&target);
        EffectManager::SpawnImpactDust(
            Position(), {.Count = Looks::Random().Within(2, 4), .Direction = Direction()});
        if (unit)
            Wrap(*unit);
        else
            Strike(target, Damage(), Attack());
    }

    void OnProjectileDestroy() override
    {
        constexpr float Interval = 0.1f; // units between two puffs
        if (!_isTied)
            return;
        const Vec2 way = _end - Position();
        // A way of 0.35 units gets four puffs, at 0, 0.1, 0.2 and 0.3.
        for (float gone = 0; gone < way.Length(); gone += Interval)
            EffectManager::SpawnDust(Position() + way.Normalized() * gone);
        Sound::Play("ropebreak", Position());
    }

private:
    void Wrap(Unit& unit)
    {
        constexpr float Lift = 1, StunTime = 5;             // seconds
        constexpr float OfTheLight = 1.5f, OfBosses = 0.2f; // shares of the force
        IgnoreCollision();
        GetObject().GetComponent<Body>()->SetVelocity({});
        MainSprite()->SetScale(0);
        _isWrapped = true;
        _first = &unit;
        const bool isLight =
            unit.GetType() == UnitType::Adventurer || unit.GetType() == UnitType::Thief;
        const Vec2 away = (unit.Position() - Position()).Normalized();
        Sound::Play("bolahit", Position());
        EffectManager::SpawnBolaSpinnerOnUnit(unit);
        Strike(unit, Damage(), Attack());
        // The strike may have killed the unit, so it is not touched any more; the next update
        // finds it dead or gone and ends the bola.
        if (!_first || _first->IsDead())
            return;
        unit.Knockback(away, _force, Lift, SourceTrap());
        if (_craft.HasTrait(Blackout))
            unit.ApplyStun(StunTime, Source());
        // Changed after the knockback, so it weighs just on the later pull of the rope: a force of
        // 100 becomes 150 for a light unit and 20 for a boss.
        _force *= isLight ? OfTheLight : unit.IsBossUnit() ? OfBosses : 1;
        StartRoutine(Coroutine_FindSecond());
    }

    Routine Coroutine_FindSecond()
    {
        constexpr float Reach = 0.4f, Interval = 0.1f; // units, seconds
        constexpr int Tries = 10;
        // Ten searches with pauses of 0.1 seconds make about a second. Position() moves with the
        // first unit, since Update goes on meanwhile.
        for (int tries = 0; tries < Tries; ++tries)
        {
            for (Unit& unit : Units::Within(Position(), Reach, MaskOf(Layer::GroundUnit)))
                if (&unit != _first.Get() && unit.IsTrapTarget())
                {
                    TieTo(unit);
                    co_return;
                }
            co_await GameSeconds(Interval);
        }
        constexpr float Loneliness = 9; // times the damage
        // With the strike in Wrap this makes ten times the damage for one who stays alone.
        if (_craft.HasTrait(LonelyHeart) && _first)
            Strike(*_first, Loneliness * Damage(), Attack());
        End();
    }

    void TieTo(Unit& unit)
    {
        _second = &unit;
        Strike(unit, Damage(), Attack());
        // The strike may kill the second one. Then _isTied is still false, so the bola ends
        // without dust and without the sound of a breaking rope.
        if (!_second || _second->IsDead() || !_first)
            return End();
        _isTied = true;
        _end = unit.Position();
        for (Unit* tied : {_first.Get(), _second.Get()})
        {
            tied->AddBuff(_hobble, Source());
            tied->ComboSources.Add(Source().DamageSourceIndex(), 0);
        }
        _rope->GetObject().SetActive(true);
    }

    void Tie(float seconds)
    {
        constexpr float Slack = 0.12f, Longest = 1; // units
        constexpr float GapPerDepth = -0.24f;       // who falls pulls at the other
        const Vec2 one = _first->Position(), other = _second->Position();
        // Kept for OnProjectileDestroy, which strews dust along the rope even when the second unit
        // is gone.
        _end = other;
        ShowRope(one, other);
        float gap = Distance(one, other);
        if ((_timeLeft -= seconds) < 0 || gap > Longest)
            return End();
        // Depth is added after the test for Longest, so a fall does not break the rope but can
        // tighten it: a gap of 0.05 and a height of -1 make 0.29, above the slack.
        for (const Unit* unit : {_first.Get(), _second.Get()})
            gap += unit->IsFalling() ? GapPerDepth * unit->Height() : 0;
        if (gap > Slack)
            Pull((one - other).Normalized() * _force);
        if (_craft.HasTrait(BarbedWire))
            Tear(seconds);
    }

    void Pull(Vec2 force)
    {
        // The force points from the second to the first, so the first is pulled against it and the
        // two are drawn together.
        _first->Pull(force * -1, SourceTrap());
        _second->Pull(force, SourceTrap());
    }

    void Tear(float seconds)
    {
        constexpr float Interval = 0.2f, Factor = 2; // seconds, times the damage
        // Twice the damage at intervals of 0.2 seconds is about ten times in a second. The timer
        // starts at 0, so the first tear comes at once.
        if ((_untilTear -= seconds) > 0)
            return;
        _untilTear = Interval;
        for (const Ref<Unit>& unit : {_first, _second})
            if (unit)
                Trap::Deal(*unit, {.Damage = Factor * Damage(),
                                   .HitPosition = Position(),
                                   .Type = Attack(),
                                   .Kind = DamageType::Tick,
                                   .DamageSourceIndex = Source().DamageSourceIndex(),
                                   .SourceContext = Source()});
    }

    void ShowRope(Vec2 from, Vec2 to)
    {
        constexpr float PixelsPerUnit = 100, Width = 32;
        Transform& rope = _rope->GetTransform();
        rope.SetPosition(Lerp(from, to, 0.5f));
        // The rope's length lies along the second side of its size, hence the quarter turn; 0.5
        // units make 50 there.
        rope.SetRotation((to - from).Angle() + 90);
        _rope->SetSize({Width, PixelsPerUnit * Distance(from, to)});
    }

    Ref<TiledSprite> _rope;
    TrapCraft _craft;
    BuffProfile _hobble;
    Ref<Unit> _first, _second;
    Vec2 _end; // where the second one was last
    float _force = 0, _timeLeft = 0, _untilTear = 0;
    bool _isWrapped = false, _isTied = false;
};
COMPONENT(Projectile_Bola);
