// The pictures that a level's ground, walls and decorations are laid with.
#pragma once

#include "data/types/FieldTypes.h"
#include "engine/core/OrderedMap.h"
#include "engine/math/Color.h"
#include "engine/math/Random.h"

class Fields;

struct TileInfo
{
    std::string Name;
    bool RotationEnabled = false;
    int Width = 1, Height = 1; // cells

    static void Describe(Fields& field);
};

struct TilesetData
{
    using Names = std::vector<std::string>;

    float BloomThreshold = 0.6f;
    Color Ambient =
        Color::FromBytes(0x6358A8FF); // what is left of the ground's colours in the dark
    Color Torchlight = Color::FromBytes(0xFFD6ACFF);
    Color Deep = Color::FromBytes(0x0A0718FF); // into which the rock sinks, far from open ground
    std::vector<TileInfo> FloorTiles;
    OrderedMap<int, Names> GateTiles, DoorTiles, EntranceTiles; // by size; doors are animated
    OrderedMap<std::string, Names> WallTiles; // this and the next three by neighbours
    OrderedMap<std::string, Names> SpikedWallTiles;
    OrderedMap<std::string, Names> DirtTiles;
    OrderedMap<std::string, Names> GrassTiles;
    OrderedMap<std::string, Names> AbyssTiles; // "edge", "fill", "corner", "face"
    OrderedMap<std::string, Names> RailTiles;
    OrderedMap<std::string, std::string> FluidTiles;
    OrderedMap<std::string, std::string> PortalTiles; // "ground", "arch"
    std::vector<TileInfo> OverlayTiles;
    int GrassMinSize = 3, GrassMaxSize = 9; // cells of a patch
    float GrassRatio = 0.4f;                // of the floor
    Names WallSides, WallSideCorners;       // what gathers there; an empty name: nothing
    Names Dirts;
    OrderedMap<std::string, float> ObstacleTable; // weights by type of obstacle

    // One of the pictures that fit. A state counts a cell's neighbours, as the field tells it.
    const TileInfo& GetFloorTileName(Random& random) const;
    std::string GetGateTileName(int size, Random& random) const;
    std::string GetDoorName(int size, Random& random) const;         // of its clips; empty: none
    std::string GetEntranceTileName(int size, Random& random) const; // empty: nothing is drawn
    std::string GetWallTileName(int wallState, Random& random) const;
    std::string GetSpikedWallTileName(int wallState, Random& random) const;
    std::string GetDirtTileName(int wallState, Random& random) const;
    // The far rim of a wall, which hides who stands behind it; open sides have corners of their
    // own.
    std::string GetWallRimName(bool isDirt, bool isLeftOpen, bool isRightOpen) const;
    std::string GetGrassTileName(int grassState, Random& random) const; // empty: none
    std::string GetAbyssTileName(bool isEdge, Random& random) const;
    std::string GetAbyssCornerTileName(Random& random) const; // empty: none
    std::string GetAbyssFaceName(Random& random) const;       // of a dry pit's far side
    std::string GetRailTileName(bool isCurve, Random& random) const;
    std::string GetStationTileName(RailType railType, RailTileType tileType, Random& random) const;

    static void Describe(Fields& field);
};

// Something that blocks a cell until it is broken.
struct ObstacleData
{
    std::string Type;
    std::vector<std::string> Sprites;
    Vec2 SpriteOffset, ColliderSize;
    int Health = 500;

    static void Describe(Fields& field);
};
