// A cell of the battlefield, fixed or carried by a platform: what it is, what stands on it, who may
// enter it, what may be built there.
#pragma once

#include "battle/control/TopPanelDisplayable.h"
#include "battle/grid/HittableObject.h"
#include "battle/grid/TileOccupants.h"
#include "battle/pathfinding/library/PathfindingField.h"
#include "data/GameConstants.h"
#include "data/types/Directions.h"
#include "data/types/FieldTypes.h"

#include <array>

class BoxCollider;
struct TilesetData;
struct TrapData;

inline constexpr std::array Orthogonal = {Neighbour::Right, Neighbour::Up, Neighbour::Left,
                                          Neighbour::Down};

class TileBase : public HittableObject, public IPathfindingTile, public ITopPanelDisplayable
{
public:
    static void Describe(Fields& field) { HittableObject::Describe(field); }

    // --------------------------------------------------------------------------- what it is

    TileType GetType() const { return _type; }
    void SetType(TileType type) { _type = type; }     // nothing else changes
    TileType BuildType() const { return _buildType; } // Floor, Wall, Rail, or Count for nothing
    void SetBuildType(TileType type) { _buildType = type; }
    virtual void InitBuildType() { _buildType = TileType::Count; }

    Cell GetCell() const { return _cell; }
    int Row() const final { return _cell.Row; }
    int Col() const final { return _cell.Column; }
    void SetCell(Cell cell); // moves it there

    // For those who walk: its ground is open, and nothing that stands there closes it.
    bool IsPassable() const { return _isGroundOpen && !_closedBy; }
    bool IsHole = false; // those who fly may cross it

    bool IsWall() const;        // of any kind, still standing
    bool IsDestroyable() const; // and not destroyed yet
    bool IsDestroyableWall() const { return _type == TileType::DestroyableWall && !_isDestroyed; }
    bool IsDestroyed() const { return _isDestroyed; }
    bool IsStaticWall() const final
    {
        return _type == TileType::Wall || _type == TileType::SpikedWall;
    }
    bool IsBlocked() const; // by a wall or a barricade
    // A hole, or a bridge over one.
    bool IsPit() const
    {
        return IsHole || _type == TileType::DestroyableFloor || _type == TileType::Lava;
    }
    bool IsOpen() const { return (IsPassable() || IsHole) && !IsStartingPoint; }
    virtual bool HasShadow() const;

    // Its own tileset, or that of the level.
    const TilesetData& RealTileset() const { return *_tileset; }
    void SetTileset(const TilesetData& tileset, int index)
    {
        _tileset = &tileset;
        _tilesetIndex = index;
    }
    int TilesetIndex() const { return _tilesetIndex; } // walls join only their own kind

    // ---------------------------------------------------------------------------- the way

    bool IsStartingPoint = false, IsNearStartPoint = false;
    int StartPointID = -1;
    int SacrificialPitIndex = -1;
    bool IsFinishPoint() const final { return _isFinishPoint; }
    void SetFinishPoint(bool isOne) { _isFinishPoint = isOne; }
    // Other ways end at a stronghold.
    bool IsPortal() const { return _isFinishPoint && _type == TileType::Portal; }
    bool IsNearFinishPoint() const final { return _isNearFinishPoint; }
    void SetNearFinishPoint(bool isNear) { _isNearFinishPoint = isNear; }
    int FinishPointID() const final { return _finishPointID; }
    void SetFinishPointID(int id) { _finishPointID = id; }

    TileBase* ConnectedTile(Neighbour side) const
    {
        return _connectedTiles[static_cast<std::size_t>(side)];
    }
    const std::array<TileBase*, 8>& ConnectedTiles() const { return _connectedTiles; }
    void SetConnectedTile(Neighbour side, TileBase* tile)
    {
        _connectedTiles[static_cast<std::size_t>(side)] = tile;
    }

    bool IsUnitPassable(bool flying) const final { return IsPassable() || (flying && IsHole); }
    void UpdateOpenNeighbors();
    std::span<IPathfindingTile* const> GetOpenNeighborListForPathfinding(bool flying) const final
    {
        return {_openNeighbors[flying].data(), _openNeighborCounts[flying]};
    }
    bool HasOpenNeighbor() const { return _openNeighborCounts[0] > 0; }

    void SetBonusWeight(int checkPoint, int weight) { _bonusWeights.at(checkPoint) = weight; }
    int GetTileCost(bool flying, int checkPoint) const final;
    bool StopsFlow(const FlowField& flowField) const final;
    Vec2 TargetPointOverride() const final;

    // --------------------------------------------------------------------- what stands on it

    ITileTrap* InstalledTrap() const { return _installedTrap.Get(); }
    void SetInstalledTrap(ITileTrap* trap) { _installedTrap = trap; }
    bool HasBarricade() const; // in one of the two places: as a trap, or below one
    // A barricade stands there as soon as it may carry a trap, which then is the installed one.
    ITileTrap* TrapInstallableBarricade() const { return _barricade.Get(); }
    void LetBarricadeCarryTrap();
    Object* InstalledConsumableTrap() const { return _consumable.Get(); }
    void SetInstalledConsumableTrap(Object* trap) { _consumable = trap; }
    // What is hit when this wall is hit. That of solid rock covers its neighbours too.
    virtual BoxCollider* WallCollider() const { return _wallCollider.Get(); }
    BoxCollider* SharedWallCollider() const { return _wallCollider.Get(); }
    void SetSharedWallCollider(BoxCollider* collider);

    // ------------------------------------------------------------------------- may be built

    virtual bool IsWallTrapInstallable() const;
    virtual bool IsFloorTrapInstallable() const;
    virtual bool IsDecorationBoulderInstallable() const;
    virtual bool IsConsumableInstallEnabled() const;
    virtual bool IsTrapBuildAvailable(const TrapData& trap) const;

    // Where the hole goes on: right 8, up 4, left 2, down 1.
    int GetLavaState() const;

    // --------------------------------------------------------------------- what the player reads

    bool IsTopPanelDisplayable() const override;
    std::string GetTopPanelNameString() const override;
    bool GetTopPanelProgressBarVisible() const override;
    std::string GetTopPanelCooldownString() const override;
    float GetTopPanelCooldownProgress() const override;

protected:
    void SetDestroyed(bool isDestroyed) { _isDestroyed = isDestroyed; }
    void NoteCell(Cell cell) { _cell = cell; } // without moving it there
    void SetGround(bool isOpen, bool isHole)
    {
        _isGroundOpen = isOpen;
        IsHole = isHole;
    }
    virtual void DestroyAllObjects(bool isGroundGone);

private:
    friend class Field; // alone clears, closes and opens it

    TileType _type = TileType::Count, _buildType = TileType::Floor;
    Cell _cell;
    bool _isDestroyed = false;
    bool _isFinishPoint = false, _isNearFinishPoint = false;
    int _finishPointID = 0;
    const TilesetData* _tileset = nullptr;
    int _tilesetIndex = 0;

    std::array<TileBase*, 8> _connectedTiles{};
    std::array<IPathfindingTile*, 4> _openNeighbors[2]{}; // walking, flying
    std::size_t _openNeighborCounts[2] = {0, 0};
    std::array<int, 5> _bonusWeights{};

    bool _isGroundOpen = true;
    Ref<Object> _closedBy;
    Ref<ITileTrap> _installedTrap, _barricade;
    Ref<Object> _consumable;
    Ref<BoxCollider> _wallCollider;
};
