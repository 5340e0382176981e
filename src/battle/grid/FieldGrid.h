// Where things are on the battlefield, and what surrounds them. Answered from the ground as it is
// now.
#pragma once

#include "battle/grid/Tile.h"
#include "engine/math/Grid.h"

class FieldGrid
{
public:
    // Masks: a set bit means that this side is closed.
    //     simple: left 1, right 2, below 4, above 8
    //     full:   the same, and below left 16, below right 32, above left 64, above right 128
    static constexpr int AllSides = 15, AllNeighbors = 255;

    int Width() const { return _tiles.Width(); }
    int Height() const { return _tiles.Height(); }
    Rect Area() const { return {{}, CornerOf({Width(), Height()})}; }
    static constexpr Vec2 CornerOf(Cell cell) // the lower left one
    {
        return Vec2{static_cast<float>(cell.Column), static_cast<float>(cell.Row)} *
               GameConstants::TileSize;
    }
    const std::vector<Tile*>& Tiles() const { return _tiles.Cells(); } // row by row from the bottom

    // None outside the field.
    Tile* GetTile(Cell cell) const { return _tiles.Contains(cell) ? _tiles[cell] : nullptr; }
    Tile* GetTile(Vec2 place) const { return GetTile(PathfindingLibrary::CellOf(place)); }
    // What the pointer is at: a platform lies over the ground. But a trap on which a wall has come
    // to stand can still be sold.
    TileBase* GetTopTile(Vec2 place) const;
    Vec2 GetCenterOfRect(int left, int top, int right, int bottom) const; // none there: (0, 0)
    Tile* CenterTile() const { return GetTile(Cell{Width() / 2, Height() / 2}); }

    // The tiles of one type that hang together side by side; empty if `checked` holds the start
    // already. Asked for every tile with one table, it finds each group once.
    std::vector<Tile*> GetSameTileGroup(Tile& start, Grid<char>& checked) const;

    const std::vector<IMovingPlatform*>& MovingPlatforms() const { return _movingPlatforms; }
    TileBase* GetMovingTile(Vec2 place) const; // none: no platform is there
    // Its floor bears whoever stands on it, also over a pit.
    bool IsCarried(Vec2 place) const;

    // ------------------------------------------------------------------------------- walls

    int GetWallSimpleState(Cell cell) const;
    static bool CheckSimpleWallState(int wallState, Facing side); // whether it is closed there
    int GetWallFullState(Cell cell) const; // entrances and portals are closed here too
    int GetBlockState(Cell cell) const;    // simple; whatever fills a cell closes it
    GameConstants::WallState GetWallState(Cell cell) const; // the piece that fits there

    struct Enclosure
    {
        bool ByFour, ByEight; // all sides closed; all corners as well
    };
    Enclosure IsBlocked(Cell cell) const;
    bool IsCoveredWithFakeWall(Cell cell) const;
    bool IsStopMovingWall(Cell cell) const;       // a platform stands still on it
    bool IsUnderMovingWall(Cell cell) const;      // or moves over it; or one hides it
    static bool IsLoneWolf(const TileBase& tile); // no trap stands beside this one

    // ----------------------------------------------------------------- rails, portals, gates

    // To the left, and on from there counter-clockwise.
    static constexpr Cell TurnedStep(int quarterTurns)
    {
        constexpr Cell Steps[] = {{-1, 0}, {0, -1}, {1, 0}, {0, 1}};
        return Steps[quarterTurns % 4];
    }

    struct RailState
    {
        bool IsCurve;
        int Rotation; // quarter turns
    };
    RailState GetRailState(Cell cell) const;
    bool IsRail(Cell cell) const;
    bool IsNearRail(Cell cell) const { return GetNearRailCount(cell) > 0; }
    int GetNearRailCount(Cell cell) const;
    bool IsRailExtendable(Cell cell) const;

    struct PortalState
    {
        int Size; // 1: a part of another tile's portal
        Vec2 Offset;
    };
    PortalState GetPortalState(Cell cell) const;

    // The gate whose last entrance stands here; Length -1: none does.
    struct GateState
    {
        int Length, Rotation; // quarter turns
    };
    GateState IsGateTile(Cell cell) const;
    bool GetSacrificialPitState(Cell cell) const; // the lower left cell of four that make a pit

    // --------------------------------------------------------------------------- free ground

    bool HasRoom(Cell cell) const; // somebody who walks can be put there now
    // There, or beside the wall that has slid over it.
    Vec2 NearestRoom(Vec2 place) const;
    bool IsRallyPointAvailable(Cell cell) const; // somewhere beside it
    Tile* FindNearestSuitableUnitSummonTile(Cell centre) const;

    // Away from ground that such a unit can't enter; longer the nearer it is.
    Vec2 GetObstacleAvoidance(Vec2 place, bool isFlying) const;

protected:
    template <class F> bool IsTile(Cell cell, F test) const
    {
        const Tile* tile = GetTile(cell);
        return tile && test(*tile);
    }
    bool IsRallyPoint(Cell cell) const;

    Grid<Tile*> _tiles;
    std::vector<IMovingPlatform*> _movingPlatforms;
    Grid<char> _passable[2]; // walking, flying; at hand, as every unit asks in every step
};
