/*
 * Sets the game up in its constructor, then turns real time into frames until something clears
 * _isRunning. Run measures the time and calls Frame, which splits it into steps for Advance; each
 * step takes window events, script commands and input before the world moves on. Whether a step is
 * drawn is decided before the world runs, so IsKept has to foresee which screenshots Frame will
 * ask for afterwards. At the end, a script's logged errors and missing things decide the exit
 * code.
 */
#include "engine/program/Program.h"

#include "engine/audio/Audio.h"
#include "engine/core/GameName.h"
#include "engine/core/Log.h"
#include "engine/core/Missing.h"
#include "engine/input/Input.h"
#include "engine/input/WindowEvents.h"
#include "engine/math/Looks.h"
#include "engine/render/Window.h"
#include "engine/render/gpu/Projector.h"
#include "engine/scene/Template.h"
#include "engine/sprites/SerializedSprite.h"
#include "engine/storage/FileWriter.h"
#include "engine/storage/Files.h"
#include "engine/storage/Resources.h"
#include "engine/ui/UIPointer.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <csignal>
#include <malloc.h>
#include <unistd.h>

namespace
{
std::unique_ptr<Window> OpenWindow(const Options& options)
{
    Window::Settings settings;
    if (options.Width)
    {
        settings.Width = options.Width;
        settings.Height = options.Height;
    }
    settings.IsOnScreen = options.HasWindow;
    // Rounded rather than cut, as 1 / (1 / 60.0) could fall just below 60 and become 59.
    if (!options.Script.empty()) // slow enough to be watched
        settings.FixedRate = static_cast<int>(std::lround(1 / Options::FixedFrame));
    return std::make_unique<Window>(settings);
}

// A given seed wins. Where frames have a fixed length it is 1 otherwise, so that a run can be
// repeated. The clock's value is masked to 31 bits and so never negative.
std::int32_t SeedOf(const Options& options)
{
    if (options.Seed || options.IsTimeFixed())
        return options.Seed.value_or(1);
    return static_cast<std::int32_t>(std::chrono::system_clock::now().time_since_epoch().count() &
                                     0x7FFFFFFF);
}
} // namespace

// A script begins as on a first day, and leaves the player's saves alone.
class Program::OwnSaves
{
public:
    // A folder that was named is used and kept, even with a script; only a temporary one is
    // removed at the end.
    explicit OwnSaves(const Options& options) : _isForgotten(options.Saves.empty())
    {
        Files::SetPersistentFolder(_isForgotten ? MakeForgotten() : Files::Path(options.Saves));
    }
    ~OwnSaves()
    {
        // A write that is still under way could put a file into the folder while it is being
        // removed.
        FileWriter::Wait();
        std::error_code ignored;
        if (_isForgotten)
            std::filesystem::remove_all(Files::PersistentFolder(), ignored);
    }

private:
    // Under a name that nobody on this computer could have taken before.
    static Files::Path MakeForgotten()
    {
        std::string folder =
            std::filesystem::temp_directory_path() / fmt::format("{}-forgotten-XXXXXX", GameName);
        // Replaces the six X in the string itself, so that folder holds the real name afterwards.
        if (!mkdtemp(folder.data()))
            throw std::system_error(errno, std::generic_category(), folder);
        return folder;
    }

    bool _isForgotten;
};

// Members are built in the order of their declaration: the saves folder is set before the window
// opens and the world begins, and it outlives both, as destruction runs backwards. The
// initializers read _options, since the parameter has been moved from.
Program::Program(Options options)
    : _options(std::move(options)),
      _saves(_options.Saves.empty() && _options.Script.empty() && !_options.AreSavesForgotten
                 ? nullptr
                 : std::make_unique<OwnSaves>(_options)),
      _window(OpenWindow(_options)), _projector(std::make_unique<Projector>(_world)),
      _seed(SeedOf(_options))
{
    std::signal(SIGPIPE, SIG_IGN); // a server or a launcher that has gone doesn't end the game
    Looks::Seed(_seed);
    Template::SetFolders({Resources::Root() / "templates", Resources::Root() / "scenes"});
    if (!_options.Script.empty())
        OpenScript();
    // If the constructor throws, the destructor doesn't run, and nobody would call Audio::Close.
    Audio::Open(_options.HasWindow && !_options.IsSilent); // last, as it must be closed again
    _instance = this;

    // Pictures come and go all the time: what they took goes back to the system at once.
    constexpr int LargeBlock = 1 << 20; // bytes
    // Blocks from 1,048,576 bytes on get a mapping of their own, which is given back when they are
    // freed. Setting the limit also stops glibc from raising it by itself.
    mallopt(M_MMAP_THRESHOLD, LargeBlock);
}

void Program::OpenScript()
{
    _script.emplace(_options.Script, Files::ReadText(_options.Script));
    _script->Screenshot = [this](const std::string& file) { TakeScreenshot(file); };
    // Only what is missing from here on counts against the script.
    Missing::Forget();
    ListenToLog([this](LogLevel level, std::string_view line) {
        if (level == LogLevel::Error)
            _errors.emplace_back(line);
    });
}

Program::~Program()
{
    // The listener holds this program's address, so it must go before the members do.
    if (_script)
        ListenToLog(nullptr);
    Audio::Close();
    _instance = nullptr;
}

void Program::SetIcon(std::string_view sprite)
{
    constexpr int Side = 64; // pixels
    if (_options.HasWindow)
        _window->SetIcon(ToPixels(SerializedSprite(sprite), Side));
}

void Program::SetCursor(std::string_view sprite, Vec2 tip)
{
    constexpr int Side = 42; // pixels
    // The tip is only looked at when the sprite changes.
    if (!_options.HasWindow || _cursor == sprite)
        return;
    _cursor = sprite;
    // Painted once, as the processor has to wait for the graphics card until it is done.
    Pixels& picture = _cursors[sprite];
    // An empty picture is one that the line above has just created.
    if (picture.Cells().empty())
        picture = ToPixels(SerializedSprite(sprite), Side);
    // The tip is a share of the side: {0.5, 0.25} becomes pixel 21, 11.
    _window->SetCursor(picture, {static_cast<int>(std::lround(tip.X * Side)),
                                 static_cast<int>(std::lround(tip.Y * Side))});
}

int Program::Run(std::string_view firstScene)
try
{
    using Clock = std::chrono::steady_clock;
    _world.ChangeScene(firstScene);
    auto last = Clock::now();
    while (_isRunning)
    {
        const auto now = Clock::now();
        const double passed = std::chrono::duration<double>(now - last).count();
        // Measured from start to start, so the time spent on drawing and presenting counts too.
        last = now;

        Frame(_options.IsTimeFixed() ? Options::FixedFrame : passed);
        // After a frame there must be a scene or one on its way, else the loop would run on with
        // nothing in it.
        if (_world.SceneName().empty() && !_world.IsChangingScene())
            throw std::runtime_error(fmt::format("the scene '{}' can't be entered", firstScene));
    }
    return WasFlawless() ? 0 : 1;
}
catch (const std::exception& error)
{
    LogError("[Program] {}", error.what());
    Window::ShowFailure(fmt::format("The game must end: {}.", error.what()));
    return 1;
}

// At high speed, several steps take the place of one, none longer than usual.
void Program::Frame(double realSeconds)
{
    ++_frame;
    // At speed 2.5 a frame of 1/60 s becomes three steps of about 0.0139 s. Speeds up to 1 take a
    // single step, and speed 0 one of no length.
    const int steps = std::max(1, static_cast<int>(std::ceil(_options.Speed)));
    for (int i = 1; i <= steps && _isRunning; ++i)
        Advance(realSeconds * _options.Speed / steps, i == steps);

    _isRunning = _isRunning && (!_options.Frames || _frame < _options.Frames);
    // Frame 0 means the last one, so this has to follow the decision whether the game goes on.
    for (const auto& [file, frame] : _options.Screenshots)
        if (frame ? frame == _frame : !_isRunning)
            _screenshots.push_back(file);
    SaveScreenshots();
    if (_world.IsSeen || _options.HasWindow)
        _window->Present();
}

void Program::Advance(double realSeconds, bool isLast)
{
    // The call stands first, so that events are taken even if the game is already ending.
    _isRunning = TakeWindowEvents(*_window) && _isRunning;
    FollowFocus();
    if (_script && !_script->Step(_world, realSeconds))
        _isRunning = false;
    Input::BeginFrame();
    UIPointer::Update(_world);
    // Only the last step of a frame is drawn, or the one in which the game ends, as Frame makes no
    // more after it.
    _world.IsSeen = (isLast || !_isRunning) && IsKept();
    _world.Frame(realSeconds);
    Audio::Frame(realSeconds);
}

bool Program::IsKept() const
{
    // Frame stops the game only after the drawing, so the last frame is recognised by its number
    // here: with --frames 3 that is frame 3.
    const bool isLast = !_isRunning || _frame == _options.Frames;
    return (_options.HasWindow && _window->IsVisible()) || !_screenshots.empty() ||
           std::any_of(_options.Screenshots.begin(), _options.Screenshots.end(),
                       [&](const auto& one) { return one.Frame ? one.Frame == _frame : isLast; });
}

void Program::FollowFocus()
{
    // _hasFocus begins as false, so gaining focus for the first time turns the sound on and raises
    // nothing.
    const bool hadFocus = std::exchange(_hasFocus, _window->HasFocus());
    if (_hasFocus == hadFocus)
        return;
    Audio::SetHeard(_hasFocus);
    if (!_hasFocus)
        FocusLost.Raise();
}

void Program::SaveScreenshots()
{
    if (_screenshots.empty())
        return;
    if (!_world.IsSeen) // the player left in the middle of it
        _world.Drawing.Raise();
    const Pixels picture = _window->Screenshot();
    // The list is emptied as it is read, so each request is answered once; all files get the same
    // picture.
    for (const std::string& file : std::exchange(_screenshots, {}))
        WritePicture(picture, file);
}

bool Program::WasFlawless() const
{
    FileWriter::Wait(); // which may fail as well
    // Without a script, logged errors don't change the exit code.
    if (!_script || (_errors.empty() && Missing::All().empty()))
        return true;
    std::string all;
    for (const std::string& error : _errors)
        all += "\n  " + error;
    for (const std::string& thing : Missing::All())
        all += "\n  there is no " + thing;
    LogError("[Program] {} was played to its end, but:{}", _options.Script, all);
    return false;
}
