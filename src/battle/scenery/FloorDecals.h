// Lets grass grow in patches, or strews cracks and weeds over the floor: always the same on a
// stage.
#pragma once

#include "battle/scenery/FieldBatcher.h"

class FloorDecals : public Component
{
public:
    void Init(const Field& field, FieldBatcher& batcher);
    void InitOverlayDecals(const Grid<char>* only = nullptr); // where the field has grown
    void OnTileChanged(const Tile& tile); // nothing grows on what is no floor any more
    std::size_t CountAt(Cell cell) const;

    static void Describe(Fields&) {}

private:
    bool IsBare(Cell cell, const Grid<char>* only) const;
    void ScatterGrass(Random& random, const Grid<char>* only);
    void ScatterOverlays(Random& random, const Grid<char>* only);
    void LayGrass(const Grid<char>& patch, Cell cell, Random& random);
    void Put(const std::string& name, Cell first, Cell last, int angle, float depth);

    const Field* _field = nullptr;
    FieldBatcher* _batcher = nullptr;
    struct Decal
    {
        Cell First, Last; // of the cells that it covers
        FieldBatcher::Lying Piece;

        bool Covers(Cell cell) const
        {
            return cell.Column >= First.Column && cell.Column <= Last.Column &&
                   cell.Row >= First.Row && cell.Row <= Last.Row;
        }
    };
    std::vector<Decal> _decals;
};
