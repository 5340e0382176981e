#include "../storage/OwnFolder.h"

#include "engine/audio/Audio.h"
#include "engine/audio/Music.h"
#include "engine/audio/SoundLibrary.h"
#include "engine/audio/SoundLoop.h"
#include "engine/storage/Files.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <thread>

namespace fs = std::filesystem;

namespace
{
void Pass(double seconds)
{
    constexpr double Step = 0.02;
    for (; seconds > 0; seconds -= Step)
    {
        Audio::Frame(Step);
        std::this_thread::sleep_for(std::chrono::duration<double>(Step));
    }
}

// What the device hears is written down. A full disk is the end of it, as for a headset that runs
// empty. Answers how loud the next one has heard the channel alone.
int LoudnessAfterLoss(SoundChannel channel)
{
    const OwnFolder own;
    const fs::path heard = own.Path / "heard.wav", settings = own.Path / "alsoft.conf";
    Files::Write(settings, "[general]\nsample-type = int16\n[wave]\nfile = " + heard.string());
    fs::create_symlink("/dev/full", heard);
    setenv("ALSOFT_CONF", settings.c_str(), true);
    setenv("ALSOFT_DRIVERS", "wave", true);

    Audio::Open();
    Audio::SetMuted(channel == SoundChannel::Music ? SoundChannel::Effects : SoundChannel::Music,
                    true);
    Music::Play(SoundLibrary::Index().Connections.begin()->Key);
    const LoopingSound mill(SoundLibrary::Index().Sounds.begin()->Key);
    Pass(0.3);
    fs::remove(heard);
    for (int looks = 0; looks < 100 && !fs::exists(heard); ++looks)
    {
        Audio::Frame(10);
        Pass(0.02);
    }
    Pass(0.5);
    Audio::Close();

    const std::string file = Files::ReadText(heard);
    int loudest = 0;
    for (std::size_t at = 68; at + 1 < file.size(); at += 2) // behind its header
    {
        std::int16_t sample = 0;
        std::memcpy(&sample, file.data() + at, 2);
        loudest = std::max(loudest, std::abs(int{sample}));
    }
    return loudest;
}
} // namespace

TEST(LostDevice, IsFollowedByTheNextOne)
{
    // Each in a process of its own, as the library reads its settings once.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    constexpr int Audible = 300; // of 32,768
    for (const SoundChannel channel : {SoundChannel::Music, SoundChannel::Effects})
        EXPECT_EXIT(std::exit(LoudnessAfterLoss(channel) > Audible ? 0 : 1),
                    testing::ExitedWithCode(0), "")
            << NameOf(channel);
}
