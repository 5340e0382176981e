/*
 * Checks sounds and music by their state instead of by ear. A fixture writes silent files and an
 * index into a folder of its own, opens Audio there and steps the game and the audio frame by
 * frame. Each test runs with a device and without, so lengths, limits and loudness must come out
 * the same either way. Audio, Resources and the notes on what is missing are shared by the whole
 * process, so they are set before a test, and settings that would linger are put back after it.
 */
#include "../storage/OwnFolder.h"

#include "engine/audio/Ear.h"
#include "engine/audio/Music.h"
#include "engine/audio/Sound.h"
#include "engine/audio/SoundLoop.h"
#include "engine/audio/Voices.h"
#include "engine/core/Log.h"
#include "engine/core/Missing.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Resources.h"

#include <gtest/gtest.h>

#include <fstream>

namespace fs = std::filesystem;

namespace
{
constexpr double FrameTime = 1 / 60.0;

// A few short sounds of its own, once with a device that nobody hears and once without any.
class Audible : public testing::TestWithParam<bool>
{
protected:
    void SetUp() override
    {
        fs::create_directories(_folder / "sounds");
        for (const char* name : {"bell", "hit1", "hit2", "fanfare", "mill"})
            WriteWav(name);
        std::ofstream(_folder / "sounds/broken.wav") << "RIFF and nothing more";
        std::ofstream(_folder / "sounds/index.json") << R"({
            "sounds": {"bell": {"seconds": 0.2, "atOnce": 2}, "hit1": {"seconds": 0.2},
                       "hit2": {"seconds": 0.2}, "mill": {"seconds": 0.2}, "broken": {"seconds": 0.2},
                       "fanfare": {"seconds": 0.2, "lowersMusic": 0.25}},
            "families": {"hit": {"sounds": ["hit1", "hit2"], "atOnce": 3}},
            "tracks": {"march": {"seconds": 1, "loopFrom": 0, "loopTo": 44100},
                       "jig": {"seconds": 1, "loopFrom": 0, "loopTo": 44100}},
            "connections": {"Stage": ["march", "jig"], "Title": ["jig"]}})";
        // The root moves first, so that Audio finds this index when it opens. Old notes are
        // forgotten because one test compares the whole list of them.
        Resources::SetRoot(_folder);
        Missing::Forget();
        Audio::Open(GetParam());
    }

    // Volume, mute, pitch and ear outlive a test and would change the loudness in the next one.
    void TearDown() override
    {
        Audio::SetVolume(SoundChannel::Effects, 1);
        Audio::SetMuted(SoundChannel::Effects, false);
        Audio::SetEffectPitch(1);
        Audio::SetEar({});
        Audio::Close();
        Resources::SetRoot({});
    }

    // Rounds up to whole frames: 0.19 seconds are 11.4 frames, so 12 run. The speed slows or halts
    // the world alone; the audio is given real time.
    void Pass(double seconds, double speed = 1)
    {
        _world.Speed = speed;
        for (int frames = static_cast<int>(std::ceil(seconds / FrameTime)); frames > 0; --frames)
        {
            _world.Frame(FrameTime);
            Audio::Frame(FrameTime);
        }
    }

    // 8820 samples at 44100 a second are the 0.2 seconds that the index promises. The header takes
    // 44 bytes and each sample two; what isn't put in stays zero, so the sound is silence with one
    // channel of 16 bits.
    void WriteWav(const std::string& name) const
    {
        constexpr std::uint32_t Length = 8820;
        std::string file(44 + 2 * Length, '\0');
        const auto put = [&](std::size_t at, auto value) {
            std::memcpy(file.data() + at, &value, sizeof value);
        };
        file.replace(0, 4, "RIFF");
        put(22, std::uint16_t{1});
        put(24, std::uint32_t{44100});
        put(34, std::uint16_t{16});
        put(40, 2 * Length);
        std::ofstream(_folder / "sounds" / (name + ".wav"), std::ios::binary) << file;
    }

    OwnFolder _own;
    // Refers into _own, which therefore stands before it.
    const fs::path& _folder = _own.Path;
    World _world;
};
INSTANTIATE_TEST_SUITE_P(Device, Audible, testing::Bool(),
                         [](const auto& info) { return info.param ? "Unheard" : "Missing"; });

TEST_P(Audible, SoundsLastAsLongAsTheyAre)
{
    const PlayingSound bell = Sound::Play("bell");
    EXPECT_TRUE(bell);
    Pass(0.15);
    EXPECT_TRUE(bell);
    Pass(0.1);
    EXPECT_FALSE(bell);
    bell.SetVolume(1); // too late, and harmless

    // At half the pitch the 0.2 seconds stretch to 0.4: still there after 0.3, gone after 0.45.
    const PlayingSound slow = Sound::Play("bell", 1, 0.5f);
    Pass(0.3);
    EXPECT_TRUE(slow);
    Pass(0.15);
    EXPECT_FALSE(slow);
}

TEST_P(Audible, OnlySoManyOfOneNameSoundAtOnce)
{
    const PlayingSound first = Sound::Play("bell");
    // The frame between makes these separate starts, as sounds of one name that begin in the same
    // frame are merged. With two at once allowed for the bell, the third is refused until one
    // stops.
    Pass(FrameTime);
    EXPECT_TRUE(Sound::Play("bell"));
    Pass(FrameTime);
    EXPECT_FALSE(Sound::Play("bell"));
    first.Stop();
    EXPECT_TRUE(Sound::Play("bell"));
}

TEST_P(Audible, TwoThatBeginTogetherAreHeardAsTheLouderOne)
{
    Sound::Play("bell", 0.2f);
    // Takes the place of the quieter one before it, and the still quieter one after it is dropped.
    // Of the bell's two places one is used.
    const PlayingSound louder = Sound::Play("bell", 0.7f);
    Sound::Play("bell", 0.1f);
    EXPECT_TRUE(louder);
    Pass(FrameTime);
    EXPECT_TRUE(Sound::Play("bell")); // so there is room for one more
}

TEST_P(Audible, EffectsStepBackInAThrongAndSignalsStandOut)
{
    const auto loudness = [](Life life) { return Voices::HeardLoudness(*Voices::Find(life)); };
    std::vector<Life> mills;
    const auto start = [&] { mills.push_back(Voices::Start({.Name = "mill", .IsLooping = true})); };
    // Twelve play in full. The thirteenth lowers them by 3 decibels, to 0.708, and the fanfare by
    // 3 more, to about 0.5, while it stays at 1 itself. The seconds between leave time for the
    // change to settle. Once the fanfare is over and one mill is stopped, twelve are left and loud
    // again.
    while (mills.size() < 12)
        start();
    Pass(1);
    EXPECT_EQ(loudness(mills.front()), 1);
    start();
    Pass(1);
    EXPECT_NEAR(loudness(mills.front()), 0.708f, 0.001f);
    const Life signal = Voices::Start({.Name = "fanfare"});
    Pass(0.15);
    EXPECT_EQ(loudness(signal), 1);
    EXPECT_NEAR(loudness(mills.front()), 0.5f, 0.01f);
    Voices::Stop(mills.back());
    Pass(1);
    EXPECT_EQ(loudness(mills.front()), 1);
}

TEST_P(Audible, FamiliesSendTheirMembersByChance)
{
    for (int i = 0; i < 20; ++i)
    {
        EXPECT_TRUE(Sound::Play("hit"));
        // Longer than the 0.2 seconds of a hit, so the limit of three at once never comes into
        // play.
        Pass(0.25);
    }
    EXPECT_TRUE(Missing::All().empty());
}

TEST_P(Audible, WhatIsMissingIsNotedOnce)
{
    // An empty name means no sound and leaves no note.
    EXPECT_FALSE(Sound::Play(""));
    EXPECT_FALSE(Sound::Play("gong"));
    EXPECT_FALSE(Sound::Play("gong"));
    Music::Play("Opera");
    EXPECT_EQ(Missing::All(), (std::vector<std::string>{"sound gong", "music Opera"}));
}

TEST_P(Audible, AlsoABrokenSoundGoesBy)
{
    // Whether it starts at all is left open; what counts is that it doesn't hang on past its
    // length.
    const PlayingSound broken = Sound::Play("broken");
    Pass(0.25);
    EXPECT_FALSE(broken);
}

TEST_P(Audible, MutedEffectsStillLetTheTitleClick)
{
    Audio::SetMuted(SoundChannel::Effects, true);
    Audio::SetVolume(SoundChannel::Effects, 0.5f);
    const Voice silent{.Volume = 0.8f}, title{.Volume = 0.8f, .IgnoresMute = true};
    EXPECT_EQ(silent.Loudness(), 0);
    // 0.8 of the voice times 0.5 of the channel is 0.4. Muting leaves the channel's volume as it
    // was set.
    EXPECT_FLOAT_EQ(title.Loudness(), 0.4f);
    EXPECT_FLOAT_EQ(Audio::Volume(SoundChannel::Effects), 0.5f);
}

TEST_P(Audible, LoopsLiveWithTheirObject)
{
    Template::Add("Mill", R"({"components": {"SoundLoop": {"sound": "mill"}}})");
    auto& loop = *Spawn<SoundLoop>("Mill", _world.Battle());
    Object& object = loop.GetObject();
    Pass(1);
    EXPECT_TRUE(loop.IsPlaying());
    // Switching the object off silences the loop at once, without a frame between, and switching
    // it on starts it again.
    object.SetActive(false);
    EXPECT_FALSE(loop.IsPlaying());
    object.SetActive(true);
    EXPECT_TRUE(loop.IsPlaying());
    loop.Stop();
    object.SetActive(false);
    object.SetActive(true);
    EXPECT_FALSE(loop.IsPlaying()); // stopped is stopped
    loop.Play();
    object.Destroy();
    EXPECT_FALSE(loop.IsPlaying());
}

TEST_P(Audible, LoopsHoldTheirBreathInAPause)
{
    const Life game = Voices::Start({.Name = "mill", .IsLooping = true, .PausesWithGame = true});
    const Life real = Voices::Start({.Name = "mill", .IsLooping = true});
    Pass(0.1);
    const double before = Voices::Find(game)->Position;
    Pass(0.1, 0);
    // One frame of slack, as the voice may move on once more before the pause reaches it.
    EXPECT_NEAR(Voices::Find(game)->Position, before, FrameTime + 1e-9);
    EXPECT_GT(Voices::Find(real)->Position, before + 0.08);
}

TEST_P(Audible, TheEarIsWhereTheCameraStands)
{
    Object& camera = _world.Screen().AddChild("Camera");
    camera.Add<Ear>();
    camera.GetTransform().SetPosition({2, 1});
    // The ear takes over the camera's place during a frame, so one has to pass before the volumes
    // are asked for.
    Pass(FrameTime);
    EXPECT_FLOAT_EQ(Sound::VolumeAt({2, 1}), 1);
    EXPECT_FLOAT_EQ(Sound::VolumeAt({3.45f, 1}), 1);
    // Full up to 1.45 away, then falling evenly over 1.55: at a distance of 2 it is 1 - 0.55 /
    // 1.55, which is 1 / 1.55. At 2.845 it reaches 0.1 and goes no lower.
    EXPECT_NEAR(Sound::VolumeAt({4, 1}), 1 / 1.55f, 1e-5f);
    EXPECT_NEAR(Sound::VolumeAt({4.845f, 1}), 0.1f, 1e-5f);
    EXPECT_FLOAT_EQ(Sound::VolumeAt({90, 1}), 0.1f);
}

TEST_P(Audible, MusicComesBackAsLoudAsItWas)
{
    Music::Play("Title");
    Pass(0.5);
    {
        LoweredMusic pauseMenu(0.3f);
        Pass(0.5);
        EXPECT_FLOAT_EQ(Music::Share(), 0.3f);
        {
            LoweredMusic fanfare(0);
            // Of several that lower the music the lowest counts, and they aren't multiplied. When
            // the inner two go, the pause menu's 0.3 holds again.
            LoweredMusic tune(0.3f);
            Pass(0.5);
            EXPECT_EQ(Music::Share(), 0);
        }
        Pass(0.5);
        EXPECT_FLOAT_EQ(Music::Share(), 0.3f);
    }
    Pass(0.5);
    EXPECT_EQ(Music::Share(), 1);

    Sound::Play("fanfare");
    Pass(0.19);
    EXPECT_LT(Music::Share(), 0.5f);
    Pass(0.5);
    EXPECT_EQ(Music::Share(), 1);
}

// A library ends the program so when the display is gone, as after a log-out.
TEST_P(Audible, TheProgramMayEndWhileMusicPlays)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // there is a thread besides
    // Runs in a process of its own, where exit tears down the statics while music still plays. A
    // crash or a hang there would not give the code 0.
    EXPECT_EXIT(
        {
            Music::Play("Stage");
            std::exit(0);
        },
        testing::ExitedWithCode(0), "");
}

TEST_P(Audible, TracksOfAConnectionTakeTurns)
{
    EXPECT_EQ(Music::TrackCount("Stage"), 2);
    EXPECT_EQ(Music::TrackCount("Opera"), 0);
    Music::Play("Stage", 1);
    Pass(0.5);
    EXPECT_NEAR(Music::PlaybackTime(), 0.5, 1e-6);
    Music::Play("Stage", 1); // goes on
    EXPECT_NEAR(Music::PlaybackTime(), 0.5, 1e-6);
    // Tracks here last a second and are played twice before the next. From 0.5 in track 1, another
    // 1.6 seconds make 2.1: two rounds, then 0.1 into track 0.
    Pass(1.6); // two rounds
    EXPECT_EQ(Music::Track(), 0);
    EXPECT_LT(Music::PlaybackTime(), 0.2);
    // A number beyond the one track there is still leads to track 0.
    Music::Play("Title", 7);
    EXPECT_EQ(Music::Track(), 0);
    EXPECT_EQ(Music::Connection(), "Title");
}
} // namespace
