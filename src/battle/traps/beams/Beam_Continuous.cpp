/*
 * Holds a beam on whatever stands in its way and hurts it in ticks. The machine calls Aim in each
 * step; that finds where the beam ends, lets Hold or Tick do the damage, and then draws the result
 * with Show and Smoke. Time gathers in _gatheredTime and each tick takes its share from it, while
 * _lastHeld tells Hold whether somebody is new. The width belongs to a routine of its own, which
 * opens the beam after Init and, after SwitchOff, closes and destroys it.
 */
#include "battle/traps/beams/Beam_Continuous.h"

#include "battle/control/hits/Hits.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/TileOccupants.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/shapes/TiledSprite.h"

COMPONENT(Beam_Continuous, VisualObject, _core, _coil, _hit, _longest);

void Beam_Continuous::Init(Trap& trap, Vec2 direction)
{
    constexpr float Width = 0.6f, OpeningTime = 0.1f; // seconds
    _trap = &trap;
    _direction = direction;
    SetPosition(Position());
    SetLevel(0);
    // Gives the layers their size and turn before the first Aim; the width is still 0 and grows in
    // the routine.
    Show(0);
    StartRoutine(Coroutine_ChangeWidth(Width, OpeningTime, false));
}

float Beam_Continuous::LevelFactor(int level)
{
    constexpr float PerLevel = 1.5f;
    // From level 2 on each level counts twice: 1 at level 0, 2.5 at level 1, 1 + 1.5 * (2 + 1) =
    // 5.5 at level 2.
    return 1 + PerLevel * static_cast<float>(level + std::max(level - 1, 0));
}

void Beam_Continuous::SetLevel(int level)
{
    _level = level;
    _core->GetObject().GetComponent<Animator>()->Play(level == 0 ? "Beam_T0_L0" : "Beam_T1_L0");
    _coil->SetEnabled(level >= 2);
    _hit->GetSprite()->SetScale(0.6f + 0.2f * static_cast<float>(level));
}

// ---------------------------------------------------------------------------------------- a step

Beam_Continuous::Held Beam_Continuous::Aim(Vec2 from, Vec2 direction, float damage)
{
    constexpr float IntoTheWall = 0.02f; // units
    const float seconds = Time::Game.Delta;
    _gatheredTime += seconds;
    _direction = direction;
    SetPosition(from);

    // Walls and objects set the farthest end; units are then looked for only up to there.
    const Contact end =
        Physics::FirstAlong(from, direction * _longest, MaskOf(Layer::Wall, Layer::Object));
    float length = end ? end.Distance : _longest;
    HittableObject* target = nullptr;
    // Reaches a little past that end, so that somebody flush with the wall is still found. The
    // search stops at the first enemy and so counts on the nearest contact coming first.
    for (const Contact& contact :
         Physics::Along(from, direction * (length + IntoTheWall),
                        MaskOf(Layer::GroundUnit, Layer::FlyingUnit, Layer::Clutter)))
    {
        if (auto* clutter = contact.Owner<ITileDecoration>())
        {
            // Clutter breaks and doesn't stop the beam.
            clutter->OnTileDestroyed();
            continue;
        }
        target = contact.Owner<HittableObject>();
        if (target && target->Side() == SideType::Enemy)
        {
            length = contact.Distance;
            break;
        }
        // The beam passes through those who aren't enemies. Without this the last of them would be
        // left as the target after the loop.
        target = nullptr;
    }
    // With no enemy in the way, the thing that ends the beam may be one itself.
    if (!target)
        target = end.Owner<HittableObject>();

    Held held;
    // Only units are held. Other enemies wait for a full tick even when they are new, and leave
    // the result empty.
    if (auto* unit = dynamic_cast<Unit*>(target))
        held = Hold(*unit, damage);
    else if (target && target->Side() == SideType::Enemy && _gatheredTime >= TickTime)
        Tick(*target, damage);
    // Comes after Hold, which compares with whom the beam was on in the step before.
    _lastHeld = held.Who;
    Show(length);
    Smoke(seconds);
    return held;
}

// Somebody new is hurt at once.
Beam_Continuous::Held Beam_Continuous::Hold(Unit& unit, float damage)
{
    // Filled in before the tick, so the caller still has place and velocity if the unit dies of
    // it.
    Held held = {.Who = &unit, .Place = unit.Position(), .Velocity = unit.Velocity()};
    // With 0.1 seconds gathered, the one already held waits, but a new one is hurt at once. That
    // leaves -0.1, so his next tick comes after 0.3 seconds: changing targets quickly gains no
    // damage in the long run.
    if ((_gatheredTime < TickTime && _lastHeld.Get() == &unit) || !unit.IsTargettable())
        return held;
    held.IsHurt = true;
    held.IsKilled = Tick(unit, damage);
    return held;
}

bool Beam_Continuous::Tick(HittableObject& target, float damage)
{
    // Asked before the time is taken, so a tick that can't be dealt costs nothing.
    if (!_trap || !target.IsTargettable())
        return false;
    _gatheredTime -= TickTime;
    // Damage of 100 a second at level 1 makes 100 * 2.5 * 0.2 = 50 for this tick.
    return _trap->DamageUnit(target, damage * LevelFactor(_level) * TickTime, AttackType::Beam,
                             DamageType::Tick);
}

// --------------------------------------------------------------------------------------- its looks

void Beam_Continuous::Show(float length)
{
    constexpr float PixelsPerUnit = 100, Width = 32, Growth = 200; // units a second
    // The beam shoots out at a limited speed, 3.2 units in a step of 0.016 seconds, but is cut
    // short at once when something steps in.
    _length = std::min(_length + Growth * Time::Game.Delta, length);
    for (TiledSprite* layer : {_core.Get(), _coil.Get()})
    {
        // The least length keeps the size above zero.
        layer->SetSize({Width, std::max(_length, 0.01f) * PixelsPerUnit});
        layer->SetScale({_width, 1});
    }
    GetTransform().SetRotation(_direction.Angle() - 90);
    _hit->GetTransform().SetPosition(Position() + _direction * _length);
}

void Beam_Continuous::Smoke(float seconds)
{
    constexpr float Interval = 0.2f;
    if ((_untilSmoke -= seconds) > 0)
        return;
    // Added rather than set, so that what the step overshot is taken off the next wait.
    _untilSmoke += Interval;
    const Vec2 end = _hit->GetTransform().Position();
    EffectManager::SpawnBlackSmoke(end, {.Count = 1,
                                         .Spread = 0.01f,
                                         .LifeTime = 1,
                                         .LifeTimeVariance = 0.2f,
                                         .Speed = 0.1f,
                                         .SpeedVariance = 0.02f,
                                         .Size = 0.12f + 0.06f * static_cast<float>(_level),
                                         .SizeVariance = 0.04f});
    EffectManager::SpawnEmber(end, {.Count = 1,
                                    .Spread = 0.01f,
                                    .LifeTime = 2,
                                    .LifeTimeVariance = 1,
                                    .Speed = 0,
                                    .SpeedVariance = 0.02f,
                                    .Size = 0.03f,
                                    .SizeVariance = 0.01f,
                                    .RotationSpeed = 0,
                                    .RotationSpeedVariance = 10});
}

void Beam_Continuous::SwitchOff()
{
    constexpr float ClosingTime = 0.2f; // seconds
    // A second call would start the closing over again.
    if (std::exchange(_isOff, true))
        return;
    _hit->GetObject().SetActive(false);
    // The opening may still run, and both routines would write _width.
    StopRoutines();
    StartRoutine(Coroutine_ChangeWidth(0, ClosingTime, true));
}

Routine Beam_Continuous::Coroutine_ChangeWidth(float width, float duration, bool isLast)
{
    // Starts from the present width, so a beam switched off half open closes without a jump.
    const float before = _width;
    for (Passage way(Time::Game, duration); way.GoesOn(); co_await NextFrame())
    {
        _width = Lerp(before, width, way);
        // Draws the new width and keeps the length, also when nobody calls Aim any more.
        Show(_length);
    }
    if (isLast)
        GetObject().Destroy();
}
