/*
 * Turns sets of routes into wisps, one from each starting point of a route. Three kinds of routine
 * do the timing: a series that ends by itself, a loop that runs until it is stopped, and rounds
 * for the wave being looked at, which Update starts again whenever none is running. Land routes
 * come before flying ones in each of them. What is shown for a tile or a barricade counts real
 * time, the rounds of a wave game time.
 */
#include "battle/control/WayPreview.h"

#include "battle/control/waves/SpawnManager.h"
#include "battle/grid/Field.h"

#include <algorithm>

void WayPreview::Send(int route, std::size_t start, bool isFlying)
{
    // The route must exist and start must be below StartCount, which the callers ask just before.
    const auto* tile = Field::Instance()->GetRouteInfo(route)->StartingPoints[start];
    PathWisp::Spawn(isFlying ? PathWisp::Type::FlyingHighlight : PathWisp::Type::Highlight,
                    GetObject(), {tile->Col(), tile->Row()}, route);
}

void WayPreview::Send(const Routes& routes, bool isFlying)
{
    for (int route : routes)
        for (std::size_t start = 0; start < StartCount(route); ++start)
            Send(route, start, isFlying);
}

std::size_t WayPreview::StartCount(int route)
{
    const RouteInfo* info = Field::Instance()->GetRouteInfo(route);
    return info ? info->StartingPoints.size() : 0;
}

// ---------------------------------------------------------------------- of an entrance or a portal

void WayPreview::ShowWaysOf(const TileBase& tile)
{
    const SpawnManager* spawner = SpawnManager::Instance();
    if (!spawner)
        return;
    // An entrance shows the routes that begin at its start point; a finish point or portal shows
    // those with its finish point. A tile that is both gets both.
    const auto leadsHere = [&](int route) {
        const RouteInfo* info = Field::Instance()->GetRouteInfo(route);
        const bool isPortal = tile.IsFinishPoint() || tile.GetType() == TileType::Portal;
        return info && ((tile.IsStartingPoint && tile.StartPointID == info->StartPointID) ||
                        (isPortal && tile.FinishPointID() == info->FinishPointID));
    };
    const auto pick = [&](const Routes& all) {
        Routes through;
        std::ranges::copy_if(all, std::inserter(through, through.end()), leadsHere);
        return through;
    };
    StartRoutine(Coroutine_Series(pick(spawner->Played().LandUnitRoutes),
                                  pick(spawner->Played().FlyingUnitRoutes)));
}

// The sets are taken by value, since the routine outlives the call that started it. A route with
// two starting points gets three passes of two wisps, six in about 0.6 seconds. StartCount is
// asked again after each wait, so a route that has changed meanwhile isn't read past its end.
Routine WayPreview::Coroutine_Series(Routes land, Routes flying)
{
    constexpr int Passes = 3;
    constexpr double BetweenWisps = 0.1; // seconds of real time
    for (bool isFlying : {false, true})
        for (int route : isFlying ? flying : land)
            for (int pass = 0; pass < Passes; ++pass)
                for (std::size_t start = 0; start < StartCount(route); ++start)
                {
                    Send(route, start, isFlying);
                    co_await RealSeconds(BetweenWisps);
                }
}

// ----------------------------------------------------------------------------------- of barricades

void WayPreview::ShowAllWays()
{
    if (const SpawnManager* spawner = SpawnManager::Instance())
        StartRoutine(Coroutine_Series(spawner->Played().LandUnitRoutes, {}));
}

void WayPreview::ShowAllWays(bool isOn)
{
    // Asking twice for the same state changes nothing: a loop that is running isn't started again.
    if (!isOn)
        StopRoutine(_allWays);
    else if (!_allWays && SpawnManager::Instance())
        _allWays = StartRoutine(Coroutine_AllWays());
}

Routine WayPreview::Coroutine_AllWays()
{
    constexpr double BetweenWisps = 1; // second of real time
    for (;;)
    {
        // Fetched anew each round and not kept across the wait, so a change of routes shows in the
        // next round.
        const StageWaveData& waves = SpawnManager::Instance()->Played();
        Send(waves.LandUnitRoutes, false);
        Send(waves.FlyingUnitRoutes, true);
        co_await RealSeconds(BetweenWisps);
    }
}

void WayPreview::ShowChangedWay()
{
    // Route 0 is shown if it has any starting point, otherwise the route numbered one after
    // SPECIAL_BUILDING.
    constexpr int First = 0, ToBuildings = PathfindingManager::SPECIAL_BUILDING + 1;
    Send({StartCount(First) > 0 ? First : ToBuildings}, false);
}

// ---------------------------------------------------------------------------------------- of waves

void WayPreview::Update()
{
    // With no wave set no new round begins, and a running one is left to finish.
    if (_wave && !_waveRound)
        _waveRound = StartRoutine(Coroutine_Wave(_wave->LandUnitRoutes, _wave->FlyingUnitRoutes));
}

// A round that was begun is flown to its end, also when the player looks elsewhere.
Routine WayPreview::Coroutine_Wave(Routes land, Routes flying)
{
    constexpr double BetweenWisps = 0.3, BetweenRounds = 3; // seconds
    // Serves only for comparison and is never read through, as the wave may be gone by then. The
    // routes are copies for the same reason.
    const WaveData* const wave = _wave.get();
    for (bool isFlying : {false, true})
        for (int route : isFlying ? flying : land)
            for (std::size_t start = 0; start < StartCount(route); ++start)
            {
                Send(route, start, isFlying);
                co_await GameSeconds(BetweenWisps);
            }
    // The pause of 3 seconds is cut short when another wave is chosen, so that its round can
    // begin.
    const double next = Time::Game.Now + BetweenRounds;
    co_await Until([this, wave, next] { return _wave.get() != wave || Time::Game.Now >= next; });
}
