#include "ui/framework/widgets/UILinks.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Line.h"

COMPONENT(UILinks, Component, _lit, _unlit, _width, _rim, _order);

void UILinks::Show(const std::vector<Link>& links)
{
    constexpr Color Ink = Color::FromBytes(0x15101CFF);
    for (const Ref<Line>& line : _lines)
        line->SetPoints({});
    std::size_t number = 0;
    for (const Link& link : links)
    {
        const Vec2 from = GetTransform().ToLocal(link.From.GetTransform().Position());
        const Vec2 to = GetTransform().ToLocal(link.To.GetTransform().Position());
        Draw(number++, from, to, _width + 2 * _rim, Ink);
        Draw(number++, from, to, _width, link.IsLit ? _lit : _unlit);
    }
}

void UILinks::Draw(std::size_t number, Vec2 from, Vec2 to, float width, Color color)
{
    if (number == _lines.size())
    {
        auto& line = GetObject().AddChild("Line").Add<Line>();
        line.SetOrder(_order + static_cast<int>(number % 2));
        _lines.push_back(&line);
    }
    _lines[number]->SetPoints({from, to});
    _lines[number]->SetWidth(width / PixelsPerUnit);
    _lines[number]->SetColors(color);
}
