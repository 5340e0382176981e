/*
 * Flies a shot, strikes what it touches and ends it. Init takes over the flight and sets the body
 * moving; from then on the physics report contacts and Update runs the steps. A contact with a
 * target is dealt with at once, but a wall is only noted and waits for the next Update. Whatever
 * the reason, the shot goes through End, and _isOver keeps later steps and contacts from acting.
 */
#include "battle/traps/Projectile.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"

COMPONENT(Projectile);

void Projectile::Describe(Fields& field)
{
    VisualObject::Describe(field);
    field("speed", &Projectile::_cruisingSpeed);
    field("startingSpeed", &Projectile::_startingSpeed);
    field("acceleration", &Projectile::_acceleration);
    field("lifeTime", &Projectile::_lifeTime);
    field("pierce", &Projectile::_pierce);
    field("piercesAll", &Projectile::_piercesAll);
    field("piercesThings", &Projectile::_piercesThings);
    field("isTurned", &Projectile::_isTurned);
    field("ignoresWalls", &Projectile::_ignoresWalls);
    field("targetType", &Projectile::_targetType);
    field("attack", &Projectile::_attack);
    field("hitSoundName", &Projectile::_hitSoundName);
}

void Projectile::Init(Flight flight)
{
    _flight = std::move(flight);
    // Adds to the pierce that the shot has of its own, so Init must run only once.
    _pierce += _flight.MorePierce;
    if (_flight.Targets == SideType::Enemy)
        AddPlayersPierce();
    // Only a trap's own shot brings the trap's buffs; one with a unit as instigator does not.
    if (const Trap* trap = SourceTrap(); trap && !_flight.Source.Instigator())
        _hitBuffs = trap->HitBuffs(_flight.Damage);
    SetPosition(Position());
    if (auto* own = GetObject().GetComponent<Collider>(); own && _flight.Ignored)
        Physics::Ignore(*own, *_flight.Ignored);
    // Without acceleration the starting speed plays no part. The speed must be set before the
    // direction, which turns it into the body's velocity.
    _speed = _acceleration != 0 ? _startingSpeed : _cruisingSpeed;
    SetDirection(_flight.Direction);
}

void Projectile::AddPlayersPierce()
{
    const GameStats& stats = Battle::Stats();
    _pierce += stats.Whole(StatType::ProjectilePierceCount);
    const float chance = stats.Bonus(StatType::ProjectilePierceProbability);
    // A chance of 0.25 gives one more pierce to about one shot in four. Nothing is drawn from the
    // battle's random numbers when there is no chance.
    if (chance > 0 && Battle::Random().Range(0, 1) < chance)
        ++_pierce;
}

void Projectile::SetDirection(Vec2 direction)
{
    // The length of the vector is dropped here, so that the speed alone decides how fast it flies.
    _flight.Direction = direction.Normalized();
    // Down is an angle of -90 degrees and so gives no rotation.
    if (_isTurned) // shots are drawn looking down
        GetTransform().SetLocalRotation(_flight.Direction.Angle() + 90);
    SetSpeed(_speed);
}

void Projectile::SetSpeed(float speed)
{
    _speed = speed;
    GetObject().GetComponent<Body>()->SetVelocity(_flight.Direction * speed);
}

// --------------------------------------------------------------------------------------- a step

void Projectile::Update()
{
    const float seconds = Time::Game.Delta;
    if (_isOver || seconds <= 0)
        return;
    // Taking the wall out first means that it is answered once, and forgotten if the shot clings.
    // If OnHitWall says no, the shot flies on.
    if (const Contact wall = std::exchange(_wall, {}); wall && !_isClinging && OnHitWall(wall))
        return End();
    Accelerate(seconds);
    Fly(seconds);
    // Flying may have ended the shot, and then its life no longer counts.
    if (!_isOver && (_lifeTime -= seconds) <= 0)
        End();
}

void Projectile::Accelerate(float seconds)
{
    // Judged by the sign of the acceleration; once the cruising speed is reached or passed, the
    // speed is left alone.
    const bool isOnTheWay =
        _acceleration > 0 ? _speed < _cruisingSpeed : _acceleration < 0 && _speed > _cruisingSpeed;
    if (isOnTheWay)
        SetSpeed(_speed + _acceleration * seconds);
}

// ------------------------------------------------------------------------------------- it touches

bool Projectile::IsReached(int layer) const
{
    switch (layer)
    {
    case Layer::GroundUnit:
        return _targetType != TargetType::AirOnly;
    case Layer::FlyingUnit:
        return _targetType != TargetType::GroundOnly;
    case Layer::Object:
    case Layer::MineCart:
        return _targetType != TargetType::AirOnly;
    default:
        return false;
    }
}

static bool IsWall(int layer) { return layer == Layer::Wall || layer == Layer::BreakableWall; }

// What springs off one wall may fly against another that it touches, or be turned back.
void Projectile::OnContactLasts(Collider& own, const Contact& contact)
{
    // Only a shot that flies into the wall counts. One that moves along it or away from it has a
    // product of zero or more.
    if (IsWall(contact.Other->GetObject().Layer()) && Dot(Direction(), contact.Normal) < 0)
        OnContactBegins(own, contact);
}

void Projectile::OnContactBegins(Collider&, const Contact& contact)
{
    if (_isOver || _isClinging)
        return;
    const int layer = contact.Other->GetObject().Layer();
    if (IsWall(layer))
    {
        // The first wall holds until Update has taken it; others touched in the meantime are
        // passed over.
        if (!_ignoresWalls && !_wall)
            _wall = contact;
        return;
    }
    auto* target = IsReached(layer) ? contact.Owner<HittableObject>() : nullptr;
    if (!target)
        return;
    const bool isCreature = layer == Layer::GroundUnit || layer == Layer::FlyingUnit;
    // What is NonTargetable is hit by shots of either side.
    const bool isWanted = target->Side() == _flight.Targets ||
                          target->Side() == SideType::NonTargetable ||
                          _flight.Targets == SideType::All;
    if (!isWanted)
    {
        // An ally lets the shot through unless it blocks; then OnHitAllyObject decides whether the
        // shot ends.
        if (!target->BlockAllyProjectile)
            return;
        return OnHitAllyObject(*target) ? End() : void();
    }
    // What breaks stops most, however many creatures they pass through.
    const bool fliesOn = (isCreature || _piercesThings) && (_piercesAll || _pierce-- > 0);
    OnHitObject(*target);
    // The hit itself may have made the shot cling, and then it stays.
    if (!fliesOn && !_isClinging)
        End();
}

void Projectile::OnHitObject(HittableObject& target)
{
    Sound::Play(_hitSoundName, Position());
    // One that only lays something upon him is no blow: it breaks no shield and no ice.
    if (_flight.Damage > 0)
        Strike(target, _flight.Damage, _attack);
    // The dead get no buffs, and TellOfHit is not called for them.
    if (target.IsDead())
        return;
    if (Unit* unit = dynamic_cast<Unit*>(&target))
        LayHitBuffs(*unit, Battle::NextActivation());
    TellOfHit(target);
}

TrapCraft Projectile::CraftOf(TrapType kind) const
{
    // Gives an empty craft when the shot has no trap or its trap is of another kind, so callers
    // need no test.
    const Trap* trap = SourceTrap();
    return trap && trap->GetType() == kind ? trap->Craft() : TrapCraft{};
}

void Projectile::LayHitBuffs(Unit& unit, int activation)
{
    for (const BuffProfile& buff : _hitBuffs)
        unit.AddBuff(buff, _flight.Source, activation);
}

bool Projectile::Strike(HittableObject& target, float damage, AttackType attack)
{
    // The blow may destroy this shot. The reference tells whether its members may still be read
    // afterwards.
    const Ref<Projectile> self = this;
    // With a living instigator the unit deals the blow itself, and ReapFrom is left out.
    if (Unit* unit = _flight.Source.Instigator().Get())
        return unit->Strike(target, damage, attack);
    const bool isKilled =
        Trap::Deal(target, {.Damage = damage,
                            .HitPosition = Position(),
                            .Type = attack,
                            .DamageSourceIndex = _flight.Source.DamageSourceIndex(),
                            .SourceContext = _flight.Source});
    if (self && !isKilled && _flight.Targets == SideType::Enemy)
        ReapFrom(target);
    return isKilled;
}

// What skills let the player's shots do to whoever survives them.
void Projectile::ReapFrom(HittableObject& target)
{
    constexpr float StunTime = 2, ReadingTime = 0.5f; // seconds
    Unit* unit = dynamic_cast<Unit*>(&target);
    if (!unit || unit->IsDead())
        return;
    const GameStats& stats = Battle::Stats();
    // Stun and gold are independent: a shot may bring both, one or neither.
    const float chance = stats.Bonus(StatType::ProjectileStun);
    if (chance > 0 && Battle::Random().Range(0, 1) < chance)
        unit->ApplyStun(StunTime, _flight.Source);
    const float gold = stats.Amount(StatType::ProjectilePillageGold);
    GameManager* manager = GameManager::Instance();
    if (gold <= 0 || !manager)
        return;
    // The text and the trap's tally both use the whole part of what AddGold returns, not the sum
    // that was asked for.
    const int added = static_cast<int>(manager->AddGold(gold, GoldChangeReason::Misc));
    EffectManager::SpawnTextEffect(Format("${0}", added), Position(), {}, ReadingTime);
    if (Trap* trap = SourceTrap())
        trap->AddStat(TrapCommonStatKey::Gold, added);
}

void Projectile::End()
{
    // Marks the shot as over before anything else runs, so a second call, even from within
    // OnProjectileDestroy, does nothing.
    if (std::exchange(_isOver, true))
        return;
    OnProjectileDestroy();
    GetObject().Destroy();
}
