// Objects as authored: one JSON file each.
//
//     {
//         "extends": "Trap_Dart",                          another template, to begin with
//         "active": false,                                 if it is to be switched on by its maker
//         "components": { "Trap_Dart": { "damage": 9, "quiver": "Barrel/Quiver" } },
//         "children": { "Barrel": { "components": { ... } } }
//     }
#pragma once

#include "engine/core/Fields.h"
#include "engine/scene/Object.h"

// A template is read once, into a prototype that never wakes. Tooltips and previews ask it, and a
// spawn copies it.
class Template : public Living
{
public:
    static inline std::string Folder = "content/templates";

    // Reads the file when first asked for; none if there is no such file. A faulty one throws an
    // error that tells all its faults.
    static const Template* Find(std::string_view name);
    static const Template& Add(std::string_view name, std::string json);

    // The component T of the template that is named like it, or of the one given.
    template <class T> static const T* Get(std::string_view name = ClassName<T>())
    {
        const Template* found = Find(name);
        return found ? found->_prototype.GetComponent<T>() : nullptr;
    }

    // Makes a copy below the parent: all members are filled, then everything wakes, `init` goes to
    // the Init of its T, and it is switched on. None if the template has no T.
    template <class T, class... Args> T* Spawn(Object& parent, Args&&... init) const
    {
        if (!_prototype.GetComponent<T>())
            return nullptr;
        Object& made = Copy(parent);
        T* wanted = made.GetComponent<T>();
        if constexpr (sizeof...(init) > 0)
            wanted->Init(std::forward<Args>(init)...);
        SwitchOn(made);
        return wanted;
    }

private:
    explicit Template(std::string_view name) : _prototype(std::string(name), nullptr, nullptr) {}

    static void Build(Object& object, const Json& json, Reading& reading);
    static void Fill(Object& object, const Json& json, Reading& reading);
    static Component& ComponentOf(Object& object, const ComponentClass& known); // made if missing
    static Object& ChildOf(Object& object, std::string_view name);
    static void CopyTree(const Object& from, Object& to);
    static void CopyParts(const Object& from, Object& to, Copies& copies);
    static void CopyMembers(const Object& from, const Copies& copies);
    Object& Copy(Object& parent) const;
    static void SwitchOn(Object& made);

    Object _prototype;
    bool _isRead = false;
};

template <class T, class... Args> T* Spawn(std::string_view name, Object& parent, Args&&... init)
{
    const Template* found = Template::Find(name);
    return found ? found->Spawn<T>(parent, std::forward<Args>(init)...) : nullptr;
}

// Lets templates name a class of components. Stands in the source of that class.
#define COMPONENT(Type)                                                                            \
    [[maybe_unused]] static const bool Is##Type##Known =                                           \
        RegisterComponent(ComponentClass::Of<Type>(), FieldsOf<Type>)
bool RegisterComponent(ComponentClass& known, const Fields& (*fields)());

// ---------------------------------------------------------------------------------- references

Object* ReadTarget(const Json& json, Reading& reading);
void FailMissing(std::string_view component, Reading& reading);

// A Ref names a component or an object below the one that holds it, as "Barrel/Muzzle", or with "."
// one beside it.
template <class T> void Read(const Json& json, Ref<T>& ref, Reading& reading)
{
    Object* object = ReadTarget(json, reading);
    if constexpr (std::is_same_v<T, Object>)
        ref = object;
    else
        ref = object ? object->GetComponent<T>() : nullptr;
    if (object && !ref)
        FailMissing(ClassName<T>(), reading);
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
