/*
 * Builds SVG as plain strings: numbers are shortened, pieces are wrapped in groups that move them,
 * and shared pieces are set aside in Definitions, where the shapes refer to them by id.
 */
#include "pictures/drawing/Svg.h"

#include <fmt/format.h>

std::string Digits(float value)
{
    std::string digits = fmt::format("{:.2f}", value);
    // 2.50 becomes 2.5, and 3.00 becomes "3." whose point goes next. What rounds to -0.00 ends up
    // as 0.
    digits.erase(digits.find_last_not_of('0') + 1);
    if (digits.ends_with('.'))
        digits.pop_back();
    return digits == "-0" ? "0" : digits;
}

std::string Placed(const std::string& inside, Vec2 at, float turn, Vec2 scale, float opacity)
{
    if (inside.empty() || opacity <= 0)
        return {};
    std::string change;
    // SVG applies the last change first, so the piece is scaled, then turned, then moved. Changes
    // that do nothing are left out.
    if (at != Vec2{})
        change += "translate(" + Digits(at.X) + "," + Digits(at.Y) + ")";
    if (turn != 0)
        change += "rotate(" + Digits(turn) + ")";
    if (scale != Vec2{1, 1})
        change += fmt::format("scale({:.4g},{:.4g})", scale.X, scale.Y);
    std::string group = "<g";
    if (!change.empty())
        group += " transform=\"" + change + "\"";
    if (opacity < 1)
        group += " opacity=\"" + Digits(opacity) + "\"";
    return group == "<g" ? inside : group + ">" + inside + "</g>";
}

std::string Drawing::Keep(const std::string& piece)
{
    std::string name = "k" + std::to_string(_kept++);
    Definitions += "<g id=\"" + name + "\">" + piece + "</g>";
    return "<use href=\"#" + name + "\"/>";
}

std::string Drawing::Glow(const std::string& colour)
{
    std::string name = "glow" + colour.substr(1);
    // The name is sought with its quotes, so each colour is defined once: #ffcc00 gives
    // glowffcc00.
    if (Definitions.find("\"" + name + "\"") == Definitions.npos)
        Definitions += fmt::format(
            "<radialGradient id=\"{0}\"><stop offset=\"0\" stop-color=\"{1}\" stop-opacity=\".9\"/>"
            "<stop offset=\".4\" stop-color=\"{1}\" stop-opacity=\".38\"/>"
            "<stop offset=\"1\" stop-color=\"{1}\" stop-opacity=\"0\"/></radialGradient>",
            name, colour);
    return "url(#" + name + ")";
}
