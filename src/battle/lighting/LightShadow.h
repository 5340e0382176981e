// What walls hide from a light: where the light sees them, and all the ground behind.
//
// A wall stops light with its dark core only, so that its rim and its front are lit.
#pragma once

#include "engine/core/Grid.h"
#include "engine/render/MeshRenderer.h"

class LightShadow
{
public:
    // Cells that hang together. The ones at the rim only say what lies beside the others.
    struct Block
    {
        Vec2 Corner; // the lower left one, seen from the light, in units
        Grid<char> IsSolid;
    };
    struct Edge
    {
        Vec2 Start, End; // seen from the light, in units
    };

    // Of cells that stand anywhere, given by their centres in the world.
    static Block BlockOf(const std::vector<Vec2>& cells, Vec2 light);

    explicit LightShadow(float radius = 0) : _radius(radius) {}
    void Add(const Block& block);

    const std::vector<Edge>& Edges() const { return _edges; }
    bool Hides(Vec2 point) const; // seen from the light

    // Adds the hidden part of the light's square, whose half side is the radius.
    void AppendTo(Mesh& mesh) const;

private:
    void AddFaces(const Block& block, Cell normal);
    void AddDiagonals(const Block& block);
    void AddEdge(Vec2 start, Vec2 end);

    float _radius;
    std::vector<Edge> _edges;
};
