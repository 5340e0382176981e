/*
 * Composes SVG text for shards, blobs, bolts and icons, centred near the origin. The first three
 * draw random corner points from a seed, so the same arguments give the same shape, and then lay
 * several filled paths over each other, from back to front. Adding, dropping or reordering calls
 * to the random source changes what existing seeds look like. An icon instead wraps a given body
 * in a group, whose gradient goes into the drawing's definitions and must be written out with it.
 */
#include "Shapes.h"

#include "engine/core/Random.h"

#include <fmt/format.h>

#include <numbers>

namespace
{
constexpr float FullTurn = 2 * std::numbers::pi_v<float>;

// The stroke is painted first and the fill covers its inner half, hence the doubled width: an
// outline of 4 becomes a stroke of 8, of which 4 show outside. Without an outline the ink is not
// used.
std::string Filled(const std::string& outlinePath, const std::string& colour,
                   const std::string& ink, float outline, float opacity = 1)
{
    std::string shape = "<path d=\"" + outlinePath + "\" fill=\"" + colour + "\"";
    if (outline > 0)
        shape += " stroke=\"" + ink + "\" stroke-width=\"" + Digits(2 * outline) +
                 "\" stroke-linejoin=\"round\" paint-order=\"stroke\"";
    if (opacity < 1)
        shape += " opacity=\"" + Digits(opacity) + "\"";
    return shape + "/>";
}

std::string Text(Vec2 point) { return Digits(point.X) + "," + Digits(point.Y); }

// Needs at least one point, as does Lobed.
std::string Straight(const std::vector<Vec2>& points)
{
    std::string path = "M" + Text(points[0]);
    for (std::size_t i = 1; i < points.size(); ++i)
        path += " L" + Text(points[i]);
    return path + "Z";
}

// A closed rim of round lobes that meet in the given points.
std::string Lobed(const std::vector<Vec2>& valleys, float swelling)
{
    std::string path = "M" + Text(valleys[0]);
    for (std::size_t i = 0; i < valleys.size(); ++i)
    {
        const Vec2 from = valleys[i], to = valleys[(i + 1) % valleys.size()];
        // Points away from the origin, which therefore has to lie inside the rim. From (10,0) to
        // (0,10) with a swelling of .3 this is (1.5,1.5), and the control points are (11.5,1.5)
        // and (1.5,11.5).
        const Vec2 out = (from + to) * (swelling / 2);
        path += " C" + Text(from + out) + " " + Text(to + out) + " " + Text(to);
    }
    return path + "Z";
}
} // namespace

std::string DrawShard(const Paint& paint, const std::string& colour, Vec2 size, int seed,
                      float outline)
{
    Random random(seed);
    std::vector<Vec2> rim, lit;
    const int corners = random.Within(5, 6);
    const float start = random.Range(0, FullTurn);
    for (int i = 0; i < corners; ++i)
    {
        // Each corner strays by at most .28 of a step, so neighbours stay at least .44 of a step
        // apart and the rim never crosses itself by changing their order.
        const float angle = start + FullTurn * (static_cast<float>(i) + random.Range(-.28f, .28f)) /
                                        static_cast<float>(corners);
        // Halved below, since the size is the full extent and the points are measured from the
        // centre.
        const float reach = random.Range(.72f, 1);
        rim.push_back(Vec2{std::cos(angle) * size.X, std::sin(angle) * size.Y} * (reach / 2));
    }
    // The one point in which all facets meet, a little off the centre.
    const Vec2 ridge = Vec2{random.Range(-.05f, .12f) * size.X, random.Range(0, .14f) * size.Y};
    std::string facets;
    for (std::size_t i = 0; i < rim.size(); ++i)
    {
        const Vec2 next = rim[(i + 1) % rim.size()], out = rim[i] + next;
        // Light falls from above and half as much from the left. An edge facing up gets about 1
        // and one facing left .5, both lit; one facing right gets -.5 and is dark. In between, the
        // facet is left out and the base colour shows. The .01 prevents a division by zero.
        const float light = -(out.X * .5f + out.Y) / (out.Length() + .01f);
        if (light > .35f || light < -.35f)
            facets += Filled(Straight({rim[i], next, ridge}),
                             paint(colour + (light > 0 ? "-l" : "-d")), "", 0);
    }
    return Filled(Straight(rim), paint(colour), paint("ink"), outline) + facets;
}

std::string DrawBlob(const Paint& paint, const std::string& colour, Vec2 size, int seed,
                     float outline)
{
    Random random(seed);
    std::vector<Vec2> valleys;
    const int lobes = random.Within(6, 8);
    const float start = random.Range(0, FullTurn);
    for (int i = 0; i < lobes; ++i)
    {
        const float angle = start + FullTurn * (static_cast<float>(i) + random.Range(-.25f, .25f)) /
                                        static_cast<float>(lobes);
        // The middle of a lobe bulges out by .75 * .3, or 22.5%, so valleys at .36 to .42 bring
        // the rim close to half the size.
        valleys.push_back(Vec2{std::cos(angle) * size.X, std::sin(angle) * size.Y} *
                          random.Range(.36f, .42f));
    }
    // A smaller copy, moved up and to the left: for a size of 100 by 100, a way of .11 moves it by
    // 11 each.
    const auto inner = [&](float scale, float way) {
        std::vector<Vec2> moved;
        for (Vec2 valley : valleys)
            moved.push_back(valley * scale - size * way);
        return moved;
    };
    constexpr float Swelling = .3f;
    return Filled(Lobed(valleys, Swelling), paint(colour + "-d"), paint("ink"), outline) +
           Filled(Lobed(inner(.9f, .035f), Swelling), paint(colour), "", 0) +
           Filled(Lobed(inner(.5f, .11f), Swelling), paint(colour + "-l"), "", 0, .5f);
}

std::string DrawBolt(const Paint& paint, const std::string& colour, Vec2 size, int seed,
                     float outline)
{
    Random random(seed);
    // Counts the segments, so there is one more point: a length of 220 gives 10 segments and 11
    // points.
    const int corners = std::max(3, static_cast<int>(size.X / 22));
    std::vector<Vec2> middle;
    for (int i = 0; i <= corners; ++i)
    {
        const float along = static_cast<float>(i) / static_cast<float>(corners);
        const bool isEnd = i == 0 || i == corners;
        // Inner points swing down and up in turn, which makes the zigzag; both ends stay on the
        // axis.
        const float sway = isEnd ? 0 : random.Range(.15f, 1) * (i % 2 ? 1.f : -1.f);
        // At most .4 of a segment to either side, so two points never change places along the
        // bolt.
        const float slip = isEnd ? 0 : random.Range(-.4f, .4f) / static_cast<float>(corners);
        middle.push_back({(along + slip - .5f) * size.X, sway * size.Y / 2});
    }
    // Runs along the upper rim and back along the lower one. The width counts from the middle line
    // to each side, and is zero at the ends, which makes them pointed.
    const auto ribbon = [&](float width) {
        std::vector<Vec2> rim;
        for (std::size_t i = 0; i < middle.size(); ++i)
            rim.push_back(middle[i] - Vec2{0, i == 0 || i + 1 == middle.size() ? 0 : width});
        for (std::size_t i = middle.size(); i-- > 0;)
            rim.push_back(middle[i] + Vec2{0, i == 0 || i + 1 == middle.size() ? 0 : width});
        return Straight(rim);
    };
    // For a height of 45 this is 5, and the three ribbons are 20, 10 and 4.5 tall, from the faint
    // glow to the white core.
    const float width = std::max(3.f, size.Y / 9);
    return Filled(ribbon(width * 2), paint(colour), paint("ink"), outline, .45f) +
           Filled(ribbon(width), paint(colour + "-l"), "", 0) +
           Filled(ribbon(width * .45f), paint("white"), "", 0);
}

std::string DrawIcon(Drawing& drawing, const std::string& body, float size,
                     const std::string& colour, const std::string& ink)
{
    constexpr float Grid = 512;  // the icons' own measure
    constexpr float Outline = 4; // texels, at every size
    const auto mixed = [&](Color other, float share) {
        // Expects "#rrggbb": "#ff8000" becomes 0xff8000ff, with full alpha appended. The shift
        // back by 8 drops the alpha again.
        const Color own = Color::FromBytes(
            static_cast<std::uint32_t>(std::stoul(colour.substr(1), nullptr, 16)) << 8 | 255);
        return fmt::format("#{:06x}", Lerp(own, other, share).ToBytes() >> 8);
    };
    // The name follows from the colour, so icons of one colour in a drawing share one gradient.
    // The search includes the quotes, so that only a whole id matches.
    const std::string light = "lit" + colour.substr(1);
    if (drawing.Definitions.find("\"" + light + "\"") == std::string::npos)
        drawing.Definitions += fmt::format(
            "<linearGradient id=\"{}\" x1=\"0\" y1=\"0\" x2=\"0\" y2=\"1\">"
            "<stop offset=\".1\" stop-color=\"{}\"/><stop offset=\".5\" stop-color=\"{}\"/>"
            "<stop offset=\"1\" stop-color=\"{}\"/></linearGradient>",
            light, mixed(Color{}, .55f), colour, mixed(Color::FromBytes(0x4a2a5cff), .3f));

    std::string shapes = body;
    // A fill of its own would override the gradient that the shapes inherit from the group. After
    // each erasure the search goes on at the same place, to which the rest has moved up.
    const std::string_view fill = " fill=\"currentColor\"";
    for (auto at = shapes.find(fill); at != shapes.npos; at = shapes.find(fill, at))
        shapes.erase(at, fill.size());
    // The stroke is scaled along with the icon, so it is divided by the scale: at size 64 the
    // scale is .125 and the stroke 64 units, which is 8 texels, 4 of them outside.
    const float scale = size / Grid;
    return fmt::format("<g transform=\"translate({0},{0}) scale({1:.4f})\" fill=\"url(#{2})\" "
                       "stroke=\"{3}\" stroke-width=\"{4:.0f}\" paint-order=\"stroke\" "
                       "stroke-linejoin=\"round\">{5}</g>",
                       Digits(-size / 2), scale, light, ink, 2 * Outline / scale, shapes);
}
