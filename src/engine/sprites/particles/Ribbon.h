// A band of changing width and colour along points: what lines and trails are made of.
#pragma once

#include "engine/render/Canvas.h"

#include <vector>

class Ribbon
{
public:
    struct Point
    {
        Vec2 Place;
        float Width;
        Color Tint;
        float Along; // the texture's X there, 0 ... 1
    };

    // Corners are mitred, so that the band keeps its width. A closed one ends where it begins.
    void Build(const std::vector<Point>& points, bool isClosed);
    void Draw(Canvas& canvas, const Rect& uv, const Affine& matrix = {}, Color tint = {}) const;
    Rect Bounds() const;

private:
    struct Section
    {
        Vec2 Left, Right;
        Color Tint;
        float Along;
    };
    std::vector<Section> _sections;
};
