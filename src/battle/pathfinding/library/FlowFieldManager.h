// All flow fields of a battle, and how the news of a change spreads through them.
#pragma once

#include "battle/pathfinding/library/FlowField.h"
#include "engine/core/OrderedMap.h"

#include <memory>
#include <utility>

class FlowFieldManager
{
public:
    static constexpr int BarricadeRoute = 200; // its ends depend on the others, so it comes last

    explicit FlowFieldManager(const IPathfindingField& field);

    int Width() const { return _field.Width(); }
    int Height() const { return _field.Height(); }
    bool IsTilePositionValid(Cell cell) const { return _tiles.Contains(cell); }
    const IPathfindingTile& Tile(Cell cell) const { return *_tiles[cell]; }
    FlowTerrain& Terrain(bool isFlying) { return _terrains[isFlying]; }
    const FlowTerrain& Terrain(bool isFlying) const { return _terrains[isFlying]; }

    float PlayingTime() const { return _playingTime; } // seconds of the battle; 0 before it runs
    void SetPlayingTime(float time) { _playingTime = time; }
    int FlowFieldUniqueIndex() const { return _version; } // of the newest version

    FlowField& AddFlowField(const PathfindingRouteInfo& route, bool useAir);
    FlowField* GetFlowField(int routeIndex) const;
    const OrderedMap<int, std::unique_ptr<FlowField>>& FlowFields() const { return _flowFields; }

    void UpdateFlowField(bool forceUpdate); // after the terrain has changed: every route
    void UpdateFlowField(int routeIndex);   // one route, as the terrain was at the last update

    // Records when each tile hears of the changes; then, in every step, lets those hear who are
    // due.
    void AddTerrainChangeDistanceField();
    void UpdateTerrainChangeDistanceField();
    void OnStaticWallDestroyed(Cell cell) { _hears[cell] = true; }

private:
    friend class FlowField;

    // First in, first out, each tile at most once at a time.
    class TileQueue
    {
    public:
        explicit TileQueue(int size) : _isQueued(static_cast<std::size_t>(size)) {}
        bool IsEmpty() const { return _next == _queue.size(); }
        void Push(int index)
        {
            if (!std::exchange(_isQueued[static_cast<std::size_t>(index)], true))
                _queue.push_back(index);
        }
        int Pop()
        {
            const int index = _queue[_next++];
            _isQueued[static_cast<std::size_t>(index)] = false;
            if (IsEmpty())
            {
                _queue.clear();
                _next = 0;
            }
            return index;
        }

    private:
        std::vector<int> _queue;
        std::size_t _next = 0;
        std::vector<char> _isQueued;
    };

    struct Change
    {
        float Time; // when it reaches the tile
        int Version;
    };

    TileQueue& Queue() { return _queue; }
    std::unique_ptr<VectorField> SpawnVectorField();
    void DespawnVectorField(std::unique_ptr<VectorField> ways)
    {
        _spare.push_back(std::move(ways));
    }

    const IPathfindingField& _field;
    Grid<const IPathfindingTile*> _tiles;
    FlowTerrain _terrains[2]; // walking, flying
    TileQueue _queue;
    std::vector<std::unique_ptr<VectorField>> _spare;
    OrderedMap<int, std::unique_ptr<FlowField>> _flowFields;

    float _playingTime = 0;
    int _version = 0;
    Grid<char> _hears;                  // static walls hear nothing
    Grid<std::vector<Change>> _changes; // in the order of time
};
