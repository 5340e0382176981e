// What a tile needs to know of the things that stand on it. Traps, decorations and platforms
// answer.
#pragma once

#include "data/types/TrapTypes.h"
#include "engine/math/Vector.h"

class Collider;
class Object;
class TileBase;
struct DamageInfo;

class ITileTrap
{
public:
    virtual TrapType GetType() const = 0;
    virtual Object& GetTrapObject() const = 0;
    virtual void SetParentCollider(Collider* wall) = 0; // of the wall that it hangs on

protected:
    virtual ~ITileTrap() = default;
};

class ITileDecoration
{
public:
    virtual Object& GetDecorationObject() const = 0;
    virtual bool BlocksTile() const { return false; }
    virtual bool HasShadow() const { return false; }
    virtual bool StopsLight() const { return false; }
    virtual bool IsDoor() const { return false; }
    virtual bool IsStuckIgnored(Vec2 /*place*/) const { return false; } // who stands there is free
    virtual bool IsActivated() const { return false; } // by the player or by whoever wakes it
    virtual void OnTileDestroyed() {}                  // the ground below it is gone
    virtual void OnBlast(const DamageInfo&) {} // something burst nearby: bridges bear the blow

protected:
    virtual ~ITileDecoration() = default;
};

// A block of ground or wall that slides over the field.
class IMovingPlatform
{
public:
    virtual const std::vector<Cell>& OverlappedTiles() const = 0;
    virtual bool IsMoving() const = 0;
    virtual bool IsFakeWall() const = 0;
    virtual bool WaitsForGold() const { return false; } // that the player is to save
    virtual bool IsBlockingFieldTile(Cell cell) const = 0;
    virtual std::vector<Vec2> WallPlaces() const { return {}; } // centres of its walls' cells
    virtual TileBase* TileAt(Vec2 /*place*/) const { return nullptr; } // none where it is empty

protected:
    virtual ~IMovingPlatform() = default;
};
