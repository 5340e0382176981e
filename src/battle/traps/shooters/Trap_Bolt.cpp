/*
 * Fires volleys of bolts and works out what each bolt does to whatever it hits. The trap decides
 * whether a volley stuns before it creates the bolts, and each bolt copies that answer in its
 * Init. From then on the bolt acts by itself and turns back to its source trap just to set off a
 * burst or to report a kill. A bolt whose source is no Trap_Bolt still strikes with its traits and
 * charms, but it neither stuns nor reports back.
 */
#include "battle/control/Battle.h"
#include "battle/control/hits/Blast.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"

namespace
{
constexpr TraitID EarnsStuns{1, 0}, CanOpener{1, 1}, AddsHealth{2, 1}, EightBolts{3, 0},
    Splits{3, 1};
constexpr int PointBlank = 0, KnocksBack = 1, Diploma = 2; // charms
} // namespace

// Shoots a volley of four heavy bolts, straight ahead.
class Trap_Bolt : public Trap
{
public:
    bool IsStunning() const { return _isStunning; }
    // Two wheels and an adjusted cooldown of 10 seconds hand 0.2 * 10 * 2 = 4 to Rearm; without a
    // wheel it is 0.
    void OnKilledByBolt()
    {
        constexpr float Share = 0.2f; // of its cooldown, for each wheel
        Rearm(Share * AdjustedCooldown() * static_cast<float>(RelicCount("Common_WheelofHaste")));
    }
    // Called for each object that a bolt hits, so a piercing bolt can set off several. Three
    // relics make one blast of 15 damage, not three blasts.
    void Burst(Vec2 place)
    {
        constexpr float DamagePerRelic = 5;
        if (const int relics = RelicCount("Common_ShatterheadBolt"); relics > 0)
            Blast{.Range = 0.12f,
                  .Damage = DamagePerRelic * static_cast<float>(relics),
                  .Source = EffectSourceContext::FromTrap(this),
                  .SparesPlayerUnits = true,
                  .SparesPlayerObjects = true}
                .Burst(place);
    }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr Vec2 Four[] = {
            {-0.09f, -0.16f}, {-0.03f, -0.16f}, {0.03f, -0.16f}, {0.09f, -0.16f}};
        constexpr Vec2 Eight[] = {{-0.09f, -0.16f},  {-0.065f, -0.18f}, {-0.04f, -0.16f},
                                  {-0.015f, -0.18f}, {0.015f, -0.16f},  {0.04f, -0.18f},
                                  {0.065f, -0.16f},  {0.09f, -0.18f}};
        // This must be settled before the bolts are created, because their Init reads it through
        // IsStunning(). The bool is then subtracted as 0 or 1, so the store can't fall below zero:
        // 2 gives a stunning volley and leaves 1, while 0 stays 0.
        _isStunning = _stuns > 0;
        _stuns -= _isStunning;
        if (HasTrait(EightBolts))
            for (Vec2 muzzle : Eight)
                CreateProjectile(muzzle);
        else
            for (Vec2 muzzle : Four)
                CreateProjectile(muzzle);
        EffectManager::SpawnLongSpark(
            Position() + Turned({0, -0.16f}),
            {.Count = 2, .Direction = Forward(), .Angle = 90, .Speed = 2});
        EffectManager::SpawnFieldLight(Position(), 0.6f, {0.1f, 0, 0.1f}, {{}, 0.1f});
    }

    void NoteHit(float damage, bool isKill, AttackType attack) override
    {
        constexpr int KillsPerStun = 30;
        Trap::NoteHit(damage, isKill, attack);
        // The order of the conditions matters: _kills goes up just for kills made while the trait
        // is held. The 30th and the 60th of these each earn a volley, and unspent ones add up.
        if (isKill && HasTrait(EarnsStuns) && ++_kills % KillsPerStun == 0)
            ++_stuns;
    }

    float DamageByAscension() const override { return 0.5f; }
    float FlatDamageBonus() const override
    {
        return HasCharm(Diploma) ? static_cast<float>(TraitTier()) : 0;
    }

private:
    int _kills = 0, _stuns = 0; // volleys that it has earned
    bool _isStunning = false;   // the last one
};
COMPONENT(Trap_Bolt);

class Projectile_Bolt : public Projectile
{
public:
    static void Describe(Fields& field)
    {
        Projectile::Describe(field);
        field("isSmall", &Projectile_Bolt::_isSmall);
    }
    // The stun flag is copied at launch, so that a later volley, which changes the trap's flag,
    // doesn't alter bolts still in flight. Small bolts never stun.
    void Init(Flight flight) override
    {
        Projectile::Init(std::move(flight));
        _start = Position();
        _craft = CraftOf(TrapType::Bolt);
        const auto* trap = dynamic_cast<const Trap_Bolt*>(SourceTrap());
        _stuns = trap && !_isSmall && trap->IsStunning();
    }

protected:
    // The order counts here. Knockback, hit buffs, loss of armour and stun come before the strike,
    // so the blow meets a unit that has them already. The calls to the trap come last, as they
    // need to know whether the target died.
    void OnHitObject(HittableObject& target) override
    {
        constexpr float HealthShare = 0.02f, Near = TileSize, NearShare = 0.5f;
        constexpr float PushPerDamage = 20, LiftPerDamage = 0.1f;
        auto* trap = dynamic_cast<Trap_Bolt*>(SourceTrap());
        const Ref<Unit> unit = dynamic_cast<Unit*>(&target);
        const Vec2 place = Position(), direction = Direction();
        ShowHit(unit.Get());

        float damage = Damage();
        // Both extras are reckoned from the plain Damage(), so they add up and don't multiply. At
        // 10 damage against 300 health, a near hit does 10 + 6 + 5 = 21. The health share can at
        // most double the damage: 1000 health would give 20, but 10 is the limit. Bosses are
        // exempt, while objects that are no units are not.
        if (!unit || !unit->IsBossUnit())
        {
            if (_craft.HasTrait(AddsHealth))
                damage += std::min(Damage(), HealthShare * target.MaxHP());
            if (_craft.HasCharm(PointBlank) && Distance(_start, place) < Near)
                damage += Damage() * NearShare;
        }
        // Small bolts are shut out, or the pieces would split again without end.
        if (_craft.HasTrait(Splits) && !_isSmall)
            Split();
        if (unit)
        {
            if (_craft.HasCharm(KnocksBack))
                unit->Knockback(direction, damage * PushPerDamage, damage * LiftPerDamage, trap);
            LayHitBuffs(*unit, 0);
            // Trait and ascension count one each, so both together take off 2.
            if (const int armour = _craft.HasTrait(CanOpener) + _craft.IsAscended; armour > 0)
                unit->DecreaseArmor(static_cast<float>(armour));
            if (_stuns)
                unit->ApplyStun(1, Source());
        }
        const bool isKilled = StrikeDown(target, unit.Get(), damage);
        if (!trap)
            return;
        trap->Burst(place);
        if (isKilled)
            trap->OnKilledByBolt();
    }

    void OnProjectileDestroy() override
    {
        EffectManager::SpawnImpact(Position() + Direction() * 0.07f, 0.25f);
    }

private:
    // What is left of it flies on to both sides.
    void Split() const
    {
        // The pieces get their share of the plain damage, without the extras for health or
        // nearness: 10 makes two of 2 each. Each side draws its own angle, so the two are seldom
        // symmetrical.
        constexpr float Share = 0.2f, Least = 5, Most = 45; // of its damage; degrees
        for (float side : {1.0f, -1.0f})
        {
            const float turn = side * Battle::Random().Range(Least, Most);
            ::SpawnAt<Projectile>("Projectile_BoltSplit", Position(),
                                  Battle::Instance()->ParentOfShots(),
                                  Flight{.Direction = Direction().Turned(turn),
                                         .Source = Source(),
                                         .Damage = Damage() * Share,
                                         .MorePierce = MorePierce()});
        }
    }

    // Whom it kills, it takes along for a while.
    bool StrikeDown(HittableObject& target, Unit* unit, float damage)
    {
        constexpr float Throw = 5, Fastest = 7; // units a second, for a body of mass 1
        if (!unit || unit->IsDead())
            return Strike(target, damage, Attack());
        // The throw is set before the strike, so that a unit killed by it is already moving along
        // with the bolt. A survivor gets back the velocity it had. Mass 2 gives 2.5 units a
        // second, mass 1 gives 5, and mass 0.5 would give 10 but is held at 7.
        Body& body = unit->GetBody();
        const Vec2 before = body.Velocity();
        body.SetVelocity(Direction() * std::min(Throw / body.Mass(), Fastest));
        const bool isKilled = Strike(target, damage, Attack());
        if (!isKilled)
            body.SetVelocity(before);
        return isKilled;
    }

    void ShowHit(Unit* unit) const
    {
        // Numbers for mere looks come from Looks::Random(), while the angles of the split come
        // from Battle::Random(). Keep them apart, so that effects don't use up draws of the
        // battle.
        EffectManager::SpawnImpactDust(
            Position(), {.Count = Looks::Random().Within(2, 4), .Direction = Direction()});
        if (!unit || unit->GetType() == UnitType::Golem)
            return;
        EffectManager::SpawnBloodExplosion(Position() + Direction() * 0.07f, {.Scale = 0.5f});
        EffectManager::SpawnBlood(Position(), {.Count = Looks::Random().Within(2, 3)});
        if (PierceLeft() < 0) // this was its last one
            EffectManager::AttachBoltOnUnit(*unit, Direction());
    }

    TrapCraft _craft;
    bool _isSmall = false, _stuns = false;
    // Where the flight began; the point-blank charm measures the distance to the hit from here.
    Vec2 _start;
};
COMPONENT(Projectile_Bolt);
