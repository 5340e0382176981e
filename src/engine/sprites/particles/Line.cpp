/*
 * Turns a list of points into a ribbon whose width and colour follow the share of the length
 * walked so far. The setters of points, width and colours clear _isBuilt, and Built() makes the
 * ribbon again when LocalBounds or Draw next asks for it. With a sprite and a link length above 0,
 * Draw leaves the ribbon aside and lays single quads along the points, worked out anew on each
 * call.
 */
#include "engine/sprites/particles/Line.h"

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
    field.Length("linkLength", &Line::_linkLength);
}

void Line::SetPoints(std::vector<Vec2> points)
{
    _points = std::move(points);
    _isBuilt = false;
}

void Line::SetPoint(std::size_t number, Vec2 point)
{
    // Points skipped by the growth are default ones and belong to the line at once: number 4 on a
    // list of two makes five, with 2 and 3 still to be set.
    if (number >= _points.size())
        _points.resize(number + 1);
    _points[number] = point;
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
    for (std::size_t i = 0; i < _points.size(); ++i)
        lengths.push_back(length += i ? Distance(_points[i - 1], _points[i]) : 0);
    // The closing side counts too, so the last point of a closed line stays below 1: a square of
    // side 1 gets 0, 0.25, 0.5 and 0.75, and Ribbon adds the end at 1.
    if (_isClosed && !_points.empty())
        length += Distance(_points.back(), _points.front());

    std::vector<Ribbon::Point> points;
    for (std::size_t i = 0; i < _points.size(); ++i)
    {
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
    Use(canvas, hasSprite ? *_sprite.Frame().Page : Texture::White());
    if (hasSprite && _linkLength > 0)
        return DrawLinks(canvas);
    Built().Draw(canvas, hasSprite ? _sprite.Frame().Uv : Canvas::WholeTexture,
                 GetTransform().Matrix(), GetColor());
}

// From the first point on; what is shorter than a link at the end stays bare.
void Line::DrawLinks(Canvas& canvas) const
{
    const Affine matrix = GetTransform().Matrix();
    const Rect& uv = _sprite.Frame().Uv;
    float whole = 0, walked = 0, next = 0;
    for (std::size_t i = 1; i < _points.size(); ++i)
        whole += Distance(_points[i - 1], _points[i]);
    std::optional<Vec2> begin;
    for (std::size_t i = 1; i < _points.size(); ++i)
    {
        const Vec2 from = _points[i - 1], to = _points[i];
        const float length = Distance(from, to);
        // The distance in next is measured from the first point and runs on across corners. With
        // two points 1 apart and links of 0.4, marks fall at 0, 0.4 and 0.8: the first only sets
        // begin, the others close a link each. A piece of length 0 is skipped, since the step
        // below divides by it.
        for (; length > 0 && next <= walked + length; next += _linkLength)
        {
            const Vec2 end = Lerp(from, to, (next - walked) / length);
            if (const auto start = std::exchange(begin, end))
            {
                const float along = whole > 0 ? next / whole : 0;
                const Vec2 way = (end - *start).Normalized();
                const Vec2 side =
                    Vec2{-way.Y, way.X} * (_width.At(along) * _widthMultiplier * 0.5f);
                canvas.AddQuad(Canvas::Corners{matrix.Apply(*start - side),
                                               matrix.Apply(end - side), matrix.Apply(end + side),
                                               matrix.Apply(*start + side)},
                               uv, uv, _colors.At(along) * GetColor());
            }
        }
        walked += length;
    }
}
