#include "engine/scene/World.h"

#include "engine/core/Log.h"
#include "engine/scene/Template.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace
{
// An error ends the call, not the frame.
template <class F> void Guarded(const Component& component, const char* hook, F call)
{
    try
    {
        call();
    }
    catch (const std::exception& error)
    {
        LogError("[{}] {} ended by an error: {}", component.ClassName(), hook, error.what());
    }
}
} // namespace

World::World()
    : _battle{Object("Battle", nullptr, this)}, _screen{Object("Screen", nullptr, this)},
      _lasting("Lasting", nullptr, this)
{
    Time::Real = Time::Game = Time::Battle = {};
    Battle()._isOfBattle = true;
    _all.push_back(this);
    NameOfReference = NameReference;
}

World::~World()
{
    Battle().Destroy();
    Screen().Destroy();
    Lasting().Destroy();
    std::erase(_all, this);
}

// "the reference 'muzzle' of Battle/Traps/Trap_Dart (Trap_Dart)"
std::string World::NameReference(const void* reference)
{
    for (World* world : _all)
        for (const Object* root : {&world->Battle(), &world->Screen(), &world->Lasting()})
            for (const Component* one : root->GetAllInChildren<Component>(Object::Whose::All))
            {
                const std::ptrdiff_t place =
                    static_cast<const char*>(reference) -
                    static_cast<const char*>(dynamic_cast<const void*>(one));
                if (place < 0 || place >= static_cast<std::ptrdiff_t>(one->_class->Size))
                    continue;
                const std::string_view name =
                    one->_class->GetFields ? one->_class->GetFields().NameAt(place) : "";
                return fmt::format("the reference {}of {} ({})",
                                   name.empty() ? "" : fmt::format("'{}' ", name),
                                   one->GetObject().Path(), one->ClassName());
            }
    return {};
}

void World::Frame(double realSeconds)
{
    realSeconds = std::min(realSeconds, LongestFrame);
    ++Time::Frame;
    Time::Real.Delta = static_cast<float>(realSeconds); // for which hands have moved
    FrameBeginning.Raise();

    // The small allowance keeps rounding from adding a step.
    const double gameSeconds = realSeconds * Speed;
    const int steps = std::max(1, static_cast<int>(std::ceil(gameSeconds / LongestStep - 1e-3)));
    const auto advance = [](Clock& clock, double seconds) {
        clock.Now += seconds;
        clock.Delta = static_cast<float>(seconds);
    };

    for (int i = 0; i < steps; ++i)
    {
        advance(Time::Real, realSeconds / steps);
        advance(Time::Game, gameSeconds / steps);
        advance(Time::Battle, IsBattleOn ? gameSeconds / steps : 0);
        ++_battle.Step;
        Start(); // what is new hits nobody before it is ready
        BodiesMoving.Raise();
        Step(_battle);
    }

    // From here on, the step is the whole frame.
    Time::Real.Delta = static_cast<float>(realSeconds);
    Time::Game.Delta = static_cast<float>(gameSeconds);
    Time::Battle.Delta = static_cast<float>(IsBattleOn ? gameSeconds : 0);
    ++_screen.Step;
    Step(_screen);
    LateUpdate();
    Start();
    if (IsSeen)
        Drawing.Raise();
    FrameEnding.Raise();
    RemoveEnded();
    if (IsChangingScene())
        EnterNextScene();
}

// Until none is left, as a Start may make others.
void World::Start()
{
    for (std::size_t i = 0; i < _starting.size(); ++i)
        if (Component* one = _starting[i]; one->_isOn && !std::exchange(one->_hasStarted, true))
            Guarded(*one, "Start", [one] { one->Start(); });
    _starting.clear();
}

void World::Step(Group& group)
{
    Start();

    // What is made meanwhile waits for the next step.
    for (std::size_t i = 0, count = group.Updated.size(); i < count; ++i)
        if (Component* one = group.Updated[i]; one->_isOn && one->_hasStarted)
            Guarded(*one, "Update", [one] { one->Update(); });

    for (std::size_t i = 0; i < group.WithRoutines.size(); ++i)
        group.WithRoutines[i]->StepRoutines(group.Step);
    std::erase_if(group.WithRoutines, [](Component* component) {
        component->_isListedForRoutines = !component->_routines.empty();
        return !component->_isListedForRoutines;
    });

    for (auto& phase : group.LateStepped)
        for (std::size_t i = 0; i < phase.size(); ++i)
            if (Component* one = phase[i]; one->_isOn && one->_hasStarted)
                Guarded(*one, "LateStep", [one] { one->LateStep(); });
}

void World::LateUpdate()
{
    for (auto& phase : _late)
    {
        Start();
        for (std::size_t i = 0; i < phase.size(); ++i)
            if (Component* one = phase[i]; one->_isOn && one->_hasStarted)
                Guarded(*one, "LateUpdate", [one] { one->LateUpdate(); });
    }
}

// --------------------------------------------------------------------------------------- lists

World::Group& World::GroupOf(const Component& component)
{
    return component._object->_isOfBattle ? _battle : _screen;
}

// Called whenever a component is switched on. It keeps its first place in the lists until it ends,
// so that switching never changes the order.
void World::Join(Component& component)
{
    if (!component._hasStarted)
        _starting.push_back(&component);
    if (std::exchange(component._isListed, true))
        return;
    Group& group = GroupOf(component);
    if (component._class->Updates)
        group.Updated.push_back(&component);
    if (component._class->LateSteps)
        group.LateStepped[static_cast<std::size_t>(component.PhaseOfStep())].push_back(&component);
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
    if (_ended.empty() && _withEndedParts.empty())
        return;

    const auto hasEnded = [](Component* component) { return !component->IsLiving(); };
    for (Group* group : {&_battle, &_screen})
    {
        std::erase_if(group->Updated, hasEnded);
        std::erase_if(group->WithRoutines, hasEnded);
        for (auto& phase : group->LateStepped)
            std::erase_if(phase, hasEnded);
    }
    for (auto& phase : _late)
        std::erase_if(phase, hasEnded);
    std::erase_if(_starting, hasEnded);

    // All are taken out before the first is destroyed, as one may look at another or hold it. Parts
    // go before objects.
    std::vector<std::unique_ptr<Object>> removed;
    std::vector<std::unique_ptr<Component>> parts;
    for (Object* object : std::exchange(_withEndedParts, {}))
    {
        for (auto& component : object->_components)
            if (!component->IsLiving())
                parts.push_back(std::move(component));
        std::erase(object->_components, nullptr);
    }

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

Object* World::Find(std::string_view path)
{
    const auto search = [path](auto& self, Object& below) -> Object* {
        for (std::size_t i = 0; i < below.ChildCount(); ++i)
        {
            Object& child = below.Child(i);
            if (!child.IsLiving() || !child.IsSelfActive())
                continue;
            if (path.starts_with(child.Name()))
            {
                auto rest = path.substr(child.Name().size());
                if (rest.empty())
                    return &child;
                Object* found = rest[0] == '/' ? child.FindChild(rest.substr(1)) : nullptr;
                if (found && found->IsActive())
                    return found;
            }
            if (Object* found = self(self, child))
                return found;
        }
        return nullptr;
    };
    for (Object* root : {&Screen(), &Battle(), &Lasting()})
        if (Object* found = search(search, *root))
            return found;
    return nullptr;
}

// -------------------------------------------------------------------------------------- scenes

void World::ChangeScene(std::string_view name)
{
    if (!IsChangingScene())
        _nextScene = name;
}

void World::EnterNextScene()
{
    const std::string name = _nextScene;
    const Template* scene = nullptr;
    try
    {
        scene = Template::Find(name);
        if (!scene)
            LogError("[World] there is no scene '{}'", name);
    }
    catch (const std::runtime_error& error)
    {
        LogError("[World] the scene '{}' is faulty:\n{}", name, error.what());
    }
    if (!scene)
        return _nextScene.clear();

    SceneEnding.Raise();
    for (Object* root : {&Battle(), &Screen()})
        for (std::size_t i = 0; i < root->ChildCount(); ++i)
            root->Child(i).Destroy();
    RemoveEnded();

    IsBattleOn = false;
    // The later it is, the more is rounded: a battle shall be the same as if it were the first.
    Time::Game = Time::Battle = {};
    _sceneName = std::exchange(_nextScene, {}); // the new scene may ask for another one
    scene->Populate({&Battle(), &Screen(), &Lasting()});
}
