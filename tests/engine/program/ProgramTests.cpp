/*
 * Checks the messages for wrong command lines and plays short scripts against a world without a
 * window. Both helpers turn an exception into its text, so a test compares one string whether
 * things went well or not. A script takes its step first, then the input begins its frame, then
 * the world runs.
 */
#include "engine/input/Input.h"
#include "engine/program/Options.h"
#include "engine/program/Script.h"
#include "engine/scene/World.h"

#include <gtest/gtest.h>

namespace
{
std::string Refusal(const std::vector<std::string>& arguments)
{
    try
    {
        Options::Parse(arguments);
        return "";
    }
    catch (const std::exception& error)
    {
        return error.what();
    }
}

// Plays a script without anything to see, and answers how it ended.
std::string Play(std::string_view text, World& world)
{
    // Keys and buttons are shared by all tests, and a script may end with one still held.
    Input::Reset();
    try
    {
        Script script("try.play", text);
        // The limit turns a script that hangs into a failed comparison. Waits that give up by
        // themselves must do so within these frames.
        for (int frame = 0; frame < 4000; ++frame)
        {
            if (!script.Step(world, Options::FixedFrame))
                return "done";
            Input::BeginFrame();
            world.Frame(Options::FixedFrame);
        }
        return "never ends";
    }
    catch (const std::exception& error)
    {
        return error.what();
    }
}
} // namespace

TEST(Options, SayWhatIsWrong)
{
    EXPECT_EQ(Refusal({"--seed", "4", "--size", "800x600", "--screenshot", "a.png@3"}), "");
    EXPECT_EQ(Refusal({"--sped"}), "there is no option '--sped'; see --help");
    EXPECT_EQ(Refusal({"--seed"}), "--seed needs NUMBER");
    EXPECT_EQ(Refusal({"--seed", "12a"}), "--seed needs a number, not '12a'");
    // All digits, but too large to fit, which is refused like text.
    EXPECT_EQ(Refusal({"--seed", "99999999999"}), "--seed needs a number, not '99999999999'");
    EXPECT_EQ(Refusal({"--size", "800"}), "--size needs a number, not ''");
    // No comparison with nan is true, so a bare check for "below 0 or above 100" would let it
    // through.
    EXPECT_EQ(Refusal({"--speed", "nan"}), "--speed goes from 0 to 100");
}

TEST(Script, TellsTheLineThatFailed)
{
    World world;
    EXPECT_EQ(Play("# nothing yet\n\nwait 0.1\n", world), "done");
    EXPECT_EQ(Play("wait 0.1\ndance\n", world), "try.play, line 2: 'dance' is no command");
    EXPECT_EQ(Play("press Anykey\n", world), "try.play, line 1: there is no key 'Anykey'");
    EXPECT_EQ(Play("wait for HUD/LifeBar\n", world), "try.play, line 1: HUD/LifeBar did not come");
}

TEST(Script, WaitsForWhatComesAndGoes)
{
    World world;
    Object& cover = world.Screen().AddChild("Cover");
    int frame = 0;
    world.Drawing.Add(&cover, [&] {
        if (++frame == 30)
            cover.SetActive(false);
    });
    // Being switched off counts as gone. The script looks before the next frame runs, so the count
    // stays at 30.
    EXPECT_EQ(Play("wait for Cover\nwait until gone Cover\n", world), "done");
    EXPECT_EQ(frame, 30);
}

TEST(Script, HoldsTheMouseUntilItLetsGo)
{
    World world;
    EXPECT_EQ(Play("point at 100 100\nhold mouse\nwait 0.1\n", world), "done");
    // The end of a script doesn't let go of the button; only a release or the next reset does.
    EXPECT_TRUE(Input::IsHeld(PointerButton::Left));
    EXPECT_EQ(Play("point at 100 100\nhold mouse\nwait 0.1\nrelease mouse\nwait 0.1\n", world),
              "done");
    EXPECT_FALSE(Input::IsHeld(PointerButton::Left));
}

TEST(Script, PressesKeysAsAHandDoes)
{
    World world;
    int pressed = 0, held = 0;
    world.Drawing.Add(&world.Screen(), [&] {
        pressed += Input::IsPressed(KeyCode::Q);
        held += Input::IsHeld(KeyCode::Q);
    });
    EXPECT_EQ(Play("press Q\nwait 0.1\n", world), "done");
    // The wait lets several more frames pass, and Q must be down in just one of them all.
    EXPECT_EQ(pressed, 1);
    EXPECT_EQ(held, 1);
}
