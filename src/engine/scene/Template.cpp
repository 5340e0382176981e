#include "engine/scene/Template.h"

#include <fstream>
#include <iterator>

namespace
{
auto& Classes()
{
    static OrderedMap<std::string_view, ComponentClass*> classes;
    return classes;
}

auto& Templates()
{
    static OrderedMap<std::string, std::unique_ptr<Template>> templates;
    return templates;
}
} // namespace

bool RegisterComponent(ComponentClass& known, const Fields& (*fields)())
{
    known.GetFields = fields;
    Classes()[known.Name] = &known;
    return true;
}

const Template* Template::Find(std::string_view name)
{
    if (auto* found = Templates().Find(name))
        return found->get();
    std::ifstream file(Folder + "/" + std::string(name) + ".json", std::ios::binary);
    return file ? &Add(name, std::string(std::istreambuf_iterator(file), {})) : nullptr;
}

const Template& Template::Add(std::string_view name, std::string json)
{
    // Known before it is read, since templates may name each other.
    Template& added = *(Templates()[name] = std::unique_ptr<Template>(new Template(name)));
    Reading reading(std::string(name) + ".json");
    try
    {
        JsonDocument document(std::move(json));
        Build(added._prototype, document.Root(), reading);
        Fill(added._prototype, document.Root(), reading);
    }
    catch (const std::runtime_error& error)
    {
        reading.Fail(error.what());
    }
    added._isRead = true;
    if (reading.Errors().empty())
        return added;

    Templates().Remove(name);
    std::string all;
    for (const auto& error : reading.Errors())
        (all += all.empty() ? "" : "\n") += error;
    throw std::runtime_error(all);
}

// First everything is made that can be referred to ...
void Template::Build(Object& object, const Json& json, Reading& reading)
{
    if (!reading.Expect(json, Json::Type::Map))
        return;
    if (const Json* base = json.Find("extends"))
    {
        const Template* found = Find(base->Text());
        if (found && found->_isRead)
            CopyTree(found->_prototype, object);
        else
            reading.Fail(found ? "extends itself in a circle" : "extends an unknown template");
    }
    for (const Json& part : json)
    {
        if (part.Name() == "components")
            for (const Json& component : part)
            {
                Reading::Step step(reading, component.Name());
                if (auto* found = Classes().Find(component.Name()))
                    ComponentOf(object, **found);
                else
                    reading.FailUnknown("component", component.Name(), Classes().Keys());
            }
        else if (part.Name() == "children")
            for (const Json& child : part)
            {
                Reading::Step step(reading, child.Name());
                Build(ChildOf(object, child.Name()), child, reading);
            }
        else if (part.Name() != "extends" && part.Name() != "active")
            reading.FailUnknown("entry '" + std::string(part.Name()) + "'", part.Name(),
                                {"extends", "active", "components", "children"});
    }
}

// ... then the members are filled.
void Template::Fill(Object& object, const Json& json, Reading& reading)
{
    if (const Json* active = json.Find("active"))
        ::Read(*active, object._isActive, reading);
    if (const Json* components = json.Find("components"))
        for (const Json& component : *components)
            if (auto* found = Classes().Find(component.Name()))
            {
                Reading::Step step(reading, component.Name());
                Component& filled = ComponentOf(object, **found);
                if (dynamic_cast<void*>(&filled) != &filled)
                    reading.Fail("the base that is a component must stand first");
                reading.Holder = &object;
                (*found)->GetFields().Read(component, &filled, reading);
            }
    if (const Json* children = json.Find("children"))
        for (const Json& child : *children)
        {
            Reading::Step step(reading, child.Name());
            Fill(ChildOf(object, child.Name()), child, reading);
        }
}

Component& Template::ComponentOf(Object& object, const ComponentClass& known)
{
    for (auto& component : object._components)
        if (component->_class == &known)
            return *component;
    return object.AddComponent(known);
}

Object& Template::ChildOf(Object& object, std::string_view name)
{
    Object* found = object.FindChild(name);
    return found ? *found : object.AddChild(std::string(name));
}

void Template::CopyTree(const Object& from, Object& to)
{
    Copies copies;
    copies.Pairs.reserve(16);
    CopyParts(from, to, copies);
    CopyMembers(from, copies);
}

void Template::CopyParts(const Object& from, Object& to, Copies& copies)
{
    to._isActive = from._isActive;
    copies.Pairs.emplace_back(&from, &to);
    for (const auto& component : from._components)
        copies.Pairs.emplace_back(component.get(), &ComponentOf(to, *component->_class));
    for (const auto& child : from._children)
        CopyParts(*child, ChildOf(to, child->_name), copies);
}

void Template::CopyMembers(const Object& from, const Copies& copies)
{
    for (const auto& component : from._components)
        component->_class->GetFields().Copy(component.get(), copies.Of(component.get()), copies);
    for (const auto& child : from._children)
        CopyMembers(*child, copies);
}

Object& Template::Copy(Object& parent) const
{
    Object& made = parent.AddChild(_prototype._name);
    made._isBorn = false;
    CopyTree(_prototype, made);
    made.Wake();
    return made;
}

void Template::SwitchOn(Object& made)
{
    if (!made._parent->_isBorn)
        return; // comes on with its parent
    made.FinishBirth();
    made.Refresh();
}

// ---------------------------------------------------------------------------------- references

Object* ReadTarget(const Json& json, Reading& reading)
{
    if (json.Is(Json::Type::Null) || !reading.Expect(json, Json::Type::Text))
        return nullptr;
    auto* holder = static_cast<Object*>(reading.Holder);
    Object* found = json.Text() == "." ? holder : holder->FindChild(json.Text());
    if (!found)
        reading.Fail("there is no child '" + std::string(json.Text()) + "'");
    return found;
}

void FailMissing(std::string_view component, Reading& reading)
{
    reading.Fail("there is no " + std::string(component) + " on it");
}

void Read(const Json& json, Ref<const Template>& ref, Reading& reading)
{
    if (!reading.Expect(json, Json::Type::Text))
        return;
    ref = Template::Find(json.Text());
    if (!ref)
        reading.Fail("there is no template '" + std::string(json.Text()) + "'");
}
