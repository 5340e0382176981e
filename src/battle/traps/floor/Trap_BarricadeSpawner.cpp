/*
 * Counts down a cooldown, then puts a barricade back on its own tile once nobody is in the way.
 * Update runs the clock and, at zero, asks IsBlocked about the tile; Raise then swaps this trap
 * for the new one. The remaining time also drives the text and progress of the top panel.
 */
#include "battle/traps/floor/Trap_BarricadeSpawner.h"

#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

COMPONENT(Trap_BarricadeSpawner);

static bool IsHero(const Unit& unit)
{
    return unit.GetType() == UnitType::Heroic_Necromancer ||
           unit.GetType() == UnitType::Heroic_Fisherman;
}

// The player's minions are no reason to wait; his hero is, and a wall that has slid over it.
static bool IsBlocked(const TileBase& tile)
{
    constexpr Vec2 Half = {0.1696f, 0.1696f}; // a little more than its tile
    const Vec2 place = tile.Position();
    if (Field::Instance()->IsUnderMovingWall(tile.GetCell()))
        return true;
    for (const Unit& unit : Hits<Unit>(Physics::InBox(
             place - Half, place + Half, MaskOf(Layer::GroundUnit, Layer::FlyingUnit))))
        if (unit.IsFlying() || unit.Side() != SideType::Player || IsHero(unit))
            return true;
    return false;
}

void Trap_BarricadeSpawner::Update()
{
    constexpr float BuildingTime = 1.6f, Patience = 0.1f; // seconds
    if (Time::Game.Delta <= 0)
        return;
    _timeLeft -= Time::Game.Delta;
    // The name check keeps the clip from being started afresh on each frame of the last 1.6
    // seconds.
    if (_timeLeft < BuildingTime && !GetAnimator()->CurrentClip().starts_with("Reassembling"))
        PlayAnimation("Reassembling");
    if (_timeLeft > 0)
        return;
    // A blocked tile is looked at again every 0.1 seconds, not every frame.
    if (IsBlocked(ParentTile()))
        _timeLeft = Patience;
    else
        Raise();
}

void Trap_BarricadeSpawner::Raise()
{
    TileBase& tile = ParentTile();
    // Gold and traits are taken out before Remove, because no member may be touched after it.
    Trap::Building again = {.Price = SpentGold(), .Learnt = std::move(_learnt)};
    Traps::Remove(*this);
    Traps::Install(tile, TrapType::Barricade, Facing::Down, std::move(again));
}

std::string Trap_BarricadeSpawner::GetTopPanelStat1String() const
{
    return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Cooldown"),
                  SecondsText(Cooldown(), "F2"));
}

std::string Trap_BarricadeSpawner::GetTopPanelCooldownString() const
{
    // Waiting on a blocked tile never leaves more than Patience, 0.1, so that value separates
    // counting down from being blocked.
    return _timeLeft > 0.1f ? SecondsText(_timeLeft)
                            : TextManager::GetLocalizedText("@UI_BarricadeRespawnBlocked");
}

float Trap_BarricadeSpawner::GetTopPanelCooldownProgress() const
{
    return std::min(1 - _timeLeft / Cooldown(), 1.0f);
}
