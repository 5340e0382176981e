// What walls hide from a light: all the ground behind the faces that it sees. The walls themselves
// are lit where they show a face to it, up to their dark core.
#pragma once

#include "engine/math/Grid.h"
#include "engine/render/MeshRenderer.h"

class LightShadow
{
public:
    // Cells that stop light, or don't. The ones at the rim only say what lies beside the others.
    struct Block
    {
        Vec2 Corner; // the lower left one, seen from the light, in units
        Grid<char> IsSolid;
    };
    // Of cells that stand anywhere, given by their centres in the world.
    static Block BlockOf(const std::vector<Vec2>& cells, Vec2 light);

    explicit LightShadow(float reach = 0) : _reach(reach) {}
    void Add(const Block& block);

    bool Hides(Vec2 point) const; // on the ground, seen from the light

    // Adds black where the light's square is hidden, then white where walls are lit. Half a side of
    // the square is its reach.
    void AppendTo(Mesh& mesh) const;

private:
    // As long as a wall runs straight. Seen from the light, as is all here.
    struct Face
    {
        Vec2 Start, End; // in the direction in which cells are counted
        Cell Normal;
        float Before, After; // how far its lit part reaches beyond its ends
        float Distance;      // of the light, before it
    };
    struct Span
    {
        float From, To;
    };

    void AddFaces(const Block& block, Cell normal);
    std::vector<Span> VisiblePartsOf(const Face& face) const; // measured along it
    void AppendHidden(const Face& face, Mesh& mesh) const;
    void AppendLit(const Face& face, Mesh& mesh) const;

    float _reach;
    std::vector<Face> _faces;
};
