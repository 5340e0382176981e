// A fixed cell of the battlefield. It is there for the whole battle; its kind may change.
#pragma once

#include "battle/grid/TileBase.h"
#include "engine/physics/ContactListener.h"

class Obstacle;

class Tile : public TileBase, public ContactListener
{
public:
    static void Describe(Fields& field) { TileBase::Describe(field); }

    // Becomes ground of another type, with all that this type brings along. The field is to be told
    // of it: see Field::ChangeTile.
    void Become(TileType type);
    void InitBuildType() override;

    float BaseHeight() const { return _baseHeight; }
    void SetBaseHeight(float height) { _baseHeight = height; }

    // --------------------------------------------------------------------- what stands on it

    ITileDecoration* InstalledDecoration() const { return _installedDecoration.Get(); }
    void SetInstalledDecoration(ITileDecoration* decoration) { _installedDecoration = decoration; }
    Obstacle* InstalledObstacle() const { return _installedObstacle.Get(); }
    void SetInstalledObstacle(Obstacle* obstacle);
    void DestroyNoneBlockDecoration();

    bool IsConquered = false; // where destroying wins the battle, traps stand only on such ground
    Facing Direction = Facing::Down; // of a spiked wall
    ::RailType RailType = ::RailType::Cart;
    ::RailTileType RailTileType = ::RailTileType::None;
    int OccupySpawnerCount = 0; // spawners that gather here
    bool IsOccupiedBySpawner() const;

    // ---------------------------------------------------------------------------- questions

    bool IsRail() const
    {
        return GetType() == TileType::Rail || RailTileType != ::RailTileType::None;
    }
    bool IsFilled() const; // by a wall, an obstacle or a barricade
    bool IsFloorOverlayEnabled() const;
    bool IsGrassOverlayEnabled() const;
    bool IsClutterSpawnable() const;
    bool HasShadow() const override;

    bool IsWallTrapInstallable() const override;
    bool IsFloorTrapInstallable() const override;
    bool IsDecorationBoulderInstallable() const override;
    bool IsTrapBuildAvailable(const TrapData& trap) const override;

    // How far something that falls into this pit is drawn towards its middle.
    Vec2 CalcFallProjectionOffset(Vec2 place, float height) const;
    bool IsInRange(Vec2 centre, float radius) const; // whether a circle touches it
    // Nobody is stuck at the face of a spiked wall, nor where what stands there has room.
    bool IsStuckIgnored(Vec2 place) const;

    bool IsTopPanelDisplayable() const override;
    std::string GetTopPanelNameString() const override;

    // ---------------------------------------------------------------------- what can be broken

    BoxCollider* WallCollider() const override;
    void Break(); // a wall becomes floor, a bridge a hole; what stands on it goes
    Vec2 GetChasePoint(Vec2 from) const override;

protected:
    void DestroyAllObjects(bool isGroundGone) override;
    void OnHPChanged(float currentHP, float lastHP) override;

private:
    void OnContactBegins(Collider& own, const Contact& contact) override;
    void OnContactLasts(Collider& own, const Contact& contact) override;
    bool IsTrapAllowed() const;
    void UpdateCollider();

    float _baseHeight = 0;
    Ref<BoxCollider> _collider; // of spikes and of walls that break, which are hit one by one
    Ref<ITileDecoration> _installedDecoration;
    Ref<Obstacle> _installedObstacle;
};
