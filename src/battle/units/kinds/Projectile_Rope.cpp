/*
 * Shoots a rope that sticks in a wall and then hurls its shooter there. Update stretches the rope
 * between the two and ends it when the climber is lost, the rope grows too long or the leap is
 * over. OnHitWall fixes the end and starts Coroutine_Jump, which waits until he can leap and calls
 * Pull. _hasPulled tells Update that the leap has begun.
 */
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/TiledSprite.h"

// Bites into a wall and pulls its climber after it.
class Projectile_Rope : public Projectile
{
public:
    static void Describe(Fields& field)
    {
        Projectile::Describe(field);
        field("rope", &Projectile_Rope::_rope);
    }

protected:
    void Update() override
    {
        constexpr float Longest = 1.5f, PixelsPerUnit = 100, Thickness = 2;
        Unit* climber = Source().Instigator().Get();
        if (!climber || climber->IsDead() || climber->IsFalling())
            return End();
        const Vec2 way = Position() - climber->Position();
        Transform& rope = _rope->GetTransform();
        rope.SetPosition(Position() - way * 0.5f);
        // The sprite's length is its height, hence the quarter turn; it lies centred on the middle
        // of the way. Half a unit makes it 50 pixels long.
        rope.SetRotation(way.Angle() + 90);
        _rope->SetSize({Thickness, PixelsPerUnit * way.Length()});
        // Before the pull he is not expected to be in Knockback, so without _hasPulled the rope
        // would end at once.
        if (way.Length() > Longest ||
            (_hasPulled && climber->State() != Unit::UnitState::Knockback))
            return End();
        Projectile::Update();
    }

    bool OnHitWall(const Contact&) override
    {
        constexpr float Depth = 0.12f; // units
        IgnoreCollision();
        auto* body = GetObject().GetComponent<Body>();
        // The velocity gives the direction in which the end sinks in, so it is read before it is
        // cleared.
        SetPosition(Position() + body->Velocity().Normalized() * Depth);
        body->SetVelocity({});
        Sound::Play("junglewarrior_rope_hit", Position());
        EffectManager::SpawnImpactDust(
            Position(), {.Count = Looks::Random().Within(2, 4), .Direction = Direction()});
        StartRoutine(Coroutine_Jump());
        return false;
    }

private:
    Routine Coroutine_Jump()
    {
        constexpr double Breath = 0.2; // seconds
        co_await GameSeconds(Breath);
        // He may vanish or be stunned during the wait, so he is looked up afresh at each test and
        // once more afterwards.
        co_await Until([this] {
            const Unit* climber = Source().Instigator().Get();
            return !climber || !climber->IsStun();
        });
        if (Unit* climber = Source().Instigator().Get();
            climber && !climber->IsDead() && !climber->IsFalling() &&
            climber->State() != Unit::UnitState::Knockback)
            Pull(*climber);
    }

    // The farther, the harder, so that he lands at the wall.
    void Pull(Unit& climber)
    {
        struct Leap
        {
            float Distance, Along, Up; // units, forces
        };
        constexpr Leap Leaps[] = {{0, 0, 0}, {0.36f, 200, 4}, {0.54f, 300, 5}, {0.9f, 450, 6}};
        constexpr float Short = 0.05f, Drag = 1.06f;
        const Vec2 way = Position() - climber.Position();
        const float distance = std::max(way.Length() - Short, 0.0f);
        // Holds for 0.9 units and more, where the forces grow no further. Nearer, they are
        // blended: 0.45 lies halfway between 0.36 and 0.54 and gives 250 along and 4.5 up.
        Leap leap = Leaps[3];
        for (int i = 0; i < 3; ++i)
            if (distance >= Leaps[i].Distance && distance < Leaps[i + 1].Distance)
            {
                const float share =
                    (distance - Leaps[i].Distance) / (Leaps[i + 1].Distance - Leaps[i].Distance);
                leap = {distance, Lerp(Leaps[i].Along, Leaps[i + 1].Along, share),
                        Lerp(Leaps[i].Up, Leaps[i + 1].Up, share)};
            }
        const float mass = climber.GetBody().Mass();
        // Multiplied by his mass, so that heavy and light climbers get the same push for their
        // weight.
        climber.Knockback(way.Normalized(), leap.Along * Drag * mass, leap.Up * mass, nullptr,
                          true);
        _hasPulled = true;
    }

    Ref<TiledSprite> _rope;
    bool _hasPulled = false;
};
COMPONENT(Projectile_Rope);
