/*
 * Keeps a door's picture, its answer to blows and its brief immunity in step. Start works out
 * which way the door faces, and OnHPChanged uses that to turn the damage animation towards the
 * blow. Repair fills the hit points and may start Coroutine_Protect, whose flag makes OnHPChanged
 * give back what a blow took. The base class hears of the change last, after that correction.
 */
#include "battle/decorations/barriers/Decoration_Door.h"

#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "data/stages/TilesetData.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Decoration_Door, Decoration_Destroyable, _animator, _width);

Decoration_Door* Decoration_Door::On(const TileBase& tile)
{
    constexpr float Near = 0.08f; // units
    return Physics::InCircle(tile.Position(), Near, MaskOf(Layer::Object))
        .First()
        .Owner<Decoration_Door>();
}

void Decoration_Door::Start()
{
    Decoration_Destroyable::Start();
    // At a local rotation of 0 the door faces along Y and takes the front picture; at 90 it faces
    // along X and takes the one ending in @90.
    _faceDirection = Vec2{1, 0}.Turned(GetTransform().LocalRotation() + 90);
    if (!_animator)
        return;
    // Each kind of wall has its own, painted upright, from the front and from the side.
    const bool isSeenFromSide = std::abs(_faceDirection.X) > std::abs(_faceDirection.Y);
    // The side view has a picture of its own, so the object's turn must not be added to it.
    _animator->GetTransform().SetRotation(0);
    _animator->SetLibrary("InGame/" +
                          Field::Instance()->Tileset().GetDoorName(_width, Looks::Random()) +
                          (isSeenFromSide ? "@90" : ""));
    _animator->PlayFromStart("Idle");
}

void Decoration_Door::OnHPChanged(float currentHP, float lastHP)
{
    constexpr float AlarmTime = 3; // seconds
    if (currentHP == lastHP)
        return;
    if (currentHP < lastHP)
    {
        Sound::Play("doorhit", Position());
        if (_animator)
        {
            _animator->PlayFromStart("Damaged");
            const Vec2 from = _proxyHittableObject->LastSourcePosition() - Position();
            _animator->GetSprite()->SetFlippedX(Dot(_faceDirection, from) > 0);
        }
        if (_isProtected)
        {
            // A blow from 50 to 40 is put back to 50, and the base class then gets 50 for both
            // values, so it sees no loss.
            _proxyHittableObject->RestoreHP(lastHP);
            currentHP = lastHP;
        }
        else
            Battle::Tell(&BattleScreen::ShowNotice, BattleScreen::Notice::Door, Position(),
                         AlarmTime);
    }
    Decoration_Destroyable::OnHPChanged(currentHP, lastHP);
}

void Decoration_Door::DestroyDecoration()
{
    EffectManager::SpawnDoorFragments(Position(), 6);
    EffectManager::SpawnDust(Position());
    EffectManager::SpawnSmoke(Position(), {1, 0.1f, 2, 0.2f, 0.8f, 0.2f, 0.15f, 0.04f});
    GetObject().Destroy();
}

void Decoration_Door::Repair(bool setProtection)
{
    constexpr float Protection = 1.5f; // seconds
    _proxyHittableObject->SetHP(MaxHP());
    if (setProtection)
        Protect(Protection);
}

Routine Decoration_Door::Coroutine_Protect(float seconds)
{
    constexpr float Blink = 0.1f;
    _isProtected = true;
    // For 0.25 seconds this gives two blinks of 0.1 and leaves 0.05 for the wait after the loop,
    // so the protection lasts the full time asked for.
    for (int blink = 0; seconds >= Blink; ++blink, seconds -= Blink)
    {
        const float grey = blink % 2 == 0 ? 0.7f : 0.5f;
        if (MainSprite())
            MainSprite()->SetColor({grey, grey, grey, 1});
        co_await GameSeconds(Blink);
    }
    co_await GameSeconds(seconds);
    if (MainSprite())
        MainSprite()->SetColor({});
    _isProtected = false;
}
