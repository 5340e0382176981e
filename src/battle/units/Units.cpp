/*
 * Creatures are spawned from prefabs, kept in one list in the order of their coming, and found
 * again by side, distance or kind. A spawned unit is joined to the list and then announced to the
 * battle. Update drops the Refs that have gone empty and counts the rest anew by side and by
 * flying. Nearest and Throng read those counts instead of walking the list. A death comes back
 * through OnDead, which may itself spawn units and so lengthen the list.
 */
#include "battle/units/Units.h"

#include "battle/control/Battle.h"
#include "battle/control/PrefabManager.h"
#include "battle/grid/Field.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/kinds/called/Unit_Skeleton.h"
#include "data/Creatures.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"

Unit* Units::Spawn(UnitType type, Vec2 place, int route, int wave)
{
    const Template* prefab = PrefabManager::GetUnitPrefab(type);
    if (!prefab)
    {
        LogWarning("[Units] there is no template of {}", NameOf(type));
        return nullptr;
    }
    // The unit stands where NearestRoom puts it, which need not be the place asked for.
    Unit* unit = prefab->SpawnAt<Unit>(Field::Instance()->NearestRoom(place),
                                       Instance()->GetObject(), route, wave);
    if (!unit)
        return nullptr;
    // Joined before it is announced, so that whoever hears of it already finds it in All and in
    // the counts.
    Instance()->Join(*unit);
    Battle::Tell(&BattleScreen::OnUnitSpawned, *unit);
    return unit;
}

Unit* Units::Spawn(UnitType type, Vec2 place, int route, const WaveStats& more)
{
    // The newcomer can read these through StatsOfNewcomer only while the call below runs. The
    // pointer is cleared afterwards, so the next plain Spawn finds none, and `more` has to live no
    // longer than this call.
    Instance()->_statsOfNewcomer = &more;
    Unit* unit = Spawn(type, place, route);
    Instance()->_statsOfNewcomer = nullptr;
    return unit;
}

Unit* Units::SpawnAtEntrance(UnitType type, int route, int wave)
{
    const RouteInfo* way = Field::Instance()->GetRouteInfo(route);
    if (!way || way->StartingPoints.empty())
        return nullptr;
    constexpr float Spread = 0.1f; // units
    const Vec2 offset = Battle::Random().InUnitDisc() * Spread;
    return Spawn(type, EntranceOf(*way) + offset, route, wave);
}

// Needs at least one starting point; SpawnAtEntrance checks that before it asks.
Vec2 Units::EntranceOf(const RouteInfo& route)
{
    const IPathfindingTile* tile = Battle::Random().Item(route.StartingPoints);
    return PathfindingLibrary::CentreOf(Cell{tile->Col(), tile->Row()});
}

// On a change of sides the unit is counted for the new side at once, while the old side keeps its
// count until the next Update. A count too high costs a needless search; one too low would make
// LayersOf hide units.
void Units::Join(Unit& unit)
{
    if (!Contains(_all, &unit))
        _all.push_back(&unit);
    ++_counts[unit.Side() == SideType::Player][unit.IsFlying()];
}

// The living are counted, not kept by adding and subtracting.
void Units::Update()
{
    std::erase_if(_all, [](const Ref<Unit>& unit) { return !unit; });
    std::fill_n(&_counts[0][0], 4, 0);
    for (const Ref<Unit>& unit : _all)
        ++_counts[unit->Side() == SideType::Player][unit->IsFlying()];
}

// Works on the side from which the unit came, so an enemy that has changed sides still raises
// skeletons and heals enemies. The statue comes before that test and is left by units of either
// origin.
void Units::OnDead(Unit& unit, UnitDeathReason reason)
{
    constexpr float HealRange = 0.2f;    // units
    constexpr float RisenLifeTime = 30;  // seconds
    constexpr double BetweenRisings = 1; // seconds
    const GameStats& stats = Battle::Stats();
    const Vec2 place = unit.Position();
    const bool isSlain = reason == UnitDeathReason::Damage;
    if (isSlain && unit.HasSubbuff(SubbuffType::PoisonDeathPetrified) &&
        unit.GetType() != UnitType::PetrifiedUnit) // stone is brittle
        if (Unit* statue = Spawn(UnitType::PetrifiedUnit, place))
            statue->Visual().Petrify(unit.Visual());
    if (unit.OriginSide() != SideType::Enemy)
        return;

    const bool canRise = unit.IsLife && !unit.IsFlying() && unit.GetType() != UnitType::Critter &&
                         unit.GetType() != UnitType::Bison && unit.GetType() != UnitType::Boss_Frog;
    // One moment is shared by all deaths: of ten enemies slain within the same second, one gives a
    // skeleton. The time is set before the spawn, so a failed spawn uses it up too.
    if (isSlain && canRise && stats.Whole(StatType::SpawnSkeletonOnDie) != 0 &&
        Time::Game.Now >= Instance()->_nextRising)
    {
        Instance()->_nextRising = Time::Game.Now + BetweenRisings;
        if (auto* raised = dynamic_cast<Unit_Skeleton*>(Spawn(UnitType::Skeleton, place)))
            raised->SetLifeTime(RisenLifeTime);
    }
    if (const float heal = stats.Amount(StatType::HealOnDie); heal > 0)
        for (Unit& near : Within(place, HealRange))
            if (near.Side() == SideType::Enemy)
                near.Heal(heal);
}

Hits<Unit> Units::Within(Vec2 centre, float radius, LayerMask layers)
{
    return Hits<Unit>(Physics::InCircle(centre, radius, layers));
}

// The list is a copy, so a caller may spawn or kill while walking through it. Without an instance
// it is empty, which lets IsBossAlive answer no.
std::vector<Ref<Unit>> Units::All(SideType side)
{
    std::vector<Ref<Unit>> all;
    if (Instance())
        for (const Ref<Unit>& unit : Instance()->_all)
            if (unit && !unit->IsDead() && (side == SideType::All || unit->Side() == side))
                all.push_back(unit);
    return all;
}

Unit* Units::Nearest(Vec2 place, float range, SideType side)
{
    return Nearest(
        place, range,
        [side](const Unit& unit) { return unit.Side() == side && unit.IsTargettable(); },
        LayersOf(side, MaskOf(Layer::GroundUnit, Layer::FlyingUnit)));
}

// A side other than Player reads the row of those that aren't the player's. With no layer left,
// the search has nothing to look at.
LayerMask Units::LayersOf(SideType side, LayerMask layers)
{
    const auto& counts = Instance()->_counts[side == SideType::Player];
    if (counts[0] == 0)
        layers &= ~MaskOf(Layer::GroundUnit);
    if (counts[1] == 0)
        layers &= ~MaskOf(Layer::FlyingUnit);
    return layers;
}

int Units::EnemyCount()
{
    int count = 0;
    for (const Ref<Unit>& unit : Instance()->_all)
        count += unit && !unit->IsDead() && unit->CountsAsEnemy();
    return count;
}

// Rises evenly between the two bounds: 30 enemies or fewer give 0, 115 give (115 - 30) / 170 =
// 0.5, 200 or more give 1. The counts are those of the last Update plus whoever has joined since.
float Units::Throng()
{
    constexpr float Few = 30, Many = 200;
    if (!Instance())
        return 0;
    const auto& enemies = Instance()->_counts[false];
    const auto count = static_cast<float>(enemies[false] + enemies[true]);
    return std::clamp((count - Few) / (Many - Few), 0.f, 1.f);
}

Unit* Units::CurrentBoss()
{
    for (const Ref<Unit>& unit : All(SideType::Enemy))
        if (unit->IsBossUnit())
            return unit.Get();
    return nullptr;
}
