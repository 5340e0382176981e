// The game's window, and the picture that is shown in it.
#pragma once

#include "engine/core/Enum.h"
#include "engine/core/Ref.h"
#include "engine/render/gpu/Pixels.h"

#include <chrono>
#include <memory>
#include <string>
#include <vector>

struct SDL_Cursor;
struct SDL_Window;

// There is one at most. Textures, shaders and pictures may be made before it and outlive it.
class Window : public Living
{
public:
    MEMBER_ENUM(Mode, Exclusive = 0, Borderless = 1, Windowed = 3);

    struct Settings
    {
        int Width = 1280, Height = 720; // pixels
        Mode InMode = Mode::Windowed;
        bool IsOnScreen = true; // false: drawn all the same, but only for screenshots
        int FixedRate = 0;      // frames a second, whatever is asked for later
    };
    explicit Window(const Settings& settings);
    ~Window() override;
    static Window* Instance() { return _instance; }

    // Shows what was drawn, and waits as long as the frame cap asks for.
    void Present();
    // Else nothing needs to be drawn, but frames take their time all the same.
    bool IsVisible() const;
    Pixels Screenshot() const; // of what was drawn since

    int Width() const { return _width; } // pixels
    int Height() const { return _height; }
    void SetSize(int width, int height); // of the window, or of the whole screen when exclusive
    void SetMode(Mode mode);
    Mode GetMode() const { return _mode; }
    std::vector<Cell> Resolutions() const; // the largest first, each once
    Cell LargestSize() const;              // in this mode

    void SetFrameCap(int framesPerSecond) { _frameCap = framesPerSecond; } // -1: none
    void SetVerticalSync(bool waits);
    void SetMaySleep(bool maySleep); // whether the system may darken the screen meanwhile

    bool HasFocus() const; // the player's keys go here
    void SetIcon(const Pixels& picture);
    void SetCursor(const Pixels& picture, Cell hotSpot); // from the upper left corner

    // Tells the player why the game can't go on: in the terminal, and on the screen to whoever
    // began it without one. Needs no window.
    static void ShowFailure(const std::string& reason);

    SDL_Window* Handle() const { return _window; } // for the engine's input

private:
    void FollowSize();

    static inline Window* _instance = nullptr;
    SDL_Window* _window;
    SDL_Cursor* _cursor = nullptr;
    Mode _mode = Mode::Windowed;
    int _width = 0, _height = 0;
    int _frameCap = -1;
    const bool _isOnScreen; // else nobody waits for the next frame
    const int _fixedRate;
    std::chrono::steady_clock::time_point _nextFrame{};
};
