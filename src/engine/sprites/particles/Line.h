// A line through points, which may be set in every frame: beams, ropes, links.
#pragma once

#include "engine/render/Renderer.h"
#include "engine/sprites/SerializedSprite.h"
#include "engine/sprites/particles/Curve.h"
#include "engine/sprites/particles/Ribbon.h"

class Line : public Renderer
{
public:
    const std::vector<Vec2>& Points() const { return _points; } // in the object's own space
    void SetPoints(std::vector<Vec2> points);
    void SetPoint(std::size_t number, Vec2 point); // the list grows as needed

    // Along the line, from 0 to 1.
    const Curve& Width() const { return _width; } // units
    void SetWidth(const Curve& width);
    float WidthMultiplier() const { return _widthMultiplier; }
    void SetWidthMultiplier(float factor);
    const Gradient& Colors() const { return _colors; }
    void SetColors(const Gradient& colors);

    void SetSprite(const SerializedSprite& sprite) { _sprite = sprite; } // laid along it; or none

    Rect LocalBounds() const override;
    void Draw(Canvas& canvas) override;
    static void Describe(Fields& field);

private:
    const Ribbon& Built() const;
    void DrawLinks(Canvas& canvas) const;

    std::vector<Vec2> _points;
    bool _isClosed = false;
    Curve _width = 0.02f;
    float _widthMultiplier = 1;
    Gradient _colors = Color{};
    SerializedSprite _sprite;
    float _linkLength = 0; // units; above 0 the sprite is laid again and again, link by link
    mutable Ribbon _ribbon;
    mutable bool _isBuilt = false;
};
