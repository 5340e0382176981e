/*
 * Draws small worlds and checks single points of the result, from sorting, clipping and cameras to
 * shaders, packed pixels and textures that leave the graphics card. A test mostly builds a
 * DrawnWorld, changes something, calls Draw() and asks At() for a colour; At() answers from the
 * last Draw(), so a change needs a new one before it shows. At the default size the view is one
 * unit wide and high around the origin, with y pointing up. At() gives 0xRRGGBB, and 0 where
 * nothing was drawn, while Read(), Seen and Pixels hold 0xRRGGBBAA.
 */
#include "../storage/OwnFolder.h"
#include "DrawnWorld.h"

#include "engine/core/Log.h"
#include "engine/core/PackedPixels.h"
#include "engine/render/ClipArea.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SortingGroup.h"
#include "engine/render/gpu/Bloom.h"
#include "engine/render/gpu/Painter.h"
#include "engine/storage/Resources.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

// Each has one channel at full strength, so a drawn square reads back as exactly 0xFF0000,
// 0x00FF00 or 0x0000FF and needs no tolerance.
constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1};

// Both squares cover the same place, so the middle shows whichever is painted last. Order decides
// first, then depth, where the smaller value is nearer, and then age.
TEST(Drawing, GoesByOrderThenDepth)
{
    DrawnWorld world;
    auto& red = world.AddSquare({}, 0.5f, Red);
    auto& green = world.AddSquare({}, 0.5f, Green);
    const auto top = [&] {
        world.Draw();
        // Ties the picture to the sort key: red may be seen only while green has the smaller key,
        // so the larger key is painted over the smaller.
        EXPECT_EQ(world.At({}) == 0xFF0000, green.GetSortKey() < red.GetSortKey());
        return world.At({});
    };
    EXPECT_EQ(top(), 0x00FF00u); // made later
    red.GetTransform().SetLocalDepth(-0.1f);
    EXPECT_EQ(top(), 0xFF0000u); // nearer
    green.SetOrder(1);
    EXPECT_EQ(top(), 0x00FF00u);
}

// Without a group, the orders 30 and 20 compete directly with green's 10. With one, the card is
// placed by the group's order alone, and 30 and 20 only sort its two squares among themselves.
TEST(Drawing, MovesAGroupAsOne)
{
    DrawnWorld world;
    Object& card = world.TheWorld.Screen().AddChild("card");
    world.AddSquare({-0.2f, 0}, 0.2f, Red, &card).SetOrder(30);
    world.AddSquare({-0.2f, 0}, 0.2f, Blue, &card).SetOrder(20);
    world.AddSquare({}, 0.8f, Green).SetOrder(10);
    world.Draw();
    EXPECT_EQ(world.At({-0.2f, 0}), 0xFF0000u);

    auto& group = card.Add<SortingGroup>();
    group.SetOrder(5);
    world.Draw();
    EXPECT_EQ(world.At({-0.2f, 0}), 0x00FF00u); // all of it lies behind now
    group.SetOrder(11);
    world.Draw();
    EXPECT_EQ(world.At({-0.2f, 0}), 0xFF0000u); // and before, each in its own order

    // Raises by 4 what lies above 25: red goes from 30 to 34, while blue stays at 20. The
    // renderers come back in the order they were added, red first.
    RaiseOrders(card, 25, 4);
    EXPECT_EQ(card.GetAllInChildren<Renderer>()[0]->Order(), 34);
    EXPECT_EQ(card.GetAllInChildren<Renderer>()[1]->Order(), 20);
}

TEST(Drawing, LeavesOutWhatIsOffOrOnAnUnseenLayer)
{
    DrawnWorld world;
    auto& square = world.AddSquare({}, 0.5f, Red);
    // The background reads as 0, so any other colour at the middle means that the square was
    // drawn.
    const auto isSeen = [&] {
        world.Draw();
        return world.At({}) != 0;
    };
    EXPECT_TRUE(isSeen());
    square.SetEnabled(false);
    EXPECT_FALSE(isSeen());
    square.SetEnabled(true);
    EXPECT_TRUE(isSeen());
    square.GetObject().SetActive(false);
    EXPECT_FALSE(isSeen());
    square.GetObject().SetActive(true);

    // A second camera with a target of its own. Its blue background must fill only that picture:
    // if it reached the window, isSeen() would still be true after the square is destroyed.
    auto& picture = world.Add<Camera>();
    picture.SetTarget(std::make_shared<RenderTexture>(10, 10));
    picture.SetBackground(Blue);
    picture.SetBaseSize({1, 1});
    world.Draw();
    EXPECT_TRUE(isSeen());
    // The target shows one unit on 10 pixels, so the square of 0.5 covers the middle pixel {5, 5}.
    EXPECT_EQ((picture.Target()->Read()[{5, 5}]), 0xFF0000FFu);
    square.GetObject().Destroy();
    EXPECT_FALSE(isSeen());
    EXPECT_EQ((picture.Target()->Read()[{5, 5}]), 0x0000FFFFu);
}

TEST(Drawing, MixesColoursByTheirAlpha)
{
    DrawnWorld world;
    world.AddSquare({}, 0.8f, Red);
    auto& glass = world.AddSquare({}, 0.5f, {0, 0, 1, 0.2f});
    world.Draw();
    // Red keeps 0.8 of 255, which is 204 or 0xCC, and blue adds 0.2 of 255, which is 51 or 0x33.
    EXPECT_EQ(world.At({}), 0xCC0033u);
    glass.SetColor({0, 4, 0, 0.25f}); // brighter than a colour can be, before it is mixed
    world.Draw();
    // Green is 4 * 0.25 = 1, so 0xFF, over 0.75 of red, 0xBF. Cut to 1 before mixing, green would
    // come out near 0x40 instead.
    EXPECT_EQ(world.At({}), 0xBFFF00u);
}

// Nested areas cut together. The list allows x from -0.2 to 0.2 and the row from -0.4 to 0.1,
// which leaves -0.2 to 0.1; for y, -0.1 to 0.2 remains.
TEST(Drawing, CutsAtTheNearestAreaAndThoseAround)
{
    DrawnWorld world;
    Object& list = world.TheWorld.Screen().AddChild("list");
    list.Add<ClipArea>().SetArea({{-0.2f, -0.2f}, {0.2f, 0.2f}});
    Object& row = list.AddChild("row");
    row.Add<ClipArea>().SetArea({{-0.4f, -0.1f}, {0.1f, 0.4f}});
    world.AddSquare({}, 1, Red, &row);
    world.Draw();
    EXPECT_EQ(world.At({0, 0}), 0xFF0000u);
    EXPECT_EQ(world.At({-0.19f, 0.19f}), 0xFF0000u);
    EXPECT_EQ(world.At({0.15f, 0}), 0u);  // outside the row's
    EXPECT_EQ(world.At({-0.25f, 0}), 0u); // outside the list's
    // The point lies inside the row's own area, so the answer has to take in the list's area too.
    EXPECT_FALSE(ClipArea::Around(row)->Shows({-0.25f, 0}));

    // An area moves with its object: the row's now reaches from -0.3 to 0.2, so 0.15 comes into
    // view.
    row.GetTransform().SetLocalPosition({0.1f, 0});
    world.Draw();
    EXPECT_EQ(world.At({0.15f, 0}), 0xFF0000u);
}

// The height sets the scale: 100 pixels show one unit, so 200 pixels of width show two, and pixel
// {200, 100} is the place {1, 0.5}.
TEST(Camera, KnowsWhichPlaceOfTheWorldAPixelShows)
{
    DrawnWorld world(200, 100);
    world.Eye.SetBaseSize({1, 1}); // a wider window shows more
    EXPECT_EQ(world.Eye.ScreenToWorld({100, 50}), (Vec2{0, 0}));
    EXPECT_EQ(world.Eye.ScreenToWorld({200, 100}), (Vec2{1, 0.5f}));
    world.Eye.GetTransform().SetLocalPosition({3, 4});
    world.Eye.GetTransform().SetLocalScale(2);
    // Shares run from 0 to 1 across the window, so {0, 1} is the upper left. Seen from the camera
    // that is {-1, 0.5}; doubled by its scale and moved by {3, 4} it becomes {1, 5}.
    const Vec2 corner = world.Eye.ShareToWorld({0, 1});
    EXPECT_NEAR(corner.X, 1, 1e-5f);
    EXPECT_NEAR(corner.Y, 5, 1e-5f);
    EXPECT_NEAR(world.Eye.WorldToScreen(corner).Y, 100, 1e-3f);
}

TEST(Picture, IsDrawnIntoAndShownLarger)
{
    DrawnWorld world;
    auto picture = std::make_shared<RenderTexture>(4, 4, Texture::Filter::Point);
    Canvas canvas;
    canvas.Use({}, Texture::White());
    canvas.AddQuad(Affine{}, {{0, 0}, {1, 1}}, Canvas::WholeTexture, Red);  // one pixel, lower left
    canvas.AddQuad(Affine{}, {{3, 3}, {4, 4}}, Canvas::WholeTexture, Blue); // and upper right
    // Has to come before Paint(), since it covers the whole picture. The view of 4 by 4 units on 4
    // by 4 pixels then makes each unit square exactly one pixel.
    Painter::Fill(picture.get(), Green);
    Painter::Paint(canvas, Painter::ViewOf({{0, 0}, {4, 4}}), picture.get());
    const Pixels pixels = picture->Read();
    EXPECT_EQ((pixels[{0, 0}]), 0xFF0000FFu);
    EXPECT_EQ((pixels[{1, 0}]), 0x00FF00FFu);

    auto& shown = world.Add<TextureRenderer>();
    shown.SetTexture(picture);
    // Each of the 4 pixels becomes 0.2 wide, so the first column ends at -0.2. The points -0.21
    // and -0.19 lie on either side of that edge, and Point filtering keeps them from mixing.
    shown.SetSize({0.8f, 0.8f});
    world.Draw();
    EXPECT_EQ(world.At({-0.21f, -0.21f}), 0xFF0000u);
    EXPECT_EQ(world.At({-0.19f, -0.21f}), 0x00FF00u);
    EXPECT_EQ(world.At({0.39f, 0.39f}), 0x0000FFu);
}

TEST(Picture, ShinesWhereItIsBright)
{
    DrawnWorld world;
    auto picture = std::make_shared<RenderTexture>(100, 100);
    world.Eye.SetTarget(picture);
    world.Eye.SetBackground(Color{0, 0, 0, 1});
    world.AddSquare({-0.3f, 0}, 0.2f, {1, 1, 1, 1});
    world.AddSquare({0.3f, 0}, 0.2f, {0.5f, 0.5f, 0.5f, 1});
    // Looks just outside a square. The white one ends at pixel 30 and the grey one begins at pixel
    // 70, so columns 35 and 65 are black unless light spills over. The pixel is compared as one
    // number with red in the highest byte, which does for greys and lets a faint remainder up to 4
    // pass as dark.
    const auto isLit = [&](Cell besideSquare) {
        world.Draw();
        return picture->Read()[besideSquare] > 0x040404FF;
    };
    EXPECT_FALSE(isLit({35, 50}));
    auto& bloom = world.Eye.GetObject().Add<Bloom>();
    EXPECT_TRUE(isLit({35, 50}));
    // Grey of 0.5 stays below the threshold that Bloom starts with; lowering it to 0.2 makes the
    // grey square shine as well.
    EXPECT_FALSE(isLit({65, 50}));
    bloom.SetThreshold(0.2f);
    EXPECT_TRUE(isLit({65, 50}));
    bloom.SetEnabled(false);
    EXPECT_FALSE(isLit({35, 50}));
}

// Both squares use the same shader, and a value set on one must not reach the other. The tint is
// added to the colour: 0.2 + 0.6 = 0.8 gives 0xCC, while 0.2 alone gives 0x33.
TEST(Look, KeepsItsOwnValuesFromTheSharedMaterial)
{
    DrawnWorld world;
    auto& tinted = world.AddSquare({-0.25f, 0}, 0.3f, {0.2f, 0.2f, 0.2f, 1});
    auto& plain = world.AddSquare({0.25f, 0}, 0.3f, {0.2f, 0.2f, 0.2f, 1});
    for (auto* square : {&tinted, &plain})
        square->GetLook() = Look("Battlefield");
    const ShaderInput tint("_TintColor");
    tinted.GetLook().Set(tint, Color{0.6f, 0, 0, 1});
    world.Draw();
    EXPECT_EQ(world.At({-0.25f, 0}), 0xCC3333u);
    EXPECT_EQ(world.At({0.25f, 0}), 0x333333u);
    EXPECT_EQ(tinted.GetLook().Value(tint).R, 0.6f);
    EXPECT_EQ(plain.GetLook().Value(tint).R, 0);
    EXPECT_TRUE(plain.GetLook().Has("_DissolveProgress"));
    // A look knows only the inputs of its own shader; "_Radius" is used with "RoundHole" below.
    EXPECT_FALSE(plain.GetLook().Has("_Radius"));

    tinted.GetLook().Set("_DissolveProgress", 1.2f);
    world.Draw();
    EXPECT_EQ(world.At({-0.25f, 0}), 0u); // gone
    EXPECT_EQ(world.At({0.25f, 0}), 0x333333u);
}

// Each shader, drawn once: a faulty one throws, and logs no error of the graphics card.
TEST(Shaders, AllWork)
{
    DrawnWorld world;
    std::string errors;
    // The level is ignored, so a mere warning fails the test too. The listener writes into a local
    // string and must be taken off before that string goes.
    ListenToLog([&](LogLevel, std::string_view line) { errors += line; });
    // The shaders are found by listing the folder, so a new one is tried without any change here.
    // The file name without its ending is the name that Look takes.
    for (const std::string& file : Resources::List("shaders", "*.glsl"))
    {
        auto& square = world.AddSquare({}, 0.5f, {});
        square.GetLook() = Look(std::filesystem::path(file).stem().string());
        world.Draw();
        square.GetObject().Destroy();
    }
    ListenToLog(nullptr);
    EXPECT_EQ(errors, "");
}

TEST(Shaders, PaintOutlinesAroundThePicture)
{
    DrawnWorld world;
    auto& shown = world.Add<TextureRenderer>();
    shown.SetTexture(std::make_shared<Texture>(Pixels(20, 20, 0xFF0000FF)));
    shown.SetSize({0.4f, 0.4f});
    shown.GetLook() = Look("Battlefield");
    // Going back to 0 shows that nothing of the outline stays behind.
    for (const float thickness : {0.f, 1.f, 0.f})
    {
        shown.GetLook().Set("_OutlineThickness", thickness);
        world.Draw();
        EXPECT_EQ(world.At({}), 0xFF0000u);
        // The picture ends at 0.2, so this point lies 0.02 outside it: the outline has to be
        // painted beyond the size that was set.
        EXPECT_EQ(world.At({0.22f, 0}), thickness > 0 ? 0xFFFFFFu : 0u);
    }
}

TEST(Shaders, LeaveAHoleInACover)
{
    DrawnWorld world;
    auto& cover = world.AddSquare({}, 1, Red);
    cover.GetLook() = Look("RoundHole");
    cover.GetLook().Set("_CenterX", 0.2f);
    cover.GetLook().Set("_Radius", 0.1f);
    world.Draw();
    // The hole reaches from 0.1 to 0.3, so 0.28 is still inside it, and 0.33 and the middle are
    // not.
    EXPECT_EQ(world.At({0.2f, 0}), 0u);
    EXPECT_EQ(world.At({0.28f, 0}), 0u);
    EXPECT_EQ(world.At({0.33f, 0}), 0xFF0000u);
    EXPECT_EQ(world.At({0, 0}), 0xFF0000u);
}

TEST(Shaders, BendWhatLiesBehindAWave)
{
    DrawnWorld world;
    world.AddSquare({-0.5f, 0}, 1, Red); // the left half
    // White throughout, with an alpha that climbs by 25 from pixel to pixel. It ends at 225 and so
    // never spills into the blue byte.
    Pixels slope(10, 1);
    for (int x = 0; x < 10; ++x)
        slope[{x, 0}] = 0xFFFFFF00u + static_cast<unsigned>(x) * 25;
    auto& wave = world.AddSquare({}, 0.4f, {});
    wave.SetTexture(std::make_shared<Texture>(slope));
    wave.GetLook() = Look("Distortion");
    wave.GetLook().Set("_BumpAmt", 20.f);
    world.Draw();
    // The red ends at x = 0. Red at 0.05 therefore comes from further left, and black at 0.15
    // shows that the shift is smaller than that.
    EXPECT_EQ(world.At({0.05f, 0}), 0xFF0000u); // shows what lies a little further left
    EXPECT_EQ(world.At({0.15f, 0}), 0u);
}

TEST(Shaders, CloseOverTheWholeScreenAndOpenAgain)
{
    DrawnWorld world;
    auto& cover = world.AddSquare({}, 1, Red);
    cover.GetLook() = Look("ScreenDissolve");
    for (const float progress : {0.f, 1.6f})
    {
        cover.GetLook().Set("_DissolveProgress", progress);
        world.Draw();
        // Here a growing progress covers the screen, whereas the same input makes a "Battlefield"
        // square vanish. All 10,000 pixels are counted, so a single stray one fails the test.
        const std::uint32_t expected = progress > 0 ? 0xFF0000FF : 0x000000FF;
        EXPECT_EQ(std::count(world.Seen.Cells().begin(), world.Seen.Cells().end(), expected),
                  100 * 100);
    }
}

// The map's fog lies everywhere but where its mask was stamped, also when the board is moved.
TEST(Shaders, LiftTheFogWhereTheMaskIsOpen)
{
    DrawnWorld world;
    auto mask = std::make_shared<RenderTexture>(64, 64);
    Canvas hole;
    const Look plain;
    const Texture white(Pixels(1, 1, 0xFFFFFFFF));
    hole.Use(plain, white);
    hole.AddQuad({}, Rect::Around({0.25f, 0}, {0.2f, 0.2f}), Canvas::WholeTexture);
    Painter::Fill(mask.get(), {0, 0, 0, 0});
    // The mask is painted with a view of one unit around the origin, the same stretch that the fog
    // covers, so the stamp at 0.25 opens the fog at 0.25.
    Painter::Paint(hole, Painter::ViewOf(Rect::Around({}, {1, 1})), mask.get());

    auto& fog = world.AddSquare({}, 1, Red);
    fog.GetLook() = Look("MapFog");
    fog.GetLook().Set("_MaskTex", mask);
    fog.GetLook().Set("_WorldUnitsToUV", 1.f);
    world.Draw();
    EXPECT_EQ(world.At({0.25f, 0}), 0u);
    EXPECT_NE(world.At({-0.25f, 0}), 0u);
    EXPECT_NE(world.At({0, 0}), 0u);
}

TEST(Mesh, ShowsTrianglesWhereTheObjectIs)
{
    DrawnWorld world;
    auto mesh = std::make_shared<Mesh>();
    // The corners are relative to the object. Placed at {-0.4, -0.4}, the triangle has its right
    // angle there and its other corners at {0, -0.4} and {-0.4, 0}.
    for (const Vec2 corner : {Vec2{0, 0}, Vec2{0.4f, 0}, Vec2{0, 0.4f}})
        mesh->Vertices.push_back({corner, {}, Green});
    mesh->Triangles = {0, 1, 2};
    auto& shown = world.Add<MeshRenderer>({-0.4f, -0.4f});
    shown.SetMesh(mesh);
    EXPECT_EQ(BoundsBelow(shown.GetObject(), world.TheWorld.Screen()),
              (Rect{{-0.4f, -0.4f}, {0, 0}}));
    world.Draw();
    EXPECT_EQ(world.At({-0.3f, -0.3f}), 0x00FF00u);
    // Inside the bounds but beyond the slanted side: from the object it is {0.3, 0.3}, and 0.3 +
    // 0.3 exceeds 0.4.
    EXPECT_EQ(world.At({-0.1f, -0.1f}), 0u);
}

// Flat colours, slow changes and noise, so that every way to pack a pixel is tried.
static Pixels PaintForPacking()
{
    Pixels pixels(300, 700);
    std::uint32_t last = 0, chance = 1;
    for (std::uint32_t& pixel : pixels.Cells())
    {
        // A fixed start makes the same picture on every run; the unsigned arithmetic wraps around
        // at 32 bits by design.
        chance = chance * 1664525 + 1013904223;
        // Only the top byte decides, and four of its 256 values change the colour, so a run of
        // equal pixels is about 64 long on average.
        switch (chance >> 24)
        {
        case 0:
            last = chance * 7;
            break;
        case 1:
            last += 0x01010200;
            break;
        case 2:
            last ^= 0x40FF1000;
            break;
        case 3:
            last = 0x806040FF;
        }
        // The first 100,000 pixels are one empty run, longer than 16 bits can count and ending in
        // the middle of a row.
        pixel = &pixel - pixels.Cells().data() < 100'000 ? 0 : last;
    }
    return pixels;
}

TEST(PackedPixels, ComeBackAsTheyWere)
{
    const Pixels pixels = PaintForPacking();
    const std::string packed = PackPixels(pixels);
    // The head alone is enough to learn the size, without unpacking the rest.
    EXPECT_EQ(SizeOfPacked(packed.substr(0, SizeOfPackedHead)), (Cell{300, 700}));
    EXPECT_TRUE(UnpackPixels(packed).Cells() == pixels.Cells());
}

TEST(PackedPixels, RefuseWhatIsTooShortTooLongOrNoPicture)
{
    const std::string packed = PackPixels(PaintForPacking());
    // In turn: the last byte missing, only five bytes left, one byte too many, a wrong first byte,
    // a wrong byte further on, and nothing at all. Each has to throw rather than give back a
    // partial picture.
    for (const std::string& damaged :
         {packed.substr(0, packed.size() - 1), packed.substr(0, 5), packed + 'x',
          "x" + packed.substr(1), packed.substr(0, 7) + '\x7F' + packed.substr(8), std::string()})
        EXPECT_THROW(UnpackPixels(damaged), std::runtime_error) << damaged.size();
}

TEST(Texture, OfADamagedFileCostsOnlyItself)
{
    const OwnFolder own;
    const std::string file = own.Path / "picture.pixels";
    const std::string packed = PackPixels(Pixels(3, 2, 0x00FF00FF));
    // The unnamed stream closes at the end of the statement, so the file is complete before Load()
    // opens it.
    std::ofstream(file) << packed;
    DrawnWorld world;
    auto& shown = world.Add<TextureRenderer>();
    shown.SetTexture(Texture::Load(file));
    shown.SetSize({0.5f, 0.5f});
    world.Draw();
    EXPECT_EQ(world.At({}), 0x00FF00u);

    // Its size is known, so it is shown all the same, in a colour that nobody overlooks.
    std::string errors;
    // Listening spans both loading and drawing, so it does not matter which of the two reports the
    // damage.
    ListenToLog([&](LogLevel, std::string_view line) { errors += line; });
    std::ofstream(file) << packed.substr(0, packed.size() - 1);
    // The renderer still holds the earlier texture of this path, yet the changed file has to be
    // read.
    shown.SetTexture(Texture::Load(file));
    world.Draw();
    ListenToLog(nullptr);
    EXPECT_EQ(world.At({}), 0xFF00FFu);
    EXPECT_NE(errors.find("picture.pixels: ends too early"), errors.npos) << errors;
    EXPECT_EQ(Texture::Load("nowhere.pixels"), nullptr);
}

// The file changes its colour while the texture is in use, so the colour on the screen tells
// whether it was read once more.
TEST(Texture, LeavesTheCardAndComesBackWhenItIsDrawn)
{
    const OwnFolder own;
    const std::string file = own.Path / "picture.pixels";
    std::ofstream(file) << PackPixels(Pixels(3, 2, 0x00FF00FF));
    DrawnWorld world;
    auto& shown = world.Add<TextureRenderer>();
    shown.SetTexture(Texture::Load(file));
    shown.SetSize({0.5f, 0.5f});
    world.Draw(0.1);
    std::ofstream(file) << PackPixels(Pixels(3, 2, 0x0000FFFF));
    // Drops what was last drawn before the given moment. The frame just drawn is spared, while Now
    // + 1 lies after it and lets the texture go.
    Texture::ForgetUnseen(Time::Real.Now);
    world.Draw(0.1);
    EXPECT_EQ(world.At({}), 0x00FF00u) << "it was drawn just now";
    Texture::ForgetUnseen(Time::Real.Now + 1);
    world.Draw(0.1);
    EXPECT_EQ(world.At({}), 0x0000FFu) << "it was read again";
}

// Expect() asks for the picture ahead of its drawing. No test line waits for the reading to
// finish, so Draw() must show the right picture whether or not it is done.
TEST(Texture, IsReadBesideTheGameIfItIsExpected)
{
    const OwnFolder own;
    const std::string file = own.Path / "picture.pixels";
    std::ofstream(file) << PackPixels(Pixels(3, 2, 0x00FF00FF));
    DrawnWorld world;
    const auto texture = Texture::Load(file);
    texture->Expect();
    Texture::Load(file)->Expect(); // nobody keeps it until it is there
    world.Draw(0.1);
    auto& shown = world.Add<TextureRenderer>();
    shown.SetTexture(texture);
    shown.SetSize({0.5f, 0.5f});
    world.Draw(0.1);
    EXPECT_EQ(world.At({}), 0x00FF00u);

    std::ofstream(file) << PackPixels(Pixels(3, 2, 0x0000FFFF));
    Texture::ForgetUnseen(Time::Real.Now + 1);
    texture->Expect();
    world.Draw(0.1);
    EXPECT_EQ(world.At({}), 0x0000FFu) << "it was read again";
}

// Visible means not hidden: a window made with IsOnScreen = false counts as visible until SDL
// hides it.
TEST(Window, TellsWhetherAnybodyCanSeeIt)
{
    Window window({.Width = 64, .Height = 64, .IsOnScreen = false});
    EXPECT_TRUE(window.IsVisible());
    SDL_HideWindow(window.Handle());
    EXPECT_FALSE(window.IsVisible());
    SDL_ShowWindow(window.Handle());
    EXPECT_TRUE(window.IsVisible());
}
