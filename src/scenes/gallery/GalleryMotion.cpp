#include "scenes/gallery/GalleryMotion.h"

#include "engine/scene/Template.h"
#include "engine/sprites/ClippedSprite.h"

#include <cmath>
#include <numbers>

COMPONENT(GalleryMotion);

void GalleryMotion::Describe(Fields& field)
{
    field.Length("reach", &GalleryMotion::_reach);
    field("rounds", &GalleryMotion::_rounds);
    field("period", &GalleryMotion::_period);
    field("begin", &GalleryMotion::_begin);
    field("turn", &GalleryMotion::_turn);
    field("value", &GalleryMotion::_value);
    field("from", &GalleryMotion::_from);
    field("to", &GalleryMotion::_to);
}

void GalleryMotion::Awake() { _middle = GetTransform().LocalPosition(); }

void GalleryMotion::Update()
{
    const double share =
        Time::Game.Now / static_cast<double>(_period) + static_cast<double>(_begin);
    const auto angle = static_cast<float>((share - std::floor(share)) * 2 * std::numbers::pi);
    if (_reach != Vec2{})
        GetTransform().SetLocalPosition(
            _middle + _reach * Vec2{std::cos(angle * _rounds.X), std::sin(angle * _rounds.Y)});
    if (_turn != 0)
        GetTransform().SetLocalRotation(GetTransform().LocalRotation() + _turn * Time::Game.Delta);

    const float value = _from + (_to - _from) * (0.5f - 0.5f * std::cos(angle));
    if (_value == "clip")
        GetObject().GetComponent<ClippedSprite>()->SetShown({{0, 0}, {1, value}});
    else if (!_value.empty())
        GetObject().GetComponent<Renderer>()->GetLook().Set(ShaderInput(_value), value);
}
