#include "battle/traps/floor/Trap_BarricadeSpawner.h"

#include "battle/traps/Traps.h"
#include "battle/traps/floor/Trap_Barricade.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "data/texts/TextManager.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

COMPONENT(Trap_BarricadeSpawner);

static bool IsHero(const Unit& unit)
{
    return unit.GetType() == UnitType::Heroic_Necromancer ||
           unit.GetType() == UnitType::Heroic_Fisherman;
}

// The player's minions are no reason to wait; his hero is.
static bool IsBlocked(Vec2 place)
{
    constexpr Vec2 Half = {0.1696f, 0.1696f}; // a little more than its tile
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
    if (_timeLeft < BuildingTime && !GetAnimator()->CurrentClip().starts_with("Reassembling"))
        PlayAnimation("Reassembling");
    if (_timeLeft > 0)
        return;
    if (IsBlocked(Position()))
        _timeLeft = Patience;
    else
        Raise();
}

void Trap_BarricadeSpawner::Raise()
{
    TileBase& tile = ParentTile();
    const int price = SpentGold();
    const std::vector<int> traits = std::move(_learnt);
    Traps::Remove(*this);
    Trap* trap = Traps::Install(tile, TrapType::Barricade, Facing::Down, {.Price = price});
    auto* barricade = dynamic_cast<Trap_Barricade*>(trap);
    if (!barricade)
        return LogWarning("[Trap_BarricadeSpawner] there is no barricade to be built");
    barricade->IsRaisedAgain = true;
    for (int index : traits)
        barricade->AddTrait(barricade->TraitTier() + 1, index, 0);
}

std::string Trap_BarricadeSpawner::GetTopPanelStat1String() const
{
    return Format("{0}: {1:F2}", TextManager::GetLocalizedText("@UI_Cooldown"), Cooldown());
}

std::string Trap_BarricadeSpawner::GetTopPanelCooldownString() const
{
    return _timeLeft > 0.1f ? Format("{0:F1}", _timeLeft)
                            : TextManager::GetLocalizedText("@UI_BarricadeRespawnBlocked");
}

float Trap_BarricadeSpawner::GetTopPanelCooldownProgress() const
{
    return std::min(1 - _timeLeft / Cooldown(), 1.0f);
}
