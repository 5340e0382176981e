/*
 * Moves a thrown bomb through the air and ends it in a blast. The body carries it over the field,
 * while height and vertical speed are kept here and shown through the sprite's scale and offset.
 * Init gives the push, the fuse and the spin; Update then works out the height, hands a touch of
 * the ground to Land, and burns the fuse once Land has ignited it. It ends in Burst, or without a
 * blast when it leaves the tiles or drops into a pit.
 */
#include "battle/traps/throwers/Projectile_Grenade.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/hits/Blast.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "data/GameConstants.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Projectile_Grenade, VisualObject, _body);

void Projectile_Grenade::Init(Throw how)
{
    constexpr float Step = 0.02f, Fastest = 6; // seconds for which the force acts; units a second
    _throw = how;
    // Force times time gives the impulse: a ForceH of 100 is worth 100 * 0.02 = 2, times
    // MoveMultiplier. The limit comes after it, so it holds whatever the force and the mass.
    _body->AddImpulse(how.Direction * (how.ForceH * GameConstants::MoveMultiplier * Step));
    _body->SetVelocity(_body->Velocity().Limited(Fastest));
    _zVelocity = how.ForceV * GameConstants::MoveMultiplier / _body->Mass();
    _throw.Fuse *= Battle::Random().Range(0.8f, 1.2f);
    _spin = Looks::Random().Range(-45, 45);
    SetPosition(Position());
}

void Projectile_Grenade::Update()
{
    constexpr float FastestFall = -3, Highest = 2; // units a second; units, as for creatures
    const float seconds = Time::Game.Delta;
    const Tile* tile = Field::Instance()->GetTile(Position());
    if (!tile)
        return GetObject().Destroy();
    Smoke(seconds);
    _zVelocity = std::max(_zVelocity + GameConstants::Gravity * seconds, FastestFall);
    _height += _zVelocity * seconds;
    if (_height > Highest)
    {
        _height = Highest;
        _zVelocity = 0;
    }
    const bool isCarried = Field::Instance()->IsCarried(Position()); // by a ferry over a pit
    if (const float ground = isCarried ? 0 : tile->BaseHeight(); _height <= ground)
        Land(ground, tile->IsHole && !isCarried);
    // Land may have destroyed the object, so neither its sprite nor its fuse is touched after
    // that.
    if (!IsLiving())
        return;
    if (Sprite* sprite = MainSprite())
    {
        // At height 0 the scale is 1, at 0.5 it is 1.5, and from 1 upwards it stays at 2.
        sprite->SetScale(std::clamp(1 + _height, 0.0f, 2.0f));
        sprite->GetTransform().SetLocalPosition({0, std::max(_height, 0.0f)});
    }
    GetTransform().SetLocalRotation(GetTransform().LocalRotation() + _spin * seconds);
    if (_isIgnited && (_throw.Fuse -= seconds) <= 0)
        Burst();
}

// In a pit it drowns.
void Projectile_Grenade::Land(float ground, bool isPit)
{
    constexpr float Resting = -0.2f, Bounce = -0.5f; // units a second; a share
    if (isPit)
    {
        EffectManager::SpawnSplash(Position());
        return GetObject().Destroy();
    }
    _isIgnited = true;
    _height = ground;
    // Falling at 2 it leaves the ground at 1; slower than 0.2 it stays down instead of making ever
    // smaller hops.
    _zVelocity = _zVelocity > Resting ? 0 : _zVelocity * Bounce;
}

void Projectile_Grenade::Burst()
{
    // Copied before the object is given up, because the blast is made afterwards.
    const Vec2 place = Position();
    const EffectSourceContext source = _throw.Source;
    const float damage = _throw.Damage;
    GetObject().Destroy();
    const int kills = Blast{.Range = 0.2f,
                            .Damage = damage,
                            .Source = source,
                            .SparesPlayerUnits = true,
                            .SparesPlayerObjects = true}
                          .Burst(place);
    if (GameManager* manager = GameManager::Instance(); manager && !source.IsValid())
        manager->Record.KillsByObjects += kills;
}

void Projectile_Grenade::Smoke(float seconds)
{
    constexpr float BetweenPuffs = 0.5f, BetweenSparks = 0.1f; // seconds
    if ((_untilSmoke -= seconds) <= 0)
    {
        _untilSmoke = BetweenPuffs;
        EffectManager::SpawnSmallSmoke(Position(), 1, 1);
    }
    if ((_untilSpark -= seconds) <= 0)
    {
        _untilSpark = BetweenSparks;
        EffectManager::SpawnLongSpark(Position(), {.Count = 1, .Angle = 60, .Speed = 1});
    }
}
