// Runs the game: opens the window, takes the player's input, and runs one frame after the other.
#pragma once

#include "engine/program/Options.h"
#include "engine/program/Script.h"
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
    const Options& GetOptions() const { return _options; }
    static Program* Instance() { return _instance; }

    Event<> FocusLost; // the player has turned to another window

    // Enters the scene and goes on until the player leaves, a script ends or all frames were shown.
    // Returns what the program answers to the system.
    int Run(std::string_view firstScene);
    void Quit() { _isRunning = false; }

    void Frame(double realSeconds); // Run calls it; tests may

private:
    void SaveScreenshots();

    static inline Program* _instance = nullptr;
    Options _options;
    std::unique_ptr<Window> _window;
    World _world;
    std::unique_ptr<Projector> _projector;
    std::optional<Script> _script;
    std::vector<std::string> _screenshots; // files for what is drawn in this frame
    long _frame = 0;
    bool _isRunning = true;
};
