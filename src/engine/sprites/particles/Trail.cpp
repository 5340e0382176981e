/*
 * Remembers where its object has been and draws a ribbon through those places. Each LateUpdate
 * drops marks past their lifetime, sets the newest at the object and builds the ribbon again,
 * since ages change even at rest. Marks are in the world, so Draw passes no matrix of the object,
 * while LocalBounds has to turn the bounds back.
 */
#include "engine/sprites/particles/Trail.h"

#include "engine/scene/Template.h"
#include "engine/scene/Time.h"

COMPONENT(Trail);

static constexpr float ShortestStep = 0.01f; // units between two marks

void Trail::Describe(Fields& field)
{
    Renderer::Describe(field);
    field("lifetime", &Trail::_lifetime);
    field("inRealTime", &Trail::_isInRealTime);
    field.Length("width", &Trail::_width);
    field("widthMultiplier", &Trail::_widthMultiplier);
    field("colors", &Trail::_colors);
    field("sprite", &Trail::_sprite);
    field("leavingTrail", &Trail::_isLeavingTrail);
}

void Trail::OnEnable()
{
    Renderer::OnEnable();
    Clear();
}

void Trail::Clear()
{
    _marks.clear();
    Build();
}

double Trail::Now() const { return _isInRealTime ? Time::Real.Now : Time::Game.Now; }

void Trail::LateUpdate()
{
    while (!_marks.empty() && Now() - _marks.back().Time > _lifetime)
        _marks.pop_back();

    // The newest mark stays with the object until it is far enough from the one before.
    if (_isLeavingTrail)
    {
        const Mark here{Position(), Now()};
        // Number 1 is the last fixed mark. At 0.004 a frame from 0, the newest moves from 0.004 to
        // 0.008 and stays there when 0.012 opens a new one.
        if (_marks.size() > 1 && Distance(_marks[1].Place, here.Place) < ShortestStep)
            _marks.front() = here;
        else
            _marks.push_front(here);
    }
    Build();
}

void Trail::Build()
{
    std::vector<Ribbon::Point> points;
    for (const Mark& mark : _marks)
    {
        // Subtracted as doubles, so that a clock that has run for long costs no precision; a mark
        // 0.2 s old with a lifetime of 0.5 gets 0.4.
        const float age = std::min(1.f, static_cast<float>(Now() - mark.Time) / _lifetime);
        points.push_back({mark.Place, _width.At(age) * _widthMultiplier, _colors.At(age), age});
    }
    _ribbon.Build(points, false);
}

Rect Trail::LocalBounds() const
{
    const Rect bounds = _ribbon.Bounds();
    return bounds.IsEmpty() ? Rect{} : GetTransform().Matrix().Inverse().BoundsOf(bounds);
}

void Trail::Draw(Canvas& canvas)
{
    const bool hasSprite = _sprite.IsNonEmpty();
    Use(canvas, hasSprite ? *_sprite.Frame().Page : Texture::White());
    _ribbon.Draw(canvas, hasSprite ? _sprite.Frame().Uv : Canvas::WholeTexture, {}, GetColor());
}
