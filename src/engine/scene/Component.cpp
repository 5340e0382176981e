#include "engine/scene/Component.h"

#include "engine/core/Log.h"
#include "engine/scene/World.h"

struct Component::Started
{
    Routine Body;
    Life Id;
    unsigned Since; // the step it was started in
};

Component::Component() = default;
Component::~Component() = default;

Transform& Component::GetTransform() const { return _object->GetTransform(); }
Vec2 Component::Position() const { return _object->GetTransform().Position(); }
std::string_view Component::ClassName() const { return _class->Name; }

void Component::SetEnabled(bool isEnabled)
{
    _isEnabled = isEnabled;
    Refresh();
}

void Component::Wake()
{
    if (IsLiving() && !std::exchange(_isAwake, true))
        Awake();
}

void Component::Refresh()
{
    bool isOn = _isEnabled && IsLiving() && _object->_isBorn && _object->IsActive();
    if (isOn == _isOn)
        return;
    _isOn = isOn;
    if (isOn)
    {
        _object->_world->Join(*this);
        OnEnable();
    }
    else
        OnDisable();
}

void Component::Destroy()
{
    if (!IsLiving())
        return;
    EndLife();
    Refresh();
    StopRoutines();
    if (_isAwake)
        OnDestroy();
    if (_object->IsLiving()) // else it goes with its object
        _object->_world->_withEndedParts.push_back(_object);
}

// ------------------------------------------------------------------------------------ routines

Running Component::StartRoutine(Routine routine)
{
    Component& owner = routine.Owner();
    if (&owner != this)
        return owner.StartRoutine(std::move(routine));
    if (!IsLiving() || !_object->_world || !_object->IsActive())
        return {};

    auto step = _object->_world->JoinRoutines(*this);
    _routines.push_back(
        std::make_unique<Started>(Started{std::move(routine), Life::Begin(), step}));
    Running running(_routines.back()->Id);
    Step(*_routines.back());
    RemoveEndedRoutines();
    return running;
}

void Component::StopRoutine(Running routine)
{
    for (auto& started : _routines)
        if (Running(started->Id) == routine)
            started->Id.End();
    RemoveEndedRoutines();
}

void Component::StopRoutines()
{
    for (auto& started : _routines)
        started->Id.End();
    RemoveEndedRoutines();
}

void Component::StepRoutines(unsigned step)
{
    // By number, as they may start others. Those have run their first stretch in this step.
    for (std::size_t i = 0; i < _routines.size(); ++i)
        if (_routines[i]->Since != step)
            Step(*_routines[i]);
    RemoveEndedRoutines();
}

void Component::Step(Started& routine)
{
    if (!routine.Id.Lasts())
        return;
    ++_runningRoutines;
    if (!routine.Body.Step())
    {
        routine.Id.End();
        try
        {
            if (auto error = routine.Body.Error())
                std::rethrow_exception(error);
        }
        catch (const std::exception& error)
        {
            LogError("[{}] a routine ended by an error: {}", _class->Name, error.what());
        }
    }
    --_runningRoutines;
}

// Destroys what has ended, unless control is still inside a routine of this component. They are
// taken out first, since their locals may call back.
void Component::RemoveEndedRoutines()
{
    if (_runningRoutines)
        return;
    std::vector<std::unique_ptr<Started>> ended;
    for (auto& started : _routines)
        if (!started->Id.Lasts())
            ended.push_back(std::move(started));
    if (!ended.empty())
        std::erase(_routines, nullptr);
}
