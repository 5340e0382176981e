// Runs the game: opens the window, takes the player's input, and runs one frame after the other.
#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/math/Random.h"
#include "engine/program/Options.h"
#include "engine/program/Script.h"
#include "engine/render/gpu/Pixels.h"
#include "engine/scene/World.h"

#include <optional>

class Projector;
class Window;

class Program
{
public:
    explicit Program(Options options);
    ~Program();

    World& GetWorld() { return _world; }
    std::int32_t Seed() const { return _seed; }       // as it was told, or by chance
    std::int32_t NextSeed() { return _seeds.Next(); } // for what begins anew; others with another
    static Program* Instance() { return _instance; }

    Event<> FocusLost; // the player has turned to another window

    void SetIcon(std::string_view sprite); // of the window
    // The mouse cursor's picture, and how far its tip is from the upper left corner: shares.
    void SetCursor(std::string_view sprite, Vec2 tip);

    // Enters the scene and goes on until the player leaves, a script ends or all frames were shown.
    // Returns what the program answers to the system: 0, or 1 if something went wrong. Scripts also
    // fail when an error was logged meanwhile, or when something was asked for that isn't there.
    int Run(std::string_view firstScene);
    void Quit() { _isRunning = false; }
    void Frame(double realSeconds); // a single one, for whoever leads the game himself
    bool IsRunning() const { return _isRunning; } // he asks after each
    // Of the next frame.
    void TakeScreenshot(std::string file) { _screenshots.push_back(std::move(file)); }

private:
    class OwnSaves;

    void Advance(double realSeconds, bool isLast); // of its frame
    void OpenScript();
    void FollowFocus();
    bool IsKept() const; // whether somebody will see this frame
    void SaveScreenshots();
    bool WasFlawless() const;

    static inline Program* _instance = nullptr;
    Options _options;
    std::unique_ptr<OwnSaves> _saves;
    std::unique_ptr<Window> _window;
    World _world;
    std::unique_ptr<Projector> _projector;
    std::optional<Script> _script;
    std::string _cursor;
    OrderedMap<std::string, Pixels> _cursors; // all that were shown
    std::vector<std::string> _errors;         // that were logged while the script is played
    std::vector<std::string> _screenshots;    // files for what is drawn in this frame
    const std::int32_t _seed;
    Random _seeds{_seed};
    long _frame = 0;
    bool _isRunning = true, _hasFocus = false;
};
