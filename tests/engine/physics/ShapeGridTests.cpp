/*
 * Checks the geometry of single shapes against cases worked out by hand, and the grid against a
 * plain search. The long test keeps its own list beside the grid, makes the same random changes to
 * both and then compares the answers to area and way queries. Ways are judged by an independent,
 * slow walk in tiny steps, with a margin for what is barely touched. The last test feeds in sizes
 * and places far outside the usual, even ones that are no numbers.
 */
#include "engine/physics/ShapeGrid.h"

#include "engine/math/Random.h"

#include <gtest/gtest.h>

#include <map>

namespace
{
constexpr LayerMask Everything = ~LayerMask{0};

// Goes the way in small steps, so it can't be wrong in the same manner as the formula.
bool TouchesOnItsWay(const Shape& moved, Vec2 way, const Shape& target, float margin)
{
    Shape grown = target;
    grown.Radius += margin;
    // A negative margin is taken from the radius first, and what is missing there from the half
    // size. A sharp box of half size 0.5 with margin -0.001 becomes one of 0.499 with radius 0.
    if (margin < 0 && grown.Radius < 0)
        grown.Half = grown.Half + Vec2{grown.Radius, grown.Radius}, grown.Radius = 0;
    // The shape was thinner than the margin, so nothing of it is left to touch.
    if (grown.Half.X < 0 || grown.Half.Y < 0)
        return false;
    // Spares the walk for shapes far off the way; a way of 8 units alone takes 16001 steps.
    if (!grown.Bounds().Meets(moved.Bounds().Joined(moved.Moved(way).Bounds())))
        return false;
    // At least one step, so a way of no length divides by one and not by zero.
    const int steps = 1 + static_cast<int>(way.Length() / 0.0005f);
    for (int i = 0; i <= steps; ++i)
        if (grown.Touches(moved.Moved(way * (static_cast<float>(i) / static_cast<float>(steps)))))
            return true;
    return false;
}
} // namespace

TEST(Shape, IsFirstTouchedWhereItsSurfaceLies)
{
    const Shape box = Shape::Box({{1, 1}, {3, 2}}), circle = Shape::Circle({2, 0}, 0.5f);
    struct
    {
        Shape Target;
        Vec2 From, Way;
        float Share;
        Vec2 Normal;
    } const cases[] = {
        {box, {0, 1.5f}, {2, 0}, 0.5f, {-1, 0}},
        {box, {2, 4}, {0, -4}, 0.5f, {0, 1}},
        {circle, {0, 0}, {3, 0}, 0.5f, {-1, 0}},
        {circle, {2, -3}, {0, 10}, 0.25f, {0, -1}},
        {circle, {2, 0.25f}, {0, 1}, 0, {0, 1}},               // starts inside
        {box.GrownBy(circle), {0, 2}, {2, 0}, 0.25f, {-1, 0}}, // a circle against a box
    };
    for (const auto& one : cases)
    {
        // Share is the part of the way travelled at the touch: from x = 0 with a way of 2, the box
        // side at 1 is met at 0.5. Growing the box by the circle's radius of 0.5 moves that side
        // to 0.5, hence 0.25.
        const auto entry = one.Target.FirstTouch(one.From, one.Way);
        ASSERT_TRUE(entry);
        EXPECT_NEAR(entry->Share, one.Share, 1e-5f);
        EXPECT_NEAR(Distance(entry->Normal, one.Normal), 0, 1e-5f);
    }
    // A round corner lets pass what a sharp one would stop.
    EXPECT_FALSE(box.GrownBy(circle).FirstTouch({0.4f, 0.8f}, {0.4f, -0.4f}));
}

// Thousands of shapes come, go and move; every query must answer what a look at each of them does.
TEST(ShapeGrid, FindsWhatALookAtEverythingFinds)
{
    Random random(7);
    const auto point = [&] { return Vec2{random.Range(-30, 30), random.Range(-6, 6)}; };
    const auto shape = [&] {
        const Vec2 half{random.Range(0, 1), random.Range(0, 1)};
        switch (random.Next(4))
        {
        case 0:
            return Shape{point(), half * 4, 0};
        case 1:
            return Shape{point(), half * 0.3f, random.Range(0, 0.2f)};
        default:
            return Shape::Circle(point(), random.Range(0.01f, 0.3f));
        }
    };

    ShapeGrid grid;
    // Remembers for each shape its number and its layer. The number settles the order in which
    // area queries must answer, and it stays the same when a shape changes.
    std::map<ShapeGrid::Handle, std::pair<std::uint64_t, LayerMask>> all;
    std::vector<ShapeGrid::Found> found;
    std::uint64_t order = 0;
    int hits = 0;
    for (int round = 0; round < 3000; ++round)
    {
        for (int i = 0; i < 3; ++i)
        {
            const int layer = random.Next(32);
            // Up to 400 shapes it only adds. After that a half of the turns add, a quarter change
            // and a quarter remove, so the grid keeps growing slowly while handles are given back.
            if (all.size() < 400 || random.OneIn(2))
                all[grid.Add(shape(), layer, ++order)] = {order, MaskOf(layer)};
            else
            {
                auto one = std::next(all.begin(), random.Next(static_cast<int>(all.size())));
                if (random.OneIn(2))
                {
                    grid.Change(one->first, shape(), layer);
                    one->second.second = MaskOf(layer);
                }
                else
                {
                    // The grid goes first, because erasing the entry ends the iterator that holds
                    // the handle.
                    grid.Remove(one->first);
                    all.erase(one);
                }
            }
        }

        const LayerMask layers = random.OneIn(3) ? Everything : MaskOf(random.Next(32), 3, 4, 5);
        const Shape area = shape();
        std::map<std::uint64_t, ShapeGrid::Handle> expected;
        for (const auto& [handle, about] : all)
            if (about.second & layers && grid.ShapeOf(handle).Touches(area))
                expected[about.first] = handle;
        grid.FindIn(area, layers, found);
        ASSERT_EQ(found.size(), expected.size());
        auto next = expected.begin();
        for (const auto& one : found)
        {
            EXPECT_EQ(one.Which, (next++)->second);
            // A point in or on a shape is its own closest point, so this asks that the reported
            // point belongs to the shape.
            EXPECT_LE(Distance(one.Point, grid.ShapeOf(one.Which).ClosestPoint(one.Point)), 1e-5f);
        }
        hits += static_cast<int>(found.size());

        // The walk in tiny steps is slow, so ways are checked only in every tenth round.
        if (round % 10)
            continue;
        // Half of them are mere points, which makes the query a ray. A quarter of the ways run
        // exactly level, with no part along Y.
        const Shape moved = random.OneIn(2) ? Shape::Circle(point(), 0) : shape();
        const Vec2 way = random.OneIn(4) ? Vec2{random.Range(-9, 9), 0}
                                         : random.Direction() * random.Range(0, 8);
        grid.FindAlong(moved, way, layers, found);
        for (const auto& [handle, about] : all)
        {
            if (!(about.second & layers))
                continue;
            const bool isFound = std::any_of(found.begin(), found.end(),
                                             [&](const auto& one) { return one.Which == handle; });
            // What is hardly touched may be judged either way.
            if (isFound)
                EXPECT_TRUE(TouchesOnItsWay(moved, way, grid.ShapeOf(handle), 0.001f));
            else
                EXPECT_FALSE(TouchesOnItsWay(moved, way, grid.ShapeOf(handle), -0.001f));
        }
        for (std::size_t i = 1; i < found.size(); ++i)
            EXPECT_LE(found[i - 1].Distance, found[i].Distance);
        const auto first = grid.FindFirstAlong(moved, way, layers);
        // Also guards found[0] below: when there is a first one, the list isn't empty.
        ASSERT_EQ(first.has_value(), !found.empty());
        if (first)
        {
            EXPECT_EQ(first->Which, found[0].Which);
            EXPECT_EQ(first->Distance, found[0].Distance);
            EXPECT_EQ(first->Point, found[0].Point);
        }
    }
    // On average more than one hit a round, so the comparisons can't have passed on empty answers.
    EXPECT_GT(hits, 3000);
}

TEST(ShapeGrid, StandsShapesAndQueriesOfAnySize)
{
    ShapeGrid grid;
    const auto huge = grid.Add(Shape::Box({{-1e5f, -1e5f}, {1e5f, 1e5f}}), 1, 1);
    const auto far = grid.Add(Shape::Circle({1e9f, -1e9f}, 1), 1, 2);
    const auto nowhere = grid.Add(Shape::Circle({NAN, INFINITY}, 1), 1, 3);
    std::vector<ShapeGrid::Found> found;
    grid.FindIn(Shape::Circle({}, 0), Everything, found);
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].Which, huge);
    grid.FindIn(Shape::Circle({}, 2e9f), Everything, found);
    // The distance to the far circle is about 1.41e9, within the 2e9. The shape without a real
    // place may be found or not; with the highest number it would come third and leave far at
    // index 1.
    ASSERT_GE(found.size(), 2u);
    EXPECT_EQ(found[1].Which, far);
    grid.Remove(nowhere);
    grid.Remove(huge);
    grid.Remove(far);
    grid.FindIn(Shape::Circle({}, 2e9f), Everything, found);
    EXPECT_TRUE(found.empty());
}
