/*
 * Draws sprites, lines, trails, tile maps and particles into a test world and checks the colours
 * at chosen points. A sprite test puts one of the painted pictures into the world with Show,
 * changes it and reads points with At, which draws a frame first. Positions count 100 pixels to
 * the unit, so a painted picture reaches from -0.05 to 0.05 around its place. Where time matters,
 * a test can call World.Draw with the seconds that pass and read World.At directly, without
 * another frame.
 */
#include "../render/DrawnWorld.h"
#include "../storage/OwnFolder.h"
#include "PaintedCollection.h"

#include "engine/core/Missing.h"
#include "engine/core/PackedPixels.h"
#include "engine/scene/Template.h"
#include "engine/sprites/TileMap.h"
#include "engine/sprites/particles/Line.h"
#include "engine/sprites/particles/ParticleSystem.h"
#include "engine/sprites/particles/Trail.h"
#include "engine/sprites/shapes/ClippedSprite.h"
#include "engine/sprites/shapes/SkewSprite.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/sprites/shapes/TiledSprite.h"
#include "engine/storage/Resources.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

class Sprites : public testing::Test
{
protected:
    DrawnWorld World;
    // Made after the world, as members are in their order, and painted anew for each test.
    Collection& Painted = PaintCollection();

    template <class T = Sprite> T& Show(const char* name, Vec2 place = {})
    {
        T& sprite = World.Add<T>(place);
        sprite.SetSprite({Painted, name});
        return sprite;
    }
    std::uint32_t At(float x, float y)
    {
        // The colour comes back without its alpha, so the painted 0x00FF00FF is read as 0x00FF00;
        // 0 is the empty ground.
        World.Draw();
        return World.At({x, y});
    }
};

TEST_F(Sprites, LieWhereTheyWereBeforeTheirRimsWereCutOff)
{
    Sprite& half = Show("half");
    EXPECT_EQ(half.LocalBounds(), (Rect{{-0.05f, -0.05f}, {0, 0.05f}}));
    EXPECT_EQ(half.UntrimmedBounds(), (Rect{{-0.05f, -0.05f}, {0.05f, 0.05f}}));
    EXPECT_EQ(At(-0.03f, 0), 0x00FF00u);
    EXPECT_EQ(At(0.03f, 0), 0u);
    // It flips about the middle of the uncut picture: the kept half now covers 0 to 0.05, and 0 to
    // 0.2 at fourfold scale.
    half.SetFlippedX(true);
    half.SetScale(4);
    EXPECT_EQ(At(-0.03f, 0), 0u);
    EXPECT_EQ(At(0.18f, 0.18f), 0x00FF00u);
}

TEST_F(Sprites, KeepTheirBordersWhenSliced)
{
    auto& window = Show<SlicedSprite>("frame");
    window.SetSize({80, 40}); // pixels
    window.SetAnchor({0, 0.5f});
    EXPECT_EQ(window.LocalBounds(), (Rect{{0, -0.2f}, {0.8f, 0.2f}}));
    // The window now spans -0.4 to 0.4. Its border stays 2 pixels wide however large it is, so the
    // red ends at -0.38 and begins again at 0.18 on top.
    window.GetTransform().SetLocalPosition({-0.4f, 0});
    EXPECT_EQ(At(-0.385f, 0), 0xFF0000u); // a border of two pixels
    EXPECT_EQ(At(-0.375f, 0), 0x0000FFu);
    EXPECT_EQ(At(0.375f, 0.175f), 0x0000FFu);
    EXPECT_EQ(At(0.375f, 0.185f), 0xFF0000u);
}

TEST_F(Sprites, LeaveTheirCutOffRimsFreeWhenSliced)
{
    auto& pressed = Show<SlicedSprite>("half"); // 5 pixels of 10 were kept, at the left
    // The free rim grows with the size: half of the 20 pixels stays empty, so the green ends at 0.
    pressed.SetSize({20, 10});
    EXPECT_EQ(At(-0.08f, 0), 0x00FF00u);
    EXPECT_EQ(At(0.02f, 0), 0u);
}

TEST_F(Sprites, RepeatTheirPictureWhenTiled)
{
    auto& rope = Show<TiledSprite>("frame");
    // The tiles begin at 0, 0.1 and 0.2, and the last is cut at 0.25.
    rope.SetSize({25, 10});
    rope.SetAnchor({0, 0.5f});
    EXPECT_EQ(At(0.05f, 0), 0x0000FFu);
    EXPECT_EQ(At(0.105f, 0), 0xFF0000u); // the second one begins
    EXPECT_EQ(At(0.245f, 0), 0x0000FFu); // the third one is cut in the middle
    EXPECT_EQ(At(0.255f, 0), 0u);
}

TEST_F(Sprites, KeepTheirCutOffRimsBetweenTiles)
{
    auto& rope = Show<TiledSprite>("half"); // the left half of 10 pixels was kept
    // Tiles keep a step of 10 pixels, so green fills -0.1 to -0.05 and 0 to 0.05.
    rope.SetSize({20, 20});
    EXPECT_EQ(At(-0.08f, 0), 0x00FF00u);
    EXPECT_EQ(At(-0.02f, 0), 0u);
    EXPECT_EQ(At(0.02f, 0), 0x00FF00u);
    // Both ropes would lie in the same place, and the green of this one would fill the gaps of the
    // next.
    rope.GetObject().Destroy();

    Template::Add("Standing", R"({"components": {"TiledSprite": {"quarterTurns": 1}}})");
    auto& standing = *Spawn<TiledSprite>("Standing", World.TheWorld.Screen());
    standing.SetSprite({Painted, "half"}); // turned to the left: now the lower half
    standing.SetSize({20, 20});
    EXPECT_EQ(At(0, -0.08f), 0x00FF00u);
    EXPECT_EQ(At(0, -0.02f), 0u);
    EXPECT_EQ(At(0, 0.02f), 0x00FF00u);
}

TEST_F(Sprites, ShowOnlyAPartWhenClipped)
{
    auto& bar = Show<ClippedSprite>("half");
    // The shares count over the uncut picture: 0.3 of its 10 pixels cuts at -0.02. Over the kept
    // half it would be -0.035, and the first point would be green.
    bar.SetShown({{0.3f, 0}, {1, 1}});
    EXPECT_EQ(At(-0.03f, 0), 0u);
    EXPECT_EQ(At(-0.01f, 0), 0x00FF00u);
    EXPECT_EQ(At(0.02f, 0), 0u);
}

TEST_F(Sprites, MoveTheirCornersAfterScaling)
{
    auto& shadow = Show<SkewSprite>("red");
    shadow.SetScale(2);
    // Offsets are added after the scale: the upper corners go from (-0.1, 0.1) and (0.1, 0.1) to
    // (0.1, 0.2) and (0.3, 0.2).
    shadow.OffsetRightTop = shadow.OffsetLeftTop = {0.2f, 0.1f};
    EXPECT_EQ(shadow.LocalBounds(), (Rect{{-0.1f, -0.1f}, {0.3f, 0.2f}}));
    EXPECT_EQ(At(0.2f, 0.15f), 0xFF0000u);
    EXPECT_EQ(At(-0.05f, 0.15f), 0u);
}

TEST_F(Sprites, StandInForMissingOnes)
{
    // The list is shared by the whole program, so older entries must go first.
    Missing::Forget();
    EXPECT_EQ(Painted.IdOf("lava"), -1);
    EXPECT_TRUE(Missing::All().empty());
    Sprite& sprite = Show("red");
    sprite.SetSprite("lava");
    sprite.SetSprite("lava");
    EXPECT_EQ(Missing::All(), std::vector<std::string>{"picture Painted/lava"});
    EXPECT_EQ(sprite.GetSprite().Name(), "lava");
    // The red picture would end at 0.05, so this colour comes from the one that stands in.
    EXPECT_NE(At(0.1f, -0.1f), 0u);
    sprite.SetSprite(SerializedSprite());
    EXPECT_EQ(At(0.1f, -0.1f), 0u);
}

TEST_F(Sprites, AreReadFromThePackedFiles)
{
    const OwnFolder own;
    const std::string folder = own.Path / "pictures";
    std::filesystem::create_directory(folder);
    Pixels page(6, 6, 0x00FF00FF);
    page[{0, 5}] = 0xFF0000FF; // the upper left one
    std::ofstream(folder + "/Packed_0.pixels") << PackPixels(page);
    std::ofstream(folder + "/Packed.json")
        << R"({"frames": [{"name": "dot", "place": [0, 0], "size": [3, 3], "fullSize": [3, 3]},
                          {"name": "lost", "page": 1, "place": [0, 0], "size": [3, 3],
                           "fullSize": [3, 3]}]})";
    const auto formerRoot = Resources::Root();
    Resources::SetRoot(own.Path);
    Missing::Forget();
    Sprite& sprite = World.Add<Sprite>();
    sprite.SetSprite(SerializedSprite("Packed/dot"));
    // Three texels are one pixel, so each texel is now 0.1 wide and the red one covers -0.15 to
    // -0.05.
    sprite.SetScale(30);
    EXPECT_EQ(At(-0.14f, 0.14f), 0xFF0000u);
    EXPECT_EQ(At(0.1f, -0.1f), 0x00FF00u);
    EXPECT_EQ(Missing::All(),
              (std::vector<std::string>{"picture Packed_1", "picture Packed/lost"}));
    Resources::SetRoot(formerRoot);
}

TEST_F(Sprites, StandInBatchesByDepthThenByAdding)
{
    auto& floor = World.Add<StaticBatch>();
    const auto piece = [&](const char* name, float depth) {
        return StaticBatch::Piece{{Painted, name}, {}, {}, depth};
    };
    const auto red = floor.Add(piece("red", 0));
    const auto green = floor.Add(piece("green", 0));
    EXPECT_EQ(At(0, 0), 0x00FF00u);
    floor.Add(piece("blue", 0.1f));
    EXPECT_EQ(At(0, 0), 0x00FF00u);
    // The handle from Add stays good after Set, and a smaller depth lies nearer to the eye.
    floor.Set(red, piece("red", -0.1f));
    EXPECT_EQ(At(0, 0), 0xFF0000u);
    floor.Remove(red);
    floor.Remove(green);
    EXPECT_EQ(At(0, 0), 0x0000FFu);
    EXPECT_EQ(floor.Count(), 1u);
    floor.Add(piece("green", 0));
    EXPECT_EQ(At(0, 0), 0x00FF00u);
    floor.RemoveAll();
    EXPECT_EQ(At(0, 0), 0u);
}

TEST_F(Sprites, StandInTheCellsOfAMap)
{
    auto& map = World.Add<TileMap>();
    map.SetCollection(Painted);
    map.SetSize(3, 2, 2);
    map.Set(0, {1, 1}, Painted.IdOf("red"));
    EXPECT_EQ(At(0.48f, 0.48f), 0xFF0000u);
    map.Set(1, {1, 1}, Painted.IdOf("green"));
    EXPECT_EQ(At(0.48f, 0.48f), 0x00FF00u);
    map.Set(1, {1, 1}, TileMap::Nothing);
    map.Set(0, {1, 1}, Painted.IdOf("blue"));
    EXPECT_EQ(At(0.48f, 0.48f), 0x0000FFu);
}

TEST_F(Sprites, AreNamedByTemplates)
{
    Template::Add("Banner", R"({"components": {"SlicedSprite": {"sprite": "Painted/frame",
        "size": [60, 20], "order": 12, "color": "#FF8000", "look": {"material": "Relief",
        "_Brightness": 2}}}})");
    auto* banner = Spawn<SlicedSprite>("Banner", World.TheWorld.Screen());
    ASSERT_TRUE(banner);
    EXPECT_EQ(banner->GetSprite().Name(), "frame");
    EXPECT_EQ(banner->Order(), 12);
    // The sprite's own look takes the 2; the shared material must keep its 1.
    EXPECT_EQ(banner->GetLook().Number("_Brightness"), 2);
    EXPECT_EQ(Material::Shared("Relief")->Number("_Brightness"), 1);
}

TEST(Curve, HasAKeyAtLeast)
{
    const auto read = [](const char* text) {
        // A value that cannot be read leaves this 3 as it was.
        Curve curve = 3;
        Reading reading("curve.json");
        const JsonDocument document(text);
        Read(*document.Root().begin(), curve, reading);
        return std::pair(curve, reading.Errors().size());
    };
    EXPECT_EQ(read("[[[0, 1], [2, 5]]]").first.At(1), 3);
    EXPECT_EQ(read("[7]"), std::pair(Curve(7), std::size_t{0}));
    EXPECT_EQ(read("[[], [1]]"), std::pair(Curve(3), std::size_t{1}));
}

TEST_F(Sprites, DrawLinesOfAnyWidth)
{
    Line& line = World.Add<Line>();
    line.SetPoints({{-0.4f, 0}, {0.2f, 0}, {0.2f, 0.4f}});
    // The line is 1 unit long. At -0.3 it is 0.02 wide, too thin to reach 0.04 aside; at 0.15 it
    // is 0.11 wide.
    line.SetWidth({{0, 0}, {1, 0.2f}});
    line.SetColors({{0, Color{1, 0, 0, 1}}, {1, Color{0, 0, 1, 1}}});
    EXPECT_EQ(At(-0.3f, 0.04f), 0u); // thin at its beginning
    EXPECT_NE(At(0.15f, 0.04f), 0u);
    EXPECT_NE(At(0.25f, 0.35f), 0u);
    EXPECT_NE(At(0.25f, -0.05f), 0u); // the corner is full
    line.SetWidthMultiplier(0);
    EXPECT_EQ(At(0.2f, 0.2f), 0u);
}

TEST_F(Sprites, LeaveTrailsUntilTheyJump)
{
    Trail& trail = World.Add<Trail>({-0.4f, 0});
    trail.SetWidth(0.1f);
    for (int i = 0; i < 8; ++i)
    {
        trail.GetTransform().Move({0.1f, 0});
        World.Draw(0.01);
    }
    EXPECT_NE(World.At({0, 0}), 0u);
    trail.Clear();
    trail.GetTransform().SetPosition({0, 0.4f});
    EXPECT_EQ(At(0, 0), 0u);
    EXPECT_EQ(World.At({0, 0.3f}), 0u);
}

TEST_F(Sprites, FlyAsParticlesThatOthersMaySteer)
{
    auto& sparks = World.Add<ParticleSystem>();
    sparks.GetEmitter() = {};
    sparks.GetEmitter().Most = 5;
    sparks.GetEmitter().Bursts = {{0, 3}, {0.05f, 9}};
    sparks.GetEmitter().Duration = 0.1f;
    sparks.GetEmitter().Lifetime = 0.5f;
    sparks.GetEmitter().Speed = 0;
    World.Draw(0.02);
    EXPECT_EQ(sparks.Particles().size(), 3u);
    // At 0.06 seconds the second burst wants nine more, but only two fit under the limit of 5.
    World.Draw(0.04);
    EXPECT_EQ(sparks.Particles().size(), 5u); // no more than that

    sparks.Particles().clear();
    Particle own = sparks.MakeParticle();
    own.Position = {-0.3f, 0};
    own.Velocity = {10, 0};
    own.StartSize = {10, 10};
    own.StartColor = {1, 0, 0, 1};
    sparks.Emit(own);
    World.Draw(0.03);
    EXPECT_EQ(World.At({0, 0}), 0xFF0000u);
    // This is the live list, so the change steers the next frame: 10 units a second for 0.03
    // seconds are 0.3.
    sparks.Particles()[0].Velocity = {0, 10};
    World.Draw(0.03);
    EXPECT_EQ(World.At({0, 0.3f}), 0xFF0000u);
    for (int i = 0; i < 6; ++i)
        World.Draw(0.1);
    EXPECT_TRUE(sparks.Particles().empty());
}

TEST(Particles, MayBegetTheirLike)
{
    // Each end of a particle sets off three more in the same system: 3, 9, 27, 81, and then the
    // limit of 100 holds. The 0.6 seconds below are twelve lifetimes of 0.05.
    Template::Add("Spark", R"({"components": {"ParticleSystem": {"whenOneEnds": ".", "emitter": {
        "lifetime": 0.05, "most": 100, "bursts": [{"count": 3}]}}}})");
    World world;
    const auto& sparks = *Spawn<ParticleSystem>("Spark", world.Screen());
    for (int frame = 0; frame < 30; ++frame)
        world.Frame(0.02);
    EXPECT_EQ(sparks.Particles().size(), 100u);
}
