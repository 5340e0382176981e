/*
 * Opens the one SDL window with an OpenGL 3.3 context, paces its frames and passes its size in
 * pixels on to Screen. The context is made with the first window and kept, so a later window only
 * makes it current again. Present, SetSize and SetMode end with FollowSize, through which a new
 * size reaches the listeners of Screen. Most failures in the constructor throw with SDL's own
 * message, while later ones are logged and leave things as they were.
 */
#include "engine/render/Window.h"

#include "engine/core/GameName.h"
#include "engine/core/Log.h"
#include "engine/render/Screen.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include <cstring>
#include <stdexcept>
#include <thread>
#include <unistd.h>

namespace
{
// Outlives the window, with everything that was made in it.
SDL_GLContext Context = nullptr;

[[noreturn]] void Fail(const char* what)
{
    throw std::runtime_error(fmt::format("{}: {}", what, SDL_GetError()));
}

void BeginVideo(bool isOnScreen)
{
    // For a later window video runs already, so the driver and the attributes chosen for the first
    // one stay.
    if (SDL_WasInit(SDL_INIT_VIDEO))
        return;
    // SDL picks its driver while video starts, so the hint has to come before that.
    if (!isOnScreen)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        Fail("There is no screen to draw on");
    // Held once more than by the window, so that the context outlives that.
    if (SDL_GL_LoadLibrary(nullptr) != 0)
        Fail("The game needs OpenGL 3.3");
    // Attributes count only for windows and contexts made after them. No depth buffer is asked
    // for, as the Painter draws without a depth test.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, 8);
}

using Surface = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;

Surface ToSurface(const Pixels& picture) // none: there is no memory for it
{
    Surface surface(SDL_CreateRGBSurfaceWithFormat(0, picture.Width(), picture.Height(), 32,
                                                   SDL_PIXELFORMAT_RGBA8888),
                    SDL_FreeSurface);
    // Pixels count their rows from the bottom and SDL from the top: row 0 of a surface 16 high is
    // filled from row 15. A surface's row may be longer than its pixels, so the step is its pitch,
    // in bytes.
    for (int row = 0; surface && row < picture.Height(); ++row)
        std::copy_n(&picture[{0, picture.Height() - 1 - row}], picture.Width(),
                    reinterpret_cast<std::uint32_t*>(static_cast<char*>(surface->pixels) +
                                                     row * surface->pitch));
    return surface;
}
} // namespace

Window::Window(const Settings& settings)
    : _isOnScreen(settings.IsOnScreen), _fixedRate(settings.FixedRate)
{
    if (_instance)
        throw std::logic_error("There is a window already");
    BeginVideo(settings.IsOnScreen);
    _window = SDL_CreateWindow(GameName.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                               settings.Width, settings.Height,
                               SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!_window)
        Fail("The window can't be opened");
    if (!Context)
        Context = SDL_GL_CreateContext(_window);
    // When a constructor throws, the destructor doesn't run, so the SDL window has to be destroyed
    // by hand here.
    if (!Context || SDL_GL_MakeCurrent(_window, Context) != 0)
    {
        SDL_DestroyWindow(_window);
        Fail("The game needs OpenGL 3.3");
    }
    // Set only after the steps that throw, so that a failed try doesn't stand in the way of the
    // next.
    _instance = this;
    SetVerticalSync(false);
    SetMode(settings.InMode);
    FollowSize();
}

Window::~Window()
{
    if (_cursor)
        SDL_FreeCursor(_cursor);
    glFinish();
    // The context is let go but not deleted, so what was made in it is still there for the next
    // window.
    SDL_GL_MakeCurrent(_window, nullptr);
    SDL_DestroyWindow(_window);
    _instance = nullptr;
}

void Window::Present()
{
    using namespace std::chrono;
    constexpr int UnseenRate = 60; // no screen holds up what isn't shown
    const bool isVisible = IsVisible();
    if (isVisible)
        SDL_GL_SwapWindow(_window);
    // A fixed rate wins over everything. Without one, a visible window goes by the frame cap,
    // where -1 means no waiting, and an unseen one by 60.
    const int rate = _fixedRate ? _fixedRate : isVisible ? _frameCap : UnseenRate;
    if (rate > 0 && _isOnScreen)
    {
        // A frame that is a little late leaves the beat as it is. After a longer stop it starts
        // anew, so that no frames are hurried to make up for it.
        const nanoseconds beat(1'000'000'000 / rate);
        // At 50 frames a second a beat is 20 ms. If the last frame was due at 100 and it is 125
        // now, this one was due at 120: there is no sleep, and the next is due at 140. If it is
        // 400 now, counting goes on from 380.
        _nextFrame = std::max(_nextFrame + beat, steady_clock::now() - beat);
        std::this_thread::sleep_until(_nextFrame);
    }
    FollowSize();
}

bool Window::IsVisible() const
{
    return !(SDL_GetWindowFlags(_window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN));
}

void Window::FollowSize()
{
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(_window, &width, &height);
    // Without this, Resized would be raised in each frame, as Present comes here every time.
    if (width == _width && height == _height)
        return;
    _width = width;
    _height = height;
    // Screen is filled before the event is raised, so that listeners already read the new size.
    Screen::Size = {static_cast<float>(width), static_cast<float>(height)};
    Screen::SafeArea = {{0, 0}, Screen::Size};
    Screen::Resized.Raise();
}

Pixels Window::Screenshot() const
{
    Pixels pixels(_width, _height);
    // The Painter may have left a picture's frame buffer bound; 0 is the window's own.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glReadPixels(0, 0, _width, _height, GL_RGBA, GL_UNSIGNED_INT_8_8_8_8, pixels.Cells().data());
    // The lowest byte of a pixel is its alpha.
    for (auto& pixel : pixels.Cells())
        pixel |= 0xFF; // nothing is seen through the window
    return pixels;
}

void Window::SetSize(int width, int height)
{
    if (_mode == Mode::Exclusive)
    {
        // In exclusive mode the size comes from the display mode. Format and refresh rate stay
        // zero, which leaves them to SDL; if no mode is large enough, the display mode is kept.
        SDL_DisplayMode wanted{}, closest;
        wanted.w = width;
        wanted.h = height;
        if (SDL_GetClosestDisplayMode(SDL_GetWindowDisplayIndex(_window), &wanted, &closest))
            SDL_SetWindowDisplayMode(_window, &closest);
    }
    SDL_SetWindowSize(_window, width, height);
    FollowSize();
}

void Window::SetMode(Mode mode)
{
    const auto flags = mode == Mode::Exclusive    ? SDL_WINDOW_FULLSCREEN
                       : mode == Mode::Borderless ? SDL_WINDOW_FULLSCREEN_DESKTOP
                                                  : 0;
    // The mode is noted only on success, so SetSize and LargestSize go by the one the window is
    // really in.
    if (SDL_SetWindowFullscreen(_window, flags) != 0)
        LogWarning("[Window] {} isn't possible here: {}", NameOf(mode), SDL_GetError());
    else
        _mode = mode;
    FollowSize();
}

std::vector<Cell> Window::Resolutions() const
{
    // SDL answers a negative number when it can't tell the display; the first one is taken then.
    const int display = std::max(0, SDL_GetWindowDisplayIndex(_window));
    std::vector<Cell> sizes;
    for (int i = 0; i < SDL_GetNumDisplayModes(display); ++i)
        if (SDL_DisplayMode mode; SDL_GetDisplayMode(display, i, &mode) == 0 && mode.w > 0)
            if (Cell size{mode.w, mode.h}; sizes.empty() || sizes.back() != size)
                sizes.push_back(size);
    if (SDL_DisplayMode mode; sizes.empty() && SDL_GetDesktopDisplayMode(display, &mode) == 0)
        sizes.push_back({mode.w, mode.h}); // some systems list none
    return sizes;
}

// A window leaves room for the desktop's panels and for its own title, which is drawn only later.
Cell Window::LargestSize() const
{
    constexpr int Title = 40; // about as high as it is, in pixels
    // In the other modes, or if SDL can't tell the usable area, the listed resolutions decide.
    if (SDL_Rect room; _mode == Mode::Windowed &&
                       SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(_window), &room) == 0)
        return {room.w, room.h - Title};
    Cell most = {};
    for (const Cell one : Resolutions())
        most = {std::max(most.Column, one.Column), std::max(most.Row, one.Row)};
    return most;
}

void Window::SetVerticalSync(bool waits)
{
    // Only a refused request to wait is worth a warning; the constructor asks for no waiting at
    // every start.
    if (SDL_GL_SetSwapInterval(waits) != 0 && waits)
        LogWarning("[Window] vertical sync isn't possible here: {}", SDL_GetError());
}

void Window::SetMaySleep(bool maySleep)
{
    maySleep ? SDL_EnableScreenSaver() : SDL_DisableScreenSaver();
}

bool Window::HasFocus() const { return SDL_GetWindowFlags(_window) & SDL_WINDOW_INPUT_FOCUS; }

void Window::SetIcon(const Pixels& picture)
{
    if (const auto surface = ToSurface(picture))
        SDL_SetWindowIcon(_window, surface.get());
}

void Window::SetCursor(const Pixels& picture, Cell hotSpot)
{
    const auto surface = ToSurface(picture);
    SDL_Cursor* cursor =
        surface ? SDL_CreateColorCursor(surface.get(), hotSpot.Column, hotSpot.Row) : nullptr;
    if (!cursor)
        return LogWarning("[Window] the mouse cursor stays: {}", SDL_GetError());
    // The new cursor is in use before the old one is freed. SDL doesn't take ownership, so the
    // window keeps the pointer to free it later.
    SDL_SetCursor(cursor);
    if (_cursor)
        SDL_FreeCursor(_cursor);
    _cursor = cursor;
}

void Window::ShowFailure(const std::string& reason)
{
    std::fprintf(stderr, "%s\n", reason.c_str());
    const char* driver = SDL_GetHint(SDL_HINT_VIDEODRIVER);
    // BeginVideo sets this hint when nothing is to be on screen; with no hint at all, a screen is
    // assumed.
    const bool hasScreen = !driver || std::strcmp(driver, "offscreen") != 0;
    // If the error output isn't a terminal, the line above may go unread. The box has no parent,
    // so it works without a window.
    if (hasScreen && !isatty(STDERR_FILENO))
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, GameName.c_str(), reason.c_str(), nullptr);
}
