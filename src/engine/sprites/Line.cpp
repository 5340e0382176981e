/*
 * Draws a row of points as a ribbon whose width and colour change along its length. The setters
 * only store values and clear _isBuilt; Built makes the ribbon when LocalBounds or Draw next needs
 * it, so several changes in a row cost one build. New setters for what shapes the ribbon must
 * clear the flag too.
 */
#include "engine/sprites/Line.h"

#include "engine/scene/Template.h"

COMPONENT(Line);

void Line::Describe(Fields& field)
{
    Renderer::Describe(field);
    field.Length("points", &Line::_points);
    field("closed", &Line::_isClosed);
    field.Length("width", &Line::_width);
    field("widthMultiplier", &Line::_widthMultiplier);
    field("colors", &Line::_colors);
    field("sprite", &Line::_sprite);
}

void Line::SetPoints(std::vector<Vec2> points)
{
    _points = std::move(points);
    _isBuilt = false;
}

void Line::SetPoint(std::size_t number, Vec2 point)
{
    // Setting point 4 of a line with 2 points makes it 5 long; points 2 and 3 get default values.
    if (number >= _points.size())
        _points.resize(number + 1);
    _points[number] = point;
    _isBuilt = false;
}

void Line::SetClosed(bool isClosed)
{
    _isClosed = isClosed;
    _isBuilt = false;
}
void Line::SetWidth(const Curve& width)
{
    _width = width;
    _isBuilt = false;
}
void Line::SetWidthMultiplier(float factor)
{
    _widthMultiplier = factor;
    _isBuilt = false;
}
void Line::SetColors(const Gradient& colors)
{
    _colors = colors;
    _isBuilt = false;
}

const Ribbon& Line::Built() const
{
    if (std::exchange(_isBuilt, true))
        return _ribbon;
    std::vector<float> lengths; // from the first point to each
    float length = 0;
    // The points (0, 0), (3, 0) and (3, 4) give the lengths 0, 3 and 7.
    for (std::size_t i = 0; i < _points.size(); ++i)
        lengths.push_back(length += i ? Distance(_points[i - 1], _points[i]) : 0);
    // The way back counts in a closed line: here 5 more, so the last point lies at 7 / 12 and not
    // at 1.
    if (_isClosed && !_points.empty())
        length += Distance(_points.back(), _points.front());

    std::vector<Ribbon::Point> points;
    for (std::size_t i = 0; i < _points.size(); ++i)
    {
        // A single point, or points that all coincide, have no length; they take the width and
        // colour at 0.
        const float along = length > 0 ? lengths[i] / length : 0;
        points.push_back(
            {_points[i], _width.At(along) * _widthMultiplier, _colors.At(along), along});
    }
    _ribbon.Build(points, _isClosed);
    return _ribbon;
}

Rect Line::LocalBounds() const { return Built().Bounds(); }

void Line::Draw(Canvas& canvas)
{
    const bool hasSprite = _sprite.IsNonEmpty();
    // The texture and the Uv below must belong together, so both depend on hasSprite.
    Use(canvas, hasSprite ? *_sprite.Frame().Page : Texture::White());
    Built().Draw(canvas, hasSprite ? _sprite.Frame().Uv : Canvas::WholeTexture,
                 GetTransform().Matrix(), GetColor());
}
