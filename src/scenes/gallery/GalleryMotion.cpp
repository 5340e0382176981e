#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/ClippedSprite.h"

#include <cmath>
#include <numbers>

// Moves its object round a place, and moves one of its values to and fro, so that there is
// something to see.
class GalleryMotion : public Component
{
public:
    static void Describe(Fields& field)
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

protected:
    void Awake() override { _middle = GetTransform().LocalPosition(); }

    void Update() override
    {
        const double share =
            Time::Game.Now / static_cast<double>(_period) + static_cast<double>(_begin);
        const auto angle = static_cast<float>((share - std::floor(share)) * 2 * std::numbers::pi);
        if (_reach != Vec2{})
            GetTransform().SetLocalPosition(
                _middle + _reach * Vec2{std::cos(angle * _rounds.X), std::sin(angle * _rounds.Y)});
        if (_turn != 0)
            GetTransform().SetLocalRotation(GetTransform().LocalRotation() +
                                            _turn * Time::Game.Delta);

        const float value = _from + (_to - _from) * (0.5f - 0.5f * std::cos(angle));
        if (_value == "clip")
            GetObject().GetComponent<ClippedSprite>()->SetShown({{0, 0}, {1, value}});
        else if (!_value.empty())
            GetObject().GetComponent<Renderer>()->GetLook().Set(ShaderInput(_value), value);
    }

private:
    Vec2 _reach;           // how far it goes to the right and upwards
    Vec2 _rounds = {1, 1}; // how often it does so within one period: {1, 2} is an eight
    float _period = 4;     // seconds of game time
    float _begin = 0;      // share of the period
    float _turn = 0;       // degrees a second
    std::string _value;    // an input of the shader, or "clip" for the share that is shown
    float _from = 0, _to = 1;

    Vec2 _middle;
};
COMPONENT(GalleryMotion);
