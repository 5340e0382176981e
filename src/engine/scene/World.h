// Everything that lives, and the order in which a frame runs.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Object.h"

#include <array>

class World
{
public:
    static constexpr double LongestStep = 0.02; // seconds of game time

    World();
    ~World();

    // Whatever stands below Battle is updated in every step of the battle, whatever stands below
    // Screen once a frame.
    Object& Battle() { return _battle.Root; }
    Object& Screen() { return _screen.Root; }

    // Runs one frame. Its game time is divided into equal steps, none longer than LongestStep.
    void Frame(double realSeconds, double speed = 1);

    bool IsBattleOn = false; // whether the battle's clock runs
    Event<> Drawing;         // everything stands where it is to be seen

private:
    friend class Component;
    friend class Object;

    struct Group
    {
        Object Root;
        std::vector<Component*> Updated = {}, WithRoutines = {};
        unsigned Step = 0;
    };

    Group& GroupOf(const Component& component);
    void Join(Component& component);
    unsigned JoinRoutines(Component& component); // returns the present step

    void Start();
    void Update(Group& group);
    void LateUpdate();
    void RemoveEnded();

    Group _battle, _screen;
    std::vector<Component*> _starting;
    std::array<std::vector<Component*>, static_cast<int>(LatePhase::Count)> _late;
    std::vector<Object*> _ended;
};
