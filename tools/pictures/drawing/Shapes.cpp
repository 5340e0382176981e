/*
 * Draws shards, blobs, bolts, bursts and icons as SVG text, centred on the origin. The first four
 * take their irregular outline from a seed: points are scattered first, then joined into paths by
 * Straight or Lobed, and Filled layers these from the outlined base to the lightest part. The
 * order of the random draws is part of each shape, so a draw added or moved changes what a seed
 * gives. DrawIcon instead wraps a finished body and adds its gradient to the drawing's shared
 * definitions.
 */
#include "pictures/drawing/Shapes.h"

#include "engine/math/Random.h"

#include <fmt/format.h>

#include <array>
#include <numbers>

namespace
{
constexpr float FullTurn = 2 * std::numbers::pi_v<float>;

std::string Filled(const std::string& outlinePath, const std::string& colour,
                   const std::string& ink, float outline, float opacity = 1)
{
    std::string shape = "<path d=\"" + outlinePath + "\" fill=\"" + colour + "\"";
    // The stroke lies under the fill, which hides its inner half. It is therefore twice as wide:
    // an outline of 3.4 needs 6.8. With no outline the ink is not used.
    if (outline > 0)
        shape += " stroke=\"" + ink + "\" stroke-width=\"" + Digits(2 * outline) +
                 "\" stroke-linejoin=\"round\" paint-order=\"stroke\"";
    if (opacity < 1)
        shape += " opacity=\"" + Digits(opacity) + "\"";
    return shape + "/>";
}

std::string Text(Vec2 point) { return Digits(point.X) + "," + Digits(point.Y); }

std::string Straight(const std::vector<Vec2>& points)
{
    // Needs at least one point.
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
        // Both handles are pushed away from the origin, so the valleys must lie around it. From
        // (10,0) to (0,10) with a swelling of .3, they move by (1.5,1.5) to (11.5,1.5) and
        // (1.5,11.5).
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
        // A corner strays at most .28 of a step, so neighbours stay at least .44 of a step apart
        // and the rim never crosses itself by a change of order.
        const float angle = start + FullTurn * (static_cast<float>(i) + random.Range(-.28f, .28f)) /
                                        static_cast<float>(corners);
        const float reach = random.Range(.72f, 1);
        rim.push_back(Vec2{std::cos(angle) * size.X, std::sin(angle) * size.Y} * (reach / 2));
    }
    const Vec2 ridge = Vec2{random.Range(-.05f, .12f) * size.X, random.Range(0, .14f) * size.Y};
    std::string facets;
    for (std::size_t i = 0; i < rim.size(); ++i)
    {
        const Vec2 next = rim[(i + 1) % rim.size()], out = rim[i] + next;
        // Light falls from above and a little from the left, as y grows downwards. A side that
        // faces straight up gets nearly 1 and is lit; one that faces right gets about -.5 and is
        // shaded. The .01 keeps the divisor from being zero.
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
        // The valleys stay well within half the size, since the lobes between them swell outwards.
        valleys.push_back(Vec2{std::cos(angle) * size.X, std::sin(angle) * size.Y} *
                          random.Range(.36f, .42f));
    }
    // The same valleys, shrunk and moved to the upper left, so the darker layer below shows most
    // at the lower right. At a size of 100, a way of .035 moves them by 3.5.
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
    // A length of 200 gives 9 stretches and so 10 points; short bolts still get 3.
    const int corners = std::max(3, static_cast<int>(size.X / 22));
    std::vector<Vec2> middle;
    for (int i = 0; i <= corners; ++i)
    {
        const float along = static_cast<float>(i) / static_cast<float>(corners);
        const bool isEnd = i == 0 || i == corners;
        // The points swing to alternate sides, while both ends stay on the axis. The slip is less
        // than half a stretch, so points keep their order along the bolt.
        const float sway = isEnd ? 0 : random.Range(.15f, 1) * (i % 2 ? 1.f : -1.f);
        const float slip = isEnd ? 0 : random.Range(-.4f, .4f) / static_cast<float>(corners);
        middle.push_back({(along + slip - .5f) * size.X, sway * size.Y / 2});
    }
    // Runs along the upper edge and back along the lower one. The ends get no width, so the ribbon
    // tapers to a point. The width goes to both sides: for a height of 45 it is 5, and the three
    // layers are 20, 10 and 4.5 high.
    const auto ribbon = [&](float width) {
        std::vector<Vec2> rim;
        for (std::size_t i = 0; i < middle.size(); ++i)
            rim.push_back(middle[i] - Vec2{0, i == 0 || i + 1 == middle.size() ? 0 : width});
        for (std::size_t i = middle.size(); i-- > 0;)
            rim.push_back(middle[i] + Vec2{0, i == 0 || i + 1 == middle.size() ? 0 : width});
        return Straight(rim);
    };
    const float width = std::max(3.f, size.Y / 9);
    return Filled(ribbon(width * 2), paint(colour), paint("ink"), outline, .45f) +
           Filled(ribbon(width), paint(colour + "-l"), "", 0) +
           Filled(ribbon(width * .45f), paint("white"), "", 0);
}

namespace
{
// What a burst consists of in each direction: it reaches from its hole to its rim, as shares of its
// size.
struct BurstWay
{
    Vec2 Direction;
    // At 1 the rim touches the edge of the size, as the shares are halved when points are made.
    float Hole = 0, Rim = 1;
};

std::vector<BurstWay> MakeBurst(int seed, BurstRim rim, float torn)
{
    constexpr int Ways = 132;
    Random random(seed);
    const bool isRound = rim == BurstRim::Round;
    const int lobes = isRound ? random.Within(8, 10) : random.Within(9, 12);
    struct Lobe
    {
        float Middle, Reach;
    };
    std::vector<Lobe> all;
    for (int i = 0; i < lobes; ++i)
        all.push_back({FullTurn * (static_cast<float>(i) + random.Range(-.24f, .24f)) /
                           static_cast<float>(lobes),
                       isRound ? random.Range(.86f, 1) : random.Range(.62f, 1)});
    // Where it is weak, it tears first.
    std::array<Vec2, 3> weakness; // strength and start of a few waves
    for (Vec2& wave : weakness)
        wave = {random.Range(.5f, 1), random.Range(0, FullTurn)};

    std::vector<BurstWay> burst;
    for (int i = 0; i < Ways; ++i)
    {
        const float angle = FullTurn * static_cast<float>(i) / Ways;
        float reach = isRound ? .6f : .5f;
        for (const Lobe& lobe : all)
        {
            // The remainder takes the short way round the circle: a lobe at 350 degrees is 20 away
            // from a way at 10, not 340.
            const float off = std::remainder(angle - lobe.Middle, FullTurn) *
                              static_cast<float>(lobes) / FullTurn; // 0.5: half way to the next
            const float near = std::max(0.f, 1 - std::abs(off) / (isRound ? .75f : .5f));
            // The root makes blunt, round lobes and the square makes narrow spikes. Half way down
            // a spike of reach 1, near is .5 and the reach .5 + .5 * .25 = .625. Where lobes
            // overlap, the farthest wins.
            reach = std::max(reach, isRound ? lobe.Reach * (.62f + .38f * std::sqrt(near))
                                            : .5f + (lobe.Reach - .5f) * near * near);
        }
        float weak = 0;
        // The waves go round 3, 5 and 7 times. Whole numbers let the last way join the first
        // without a jump.
        for (std::size_t wave = 0; wave < weakness.size(); ++wave)
            weak += weakness[wave].X *
                    std::sin(angle * static_cast<float>(2 * wave + 3) + weakness[wave].Y);
        weak = std::clamp(.5f + weak * .3f, 0.f, 1.f);
        // Nothing is torn at 0. At .5 the hole reaches from .5 to .925 of the size, depending on
        // the weakness; holes below .1 are closed.
        const float hole = torn * (1 + .85f * weak);
        burst.push_back({{std::cos(angle), std::sin(angle)}, hole < .1f ? 0 : hole, reach});
    }
    return burst;
}
} // namespace

// Builds a burst from ways around the circle. Where the hole comes too close to the rim there is a
// gap, and each run of ways between gaps becomes a piece of its own. Without gaps it is one closed
// ring. A burst with no piece left gives an empty text.
std::string DrawBurst(const Paint& paint, const std::string& colour, Vec2 size, int seed,
                      float outline, BurstRim rim, float torn)
{
    constexpr float Thinnest = .03f; // share of the size
    const std::vector<BurstWay> ways = MakeBurst(seed, rim, torn);
    const std::size_t count = ways.size();
    const auto at = [&](std::size_t way, float share) {
        const BurstWay& one = ways[way % count];
        const float reach = (one.Hole + (one.Rim - one.Hole) * share) / 2;
        return Vec2{one.Direction.X * size.X, one.Direction.Y * size.Y} * reach;
    };
    const auto isThere = [&](std::size_t way) {
        return ways[way % count].Rim - ways[way % count].Hole > Thinnest;
    };
    // The part between two shares of its thickness, from one way to another.
    const auto band = [&](std::size_t from, std::size_t to, auto&& inner, auto&& outer) {
        // Goes out along the outer edge and back along the inner one, so the points form one
        // closed outline. Ways beyond the count wrap around.
        std::vector<Vec2> points;
        for (std::size_t way = from; way <= to; ++way)
            points.push_back(at(way, outer(way)));
        for (std::size_t way = to + 1; way-- > from;)
            points.push_back(at(way, inner(way)));
        return Straight(points);
    };
    const auto none = [](std::size_t) { return 0.f; };
    const auto whole = [](std::size_t) { return 1.f; };

    // The search starts from a gap, so that no piece is cut in two where the circle begins.
    std::size_t start = 0;
    while (start < count && isThere(start))
        ++start;
    std::string pieces, lit, shaded;
    const auto add = [&](std::size_t from, std::size_t to, bool isRing) {
        if (isRing) // two rims, one inside the other
        {
            std::vector<Vec2> rims[2];
            // The inner rim runs the other way round; under SVG's usual fill rule this leaves the
            // hole open.
            for (std::size_t way = 0; way < count; ++way)
                rims[0].push_back(at(way, 1)), rims[1].push_back(at(count - 1 - way, 0));
            pieces += Straight(rims[0]);
            if (ways[0].Hole > 0)
                pieces += Straight(rims[1]);
        }
        else
            pieces += band(from, to, none, whole);
        const auto light = [&](std::size_t way) {
            const Vec2 out = ways[way % count].Direction;
            return -(out.X * .5f + out.Y * .85f);
        };
        // The band is thickest where the rim faces the light and has no width on the far side.
        // Straight up, light is .85 and the band takes the outer .323 of the thickness.
        lit += band(
            from, to, [&](auto way) { return 1 - .38f * std::max(0.f, light(way)); }, whole);
        shaded += band(
            from, to, [&](auto way) { return 1 - .42f * std::max(0.f, -light(way)); }, whole);
    };
    if (start == count)
        add(0, count, true);
    else
        for (std::size_t way = start + 1; way <= start + count; ++way)
            if (isThere(way))
            {
                std::size_t end = way;
                while (isThere(end + 1))
                    ++end;
                // Runs of three ways or fewer are dropped as crumbs. The others reach one way into
                // the gap at both ends.
                if (end - way > 2)
                    add(way - 1, end + 1, false);
                way = end;
            }
    if (pieces.empty())
        return {};
    return Filled(pieces, paint(colour), paint("ink"), outline) +
           Filled(shaded, paint(colour + "-d"), "", 0) + Filled(lit, paint(colour + "-l"), "", 0);
}

// The colour must be written as "#rrggbb", since its digits are read here and also name the
// gradient.
std::string DrawIcon(Drawing& drawing, const std::string& body, float size,
                     const std::string& colour, const std::string& ink)
{
    constexpr float Grid = 512;  // the icons' own measure
    constexpr float Outline = 4; // texels, at every size
    const auto mixed = [&](Color other, float share) {
        const Color own = Color::FromBytes(
            static_cast<std::uint32_t>(std::stoul(colour.substr(1), nullptr, 16)) << 8 | 255);
        return fmt::format("#{:06x}", Lerp(own, other, share).ToBytes() >> 8);
    };
    const std::string light = "lit" + colour.substr(1);
    // Icons of one colour share a gradient, which is added just once. The quotes make sure that
    // only a whole id is found.
    if (drawing.Definitions.find("\"" + light + "\"") == std::string::npos)
        drawing.Definitions += fmt::format(
            "<linearGradient id=\"{}\" x1=\"0\" y1=\"0\" x2=\"0\" y2=\"1\">"
            "<stop offset=\".1\" stop-color=\"{}\"/><stop offset=\".5\" stop-color=\"{}\"/>"
            "<stop offset=\"1\" stop-color=\"{}\"/></linearGradient>",
            light, mixed(Color{}, .55f), colour, mixed(Color::FromBytes(0x4a2a5cff), .3f));

    std::string shapes = body;
    // A fill of their own would hide the group's gradient, so the shapes lose it and inherit.
    const std::string_view fill = " fill=\"currentColor\"";
    for (auto at = shapes.find(fill); at != shapes.npos; at = shapes.find(fill, at))
        shapes.erase(at, fill.size());
    // The stroke is scaled along with the icon, so its width is divided by the scale: at size 64
    // the scale is .125 and the stroke 64 units, which is 8 texels, half of them under the fill.
    const float scale = size / Grid;
    return fmt::format("<g transform=\"translate({0},{0}) scale({1:.4f})\" fill=\"url(#{2})\" "
                       "stroke=\"{3}\" stroke-width=\"{4:.0f}\" paint-order=\"stroke\" "
                       "stroke-linejoin=\"round\">{5}</g>",
                       Digits(-size / 2), scale, light, ink, 2 * Outline / scale, shapes);
}
