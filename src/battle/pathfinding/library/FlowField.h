// The way to the end of one route, from every tile, for those who walk and those who fly.
//
// Each change of the terrain makes a new version. A tile goes on with its old one until the news
// has reached it, so that a crowd turns like a wave and not like a machine.
#pragma once

#include "battle/pathfinding/library/FlowTerrain.h"

#include <memory>

class FlowFieldManager;

// The ways of one version.
struct VectorField
{
    float Time = 0; // of the battle, when it was made; 0 before the battle's clock runs
    Grid<PathfindingLibrary::FlowVector> Field;
};

class FlowField
{
public:
    FlowField(const PathfindingRouteInfo& route, FlowFieldManager& manager, bool useAir);
    ~FlowField();

    bool Enabled = true; // takes part in general updates

    int RouteIndex() const { return _route.Index; }
    int FinishPointID() const { return _route.FinishPointID; }
    const std::vector<IPathfindingTile*>& StartingPoints() const { return *_route.StartingPoints; }
    const std::vector<IPathfindingTile*>& FinishPoints() const { return *_route.FinishPoints; }
    bool HasVersion(bool isFlying) const { return Find(isFlying, _recent); }

    // ------------------------------------------------------------------------- where to go
    // All places are points of the world. Outside the field there is no way.

    // From here to the neighbour that is nearer to the end, as far as the news has come; and at
    // once.
    PathfindingLibrary::FlowVector GetFlowVector(bool isFlying, Vec2 place) const;
    PathfindingLibrary::FlowVector GetRecentFlowVector(bool isFlying, Vec2 place) const;
    PathfindingLibrary::FlowVector GetRecentFlowVector(bool isFlying, Cell cell) const;
    // All tiles that one walks over from here, to the end or to where the way is closed.
    std::vector<Cell> GetRecentWay(Cell from) const;

    // The farthest point along the way that lies in plain sight. Who is slow to notice goes on to
    // the old one for a while. With no way at all the answer is (0, 0), the corner of the field.
    Vec2 GetTargetPoint(bool isFlying, Vec2 place, float delayTime);
    Vec2 GetRecentTargetPoint(bool isFlying, Vec2 place) const;
    Vec2 GetDefaultTargetPoint(Vec2 place) const; // as it was when the battle began

    // What the way from here to the end costs, by the last update; the less, the nearer.
    static constexpr int Unreached = 1000000000;
    int GetIntegrationValue(bool isFlying, Cell cell) const;

    // Which tiles still reach the end if this one is blocked.
    Grid<char> MakeBlockCheckField(Cell blocked) const;

    // ---------------------------------------------------------------------------- versions

    void Recompute();                        // makes the newest version
    void Invalidate(Cell cell, int version); // from now on this tile follows that version
    void DropOldVersions(float now);
    void OnStartEndless(); // only the newest version stays, and holds everywhere at once

private:
    struct Version
    {
        int Number;
        std::unique_ptr<VectorField> Ways;
    };
    // What the units on a tile head for; (0, 0) is none.
    struct SmoothedFlow
    {
        Vec2 LastTargetPoint, TargetPoint;
        float Time = 0; // when the last target was given up; 0: it no longer counts
        int Version = 0;
        bool IsValid = false;
    };
    struct Kind
    {
        std::vector<int> Values;       // the cost to the end, by index of the terrain
        std::vector<Version> Versions; // the newest last
        Grid<SmoothedFlow> Targets;
    };

    void Integrate(Kind& kind, FlowTerrain& terrain);
    void MakeWays(Kind& kind, const FlowTerrain& terrain);
    PathfindingLibrary::FlowVector CalcFlowVector(const Kind& kind, const FlowTerrain& terrain,
                                                  Cell cell) const;
    const VectorField* Find(bool isFlying, int version) const;

    PathfindingRouteInfo _route;
    FlowFieldManager& _manager;
    std::vector<Kind> _kinds;            // walking, flying
    std::unique_ptr<VectorField> _first; // walking, as it was when the battle began
    int _recent = 0, _oldest = 0;
    int _missingVersion = -1; // told in the log
};
