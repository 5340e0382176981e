/*
 * Draws each link as two lines along the same way: a wide dark one and a narrower coloured one on
 * top. Show empties what it drew before, then fills the lines again by number. Draw adds a line
 * when the number is one past the end, and lines are kept for later calls.
 */
#include "ui/framework/widgets/UILinks.h"

#include "engine/scene/Template.h"
#include "engine/sprites/particles/Line.h"

#include <cmath>
#include <numbers>

COMPONENT(UILinks, Component, _lit, _unlit, _width, _rim, _order);

// Straight, or half an ellipse.
static std::vector<Vec2> WayOf(Vec2 from, Vec2 to, float bow)
{
    constexpr int Steps = 16;
    if (bow == 0)
        return {from, to};
    std::vector<Vec2> way;
    for (int i = 0; i <= Steps; ++i)
    {
        const float turn = std::numbers::pi_v<float> * static_cast<float>(i) / Steps;
        // The cosine leads from one end to the other, the sine swings out to the side. At step 8
        // of 16 the way is half done and the bow at its full width; at both ends it is zero.
        way.push_back(Lerp(from, to, (1 - std::cos(turn)) / 2) + Vec2{bow * std::sin(turn), 0});
    }
    return way;
}

void UILinks::Show(const std::vector<Link>& links)
{
    constexpr Color Ink = Color::FromBytes(0x15101CFF);
    // Otherwise old lines would stay after a call with fewer links: going from five links to three
    // leaves four lines empty.
    for (const Ref<Line>& line : _lines)
        line->SetPoints({});
    std::size_t number = 0;
    for (const Link& link : links)
    {
        // Taken into the space of this object, whose children the lines are.
        const Vec2 from = GetTransform().ToLocal(link.From.GetTransform().Position());
        const Vec2 to = GetTransform().ToLocal(link.To.GetTransform().Position());
        const std::vector<Vec2> way = WayOf(from, to, link.Bow / PixelsPerUnit);
        // The rim shows on both sides: by default 7 + 2 * 3 = 13 wide under a line of 7.
        Draw(number++, way, _width + 2 * _rim, Ink);
        Draw(number++, way, _width, link.IsLit ? _lit : _unlit);
    }
}

void UILinks::Draw(std::size_t number, const std::vector<Vec2>& way, float width, Color color)
{
    if (number == _lines.size())
    {
        auto& line = GetObject().AddChild("Line").Add<Line>();
        // Even numbers are rims and odd ones lie an order higher, so no rim covers the inside of
        // another link. This needs the two calls of Draw to stay in turn.
        line.SetOrder(_order + static_cast<int>(number % 2));
        _lines.push_back(&line);
    }
    _lines[number]->SetPoints(way);
    _lines[number]->SetWidth(width / PixelsPerUnit);
    _lines[number]->SetColors(color);
}
