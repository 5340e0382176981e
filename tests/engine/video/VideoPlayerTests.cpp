#include "../storage/OwnFolder.h"

#include "engine/storage/Resources.h"
#include "engine/video/VideoPlayer.h"

#include <gtest/gtest.h>

TEST(VideoPlayer, PlaysAPackedClipAndNothingWhereThereIsNone)
{
    const OwnFolder own;
    const Files::Path& folder = own.Path;
    const auto before = Resources::Root();
    Resources::SetRoot(folder);
    Files::MakeFolder(folder / "pictures");
    Files::Write(folder / "pictures/Preview_Spike.json",
                 R"({"frames":[],"libraries":{"Preview":{"Play":{"rate":2,"frames":[)"
                 R"({"frame":"a"},{"frame":"b"}]}}}})");

    VideoPlayer player;
    EXPECT_FALSE(player.SetClip("VideoPreview/Preview_Dart.mp4"));
    player.Play();
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_EQ(player.Frame(), "");

    ASSERT_TRUE(player.SetClip("VideoPreview/Preview_Spike.mp4"));
    player.Play();
    player.Update(0.6f);
    EXPECT_EQ(player.Frame(), "b");
    player.Update(0.6f);
    EXPECT_EQ(player.Frame(), "a");
    player.IsLooping = false;
    player.Update(1);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_EQ(player.Frame(), "b");

    Resources::SetRoot(before);
}
