#include "engine/program/Program.h"

#include "engine/audio/Audio.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/input/WindowEvents.h"
#include "engine/render/Projector.h"
#include "engine/render/Window.h"
#include "engine/scene/Template.h"
#include "engine/storage/Files.h"
#include "engine/storage/Resources.h"
#include "engine/ui/UIPointer.h"

#include <chrono>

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
    return std::make_unique<Window>(settings);
}
} // namespace

Program::Program(Options options)
    : _options(std::move(options)), _window(OpenWindow(_options)),
      _projector(std::make_unique<Projector>(_world))
{
    _instance = this;
    Template::SetFolders({Resources::Root() / "templates", Resources::Root() / "scenes"});
    if (_options.Script.empty())
        return;
    _script.emplace(_options.Script, Files::ReadText(_options.Script));
    _script->Screenshot = [this](const std::string& file) { _screenshots.push_back(file); };
}

Program::~Program()
{
    Audio::Close();
    _instance = nullptr;
}

int Program::Run(std::string_view firstScene)
try
{
    using Clock = std::chrono::steady_clock;
    Audio::Open(!_options.IsSilent);
    _world.ChangeScene(firstScene);
    auto last = Clock::now();
    while (_isRunning)
    {
        const auto now = Clock::now();
        const double passed = std::chrono::duration<double>(now - last).count();
        last = now;
        Frame(_options.IsTimeFixed() ? Options::FixedFrame : passed);
    }
    return 0;
}
catch (const std::runtime_error& error)
{
    LogError("[Program] {}", error.what());
    return 1;
}

void Program::Frame(double realSeconds)
{
    ++_frame;
    _isRunning = TakeWindowEvents(*_window) && _isRunning;
    if (_script && !_script->Step(_world, realSeconds))
        _isRunning = false;
    Input::BeginFrame();
    UIPointer::Update(_world);
    _world.Frame(realSeconds);
    Audio::Frame(realSeconds);

    _isRunning = _isRunning && (!_options.Frames || _frame < _options.Frames);
    for (const auto& [file, frame] : _options.Screenshots)
        if (frame ? frame == _frame : !_isRunning)
            _screenshots.push_back(file);
    SaveScreenshots();
    _window->Present();
}

void Program::SaveScreenshots()
{
    if (_screenshots.empty())
        return;
    const Pixels picture = _window->Screenshot();
    for (const std::string& file : std::exchange(_screenshots, {}))
        WritePicture(picture, file);
}
