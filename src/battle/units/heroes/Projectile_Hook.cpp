/*
 * Takes a thrown hook out along its line, lets it hold the unit it strikes, and brings it back to
 * the thrower's hand, where it ends. Update acts by _state: while the hook extends, a struck unit
 * makes it attached; walls, allies, other objects and the greatest distance make it retract. A
 * dead or missing owner ends it in whichever state it is.
 */
#include "battle/units/heroes/Projectile_Hook.h"

#include "battle/effects/EffectManager.h"
#include "battle/traps/ropes/Chain.h"
#include "battle/units/heroes/Unit_Heroic_Fisherman.h"
#include "data/GameConstants.h"
#include "engine/audio/Sound.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"

COMPONENT(Projectile_Hook);

void Projectile_Hook::Describe(Fields& field)
{
    Projectile::Describe(field);
    field("damage", &Projectile_Hook::_ownDamage);
    field("chain", &Projectile_Hook::_chain);
    field("maxDistance", &Projectile_Hook::_maxDistance);
    field("pullDelay", &Projectile_Hook::_pullDelay);
    field("returnSpeed", &Projectile_Hook::_returnSpeed);
}

void Projectile_Hook::Init(Flight flight)
{
    // Set before the base takes the flight, which is moved from: the fisherman names no damage
    // when he throws, the hook brings its own.
    flight.Damage = _ownDamage;
    Projectile::Init(std::move(flight));
    _originPosition = Position();
    _chain->SetStartPosition(Position());
    _chain->SetHead(Position());
}

Unit_Heroic_Fisherman* Projectile_Hook::Owner() const
{
    return dynamic_cast<Unit_Heroic_Fisherman*>(Source().Instigator().Get());
}

void Projectile_Hook::Update()
{
    constexpr Vec2 Hand = {0, 0.06f}; // units
    constexpr float Home = 0.1f;      // units
    const float seconds = Time::Game.Delta;
    Unit_Heroic_Fisherman* owner = Owner();
    _age += seconds;
    // Tested before the state, since the code below uses owner freely. A unit held at that moment
    // is let go without a yank.
    if (!owner || owner->IsDead())
        return End();
    const Vec2 home = owner->Position() + Hand;
    switch (_state)
    {
    case HookState::Extending:
        Projectile::Update();
        if (!IsLiving())
            return;
        if (Distance(Position(), _originPosition) >= _maxDistance)
            Retract();
        break;
    case HookState::Attached:
        Hold(*owner, seconds);
        break;
    case HookState::Retracting:
    {
        const Vec2 way = home - Position();
        if (way.Length() < Home)
            return End();
        SetPosition(Position() + way.Limited(_returnSpeed * seconds));
        break;
    }
    }
    _chain->SetStartPosition(home);
    _chain->SetHead(Position());
}

// ------------------------------------------------------------------------------------- it touches

// Those who stand beside the fisherman are spared.
void Projectile_Hook::OnHitObject(HittableObject& target)
{
    constexpr float TooEarly = 0.05f; // seconds
    auto* unit = dynamic_cast<Unit*>(&target);
    Unit_Heroic_Fisherman* owner = Owner();
    // Units are passed over in the first 0.05 s, other objects are not. Once the hook holds or
    // returns, further contacts do nothing here, so it strikes one unit at most.
    if (_state != HookState::Extending || !owner || (unit && _age < TooEarly))
        return;
    if (!unit)
    {
        Clink();
        return Retract();
    }
    // Place and reference are taken before the blows, since either may kill. The plunder is then
    // still paid where the unit stood, and one that the fisherman's own blow has killed is not
    // struck again.
    const Vec2 place = unit->Position();
    const Ref<Unit> living = unit;
    owner->OnHookProjectileHit(*unit);
    if (living && !unit->IsDead())
        Strike(*unit, Damage(), Attack());
    owner->OnHookProjectileDamaged(place);
    if (!living || unit->IsDead() || unit->IsFalling())
        return Retract();
    _state = HookState::Attached;
    _attachedUnit = unit;
    // From here Hold carries the hook along with the unit, so its own flight and contacts must
    // stop.
    IgnoreCollision();
    GetObject().GetComponent<Body>()->SetVelocity({});
    Sound::Play("flesh_impact", Position());
    EffectManager::SpawnBloodExplosion(Position(), {.Scale = 0.4f, .IsSilent = true});
}

bool Projectile_Hook::OnHitWall(const Contact&)
{
    Clink();
    Retract();
    return false;
}

bool Projectile_Hook::OnHitAllyObject(HittableObject&)
{
    Clink();
    Retract();
    return false;
}

void Projectile_Hook::Clink()
{
    Sound::Play("chain_impact", Position());
    EffectManager::SpawnImpactDust(Position(), {.Count = 3, .Direction = Direction()});
}

// --------------------------------------------------------------------------------- it comes back

void Projectile_Hook::Hold(Unit_Heroic_Fisherman& owner, float seconds)
{
    Unit* unit = _attachedUnit.Get();
    if (!unit || unit->IsDead() || unit->IsFalling())
        return Retract();
    SetPosition(unit->Position());
    if ((_attachedTime += seconds) < _pullDelay)
        return;
    Yank(*unit, owner);
    Retract();
}

// No harder than brings him to the fisherman's feet.
void Projectile_Hook::Yank(Unit& unit, const Unit_Heroic_Fisherman& owner)
{
    constexpr float Short = 0.1f, Step = 0.02f, Lift = 0.1f; // units; seconds; a force
    const Vec2 way = owner.Position() - unit.Position();
    const Body& body = unit.GetBody();
    float force = owner.EffectiveHookPullForce();
    // Under damping a body glides about speed / damping, so the way less 0.1 units, times damping,
    // is the speed that just suffices; mass, MoveMultiplier and the step make it a force. At 1.1
    // units the limit is 1.0 * damping * mass / (MoveMultiplier * 0.02); within 0.1 units it is
    // zero.
    if (body.Damping() > 0)
        force = std::min(force, std::max(way.Length() - Short, 0.0f) * body.Damping() *
                                    body.Mass() / (GameConstants::MoveMultiplier * Step));
    unit.Knockback(way.Normalized(), force, Lift);
    _chain->ApplyRandomForceToChains(0.2f);
    Sound::Play("chain_yank_1");
}

void Projectile_Hook::Retract()
{
    if (_state == HookState::Retracting)
        return;
    _state = HookState::Retracting;
    _attachedUnit = nullptr;
    IgnoreCollision();
    GetObject().GetComponent<Body>()->SetVelocity({});
}
