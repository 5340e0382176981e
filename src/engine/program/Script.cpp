/*
 * Plays a text of commands, one per line, as if a player sat there. The constructor reads all
 * lines at once, so an unknown command fails before anything is played. Step then runs the current
 * line once per frame until it answers Done, and goes straight on to the next. Commands that span
 * frames keep their progress in _stage and _waited, which Step clears between lines, while _place,
 * the pointer's last position, stays for later lines. Those that wait for something name it in
 * _missing, for the error when it doesn't come.
 */
#include "engine/program/Script.h"

#include "engine/core/ParseNumber.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/scene/World.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIAnchor.h"

#include <fmt/ranges.h>
#include <sstream>
#include <stdexcept>

namespace
{
// Words were split at any white space, so several spaces in a row come back as one.
std::string Joined(const std::vector<std::string>& words)
{
    return fmt::format("{}", fmt::join(words, " "));
}

float Number(const std::string& word)
{
    const auto number = ParseNumber<float>(word);
    if (!number)
        throw std::runtime_error(fmt::format("'{}' is no number", word));
    return *number;
}

// Base pixels stand in the middle of a screen of another shape.
Vec2 PixelOf(const std::string& x, const std::string& y)
{
    // Only the distance from the middle is scaled: at 2 pixels per base pixel, a point 10 to the
    // right of the base screen's middle lies 20 to the right of the real one.
    const Vec2 fromMiddle = Vec2{Number(x), Number(y)} - UIAnchor::BaseScreen * 0.5f;
    return Screen::Size * 0.5f + fromMiddle * UIAnchor::PixelsPerBasePixel();
}

KeyCode KeyNamed(const std::string& name)
{
    auto key = FindValue<KeyCode>(name);
    if (!key)
        throw std::runtime_error(fmt::format("there is no key '{}'", name));
    return *key;
}
} // namespace

// Each beginning ends in a space, so a command without anything after it matches none. Words
// beyond the least number are let through.
struct Script::Known
{
    std::string_view Begins;
    std::size_t LeastWords; // after that
    Command Does;
};

// Longer ones first, as each line is matched by its beginning.
const Script::Known Script::Commands[] = {
    {"go to ", 1, &Script::GoTo},
    {"wait for scene ", 1, &Script::WaitForScene},
    {"wait for ", 1, &Script::WaitFor},
    {"wait until gone ", 1, &Script::WaitUntilGone},
    {"wait ", 1, &Script::Wait},
    {"right click ", 1, &Script::RightClick},
    {"click ", 1, &Script::Click},
    {"point at ", 1, &Script::PointAt},
    {"drag ", 5, &Script::Drag},
    {"wheel ", 1, &Script::Wheel},
    {"press ", 1, &Script::Press},
    {"hold ", 1, &Script::Hold},
    {"release ", 1, &Script::Release},
    {"type ", 1, &Script::Type},
    {"screenshot ", 1, &Script::TakeScreenshot},
};

Script::Script(std::string name, std::string_view text) : _name(std::move(name))
{
    std::istringstream lines{std::string(text)};
    std::string line;
    // Empty lines and remarks are counted too, so the number in an error is the one an editor
    // shows.
    for (int number = 1; std::getline(lines, line); ++number)
    {
        if (line.empty() || line[0] == '#')
            continue;
        // The first match wins: were "wait for " tried before "wait for scene ", the line "wait
        // for scene Town" would look for an object called "scene Town".
        auto known =
            std::find_if(std::begin(Commands), std::end(Commands),
                         [&](const Known& command) { return line.starts_with(command.Begins); });
        Words words;
        if (known != std::end(Commands))
        {
            std::istringstream rest(line.substr(known->Begins.size()));
            for (std::string word; rest >> word;)
                words.push_back(word);
        }
        if (known == std::end(Commands) || words.size() < known->LeastWords)
            throw std::runtime_error(
                fmt::format("{}, line {}: '{}' is no command", _name, number, line));
        _lines.push_back({number, known->Does, std::move(words)});
    }
}

bool Script::Step(World& world, double realSeconds)
{
    _waited += realSeconds;
    // Lines that are done at once share a frame, so "hold" and the "click" after it begin
    // together. The first that answers NotYet ends the frame's work.
    while (_next < _lines.size())
    {
        const Line& line = _lines[_next];
        try
        {
            if ((this->*line.Does)(line.With, world) == Answer::NotYet)
            {
                // "wait" is exempt, as it may ask for longer than this by itself.
                if (_waited > MostSeconds && line.Does != &Script::Wait)
                    throw std::runtime_error(fmt::format("{} did not come", _missing));
                return true;
            }
        }
        catch (const std::runtime_error& error)
        {
            // Also catches the error thrown just above, so each one names its script and line.
            throw std::runtime_error(
                fmt::format("{}, line {}: {}", _name, line.Number, error.what()));
        }
        // Time and stage belong to a single line; left over, they would let the next one skip its
        // first steps or give up too early.
        ++_next;
        _waited = 0;
        _stage = 0;
    }
    return false;
}

Script::Answer Script::GoTo(const Words& words, World& world)
{
    if (world.IsChangingScene()) // which would let no other request through
        return Answer::NotYet;
    // The request is made once, in stage 0, even if the scene has that name already, so "go to"
    // can also begin the current scene anew. Later frames only wait for the name.
    if (_stage++ > 0)
        return WaitForScene(words, world);
    world.ChangeScene(words[0]);
    return Answer::NotYet;
}

Script::Answer Script::Wait(const Words& words, World&)
{
    // The time is counted from the moment the line is reached, so "wait 0" is over at once if the
    // line before it ended in this frame.
    return _waited >= static_cast<double>(Number(words[0])) ? Answer::Done : Answer::NotYet;
}

Script::Answer Script::WaitFor(const Words& words, World& world)
{
    _missing = Joined(words);
    return world.Find(_missing) ? Answer::Done : Answer::NotYet;
}

Script::Answer Script::WaitForScene(const Words& words, World& world)
{
    _missing = "the scene " + words[0];
    return world.SceneName() == words[0] ? Answer::Done : Answer::NotYet;
}

Script::Answer Script::WaitUntilGone(const Words& words, World& world)
{
    _missing = "the end of " + Joined(words);
    // Something that was never there counts as gone.
    return world.Find(Joined(words)) ? Answer::NotYet : Answer::Done;
}

bool Script::FindPlace(const Words& words, World& world, Vec2& pixel)
{
    // Two numbers are always a position in base pixels; anything else is an object's name.
    if (words.size() == 2 && ParseNumber<float>(words[0]) && ParseNumber<float>(words[1]))
    {
        pixel = PixelOf(words[0], words[1]);
        return true;
    }
    _missing = Joined(words);
    Object* found = world.Find(_missing);
    auto* area = found ? found->GetInChildren<HitArea>() : nullptr;
    const auto middle = area ? area->Pixel() : std::nullopt;
    // The object may be absent, have no hit area or none with a pixel. The caller then tries again
    // in the next frame, until Step gives up.
    if (!middle)
        return false;
    pixel = *middle;
    return true;
}

// The pointer goes there, presses and releases in frames of their own, as a hand does.
Script::Answer Script::ClickWith(PointerButton button, const Words& words, World& world)
{
    // One event per frame: move, press, release. The fourth call answers Done, so the release has
    // had its frame before the next line begins. _place is found only in stage 0, so the press
    // lands where the pointer went, even if the object moves on.
    switch (_stage)
    {
    case 0:
        if (!FindPlace(words, world, _place))
            return Answer::NotYet;
        Input::Feed({.What = InputEvent::Kind::PointerMoved, .Position = _place});
        break;
    case 1:
        Input::Feed(
            {.What = InputEvent::Kind::PointerPressed, .Position = _place, .Button = button});
        break;
    case 2:
        Input::Feed(
            {.What = InputEvent::Kind::PointerReleased, .Position = _place, .Button = button});
        break;
    default:
        return Answer::Done;
    }
    ++_stage;
    return Answer::NotYet;
}

Script::Answer Script::Click(const Words& words, World& world)
{
    return ClickWith(PointerButton::Left, words, world);
}
Script::Answer Script::RightClick(const Words& words, World& world)
{
    return ClickWith(PointerButton::Right, words, world);
}

Script::Answer Script::PointAt(const Words& words, World& world)
{
    if (_stage++ > 0)
        return Answer::Done;
    // Back to stage 0, so that the next frame searches again instead of taking the line for done.
    if (!FindPlace(words, world, _place))
        _stage = 0;
    else
        Input::Feed({.What = InputEvent::Kind::PointerMoved, .Position = _place});
    return Answer::NotYet;
}

Script::Answer Script::Drag(const Words& words, World&)
{
    static constexpr int Moves = 12;
    // words[2] is not read; it is there for a line such as "drag 10 10 to 50 50".
    const Vec2 from = PixelOf(words[0], words[1]), to = PixelOf(words[3], words[4]);
    using Kind = InputEvent::Kind;
    // Stages 2 to 13 are the twelve moves, with shares from 1/12 to 12/12, so the last one lands
    // on the target. From 0 to 120 pixels each move is 10 long. Stage 14 releases there and leaves
    // _place behind.
    if (_stage == 0)
        Input::Feed({.What = Kind::PointerMoved, .Position = from});
    else if (_stage == 1)
        Input::Feed({.What = Kind::PointerPressed, .Position = from});
    else if (_stage <= Moves + 1)
        Input::Feed({.What = Kind::PointerMoved,
                     .Position = Lerp(from, to, static_cast<float>(_stage - 1) / Moves)});
    else if (_stage == Moves + 2)
        Input::Feed({.What = Kind::PointerReleased, .Position = _place = to});
    else
        return Answer::Done;
    ++_stage;
    return Answer::NotYet;
}

Script::Answer Script::Wheel(const Words& words, World&)
{
    if (_stage++ > 0)
        return Answer::Done;
    Input::Feed({.What = InputEvent::Kind::WheelTurned, .Wheel = Number(words[0])});
    return Answer::NotYet;
}

Script::Answer Script::Press(const Words& words, World&)
{
    // Stage 0 presses, stage 1 releases a frame later, and stage 2 is done.
    if (_stage > 1)
        return Answer::Done;
    Input::Feed(
        {.What = _stage++ == 0 ? InputEvent::Kind::KeyPressed : InputEvent::Kind::KeyReleased,
         .Key = KeyNamed(words[0])});
    return Answer::NotYet;
}

void Script::Feed(bool isPressed, const std::string& what) const
{
    using Kind = InputEvent::Kind;
    // The pointer has no position of its own here, so it takes the one that the last click, "point
    // at" or drag left in _place.
    if (what == "mouse")
        Input::Feed(
            {.What = isPressed ? Kind::PointerPressed : Kind::PointerReleased, .Position = _place});
    else
        Input::Feed(
            {.What = isPressed ? Kind::KeyPressed : Kind::KeyReleased, .Key = KeyNamed(what)});
}

// Done at once, and nothing lets go by itself: the key stays down until a "release" line names it.
Script::Answer Script::Hold(const Words& words, World&)
{
    Feed(true, words[0]);
    return Answer::Done;
}
Script::Answer Script::Release(const Words& words, World&)
{
    Feed(false, words[0]);
    return Answer::Done;
}

Script::Answer Script::Type(const Words& words, World&)
{
    if (_stage++ > 0)
        return Answer::Done;
    Input::Feed({.What = InputEvent::Kind::TextTyped, .Text = Joined(words)});
    return Answer::NotYet;
}

// Of the frame that is drawn next; the line after it waits for that.
Script::Answer Script::TakeScreenshot(const Words& words, World&)
{
    if (_stage++ > 0)
        return Answer::Done;
    // Program sets this, and its Advance steps the script before the world is drawn, so the
    // picture is of this same frame. Waiting one more keeps later lines out of it.
    if (Screenshot)
        Screenshot(Joined(words));
    return Answer::NotYet;
}
