/*
 * Rolls a boulder over the field and decides how it ends. Fly runs on each step: it draws trail
 * and wobble, crushes barricades under the boulder and looks for holes, while OnHitObject deals
 * with whatever it strikes and uses up its hardness. Over an open hole BeginToFall switches it for
 * good into a second state, in which Fly only calls Fall. Either way leads to End, and
 * OnProjectileDestroy picks the splash or the smash by that state.
 */
#include "battle/decorations/rolling/Projectile_Boulder.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/floor/Trap_Barricade.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/math/Noise.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

COMPONENT(Projectile_Boulder, Projectile, _animator, _hardness);

void Projectile_Boulder::SetLook(int look)
{
    _animator->Play(fmt::format("Boulder_Attack_{}", look));
}

void Projectile_Boulder::Fly(float seconds)
{
    if (_isFalling)
        return Fall(seconds);
    ShowTrail(seconds);
    Wobble();
    const Tile* tile = Field::Instance()->GetTile(Position());
    if (!tile)
        return End();
    CrushBarricade(*tile);
    // A hole doesn't take the boulder while something carries it at this spot.
    if (tile->IsHole && !Field::Instance()->IsCarried(Position()))
        BeginToFall(*tile);
}

void Projectile_Boulder::CrushBarricade(const Tile& tile) const
{
    // Either slot may be empty: a dynamic_cast of null gives null, so it is simply skipped.
    for (ITileTrap* trap : {tile.TrapInstallableBarricade(), tile.InstalledTrap()})
        if (auto* barricade = dynamic_cast<Trap_Barricade*>(trap))
            barricade->Crush();
}

void Projectile_Boulder::OnHitObject(HittableObject& target)
{
    if (_isFalling)
        return;
    Random& random = Battle::Random();
    if (auto* unit = dynamic_cast<Unit*>(&target))
    {
        unit->Knockback(Direction(), random.Range(200, 400), random.Range(1, 7));
        // The count below then drops to 0, so the boulder ends on this very hit, but only after
        // its damage has been dealt.
        if (unit->GetType() == UnitType::Boss_Knight) // nobody rolls over him
            _hardness = 1;
    }
    const bool isKilled = target.Damage({.Damage = Damage(),
                                         .HitPosition = Position(),
                                         .DamageSourceIndex = Source().DamageSourceIndex(),
                                         .SourceContext = Source()});
    if (GameManager* manager = GameManager::Instance(); manager && isKilled)
        if (!dynamic_cast<Unit*>(&target)) // creatures are counted when they die
            ++manager->Record.KillsByObjects;
    EffectManager::SpawnStoneSpark(Position(), 2);
    EffectManager::ShakeCamera(0.015f, 0.006f);
    // Every struck target costs one, creature or not. With a hardness of 20 it rolls on over 19
    // and ends at the twentieth.
    if (--_hardness <= 0)
        End();
}

// -------------------------------------------------------------------------------------- into a pit

void Projectile_Boulder::BeginToFall(const Tile& pit)
{
    constexpr float FullSpeed = 1.5f, Shortest = 0.3f, Longest = 0.95f; // units/s; tiles
    constexpr float HalfWay = 0.49f;                                    // tiles to the edge
    const Vec2 across = Direction() * TileSize;
    // The fall starts just inside the near edge, 0.49 of a tile before the middle.
    _edge = pit.Position() - across * HalfWay;
    // The faster it comes, the further it flies: a speed of 0.75 carries it half a tile, 0.3 gives
    // the least, 0.3 of a tile, and 3 is held at 0.95, still inside the pit.
    _bottom = _edge + across * std::clamp(Speed() / FullSpeed, Shortest, Longest);
    _bottom = _bottom + pit.CalcFallProjectionOffset(_bottom, -1);
    _isFalling = true;
    SetPosition(_edge);
    // Must come after the distance above, which is worked out from the speed. From here on Fall
    // alone sets the position.
    SetSpeed(0);
    IgnoreCollision();
}

void Projectile_Boulder::Fall(float seconds)
{
    constexpr float DropTime = 0.7f, VanishTime = 1.19f; // seconds
    constexpr float QuarterCircle = 1.57f;
    _fallTime += seconds;
    // The sine makes it quick at first and slow at the bottom: after 0.35 of the 0.7 seconds it
    // has covered about 71 percent of the way.
    SetPosition(
        Lerp(_edge, _bottom, std::sin(std::min(_fallTime / DropTime, 1.0f) * QuarterCircle)));
    const float share = std::min(_fallTime / VanishTime, 1.0f);
    // It goes on shrinking after it has reached the bottom. Half way through, at about 0.6
    // seconds, it still has three quarters of its size.
    GetTransform().SetLocalScale(1 - share * share);
    if (share >= 1)
        End();
}

void Projectile_Boulder::OnProjectileDestroy()
{
    if (_isFalling)
    {
        EffectManager::SpawnSplash(Position());
        return;
    }
    EffectManager::ShakeCamera(0.2f, 0.006f);
    EffectManager::SpawnStoneFragments(Position(), 10);
    EffectManager::SpawnAnimatedStationaryParticle(
        Position(), "BoulderExplosion",
        {.Rotation = static_cast<float>(Looks::Random().Next(360))});
    EffectManager::SpawnDistortionRing(Position(), {0.5f, 2, 0.4f, 5, 9});
    Sound::Play("boulder_smash", Position());
}

// ------------------------------------------------------------------------------------------- looks

void Projectile_Boulder::Wobble()
{
    const float speed = Speed(), time = static_cast<float>(Time::Game.Now) * speed;
    // Both grow with the speed up to a limit: the growth stays at 0.07 from 1.4 units a second on,
    // the jump at 0.015 from 1.875 on.
    const float growth = std::clamp(0.05f * speed, 0.0f, 0.07f),
                jump = std::clamp(0.008f * speed, 0.0f, 0.015f);
    Transform& look = _animator->GetTransform();
    look.SetLocalScale(
        Vec2{1 + SignedNoise({4 * time, 0}) * growth, 1 + SignedNoise({0, 4 * time}) * growth});
    // Set afresh each time and not added up, so the picture can't drift away from the boulder.
    look.SetLocalPosition(Vec2{SignedNoise({6 * time, 0}), SignedNoise({0, 6 * time})} * jump);
    _animator->SetRate(speed * 12 + 8);
}

void Projectile_Boulder::ShowTrail(float seconds)
{
    constexpr float Dusty = 1, Sparking = 1.4f; // units a second
    if ((_untilSmoke -= seconds) > 0)
        return;
    Random& random = Looks::Random();
    // The pause is drawn anew after each puff; as the timer starts at 0, the first puff comes at
    // once.
    _untilSmoke = random.Range(0.1f, 0.15f);
    EffectManager::SpawnSmallSmoke(Position(), 2, 1);
    for (float side : {-0.05f, 0.05f})
    {
        const Vec2 place = Position() + Direction().Turned(90) * side;
        if (Speed() > Dusty)
            EffectManager::SpawnImpactDust(place, {.Count = 2, .Direction = Direction()});
        if (Speed() > Sparking && random.Next(2) == 0)
            EffectManager::SpawnLongSpark(place, {.Count = 1,
                                                  .Direction = Vec2{} - Direction(),
                                                  .Angle = 45,
                                                  .Speed = 2,
                                                  .SpeedVariance = 0.5f});
    }
}
