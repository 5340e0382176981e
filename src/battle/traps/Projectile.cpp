#include "battle/traps/Projectile.h"

#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "engine/audio/Sound.h"
#include "engine/physics/Body.h"
#include "engine/physics/Contacts.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"

COMPONENT(Projectile);

void Projectile::Describe(Fields& field)
{
    VisualObject::Describe(field);
    field("speed", &Projectile::_speed);
    field("lifeTime", &Projectile::_lifeTime);
    field("pierce", &Projectile::_pierce);
    field("isTurned", &Projectile::_isTurned);
    field("attack", &Projectile::_attack);
    field("hitSoundName", &Projectile::_hitSoundName);
}

void Projectile::Init(Flight flight)
{
    _flight = std::move(flight);
    _flight.Direction = _flight.Direction.Normalized();
    _pierce += _flight.MorePierce;
    SetPosition(Position());
    if (_isTurned)
        GetTransform().SetLocalRotation(_flight.Direction.Angle() +
                                        90); // shots are drawn looking down
    if (auto* own = GetObject().GetComponent<Collider>(); own && _flight.Ignored)
        Physics::Ignore(*own, *_flight.Ignored);
    GetObject().GetComponent<Body>()->SetVelocity(_flight.Direction * _speed);
}

void Projectile::Update()
{
    const float seconds = Time::Game.Delta;
    Fly(seconds);
    if (!_isOver && (_lifeTime -= seconds) <= 0)
        End();
}

void Projectile::OnContactBegins(Collider&, const Contact& contact)
{
    if (_isOver || _isClinging)
        return;
    auto* target = contact.Owner<HittableObject>();
    if (!target || dynamic_cast<TileBase*>(target))
    {
        if (OnHitWall(contact))
            End();
        return;
    }
    if (target->Side() != _flight.Targets)
    {
        if (target->BlockAllyProjectile)
            OnHitAllyObject(*target);
        return;
    }
    const bool isKnown = std::any_of(_hit.begin(), _hit.end(),
                                     [&](const auto& known) { return known.Get() == target; });
    if (isKnown || !target->IsTargettable())
        return;
    _hit.emplace_back(target);
    const bool isLast = _pierce-- <= 0;
    OnHitObject(*target);
    if (isLast && !_isClinging)
        End();
}

void Projectile::OnHitObject(HittableObject& target)
{
    Sound::Play(_hitSoundName, Position());
    Trap* trap = SourceTrap();
    if (Unit* unit = dynamic_cast<Unit*>(&target); unit && trap)
        trap->AddHitBuffs(*unit, 0);
    if (_flight.OnHit)
        _flight.OnHit(target);
    Strike(target, _flight.Damage, _attack);
}

bool Projectile::Strike(HittableObject& target, float damage, AttackType attack)
{
    if (Trap* trap = SourceTrap(); trap && !_flight.Source.Instigator())
        return trap->DamageUnit(target, damage, attack);
    if (Unit* unit = _flight.Source.Instigator().Get())
        return unit->Strike(target, damage, attack);
    return target.Damage({.Damage = damage,
                          .HitPosition = Position(),
                          .Type = attack,
                          .DamageSourceIndex = _flight.Source.DamageSourceIndex(),
                          .SourceContext = _flight.Source});
}

void Projectile::End()
{
    if (std::exchange(_isOver, true))
        return;
    OnProjectileDestroy();
    GetObject().Destroy();
}
