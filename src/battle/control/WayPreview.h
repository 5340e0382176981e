// Sends wisps along the ways that enemies take, when the player asks where they go.
#pragma once

#include "battle/pathfinding/PathWisp.h"
#include "engine/scene/Component.h"

#include <memory>
#include <set>

class TileBase;
struct WaveData;

class WayPreview : public Component
{
public:
    void ShowWaysOf(const TileBase& tile); // a few through this entrance or portal
    // Again and again, until none is given.
    void ShowWaysOf(std::shared_ptr<const WaveData> wave) { _wave = std::move(wave); }
    void ShowAllWays();          // a few wisps each
    void ShowAllWays(bool isOn); // as long as a barricade is being placed
    void ShowChangedWay();       // once, after it was built

protected:
    void Update() override;

private:
    using Routes = std::set<int>;

    Routine Coroutine_Series(Routes land, Routes flying);
    Routine Coroutine_AllWays();
    Routine Coroutine_Wave(Routes land, Routes flying);
    void Send(const Routes& routes, bool isFlying);
    void Send(int route, std::size_t start, bool isFlying);
    static std::size_t StartCount(int route);

    std::shared_ptr<const WaveData> _wave; // the one that the player looks at
    Running _waveRound, _allWays;
};
