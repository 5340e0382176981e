/*
 * Counts down from MaxCount with each fall and is ready at zero, until Use starts the count again
 * or shuts the pit for good.
 */
#include "battle/control/SacrificialPit.h"

#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"

// Right and Top still belong to the pit, hence the 1: columns 2 to 3 have their middle at 6 half
// tiles, which is 3 tiles.
static Vec2 CenterOf(const SacrificialPitData& pit)
{
    return Vec2{static_cast<float>(pit.Left + pit.Right + 1),
                static_cast<float>(pit.Bottom + pit.Top + 1)} *
           (TileSize / 2);
}

SacrificialPit::SacrificialPit(const SacrificialPitData& data)
    : _data(data), _center(CenterOf(data)), _left(MaxCount())
{}

bool SacrificialPit::FiresByItself() const
{
    return WhatItGives() == Gift::Nothing || WhatItGives() == Gift::Casino ||
           WhatItGives() == Gift::Gold;
}

bool SacrificialPit::Sacrifice()
{
    // Falls into a ready pit don't count, so the count rests at zero until Use.
    if (!_isAvailable || IsReady())
        return false;
    if (--_left == 0 && !FiresByItself())
        ShowReady(true);
    return IsReady();
}

void SacrificialPit::Use()
{
    if (!IsReady())
        return;
    _left = MaxCount();
    // The count is full again in either case, so a pit that is used up isn't ready any more, but
    // Sacrifice refuses it.
    _isAvailable = _data.IsRepeatable;
    ShowReady(false);
}

void SacrificialPit::ShowReady(bool isReady)
{
    constexpr float Radius = 0.8f; // units
    constexpr DynamicFieldLight::Glow Glow = {};
    if (_light)
        _light->GetObject().Destroy();
    _light = isReady ? EffectManager::SpawnFieldLightParticle(_center, Radius, Glow) : nullptr;
}
