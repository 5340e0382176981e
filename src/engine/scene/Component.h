// What objects are made of.
#pragma once

#include "engine/core/Enum.h"
#include "engine/math/Vector.h"
#include "engine/scene/Routine.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class Fields;
class Object;
class Transform;
struct ComponentClass;

// What follows the updates and routines of a step, in this order.
ENUM(StepPhase, Animators, Platforms, Field, Riders, Crowd, Count);

// The late part of a frame, in this order.
ENUM(LatePhase, Camera, Followers, Panels, Lights, Tooltips, Count);

// A part of an object, with its own behaviour. Members come from the object's template.
class Component : public Living
{
public:
    Component();
    ~Component() override;

    // Override what is needed; the last three cost nothing where they are not overridden. An error
    // thrown in one of them, or in Start, ends that call with a line in the log.
    virtual void Awake() {}     // once, inside the call that makes it, parents first
    virtual void OnEnable() {}  // whenever it is switched on, by itself or with its object
    virtual void OnDisable() {} // whenever it is switched off, so also before its end
    virtual void OnDestroy() {} // once, inside the call that ends it, if it was awake
    // Whenever its object or one above got another component or parent: what was sought there may
    // have another answer.
    virtual void OnFamilyChanged() {}
    virtual void Start() {}      // once, before its first update and before it is drawn
    virtual void Update() {}     // in every step; the battle takes several in a fast frame
    virtual void LateStep() {}   // in every step, after all updates and routines, in its phase
    virtual void LateUpdate() {} // once a frame, in its phase
    virtual StepPhase PhaseOfStep() const { return StepPhase::Animators; }
    virtual LatePhase Phase() const { return LatePhase::Followers; }

    static void Describe(Fields&) {}

    Object& GetObject() const { return *_object; }
    Transform& GetTransform() const;
    Vec2 Position() const; // in the world
    std::string_view ClassName() const;
    // Tells it from others of its class beside it.
    const std::string& Label() const { return _label; }

    bool IsEnabled() const { return _isEnabled; }
    bool IsOn() const { return _isOn; } // enabled, with its object and all parents
    void SetEnabled(bool isEnabled);
    void Destroy(); // this component alone

    // Runs the first stretch at once. On an object that is off or has ended, nothing starts.
    Running StartRoutine(Routine routine);
    void StopRoutine(Running routine);
    void StopRoutines();

private:
    friend class Object;
    friend class Template;
    friend class World;
    struct Started;

    void Wake();
    void Refresh(); // calls OnEnable or OnDisable when that has changed
    void StepRoutines(unsigned step);
    void Step(Started& routine);
    void RemoveEndedRoutines();

    Object* _object = nullptr;
    const ComponentClass* _class = nullptr;
    std::string _label;
    std::vector<std::unique_ptr<Started>> _routines;
    int _runningRoutines = 0;
    bool _isEnabled = true;
    bool _isAwake = false;
    bool _isOn = false;
    bool _isListed = false;
    bool _isListedForRoutines = false;
    bool _hasStarted = false;
};

// "Trap_Dart"
template <class T> constexpr std::string_view NameOfClass()
{
    std::string_view name = __PRETTY_FUNCTION__; // ends in "[with T = Trap_Dart; ...]"
    name.remove_prefix(name.find("T = ") + 4);
    name = name.substr(0, name.find_first_of(";]"));
    return name.substr(name.rfind(':') + 1);
}

// What the engine knows of a class of components. Its address identifies the class.
struct ComponentClass
{
    std::string_view Name;
    std::unique_ptr<Component> (*Make)();
    bool (*Includes)(const Component&); // whether that one is of this class or derived from it
    std::size_t Size;
    bool Updates, LateSteps, LateUpdates;
    const Fields& (*GetFields)() = nullptr; // known once the class is registered

    // An override may be protected; then it can't be named here, which tells as much.
#define OVERRIDES(Hook)                                                                            \
    !requires { requires std::is_same_v<decltype(&T::Hook), void (Component::*)()>; }
    template <class T> static constexpr bool HasUpdate = OVERRIDES(Update);
    template <class T> static constexpr bool HasLateStep = OVERRIDES(LateStep);
    template <class T> static constexpr bool HasLateUpdate = OVERRIDES(LateUpdate);
#undef OVERRIDES

    template <class T> static ComponentClass& Of()
    {
        static ComponentClass known{
            NameOfClass<T>(),
            []() -> std::unique_ptr<Component> { return std::make_unique<T>(); },
            [](const Component& one) { return dynamic_cast<const T*>(&one) != nullptr; },
            sizeof(T),
            HasUpdate<T>,
            HasLateStep<T>,
            HasLateUpdate<T>};
        return known;
    }
};
