/*
 * Packs a tiny film of two pictures and checks it in two ways: read from its file picture by
 * picture, and played by a component on a world's screen. The tests move the world's clock by
 * hand, so what is shown depends on the seconds given to Frame. One fixture holds the film folder,
 * the packed film, the world and the player, built in that order.
 */
#include "OwnFilms.h"

#include "engine/render/gpu/Texture.h"
#include "engine/scene/World.h"
#include "engine/video/VideoPlayer.h"

#include <gtest/gtest.h>

namespace
{
constexpr std::uint32_t RedPixel = 0xE02020FF, BluePixel = 0x2020E0FF;

// A red picture with one blue corner, then a blue one, each for half a second.
std::string PackTwo()
{
    // The blue corner makes a flipped or mirrored picture show: either would put red at {4, 12}.
    Pixels first(32, 16, RedPixel);
    for (int row = 8; row < 16; ++row)
        for (int column = 0; column < 16; ++column)
            first[{column, row}] = BluePixel;
    return VideoFile::Pack({first, Pixels(32, 16, BluePixel)}, 2);
}

bool IsLike(std::uint32_t one, std::uint32_t other) // packing loses a little
{
    // Each of the four bytes may be off by 24 at most. Red and blue differ by 192 in a byte (0xE0
    // against 0x20), so they can't pass for each other.
    for (int shift = 0; shift < 32; shift += 8)
        if (std::abs(static_cast<int>(one >> shift & 255) -
                     static_cast<int>(other >> shift & 255)) > 24)
            return false;
    return true;
}

struct VideoPlayerTest : testing::Test
{
    // Has to stay the first member: the film below is written through it, and it is destroyed
    // last.
    const OwnFilms Films;
    const Files::Path Spike = Films.Add("Preview_Spike", PackTwo());
    World TheWorld;
    VideoPlayer& Player = TheWorld.Screen().AddChild("film").Add<VideoPlayer>();
};
} // namespace

TEST_F(VideoPlayerTest, GivesPicturesAsTheyWerePackedAndBeginsAnew)
{
    VideoFile film(Spike);
    // The film has two pictures, so the second round passes only if Next starts over after the
    // last one.
    for (int round = 0; round < 2; ++round)
    {
        const VideoFile::Frame first = film.Next(), second = film.Next();
        EXPECT_FLOAT_EQ(first.Seconds, 0.5f);
        EXPECT_FLOAT_EQ(second.Seconds, 0.5f);
        ASSERT_EQ(first.Picture.Width(), 32);
        ASSERT_EQ(first.Picture.Height(), 16);
        EXPECT_TRUE(IsLike((first.Picture[{4, 12}]), BluePixel)); // the upper left corner
        EXPECT_TRUE(IsLike((first.Picture[{4, 3}]), RedPixel));
        EXPECT_TRUE(IsLike((second.Picture[{4, 3}]), BluePixel));
    }
}

TEST_F(VideoPlayerTest, ShowsItsFilmUntilItIsStopped)
{
    // Only the name Preview_Spike is shared with the packed file, which lies in another folder and
    // ends in .webp.
    ASSERT_TRUE(Player.Play("VideoPreview/Preview_Spike.mp4"));
    TheWorld.Frame(0.05);
    EXPECT_FALSE(Player.GetTexture()); // it opens
    TheWorld.Frame(0.06);
    ASSERT_TRUE(Player.GetTexture());
    EXPECT_EQ(Player.GetTexture()->Width(), 32);

    const auto shown = Player.GetTexture();
    EXPECT_TRUE(Player.Play("VideoPreview/Preview_Spike.mp4")); // goes on
    TheWorld.Frame(0.05);
    EXPECT_EQ(Player.GetTexture(), shown);
    Player.Stop();
    // Longer than the half second a picture lasts.
    TheWorld.Frame(0.6);
    EXPECT_FALSE(Player.GetTexture());
}

TEST_F(VideoPlayerTest, ShowsNothingWhereThereIsNoFilm)
{
    ASSERT_TRUE(Player.Play("VideoPreview/Preview_Spike.mp4"));
    TheWorld.Frame(0.11);
    // A film that isn't there also takes away the one that was showing.
    EXPECT_FALSE(Player.Play("VideoPreview/Preview_Tar.mp4"));
    EXPECT_FALSE(Player.GetTexture());
    EXPECT_FALSE(Player.Play("")); // a machine that has none

    // The file exists, so Play agrees; that it holds no film comes out only on opening.
    Films.Add("Preview_Dart", "no film");
    EXPECT_TRUE(Player.Play("VideoPreview/Preview_Dart.mp4")); // until it is opened
    TheWorld.Frame(0.11);
    EXPECT_FALSE(Player.IsPlaying());
    EXPECT_FALSE(Player.GetTexture());
}
