/*
 * Runs a charge in three stages: a skill's wind-up, a straight run, and a stun at its end. Update
 * counts down to the next charge and asks IsWorthCharging; the skill's effect then calls Begin,
 * and from there Update_Charging moves him. _isCharging marks the run, which lasts only while he
 * is in the Follow state. A contact, a lack of headway or the end of the time leads to Stop.
 */
#include "battle/grid/Field.h"
#include "battle/grid/Obstacle.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "battle/units/kinds/beasts/Trample.h"
#include "engine/audio/Sound.h"
#include "engine/physics/ContactListener.h"
#include "engine/scene/Template.h"

// Paws the ground, puts his head down and runs. What stops him stuns him. He has no other attack.
class Unit_Charger : public Unit, public ContactListener
{
public:
    // He has pawed enough.
    void ProcessSkillEffect(const UnitSkillInfo&) override { Begin(); }

protected:
    // Keeps the ordinary choice of skills from starting the charge; Update below does that itself.
    UnitSkillInfo* CheckSkill() override { return nullptr; }

    void Update() override
    {
        Unit::Update();
        if (IsDead() || Time::Game.Delta <= 0)
            return;
        // The cooldown stands still during a run, so the 10 seconds set in Begin count from its
        // end.
        if (_isCharging)
            Update_Charging();
        else if ((_untilCharge -= Time::Game.Delta) <= 0 && IsWorthCharging())
            UseSkill(Skills().Basic.front());
    }

    void OnContactBegins(Collider&, const Contact& contact) override
    {
        if (_isCharging && !IsDead())
            RunInto(contact);
    }

private:
    static constexpr float ChargeCooldown = 10, CheckInterval = 2; // seconds

    void RunInto(const Contact& contact)
    {
        constexpr float WallDamage = 1000;
        const int layer = contact.Other->GetObject().Layer();
        const bool isWall = layer == Layer::Wall || layer == Layer::BreakableWall;
        // Walls stop him in any state, an object only if he is not being knocked back, and units
        // not at all: those are trampled.
        if (!isWall && (layer != Layer::Object || State() == UnitState::Knockback))
            return;
        auto* hit = contact.Owner<HittableObject>();
        // The obstacle on the touched tile takes the blow if the collider belongs to nothing that
        // can be hit, or is a wall.
        if (const Tile* tile = Field::Instance()->GetTile(contact.PointInside());
            tile && tile->InstalledObstacle() && (!hit || isWall))
            hit = tile->InstalledObstacle();
        if (hit)
            hit->Damage({.Damage = WallDamage, .HitPosition = Position()});
        Stop();
    }

    Vec2 PlaceAhead(float distance)
    {
        return Target() ? Target()->Position()
                        : Position() + Steering().Velocity().Normalized() * distance;
    }

    bool IsWorthCharging()
    {
        constexpr float Ahead = 0.25f, Reach = 0.251f; // units
        if (State() == UnitState::Casting || IsHeld() || Height() < 0 ||
            !Skills().Basic.front().IsUsable())
            return false;
        // Comes after the tests above, so the timer moves only while he is able to charge. It
        // starts at zero, so the first check is not put off.
        if ((_untilCheck -= Time::Game.Delta) > 0)
            return false;
        _untilCheck = CheckInterval;
        // Two reasons need no look ahead: a first charge once he is below half health, and a
        // battle.
        if ((!_hasCharged && HP() < MaxHP() / 2) || State() == UnitState::Battle)
            return true;
        const Vec2 place = PlaceAhead(Ahead);
        // Somebody there who chases or fights is reason enough, on whichever side he is.
        for (const Unit& unit : Units::Within(place, Reach, MaskOf(Layer::GroundUnit)))
            if (&unit != this &&
                (unit.State() == UnitState::Chase || unit.State() == UnitState::Battle))
                return true;
        // The nearest thing on the line decides: an object behind a wall or lava is no reason to
        // charge.
        const Contact hit = Physics::FirstAlong(
            Position(), place - Position(),
            MaskOf(Layer::Lava, Layer::Wall, Layer::BreakableWall, Layer::Object));
        return hit && hit.Other->GetObject().Layer() == Layer::Object;
    }

    void Begin()
    {
        _direction = (PlaceAhead(1) - Position()).Normalized();
        // Standing still without a target, or right on top of one, gives no direction.
        if (_direction == Vec2{})
            _direction = FrontVector();
        _isCharging = _hasCharged = true;
        _chargeLeft = LongestCharge;
        _untilCharge = ChargeCooldown;
        SetState(UnitState::Follow); // nothing but the charge moves him now
        Sound::Play("charger_charge", Position());
        Visual().PlayClip("Charge");
    }

    void Update_Charging()
    {
        constexpr float Speed = 10, Reach = 0.2f, KnockbackDamage = 5;
        // A fall, or anything else that has changed his state, ends the charge without the stun.
        if (Height() < 0 || State() != UnitState::Follow)
        {
            _isCharging = false;
            return;
        }
        const Vec2 before = Position();
        RunThrough(_direction, Speed);
        const auto isOwn = [this](const Unit& other) { return other.Side() == Side(); };
        // The first call spares his own side, so the others take 5; the second spares the others,
        // so his own take 2.5.
        _trample.Run(*this, Reach, KnockbackDamage, isOwn);
        _trample.Run(*this, Reach, KnockbackDamage / 2, std::not_fn(isOwn));
        // Held means that he made under a quarter of the way his velocity promises: at 2 units a
        // second and a frame of 0.02 seconds, under 0.01 instead of 0.04.
        const bool isHeld =
            Distance(before, Position()) < Steering().Velocity().Length() * Time::Game.Delta / 4;
        // A contact or a blow during this step may have stopped him already; going on could stop
        // and stun him twice.
        if (!_isCharging)
            return;
        _chargeLeft -= Time::Game.Delta;
        // The first 0.2 seconds do not count, as he may still be gathering speed.
        if (isHeld && _chargeLeft < LongestCharge - RunUp)
        {
            // Some things are smaller than the ground that they close.
            if (const Contact hit =
                    Physics::FirstAlong(Position(), _direction * TileSize,
                                        MaskOf(Layer::Wall, Layer::BreakableWall, Layer::Object)))
                RunInto(hit);
            else
                Stop();
        }
        else if (_chargeLeft <= 0)
            Stop();
    }

    void Stop()
    {
        constexpr float StunTime = 1;
        // Cleared before anything else, so that further contacts are ignored, even if he is dead.
        _isCharging = false;
        if (IsDead()) // what he broke, or whom he ran over, may have burst
            return;
        SetTarget(nullptr);
        Resume();
        ApplyStun(StunTime, {});
        Visual().PlayClip("Stunned");
        Visual().Blink();
        Sound::Play("charger_stunned", Position());
    }

    static constexpr float LongestCharge = 3, RunUp = 0.2f; // seconds

    // _hasCharged is never cleared: being below half health is a reason for the first charge only.
    bool _isCharging = false, _hasCharged = false;
    float _untilCharge = 1, _untilCheck = 0, _chargeLeft = 0; // seconds
    Vec2 _direction;
    Trample _trample;
};
COMPONENT(Unit_Charger);
