/*
 * Keeps a crowd of limited size on the field and refills it at a steady rate. Each frame hands the
 * game time to the field's paths, forgets walkers that are gone, and then spends the departures
 * that have come due. Send draws route, entrance, template, flight and speed by chance.
 */
#include "scenes/crowd/CrowdShow.h"

#include "battle/control/Battle.h"
#include "battle/grid/Field.h"
#include "engine/scene/Template.h"
#include "scenes/crowd/CrowdWalker.h"

COMPONENT(CrowdShow);

void CrowdShow::Describe(Fields& field)
{
    field("walkers", &CrowdShow::_walkers);
    field("count", &CrowdShow::_count);
    field("perSecond", &CrowdShow::_perSecond);
    field("flyingShare", &CrowdShow::_flyingShare);
    field("speed", &CrowdShow::_speed);
}

void CrowdShow::Update()
{
    if (!Field::Instance())
        return; // not built yet
    Field::Instance()->Paths().SetPlayingTime(static_cast<float>(Time::Game.Now));
    std::erase_if(_sent, [](const auto& walker) { return !walker; });
    // The fraction is kept for later frames: at 40 a second and 0.016 s a frame, 0.64 is due, then
    // 1.28, which sends one and leaves 0.28. A full crowd still uses up what is due, so no burst
    // follows when places become free.
    for (_due += _perSecond * Time::Game.Delta; _due >= 1; --_due)
        if (std::ssize(_sent) < _count)
            Send();
}

void CrowdShow::Send()
{
    Field& field = *Field::Instance();
    Random& random = Battle::Random();
    std::vector<const RouteInfo*> routes;
    // Routes without a starting point are left out, because an entrance is drawn from the chosen
    // route below without a further test.
    for (const auto& [index, route] : field.GetRouteInfos())
        if (index < PathfindingManager::SPECIAL_DIGGER && !route->StartingPoints.empty())
            routes.push_back(route.get());
    const RouteInfo* route = random.Item(routes);
    if (!route || _walkers.empty())
        return;
    const IPathfindingTile& entrance = *random.Item(route->StartingPoints);
    const Vec2 place = PathfindingLibrary::CentreOf(Cell{entrance.Col(), entrance.Row()}) +
                       random.InUnitDisc() * PathfindingLibrary::TileHalfSize * 0.9f;
    _sent.push_back(SpawnAt<CrowdWalker>(
        random.Item(_walkers), place, field.GetObject(), route->Index,
        random.NextDouble() < static_cast<double>(_flyingShare), random.Range(_speed.X, _speed.Y)));
}
