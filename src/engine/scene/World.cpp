#include "engine/scene/World.h"

#include <algorithm>
#include <cmath>

World::World() : _battle{Object("Battle", nullptr, this)}, _screen{Object("Screen", nullptr, this)}
{
    Time::Real = Time::Game = Time::Battle = {};
}

World::~World()
{
    Battle().Destroy();
    Screen().Destroy();
}

void World::Frame(double realSeconds, double speed)
{
    // The small allowance keeps rounding from adding a step.
    const double gameSeconds = realSeconds * speed;
    const int steps = std::max(1, static_cast<int>(std::ceil(gameSeconds / LongestStep - 1e-3)));
    const auto advance = [](Clock& clock, double seconds) {
        clock.Now += seconds;
        clock.Delta = static_cast<float>(seconds);
    };

    ++_screen.Step;
    for (int i = 0; i < steps; ++i)
    {
        advance(Time::Real, realSeconds / steps);
        advance(Time::Game, gameSeconds / steps);
        advance(Time::Battle, IsBattleOn ? gameSeconds / steps : 0);
        ++_battle.Step;
        Update(_battle);
    }

    // From here on, the step is the whole frame.
    Time::Real.Delta = static_cast<float>(realSeconds);
    Time::Game.Delta = static_cast<float>(gameSeconds);
    Time::Battle.Delta = static_cast<float>(IsBattleOn ? gameSeconds : 0);
    Update(_screen);
    LateUpdate();
    Start();
    Drawing.Raise();
    RemoveEnded();
}

// Until none is left, as a Start may make others.
void World::Start()
{
    for (std::size_t i = 0; i < _starting.size(); ++i)
        if (_starting[i]->_isOn && !std::exchange(_starting[i]->_hasStarted, true))
            _starting[i]->Start();
    _starting.clear();
}

void World::Update(Group& group)
{
    Start();

    // What is made meanwhile waits for the next step.
    for (std::size_t i = 0, count = group.Updated.size(); i < count; ++i)
        if (group.Updated[i]->_isOn && group.Updated[i]->_hasStarted)
            group.Updated[i]->Update();

    for (std::size_t i = 0; i < group.WithRoutines.size(); ++i)
        group.WithRoutines[i]->StepRoutines(group.Step);
    std::erase_if(group.WithRoutines, [](Component* component) {
        component->_isListedForRoutines = !component->_routines.empty();
        return !component->_isListedForRoutines;
    });
}

void World::LateUpdate()
{
    for (auto& phase : _late)
    {
        Start();
        for (std::size_t i = 0; i < phase.size(); ++i)
            if (phase[i]->_isOn && phase[i]->_hasStarted)
                phase[i]->LateUpdate();
    }
}

World::Group& World::GroupOf(const Component& component)
{
    const Object* root = component._object;
    while (root->_parent)
        root = root->_parent;
    return root == &_battle.Root ? _battle : _screen;
}

// Called whenever a component is switched on. It keeps its first place in the lists until it ends,
// so that switching never changes the order.
void World::Join(Component& component)
{
    if (!component._hasStarted)
        _starting.push_back(&component);
    if (std::exchange(component._isListed, true))
        return;
    if (component._class->Updates)
        GroupOf(component).Updated.push_back(&component);
    if (component._class->LateUpdates)
        _late[static_cast<std::size_t>(component.Phase())].push_back(&component);
}

unsigned World::JoinRoutines(Component& component)
{
    Group& group = GroupOf(component);
    if (!std::exchange(component._isListedForRoutines, true))
        group.WithRoutines.push_back(&component);
    return group.Step;
}

void World::RemoveEnded()
{
    if (_ended.empty())
        return;

    const auto hasEnded = [](Component* component) { return !component->IsLiving(); };
    for (Group* group : {&_battle, &_screen})
    {
        std::erase_if(group->Updated, hasEnded);
        std::erase_if(group->WithRoutines, hasEnded);
    }
    for (auto& phase : _late)
        std::erase_if(phase, hasEnded);
    std::erase_if(_starting, hasEnded);

    // All are taken out of their parents before the first is destroyed, as one may hold another.
    std::vector<std::unique_ptr<Object>> removed;
    for (Object* ended : std::exchange(_ended, {}))
    {
        if (!ended->_parent)
            continue;
        auto& siblings = ended->_parent->_children;
        for (auto& sibling : siblings)
            if (!sibling->IsLiving())
            {
                sibling->_parent = nullptr;
                removed.push_back(std::move(sibling));
            }
        std::erase(siblings, nullptr);
    }
}
