/*
 * Runs the whole picture workshop on a tiny tree of art and checks the records and texels that it
 * writes, then tests the packing and printing of pages by themselves. Each WorkshopTest starts
 * from the content of SetUp(), replaces or adds single JSON files, calls Make() and reads the
 * results back from disk with InGame() and Page(). Several runs into one resources folder may use
 * what earlier ones left there, while another folder name gives a run from nothing.
 */
#include "pictures/Files.h"
#include "pictures/Pages.h"
#include "pictures/Workshop.h"
#include "pictures/recipes/Recipe.h"

#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace
{
// A little content of its own: one square part, one trap, one creature.
class WorkshopTest : public testing::Test
{
protected:
    // Empties the folder first, since a run that broke off before TearDown() may have left files
    // under the same process id.
    void SetUp() override
    {
        fs::remove_all(_folder);
        Write("node_modules/@iconify-json/game-icons/icons.json", R"({"icons": {}})");
        Write("content/art/palette.json",
              R"({"colours": {"ink": "#000000", "red": "#ff0000", "paint": "red"}})");
        Write("content/art/skins.json", R"({"colours": {}, "tints": {}})");
        // The box spans x from -5 to 15 and y from -10 to 0, so the origin lies on its lower edge,
        // 5 texels from the left. The sizes and anchors expected below follow from this.
        Write(
            "content/art/parts/all.svg",
            R"(<svg><g id="box"><rect class="paint flat" x="-5" y="-10" width="20" height="10"/></g>
                 <g id="arm"/><g id="boot"/></svg>)");
        // Frame 0 is "low" and frame 2 is "high", 8 texels up. As the clip loops, frame 3 lies
        // half-way from "high" back to "low".
        Write("content/art/figures.json",
              R"({"collection": "InGame", "joints": {"hips": [0, 0]},
                  "poses": {"low": {"hips": [0, 0, 0]}, "high": {"hips": [0, -8, 0]}},
                  "clips": {"jump": {"frames": 4, "repeats": "Loop", "keys": {"0": "low", "2": "high"},
                                     "events": {"2": "Up"}}}})");
        Write("content/art/figures/Unit_Box.json",
              R"({"wears": {"torso": "box"}, "clips": {"Walk_0": "jump"}})");
        WriteTrap("box");
    }
    void TearDown() override { fs::remove_all(_folder); }

    void Write(const std::string& file, const std::string& text) const
    {
        fs::create_directories((_folder / file).parent_path());
        std::ofstream(_folder / file) << text;
    }
    // The part is a parameter so that a test can name one that doesn't exist and later put the
    // right one back.
    void WriteTrap(const std::string& part) const
    {
        Write("content/art/collections/InGame/traps.json",
              R"({"pictures": {"Trap_Box": {"facings": true,
                  "layers": [{"name": "lid", "part": ")" +
                  part + R"(", "mounted": true, "air": true}],
                  "clips": {"Idle": {},
                            "Attack": {"frames": 3, "events": {"1": "Hit"},
                                       "moves": {"lid": {"at": [[0, 30, 0], 0]}}}}}}})");
    }

    // Each call makes a new Workshop, so a later run can know of an earlier one only through the
    // files in the folders.
    void Make(const std::string& resources) const
    {
        Workshop(_folder / "content", _folder / resources).Run();
    }
    CollectionData InGame(const std::string& resources) const
    {
        return ReadRecord<CollectionData>(_folder / resources / "pictures/InGame.json");
    }
    Picture Page(const std::string& resources) const
    {
        return ReadPicture(_folder / resources / "pictures/InGame_0.pixels");
    }
    // Returns a reference into the given data, which must outlive it. A missing name throws, so
    // the test fails with the name of the frame.
    static const FrameData& Frame(const CollectionData& data, std::string_view name)
    {
        for (const FrameData& frame : data.Frames)
            if (frame.Name == name)
                return frame;
        throw std::runtime_error("no frame " + std::string(name));
    }

    // The process id keeps test programs that run side by side out of each other's folders.
    const fs::path _folder = fs::temp_directory_path() / ("workshop-" + std::to_string(::getpid()));
};

TEST_F(WorkshopTest, PaintsEachFacingWithItsOwnClips)
{
    Make("made");
    const auto data = InGame("made");
    for (const char* library : {"Trap_Box", "Trap_Box@90", "Trap_Box@180", "Trap_Box@270"})
    {
        ASSERT_TRUE(data.Libraries.Contains(library)) << library;
        const ClipData& attack = *data.Libraries.Find(library)->Find("Attack");
        ASSERT_EQ(attack.Frames.size(), 3u);
        EXPECT_EQ(attack.Frames[1].Event, "Hit");
    }

    // The lid moves 30 texels out of the trap: down, right, up or left.
    const auto way = [&](const std::string& library) {
        // The difference of two offsets leaves only the movement between frames 0 and 1, wherever
        // the lid begins in each facing. Y grows downwards here.
        const auto corner = [&](const char* number) {
            return Frame(data, library + ".Attack." + number).Offset;
        };
        return corner("1") - corner("0");
    };
    EXPECT_EQ(way("Trap_Box"), Vec2(0, 30));
    EXPECT_EQ(way("Trap_Box@90"), Vec2(30, 0));
    EXPECT_EQ(way("Trap_Box@180"), Vec2(0, -30));
    EXPECT_EQ(way("Trap_Box@270"), Vec2(-30, 0));
}

TEST_F(WorkshopTest, KeepsTheAnchorWhereAFigureStands)
{
    Make("made");
    const auto data = InGame("made");
    Vec2 last;
    for (int i = 0; i < 4; ++i)
    {
        const FrameData& frame = Frame(data, "Unit_Box.Walk_0." + std::to_string(i));
        // The anchor is a fraction of the full size and counts its height from the lower edge,
        // whereas Offset counts from the upper one. The full height is 18: 10 for the box and 8
        // for the jump.
        const Vec2 feet{frame.Anchor.X * frame.FullSize.X, frame.Anchor.Y * frame.FullSize.Y};
        EXPECT_FLOAT_EQ(feet.X, 5); // the box begins 5 texels left of its feet
        EXPECT_FLOAT_EQ(feet.Y, 0);
        EXPECT_EQ(frame.FullSize, Vec2(20, 18));
        last = frame.Offset;
    }
    EXPECT_EQ(Frame(data, "Unit_Box.Walk_0.2").Offset, Vec2(0, 0)); // the highest
    EXPECT_EQ(last, Vec2(0, 4));                                    // half-way back to the first
}

TEST_F(WorkshopTest, GivesACreatureFurtherLooks)
{
    // The look adds Walk_1 beside the inherited Walk_0, while Open exists only in the look and so
    // gets no number. The 2 in "wide" doubles the width of the box from 20 to 40.
    Write("content/art/figures/Unit_Ark.json",
          R"({"like": "Unit_Box", "poses": {"wide": {"from": "high", "hips": [0, 0, 0, 2, 1]}},
              "looks": {"1": {"clips": {"Open": {"keys": {"0": "wide"}}}}}})");
    Make("made");
    const auto data = InGame("made");
    const auto* clips = data.Libraries.Find("Unit_Ark");
    ASSERT_TRUE(clips);
    EXPECT_EQ(clips->Keys(), (std::vector<std::string>{"Walk_0", "Walk_1", "Open"}));
    EXPECT_EQ(Frame(data, "Unit_Ark.Open.0").Size.X, 40); // twice as wide as the box
}

TEST_F(WorkshopTest, LetsACreatureHoldOnUntilItFalls)
{
    Write("content/art/figures/Unit_Cup.json",
          R"({"like": "Unit_Box", "holds": {"hips": [0, -3, 0]},
              "poses": {"high": {"from": "high", "mood": "fallen"}}})");
    Make("made");
    const auto data = InGame("made");
    // The clear rows below what is drawn. The hold keeps the hips at -3 in frame 0, and the fallen
    // pose lets them go to -8 in frame 2, so the heights are 0 and 8 - 3 = 5.
    const auto height = [&](const char* frame) {
        const FrameData& found = Frame(data, std::string("Unit_Cup.Walk_0.") + frame);
        return found.FullSize.Y - found.Offset.Y - found.Size.Y;
    };
    EXPECT_EQ(height("0"), 0); // lowest of all, though "low" is lower
    EXPECT_EQ(height("2"), 5); // fallen, it is where "high" puts it
}

TEST_F(WorkshopTest, LetsALookChangeSingleLayersAndStandStill)
{
    Write("content/art/collections/InGame/traps.json",
          R"({"pictures": {"Trap_Box": {"still": "Open",
              "looks": {"2": {"moves": {"lid": {"scale": 2}}}},
              "layers": [{"name": "lid", "part": "box"}],
              "clips": {"Idle": {}, "Open": {"moves": {"lid": {"stretch": [0.5, 1]}}}}}}})");
    Make("made");
    const auto data = InGame("made");
    const Vec2 idle = Frame(data, "Trap_Box.Idle.0").Size;
    // The scale is 2 and the stretch 0.5. The limits of 1.7 and 0.8 leave room for sizes that
    // don't come out as exact multiples.
    EXPECT_GT(Frame(data, "Trap_Box.Idle_2.0").Size.X, idle.X * 1.7f);
    EXPECT_LT(Frame(data, "Trap_Box").Size.X, idle.X * 0.8f) << "it shows the clip Open";
    EXPECT_EQ(Frame(data, "Trap_Box").Size, Frame(data, "Trap_Box.Open.0").Size);
}

// A blast is one shape until it tears, and nothing of it stays.
TEST_F(WorkshopTest, TearsWhatBurstsUntilNothingIsLeft)
{
    Write("content/art/collections/InGame/traps.json",
          R"({"pictures": {"Blast": {"plays": {"frames": 3},
              "layers": [{"cloud": "red", "size": [90, 90], "torn": [0, 0.5, 1]}]}}})");
    Make("made");
    const auto data = InGame("made");
    const Picture page = Page("made");
    // The part of a frame's area that is more than half opaque. The shift binds tighter than the
    // comparison, so each texel adds 1 if its alpha, the top byte, is above 128.
    const auto share = [&](const char* name) {
        const FrameData& frame = Frame(data, name);
        int painted = 0;
        for (int y = 0; y < static_cast<int>(frame.Size.Y); ++y)
            for (int x = 0; x < static_cast<int>(frame.Size.X); ++x)
                painted += page.At(static_cast<int>(frame.Place.X) + x,
                                   static_cast<int>(frame.Place.Y) + y) >>
                           24 > 128;
        return static_cast<float>(painted) / (frame.Size.X * frame.Size.Y);
    };
    EXPECT_GT(share("Blast.Blast.0"), 0.6f);
    EXPECT_LT(share("Blast.Blast.1"), share("Blast.Blast.0") * 0.8f);
    // Even a frame with nothing in it keeps a size of one texel, so the clip still has its three
    // frames.
    EXPECT_EQ(Frame(data, "Blast.Blast.2").Size, Vec2(1, 1)) << "one clear texel";
}

TEST_F(WorkshopTest, MakesTheSameFromWhatWasKeptAsFromNothing)
{
    Make("kept");
    Write("content/art/palette.json",
          R"({"colours": {"ink": "#000000", "red": "#ff0000", "paint": "#00ff00"}})");
    // The plate wants the box in red, as the first run painted it, while the trap's box has now
    // turned green. The second run has to tell the two apart.
    Write("content/art/collections/InGame/more.json",
          R"({"pictures": {"plate": {"layers": [{"part": "box", "colours": {"paint": "red"}}]}}})");
    Make("kept");
    Make("fresh");
    // Equal texels on the page also demand that both runs laid the frames in the same places.
    EXPECT_EQ(Page("kept").Texels, Page("fresh").Texels);
    EXPECT_EQ(ReadFile(_folder / "kept/pictures/InGame.json"),
              ReadFile(_folder / "fresh/pictures/InGame.json"));
}

TEST_F(WorkshopTest, PaintsAnewWhatWasLost)
{
    Make("made");
    const Picture page = Page("made");
    const fs::path file = _folder / "made/pictures/InGame_0.pixels";
    fs::remove(file);
    Make("made");
    EXPECT_EQ(Page("made").Texels, page.Texels);

    // A file that is one byte short must be noticed as well as one that is gone. The new blue is
    // used by no picture, so an input changes while the expected texels stay the same.
    fs::resize_file(file, fs::file_size(file) - 1);
    Write("content/art/palette.json", R"({"colours": {"ink": "#000000", "red": "#ff0000",
                                                      "paint": "red", "blue": "#0000ff"}})");
    Make("made");
    EXPECT_EQ(Page("made").Texels, page.Texels);
}

TEST_F(WorkshopTest, WritesSinglePicturesByTheirPath)
{
    // A collection outside InGame becomes one file for each picture, under the path of its folder.
    // The area gives left, top, width and height, so the box at (-5, -10) begins at texel (-5 +
    // 20, -10 + 20) = (15, 10).
    Write("content/art/collections/Textures/Runes/all.json",
          R"({"pictures": {"Fire": {"area": [-20, -20, 40, 30], "layers": [{"part": "box"}]}}})");
    Make("made");
    const Picture fire = ReadPicture(_folder / "made/pictures/Textures/Runes/Fire.pixels");
    EXPECT_EQ(fire.Width, 40);
    EXPECT_EQ(fire.Height, 30);
    EXPECT_EQ(fire.At(15, 10), 0xffff0000u); // the box begins at (-5, -10)
    EXPECT_EQ(fire.At(14, 10) >> 24, 0u);
}

TEST_F(WorkshopTest, TellsFileAndReasonOfAFault)
{
    WriteTrap("bax");
    try
    {
        Make("made");
        FAIL() << "a part that isn't there was painted";
    }
    catch (const std::exception& error)
    {
        const std::string reason = error.what();
        EXPECT_NE(reason.find("traps.json"), reason.npos) << reason;
        EXPECT_NE(reason.find("Trap_Box"), reason.npos) << reason;
        EXPECT_NE(reason.find("no part is called 'bax'"), reason.npos) << reason;
    }
    // Once it is mended, all is made.
    WriteTrap("box");
    // A run that failed must leave nothing behind that keeps the next one from succeeding.
    Make("made");
    EXPECT_TRUE(InGame("made").Libraries.Contains("Trap_Box"));
}
} // namespace

TEST(Packer, NeverLaysOneFrameOntoAnother)
{
    struct Placed
    {
        Packer::Spot Spot;
        int Width, Height;
    };
    constexpr int Width = 900, Height = 1000;
    Packer packer(Width, Height);
    std::vector<Placed> all;
    for (int i = 0; i < 600; ++i)
    {
        // Widths jump about between 20 and 319, while heights sink slowly from 400 to 101.
        const int width = 20 + i * 37 % 300, height = 400 - i / 2;
        const Placed placed{packer.Place(width, height), width, height};
        ASSERT_LE(placed.Spot.X + width, Width);
        ASSERT_LE(placed.Spot.Y + height, Height);
        // Two frames are apart if their pages differ or if one ends before the other begins on
        // either axis. Comparing each new frame with all earlier ones covers every pair.
        for (const Placed& other : all)
            ASSERT_TRUE(other.Spot.Page != placed.Spot.Page ||
                        other.Spot.X + other.Width <= placed.Spot.X ||
                        placed.Spot.X + width <= other.Spot.X ||
                        other.Spot.Y + other.Height <= placed.Spot.Y ||
                        placed.Spot.Y + height <= other.Spot.Y);
        all.push_back(placed);
    }
    EXPECT_GT(packer.Heights().size(), 1u); // so that a second page was tried, too
}

// So that the game reads a page for each creature that comes, and no other.
TEST(Pages, HoldWhatIsDrawnTogether)
{
    const Painted small{Picture(20, 20)}, large{Picture(400, 400)};
    // The text says to whom a cutting belongs, and the part before the slash decides: both of
    // Ant's share a page. The cuttings only point to the pictures, and PrintPages writes each Spot
    // back into them.
    Cutting all[] = {{&small, small.Bounds(), ""},          {&large, large.Bounds(), "Ant/Walk"},
                     {&large, large.Bounds(), "Bee"},       {&small, small.Bounds(), "Bee"},
                     {&small, small.Bounds(), "Ant/Stand"}, {&small, small.Bounds(), "Flea"}};
    const auto pages = PrintPages({&all[0], &all[1], &all[2], &all[3], &all[4], &all[5]});
    ASSERT_EQ(pages.size(), 3u);
    EXPECT_EQ(all[1].Spot.Page, all[4].Spot.Page);
    EXPECT_EQ(all[2].Spot.Page, all[3].Spot.Page);
    EXPECT_EQ(all[0].Spot.Page, all[5].Spot.Page) << "a flea isn't worth a page";
    // The first page holds just the two small cuttings, so it must be cut down to about their
    // size.
    EXPECT_LT(pages[0].Width * pages[0].Height, 60 * 60);
}

// Tiles have no seams: around them stands their own edge. What was cut off was clear.
TEST(Print, RepeatsTheEdgeOfTheFullPictureOnly)
{
    Picture inside(2, 2);
    inside.Texels = {0xff000001, 0xff000002, 0xff000003, 0xff000004};
    Picture page(10, 10);
    // The full picture is 2 by 3, and its top row was cut off. The left, right and lower edges are
    // real and are repeated outwards, so (5, 7) takes the texel of (5, 5). Above (4, 4) the clear
    // row belongs, so (4, 3) stays empty.
    Print(page, 4, 4, inside, {0, 1}, {2, 3}); // one clear row above it
    EXPECT_EQ(page.At(3, 4), 0xff000001u);
    EXPECT_EQ(page.At(2, 5), 0xff000003u);
    EXPECT_EQ(page.At(5, 7), 0xff000004u);
    EXPECT_EQ(page.At(4, 3), 0u);
}
