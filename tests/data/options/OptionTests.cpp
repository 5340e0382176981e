/*
 * Checks that options and key settings survive a restart, fall back to defaults when their stored
 * form is unusable, and obey the rules about sound, display and season. OptionManager keeps its
 * state in statics, so Forget followed by Init plays the part of a restart and reads the stored
 * preferences again. Key settings are also tried as plain values, turned into text and back.
 */
#include "../../engine/core/Spoilt.h"
#include "../../engine/storage/OwnFolder.h"

#include "data/options/OptionManager.h"
#include "engine/audio/Audio.h"
#include "engine/core/Fields.h"
#include "engine/storage/FileWriter.h"
#include "engine/storage/Files.h"
#include "engine/storage/Preferences.h"

#include <gtest/gtest.h>

namespace
{
class Options : public testing::Test
{
protected:
    // Drops what an earlier test left in the statics. The folder, being a member, exists before
    // this runs and still exists during TearDown.
    void SetUp() override { OptionManager::Forget(); }
    void TearDown() override { OptionManager::Forget(); }
    OwnFolder _folder;
};
} // namespace

TEST_F(Options, BeginAsAuthoredAndAreRemembered)
{
    OptionManager::Init();
    EXPECT_FLOAT_EQ(OptionManager::VolumeBGM(), 0.7f);
    EXPECT_TRUE(OptionManager::UnitSubtitles());
    EXPECT_FALSE(OptionManager::PauseOnBarricadeDestruction());
    // The fallback of -1 shows that the 0 was really stored by Init.
    EXPECT_EQ(Preferences::Whole("ShowCostOnTrapBelt", -1), 0);
    EXPECT_FALSE(Preferences::Has("ShowDamage"));

    // The two get opposite values, so mixing them up in storage would show.
    OptionManager::SetVSync(false);
    OptionManager::SetPhysicalVSync(true);
    OptionManager::SetVolumeSFX(0.25f);
    // Written past OptionManager to get a value that is neither 0 nor 1 into storage.
    Preferences::Set("UseScreenshake", 2);
    OptionManager::Forget();
    OptionManager::Init();
    EXPECT_FALSE(OptionManager::VSync());
    EXPECT_TRUE(OptionManager::PhysicalVSync());
    EXPECT_FLOAT_EQ(Audio::Volume(SoundChannel::Effects), 0.25f);
    EXPECT_FALSE(OptionManager::UseScreenshake()); // only 1 is yes
}

TEST_F(Options, TheTitleKeepsQuietWhateverThePlayerChooses)
{
    OptionManager::Init();
    OptionManager::HoldEffects(true);
    // The player's choice is taken in while the hold lasts, but it takes effect just when the hold
    // ends.
    OptionManager::SetMuteSFX(false);
    EXPECT_TRUE(Audio::IsMuted(SoundChannel::Effects));
    OptionManager::HoldEffects(false);
    EXPECT_FALSE(Audio::IsMuted(SoundChannel::Effects));
}

TEST_F(Options, BackFromFullScreenTheWindowIsAsBigAsBefore)
{
    using enum Window::Mode;
    // Width comes first, as Column, here and in the Cell that choose returns; swapping them in one
    // place would break the comparisons.
    constexpr Cell Before = {800, 450};
    // Stores a display mode with its usual resolution, applies what was stored and returns the
    // size the window then has.
    const auto choose = [](Window::Mode mode) {
        OptionManager::KeepDisplay(OptionManager::UsualResolution(mode), mode);
        OptionManager::RecallDisplay();
        return Cell{Window::Instance()->Width(), Window::Instance()->Height()};
    };
    const Window::Settings settings = {
        .Width = Before.Column, .Height = Before.Row, .IsOnScreen = false};
    {
        const Window window(settings);
        EXPECT_NE(choose(Borderless), Before);
        EXPECT_EQ(choose(Windowed), Before);
        // Leaves full screen as the last stored choice before this window goes, so the next one
        // starts from there.
        choose(Borderless);
    }
    // Is not told the old size, so the 800 x 450 below can come from storage alone.
    const Window afterRestart({.IsOnScreen = false});
    OptionManager::RecallDisplay();
    EXPECT_EQ(choose(Windowed), Before);
}

TEST_F(Options, TheFestiveSeasonBeginsOnceAYearAndEndsByItself)
{
    OptionManager::CheckSeason(2030, 12);
    EXPECT_TRUE(OptionManager::SantaMode());
    OptionManager::SetSantaMode(false);
    // A second check in the same December must not undo the player's refusal.
    OptionManager::CheckSeason(2030, 12);
    EXPECT_FALSE(OptionManager::SantaMode());
    OptionManager::CheckSeason(2031, 12);
    EXPECT_TRUE(OptionManager::SantaMode());
    // January switches it off. Once that is done, a later check leaves alone what the player
    // switches on by hand.
    OptionManager::CheckSeason(2032, 1);
    EXPECT_FALSE(OptionManager::SantaMode());
    OptionManager::SetSantaMode(true);
    OptionManager::CheckSeason(2032, 3);
    EXPECT_TRUE(OptionManager::SantaMode());
}

TEST(KeySettings, AreStoredAsTheyAlwaysWere)
{
    // The beginning and the end pin down names, order and numbers there; the round trip below
    // covers what lies between.
    const std::string text = KeySettingData().ToText();
    EXPECT_TRUE(text.starts_with(R"({"ScrollUp":[119,273],"ScrollDown":[115,274],)")) << text;
    EXPECT_TRUE(text.ends_with(R"("SelectCompanion":122,"SelectHero":120})")) << text;
    EXPECT_EQ(KeySettingData::FromText(text).ToText(), text);
}

TEST(KeySettings, StandWhateverIsStored)
{
    const std::string defaults = KeySettingData().ToText();
    // Besides broken JSON these are values of the wrong kind, an empty object and lists of the
    // wrong length; none may change a default.
    for (const char* broken : {"", "{", "null", "7", "{\"Zoom\":\"?\"}", "{\"Pause\":null}", "{}",
                               "{\"ScrollUp\":[]}", "{\"BuildTrap\":[49]}"})
        EXPECT_EQ(KeySettingData::FromText(broken).ToText(), defaults) << broken;
    // Numbers below and above the range of keys. They are refused one by one: Pause gets its
    // default P for the first key but keeps the 80 in second place.
    for (const char* unknown :
         {R"({"Zoom":-5,"Pause":[-1,80]})", R"({"Zoom":320,"Pause":[999,80]})"})
    {
        const KeySettingData read = KeySettingData::FromText(unknown);
        EXPECT_EQ(read.Zoom, KeyCode::R) << "no keyboard has that one";
        EXPECT_EQ(read.Pause, (KeySettingData::Keys{KeyCode::P, KeyCode(80)}));
    }
    // A list that is too short still leaves an answer for the second key, its default.
    EXPECT_EQ(KeySettingData::FromText("{\"Pause\":[7]}").GetKeyCode(GameKeyType::Pause, 1),
              KeyCode::Space);
}

TEST(KeySettings, TellWhoHoldsAKey)
{
    using Holder = KeySettingData::Holder;
    KeySettingData keys;
    EXPECT_EQ(keys.Contains(KeyCode::Q), (Holder{true, GameKeyType::Consumable2, 0}));
    EXPECT_EQ(keys.Contains(KeyCode::Space), (Holder{true, GameKeyType::Pause, 1}));
    // The index counts from 0, so the key 0 belongs to the tenth trap.
    EXPECT_EQ(keys.Contains(KeyCode::Alpha0), (Holder{true, GameKeyType::Trap, 9}));
    EXPECT_EQ(keys.Contains(KeyCode::I), Holder{});
    // GameSpeed answers with its key even for an index of 5.
    EXPECT_EQ(keys.GetKeyCode(GameKeyType::GameSpeed, 5), KeyCode::Tab);
    EXPECT_EQ(keys.GetKeyCode(GameKeyType::None, 0), KeyCode::None);

    // SelectFamiliar is stored in the field SelectCompanion; the two names differ.
    keys.SetKeyCode(GameKeyType::SelectFamiliar, 0, KeyCode::I);
    EXPECT_EQ(keys.SelectCompanion, KeyCode::I);
    // Pause has no tenth key. Nothing is expected afterwards; the call just has to return.
    keys.SetKeyCode(GameKeyType::Pause, 9, KeyCode::I);
}

// It may be another game's, or somebody else's.
TEST_F(Options, BeginWhateverTheirFileHolds)
{
    // Asked anew each time, because the folder changes with each round below.
    const auto file = [] { return Files::PersistentFolder() / "preferences.jsonl"; };
    OptionManager::Init();
    // Puts key settings and display into the file too, so that their lines get spoilt as well.
    OptionManager::SetKeySettingData({});
    OptionManager::KeepDisplay({1280, 720}, OptionManager::FullScreenModes[0]);
    const std::vector<std::string> sound = Files::ReadLines(file());
    // The fixed seed repeats the same damage on each run, so a round number from a failure leads
    // back to its case.
    Random random(3);
    for (int i = 0; i < 200; ++i)
    {
        SCOPED_TRACE(i);
        const OwnFolder own;
        std::string lines;
        for (const std::string& line : sound)
            (lines += Spoilt(line, random.Next(0, 3), random)) += '\n';
        Files::Write(file(), lines);
        // Without this Init would meet the state of the round before.
        OptionManager::Forget();
        OptionManager::Init();
        EXPECT_GE(Audio::Volume(SoundChannel::Music), 0);
        EXPECT_LE(Audio::Volume(SoundChannel::Music), 1);
        const KeySettingData keys = OptionManager::GetKeySettingData();
        // The keys may differ from the defaults, but what was accepted must come back unchanged
        // when stored and read.
        EXPECT_EQ(KeySettingData::FromText(keys.ToText()).ToText(), keys.ToText());
    }
}
