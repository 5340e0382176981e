// The whole game without a window, played by script, with saves of its own.
#pragma once

#include "engine/input/Input.h"
#include "engine/program/Program.h"
#include "engine/program/Script.h"
#include "engine/storage/FileWriter.h"
#include "engine/storage/Files.h"
#include "engine/ui/UIPointer.h"
#include "profile/UserProfile.h"
#include "ui/framework/input/ControllerManager.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

// Base of the tests that play the game. Each test gets a new Program and an empty folder for its
// saves; a derived test calls Play with script lines and then looks at World() or at the files.
class PlayedGame : public testing::Test
{
    // Declared before TheProgram, so it is made first and destroyed last: it notes the former
    // folder before the program sets its own, and removes the files only when the program is gone.
    // The process number keeps test runs side by side apart.
    struct Folder
    {
        Files::Path Before = Files::PersistentFolder();
        Files::Path Path =
            std::filesystem::temp_directory_path() / ("played-game-" + std::to_string(getpid()));
        Folder() { FileWriter::Wait(); } // who writes looks up the folder
        ~Folder()
        {
            FileWriter::Wait();
            Files::SetPersistentFolder(Before);
            std::filesystem::remove_all(Path);
        }
    } _saves;

protected:
    PlayedGame()
        : TheProgram([this] {
              Options options;
              options.HasWindow = false;
              options.IsSilent = true;
              options.Width = 640;
              options.Height = 360;
              options.Saves = _saves.Path.string();
              return options;
          }())
    {
        World().Drawing = {};
        World().FrameEnding.Add(&World().Lasting(), UserProfile::EndFrame); // as in the game
        UserProfile::SetRecentSlotIndex(0);
    }
    ~PlayedGame() override
    {
        UserProfile::Close();
        Input::Reset();
    }

    // Input comes first, then the pointer, then the world, so that a frame acts on what was fed
    // just before it.
    void Frame()
    {
        Input::BeginFrame();
        UIPointer::Update(World());
        World().Frame(Options::FixedFrame);
    }
    // Runs frames until the script has no more to do. Time passes in fixed steps, so "wait 2"
    // means two seconds of the game and not of the clock.
    void Play(const std::string& text)
    {
        Script script("play", text);
        while (script.Step(World(), Options::FixedFrame))
            Frame();
    }
    // On the map, the back key confirms whatever is told, one thing after the other.
    void HearAll()
    {
        Play("wait for scene WorldMap\n"
             "wait until gone SceneTransition\n"
             "wait 0.1\n");
        // Asks again after each Escape, because closing one window may bring up the next.
        while (World().Find("Map/Cover") || ControllerManager::TopWindow())
            Play("press Escape\n"
                 "wait 0.5\n");
    }
    ::World& World() { return TheProgram.GetWorld(); }

    Program TheProgram;
    Living Listener;
};
