/*
 * Carries a box to a pit in a time set by distance and speed, then installs a bridge there; Init
 * must run before the first Update, which uses _pit unasked.
 */
#include "battle/units/kinds/siege/Projectile_BridgeBox.h"

#include "battle/decorations/Decoration.h"
#include "battle/grid/Tile.h"
#include "engine/scene/Template.h"

COMPONENT(Projectile_BridgeBox, VisualObject, _speed, _spin);

void Projectile_BridgeBox::Init(Tile* pit)
{
    _pit = pit;
    _start = Position();
}

void Projectile_BridgeBox::Update()
{
    const float whole = std::max(Distance(_start, _pit->Position()) / _speed, 0.01f);
    _flownTime += Time::Game.Delta;
    const float share = std::min(_flownTime / whole, 1.0f);
    Transform& transform = GetTransform();
    transform.SetLocalRotation(transform.LocalRotation() + _spin * Time::Game.Delta);
    transform.SetLocalScale(share < 0.5f ? 1 + share : 2 - share); // as if it were nearer
    SetPosition(Lerp(_start, _pit->Position(), share));
    if (share < 1)
        return;
    // The pit may have been filled during the flight; then the box just vanishes.
    if (_pit->IsHole)
        Decoration::Install("Bridge", *_pit);
    GetObject().Destroy();
}
