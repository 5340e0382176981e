// A player among windows: he answers what comes up, opens what he wants, tries what he finds, and
// leaves each by the back key. What has no way out is an error.
#pragma once

#include "balance/whole/Hand.h"
#include "engine/math/Random.h"

#include <functional>
#include <vector>

class Guest
{
public:
    Guest(Program& game, int seed) : TheHand(game), Taste(seed), _game(game) {}

    Hand TheHand;
    Random Taste; // for all that he does by lot

    ::World& World() const { return _game.GetWorld(); }
    bool Shows(std::string_view path) const { return TheHand.Find(path); }
    template <class T> std::vector<T*> All(std::string_view path) const // active ones below that
    {
        const Object* found = TheHand.Find(path);
        return found ? found->GetAllInChildren<T>() : std::vector<T*>();
    }

    // ------------------------------------------------------------------------ what comes up

    // Where this can be seen, he does that.
    void Prompt(std::string sign, std::function<void()> answer)
    {
        _prompts.emplace_back(std::move(sign), std::move(answer));
    }
    bool Attend(); // one thing that wants an answer; false: nothing does
    // Until he is free to do what he likes. False: it has led him into another scene.
    bool AttendAll();

    // ------------------------------------------------------------------- what he opens himself

    bool Open(std::string_view button, const std::string& window); // false: there is no way now
    bool TurnTo(const std::string& page); // of that window; false: it has none now
    void Close();
    const UIItem* FindThing(); // to try in the uppermost window, by lot; none: there is nothing
    void LookAround();         // opens something by lot, and tries what there is
    const std::vector<std::string>& Trail() const { return _trail; } // what he has tried there

private:
    bool Answer(std::string_view sign, const std::string& answer); // false: it can't be seen
    void Leave(const Object& window);
    void TryThings();
    const Object* TopWindow() const;

    Program& _game;
    std::vector<std::pair<std::string, std::function<void()>>> _prompts;
    std::string _busyWith; // the window that he has opened
    std::vector<std::string> _trail;
};
