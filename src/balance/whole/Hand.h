// A player's hand and eyes in the real game. All it does goes through mouse and keys, and takes the
// time that it takes.
#pragma once

#include "engine/program/Program.h"

#include <stdexcept>

class HitArea;
class UIItem;

class Hand
{
public:
    explicit Hand(Program& game) : _game(game) {}

    void Wait(double seconds, double frame = Options::FixedFrame);
    void Play(const std::string& script); // throws what doesn't come

    Object* Find(std::string_view path) const { return _game.GetWorld().Find(path); } // or none
    template <class T> T& The(std::string_view path) const // throws if it isn't there
    {
        const Object* found = Find(path);
        T* part = found ? found->GetComponent<T>() : nullptr;
        if (!part)
            throw std::runtime_error(std::string(path) + " isn't there");
        return *part;
    }

    // False: it isn't there, can't be pressed, or something else lies on it.
    bool Click(std::string_view path);
    bool Click(const UIItem& item);
    void ClickAt(Vec2 pixel);

    struct Pause
    {
        double Seconds = 0; // of the processor's time, in one frame
        std::string Scene;
    };
    const Pause& LongestPause() const { return _longest; }

private:
    // Few frames are drawn, as that takes longer than all else, but enough to miss what isn't
    // there.
    static constexpr long FramesPerPicture = 600;
    void Frame(double seconds);
    std::optional<Vec2> FindPlaceOn(const UIItem& item) const;

    Program& _game;
    long _frames = 0;
    Pause _longest;
};
