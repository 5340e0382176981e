// Plays a game by itself: a text of one command a line, given to the game as if a player moved the
// mouse and pressed the keys.
//
//     # comments and empty lines are skipped
//     go to WorldMap                   changes the scene, and waits for it
//     wait 0.5                         seconds of real time
//     wait for Title/StartButton       until it can be seen
//     wait for scene WorldMap
//     wait until gone Cover
//     click Title/StartButton          waits for it, then clicks its middle
//     click 320 180                    base pixels of the 640 x 360 screen, from the lower left
//     right click 320 180
//     point at Title/StartButton       or at a place
//     drag 100 100 to 200 100
//     wheel -2
//     press Escape                     a key, by its name
//     hold LeftShift                   until it is released
//     release LeftShift
//     hold mouse                       its left button, where the pointer is
//     release mouse
//     type hello
//     screenshot title.png
//
// What doesn't come within MostSeconds fails the script, and with it the program.
#pragma once

#include "engine/math/Vector.h"

#include <functional>
#include <string>
#include <vector>

enum class PointerButton : int;
class World;

class Script
{
public:
    static constexpr double MostSeconds = 30; // of real time

    // Throws an error that names the line if a command isn't known.
    Script(std::string name, std::string_view text);

    std::function<void(const std::string& file)> Screenshot;

    // Once a frame, before the game takes its input. False: all is played. Throws what went wrong,
    // with the line.
    bool Step(World& world, double realSeconds);

private:
    using Words = std::vector<std::string>;
    enum class Answer { Done, NotYet };
    using Command = Answer (Script::*)(const Words& words, World& world);
    struct Line
    {
        int Number;
        Command Does;
        Words With;
    };
    struct Known;
    static const Known Commands[];

    Answer GoTo(const Words& words, World& world);
    Answer Wait(const Words& words, World& world);
    Answer WaitFor(const Words& words, World& world);
    Answer WaitForScene(const Words& words, World& world);
    Answer WaitUntilGone(const Words& words, World& world);
    Answer Click(const Words& words, World& world);
    Answer RightClick(const Words& words, World& world);
    Answer PointAt(const Words& words, World& world);
    Answer Drag(const Words& words, World& world);
    Answer Wheel(const Words& words, World& world);
    Answer Press(const Words& words, World& world);
    Answer Hold(const Words& words, World& world);
    Answer Release(const Words& words, World& world);
    Answer Type(const Words& words, World& world);
    Answer TakeScreenshot(const Words& words, World& world);

    Answer ClickWith(PointerButton button, const Words& words, World& world);
    void Feed(bool isPressed, const std::string& what) const;      // a key, or the mouse
    bool FindPlace(const Words& words, World& world, Vec2& pixel); // false: it isn't there yet

    std::string _name;
    std::vector<Line> _lines;
    std::size_t _next = 0;
    double _waited = 0;   // seconds for the present line
    int _stage = 0;       // of a command that takes several frames
    Vec2 _place;          // of the pointer
    std::string _missing; // what the present line waits for
};
