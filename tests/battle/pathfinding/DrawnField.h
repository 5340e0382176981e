// A field drawn as rows of characters, the top row first: '#' wall, '.' floor, '~' pit, 'B'
// barricade, 'E' entrance, 'P' portal, '=' rail.
#pragma once

#include "battle/pathfinding/RouteField.h"
#include "battle/pathfinding/library/FlowFieldManager.h"

#include <string>

// A tile that answers questions about passage and cost from its sign, and that serves as its own
// barricade. Open, IsNearPortal and Portal can't be read off the sign; DrawnField fills them in.
class DrawnTile : public IPathfindingTile, public IBarricade
{
public:
    Cell At;
    char Sign = '#';
    bool IsNearPortal = false;
    // Indexed by the bool flying. Connect rebuilds both lists, so a span handed out earlier must
    // not be kept across DrawnField::Set.
    std::vector<IPathfindingTile*> Open[2]; // walking, flying

    int Row() const override { return At.Row; }
    int Col() const override { return At.Column; }
    bool IsFinishPoint() const override { return Sign == 'P'; }
    bool IsNearFinishPoint() const override { return IsNearPortal; }
    // The || binds before the ?:, so a portal and the ring around it give 0, the rest -1. Several
    // portals in one drawing share the ID 0.
    int FinishPointID() const override { return IsFinishPoint() || IsNearPortal ? 0 : -1; }
    std::span<IPathfindingTile* const> GetOpenNeighborListForPathfinding(bool flying) const override
    {
        return Open[flying];
    }
    bool IsUnitPassable(bool flying) const override
    {
        return Sign != '#' && (flying || (Sign != '~' && Sign != 'B'));
    }
    int GetTileCost(bool flying, int) const override { return Sign == '=' && !flying ? 3 : 1; }
    bool IsStaticWall() const override { return Sign == '#'; }
    bool StopsFlow(const FlowField& field) const override
    {
        // Flow halts at a barricade in the field of the barricade route alone; for other fields
        // this tile never stops it.
        return field.RouteIndex() == FlowFieldManager::BarricadeRoute && Sign == 'B';
    }
    Vec2 TargetPointOverride() const override { return Portal; }
    Vec2 Portal;
};

class DrawnField : public IRouteField
{
public:
    // Needs at least one row, and no row shorter than the first, whose length sets the width.
    explicit DrawnField(const std::vector<std::string>& rows)
        : Tiles(static_cast<int>(rows[0].size()), static_cast<int>(rows.size())),
          Covered(Tiles.Width(), Tiles.Height())
    {
        for (std::size_t i = 0; i < Tiles.Cells().size(); ++i)
        {
            DrawnTile& tile = Tiles.Cells()[i];
            tile.At = Tiles.CellAt(i);
            // Rows count from the bottom: of four strings, the first is row 3 and the last is row
            // 0.
            tile.Sign = rows[rows.size() - 1 - tile.At.Row][tile.At.Column];
            if (tile.Sign == 'E')
                Entrances.push_back(&tile);
            if (tile.Sign == 'P')
                Portals.push_back(&tile);
        }
        // Marks the portal itself and the tiles touching it, corners included. Where the rings of
        // two portals overlap, the later portal's position stays.
        for (auto* portal : Portals)
            for (DrawnTile& tile : Tiles.Cells())
                if (std::abs(tile.At.Column - portal->Col()) <= 1 &&
                    std::abs(tile.At.Row - portal->Row()) <= 1)
                {
                    tile.IsNearPortal = true;
                    tile.Portal = {static_cast<float>(portal->Col()),
                                   static_cast<float>(portal->Row())};
                }
        Connect();
    }

    // Changes the ground after construction and notes the cell as dirty until someone empties
    // Dirty. Entrances, Portals and the rings around portals stay as first drawn.
    void Set(Cell cell, char sign)
    {
        Tiles[cell].Sign = sign;
        Dirty.push_back(cell);
        Connect();
    }
    void Connect()
    {
        Barricades.clear();
        for (DrawnTile& tile : Tiles.Cells())
            if (tile.Sign == 'B')
                Barricades.push_back(&tile);
        for (DrawnTile& tile : Tiles.Cells())
            for (bool flying : {false, true})
            {
                tile.Open[flying].clear();
                // Steps 0, 2, 4 and 6 lead right, up, left and down. Only the neighbour must be
                // passable, not the tile itself, so a barricade has ways out although walkers have
                // none in.
                for (int direction : {0, 2, 4, 6})
                    if (Cell next = tile.At + PathfindingLibrary::Steps[direction];
                        Tiles.Contains(next) && Tiles[next].IsUnitPassable(flying))
                        tile.Open[flying].push_back(&Tiles[next]);
            }
    }

    IPathfindingTile* GetPathfindingTile(Cell cell) const override
    {
        return const_cast<DrawnTile*>(&Tiles[cell]);
    }
    int Width() const override { return Tiles.Width(); }
    int Height() const override { return Tiles.Height(); }
    const Grid<char>& DynamicObstacleTable() const override { return Covered; }
    const std::vector<Cell>& LogicDirtyTiles() const override { return Dirty; }

    RouteInfos& GetRouteInfos() override { return Routes; }
    const std::vector<IPathfindingTile*>& StartPoints() const override { return Entrances; }
    const std::vector<IPathfindingTile*>& BarricadeTiles() const override { return Barricades; }
    IBarricade* BarricadeOn(const IPathfindingTile& tile) const override
    {
        // The cast holds only for tiles of a DrawnField.
        auto& drawn = const_cast<DrawnTile&>(static_cast<const DrawnTile&>(tile));
        return drawn.Sign == 'B' ? &drawn : nullptr;
    }
    const std::vector<IPathfindingTile*>& DestroyableWalls() const override { return None; }
    const std::vector<IPathfindingTile*>& BuildingTiles(int) const override { return None; }
    std::vector<Cell> DoorCells() const override { return Doors; }

    // One route from all entrances to all portals.
    void AddRoute()
    {
        // Routes has no entry until this runs, so Managed calls it before InitFlowFields.
        // FlowOnField does without and hands the two lists to AddFlowField itself.
        Routes[0] = std::make_unique<RouteInfo>(RouteInfo{0, 0, -1, 0, Entrances, Portals});
    }

    // Must stay declared before Covered, which takes its size from Tiles during construction. The
    // pointer lists lead into this grid, so it must keep its size.
    Grid<DrawnTile> Tiles;
    RouteInfos Routes;
    std::vector<IPathfindingTile*> Barricades, None;
    std::vector<Cell> Doors;
    Grid<char> Covered;
    std::vector<Cell> Dirty;
    std::vector<IPathfindingTile*> Entrances, Portals;
};
