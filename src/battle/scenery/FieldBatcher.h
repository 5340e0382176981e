// Lays the pictures of all cells into three large batches, chosen by what a cell is and what lies
// around it. Around the field there is rock, as far as one can look.
#pragma once

#include "data/types/Directions.h"
#include "engine/math/Grid.h"
#include "engine/math/Random.h"
#include "engine/sprites/StaticBatch.h"

#include <array>
#include <functional>

class Field;
class FieldGrid;
class Tile;
class TileBase;
struct FieldData;
struct TilesetData;

class FieldBatcher : public Component
{
public:
    // From back to front. Walls lie below those who stand in front of them, and their far rims
    // above those who stand behind.
    enum class Batch { Floor, Walls, Rims };
    static constexpr std::array Orders = {0, 7, 14};

    void Init(const Field& field);
    void UpdateTileVisuals(Cell cell); // lays it anew; a cell looks the same whenever it is laid
    // From now on the ground is read from there: from the field, or from a plan of it.
    void Follow(const FieldGrid& grid) { _grid = &grid; }
    void SetFloorTint(Color tint) { _floorTint = tint; } // of what is laid from now on

    struct Placing
    {
        Batch Into = Batch::Floor;
        int Angle = 0; // degrees; a picture made for this angle is taken, any other one turned
        float Depth = 0;
        Color Tint = {};
    };
    using Lying = std::pair<Batch, StaticBatch::Entry>;
    Lying CreateSpriteObject(const std::string& name, Vec2 place, const Placing& placing);
    void Remove(Lying piece) { Get(piece.first).Remove(piece.second); }

    // What a wall is put together from; `belongs` says whether it goes on at a side. Walls that
    // move draw themselves with these.
    struct WallPiece
    {
        std::string Name;
        Placing How;
    };
    static std::vector<WallPiece> WallPieces(const std::function<bool(Neighbour)>& belongs,
                                             const TilesetData& tileset, bool isDirt,
                                             Random& random);
    // The picture made for this angle; or any other one, to be turned by the answer's degrees.
    static std::pair<SerializedSprite, float> PictureAt(const std::string& name, int angle);

    std::vector<StaticBatch::Piece> PiecesAt(Cell cell) const;
    StaticBatch& Get(Batch batch) const { return *_batches[static_cast<std::size_t>(batch)]; }
    Cell Margin() const { return _margin; } // of rock

    static void Describe(Fields&) {}

private:
    void Put(const std::string& name, Placing placing);
    void Put(const std::string& name);
    void AddFloor(const Tile& tile);
    void AddRails(const Tile& tile);
    void AddStation(const Tile& tile);
    int StationAngle(const Tile& tile) const;
    void AddPit(const Tile& tile);
    void AddBridge(const Tile& tile);
    void AddWall(Cell cell, const TilesetData& tileset, int tilesetIndex);
    void AddDestroyableWall(const Tile& tile);
    void AddWallPieces(const std::function<bool(Neighbour)>& belongs, const TilesetData& tileset,
                       bool isDirt);

    const FieldGrid* _grid = nullptr;
    const FieldData* _level = nullptr;
    const TilesetData* _tileset = nullptr; // of the level
    Color _floorTint;
    std::int32_t _seed = 0;
    std::array<StaticBatch*, 3> _batches{};
    Cell _margin;
    Grid<std::vector<Lying>> _pieces; // the margins included

    // The cell that is being laid.
    Cell _cell;
    Random _random{0};
};
