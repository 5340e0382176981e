// Objects as authored: one JSON file each.
//
//     {
//         "extends": "Trap_Dart",                        another template, to begin with
//         "at": [12, -4], "depth": -0.1, "turn": 90,     seen from the parent; any may miss
//         "scale": [1, 1], "layer": 15, "tag": "Door",
//         "active": false,                               if its maker is to switch it on
//         "components": {
//             "Trap_Dart": { "damage": 9, "quiver": "Barrel/Quiver" },
//             "BoxCollider": { ... }, "BoxCollider#Head": { ... }
//         },
//         "children": { "Barrel": { "components": { ... } }, "Barrel/Muzzle": { ... } }
//     }
//
// A kind extends its family's template: a class derived from one that stands there takes its place,
// with what its members were given. Whoever names no layer stands on his parent's.
//
// Places, and the lengths of what is seen, are sprite pixels. What the rules reckon with, as ranges
// and colliders, is given in units of the world.
//
// Files lie anywhere below the folders, and are known by their names alone.
#pragma once

#include "engine/core/Fields.h"
#include "engine/scene/Object.h"

#include <array>

// A template is read once, into a prototype that never wakes. Tooltips and previews ask it, and a
// spawn copies it.
class Template : public Living
{
public:
    // Where files are sought; what was read before is forgotten.
    static void SetFolders(std::vector<std::string> folders);

    // Reads the file when first asked for; none if there is no such file. A faulty one throws an
    // error that tells all its faults.
    static const Template* Find(std::string_view name);
    static const Template* Need(std::string_view name); // a missing one is noted
    // The same, but read when it is first used, since templates may name each other.
    static const Template* Named(std::string_view name);
    static const Template& Add(std::string_view name, std::string json);
    // In the order of the alphabet; of all folders, or of one.
    static std::vector<std::string> Names(std::string_view folder = {});

    const std::string& Name() const { return _prototype.Name(); }

    // The component T of the template that is named like it, or of the one given.
    template <class T> static const T* Get(std::string_view name = NameOfClass<T>())
    {
        const Template* found = Find(name);
        return found ? found->_prototype.GetComponent<T>() : nullptr;
    }
    const Object& Prototype() const;

    // Makes a copy below the parent: all members are filled, then everything wakes, `init` goes to
    // the Init of its T, and it is switched on. None if the template has no T.
    template <class T, class... Args> T* Spawn(Object& parent, Args&&... init) const
    {
        return Make<T>(Prototype(), parent, nullptr, std::forward<Args>(init)...);
    }
    // The same, at a place in the world.
    template <class T, class... Args> T* SpawnAt(Vec2 place, Object& parent, Args&&... init) const
    {
        return Make<T>(Prototype(), parent, &place, std::forward<Args>(init)...);
    }

    // Another one like this living thing, as it stands now: described members, place, children.
    // What its maker told it must be told again.
    template <class T, class... Args>
    static T* Copy(const T& original, Object& parent, Args&&... init)
    {
        return Make<T>(original.GetObject(), parent, nullptr, std::forward<Args>(init)...);
    }

    // Copies each child to the root that is named like it. All of them wake before the first
    // starts.
    void Populate(const std::array<Object*, 3>& roots) const;

private:
    explicit Template(std::string_view name) : _prototype(std::string(name), nullptr, nullptr) {}

    template <class T, class... Args>
    static T* Make(const Object& original, Object& parent, const Vec2* place, Args&&... init)
    {
        if (!original.GetComponent<T>())
            return nullptr;
        Object& made = CopyBelow(original, parent, place);
        try
        {
            made.Wake();
            T* wanted = made.GetComponent<T>(); // none: it has ended itself
            if constexpr (sizeof...(init) > 0)
                if (wanted)
                    wanted->Init(std::forward<Args>(init)...);
            SwitchOn(made);
            return wanted;
        }
        catch (...)
        {
            made.Destroy(); // nothing half-made stays behind
            throw;
        }
    }

    static void Build(Object& object, const Json& json, Reading& reading);
    static void Fill(Object& object, const Json& json, Reading& reading);
    static void FillPlace(Object& object, const Json& json, Reading& reading);
    static Component* FindPart(Object& object, const ComponentClass& known, std::string_view label,
                               std::size_t count); // among the first so many
    // Made if missing. The first so many are inherited: a derived class takes their place.
    static Component& ComponentOf(Object& object, const ComponentClass& known,
                                  std::string_view label, std::size_t inherited);
    static void Replace(Object& object, std::size_t place, Component& successor);
    static Object* ChildOf(Object& object, std::string_view path); // made if its parent is there
    static void CopyTree(const Object& from, Object& to);
    static void CopyParts(const Object& from, Object& to, Copies& copies);
    static void CopyMembers(const Copies& copies);
    static Object& CopyBelow(const Object& original, Object& parent, const Vec2* place);
    static void SwitchOn(Object& made);

    Object _prototype;
    enum class State { Unread, BeingRead, Read } _state = State::Unread;
};

template <class T, class... Args> T* Spawn(std::string_view name, Object& parent, Args&&... init)
{
    const Template* found = Template::Need(name);
    return found ? found->Spawn<T>(parent, std::forward<Args>(init)...) : nullptr;
}
template <class T, class... Args>
T* SpawnAt(std::string_view name, Vec2 place, Object& parent, Args&&... init)
{
    const Template* found = Template::Need(name);
    return found ? found->SpawnAt<T>(place, parent, std::forward<Args>(init)...) : nullptr;
}

// Lets templates name a class of components. Stands in the source of that class, and describes its
// members along with it, each under its own name ("_rows" and "Rows" are "rows" in files):
//
//     COMPONENT(StageList, UIWindow, _rows, _title);
//
// Who needs another name or a length writes `Describe` by hand, and COMPONENT(StageList).
#define COMPONENT(Type, ...)                                                                       \
    __VA_OPT__(DESCRIPTION(Type, __VA_ARGS__))                                                     \
    [[maybe_unused]] static const bool Is##Type##Known =                                           \
        RegisterComponent(ComponentClass::Of<Type>(), FieldsOf<Type>)
bool RegisterComponent(ComponentClass& known, const Fields& (*fields)());

// ---------------------------------------------------------------------------------- references

// What a reference names: an object, and perhaps one of several components of one class.
struct Target
{
    Object* Found = nullptr;
    std::string_view Label;
};
Target ReadTarget(const Json& json, Reading& reading);
void FailMissing(std::string_view component, Reading& reading);

// A Ref names a component or an object below the one that holds it, as "Barrel/Muzzle" or
// "Barrel#Head", or with "." one beside it.
template <class T> void Read(const Json& json, Ref<T>& ref, Reading& reading)
{
    const Target target = ReadTarget(json, reading);
    if constexpr (std::is_same_v<T, Object>)
        ref = target.Found;
    else
        ref = target.Found ? target.Found->GetComponent<T>(target.Label) : nullptr;
    if (target.Found && !ref)
        FailMissing(NameOfClass<T>(), reading);
}
template <class T> void Write(const Ref<T>&, JsonWriter& json) { json.Null(); }
template <class T> void Relink(Ref<T>& ref, const Copies& copies)
{
    if (Living* copy = ref ? copies.Of(dynamic_cast<const Living*>(ref.Get())) : nullptr)
        ref = dynamic_cast<T*>(copy);
}

// A Ref to a template names another file.
void Read(const Json& json, Ref<const Template>& ref, Reading& reading);
inline void Relink(Ref<const Template>&, const Copies&) {}
