// Lines between slots, behind them: what leads to what, or what belongs together.
#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"

#include <vector>

class Line;

class UILinks : public Component
{
public:
    struct Link
    {
        const Object& From;
        const Object& To;
        bool IsLit = true;
        float Bow = 0; // base pixels that it swings out to the right, round what lies between
    };
    void Show(const std::vector<Link>& links); // anew, when the slots have moved

    static void Describe(Fields& field);

private:
    void Draw(std::size_t number, const std::vector<Vec2>& way, float width, Color color);

    Color _lit, _unlit;
    float _width = 7, _rim = 3; // base pixels
    int _order = 211;
    std::vector<Ref<Line>> _lines; // two for each link: the rim, and what lies in it
};
