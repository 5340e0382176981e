#include "engine/scene/Template.h"

#include "engine/core/Contains.h"
#include "engine/core/Log.h"
#include "engine/core/Missing.h"
#include "engine/storage/Files.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <map>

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

// The files by name; listed when the first is asked for.
class TemplateFiles
{
public:
    static inline std::vector<std::string> Folders;

    static const std::map<std::string, std::filesystem::path, std::less<>>& All()
    {
        if (!_isListed)
            List();
        return _files;
    }
    static void Forget()
    {
        _files.clear();
        _isListed = false;
    }

private:
    static void List()
    {
        namespace fs = std::filesystem;
        _isListed = true;
        for (const auto& folder : Folders)
        {
            std::error_code missing;
            for (const auto& entry : fs::recursive_directory_iterator(folder, missing))
                if (entry.path().extension() == ".json")
                    if (auto [place, isNew] = _files.emplace(entry.path().stem(), entry.path());
                        !isNew)
                        LogError("[Template] two files have one name: {} and {}",
                                 place->second.string(), entry.path().string());
        }
    }

    static inline std::map<std::string, std::filesystem::path, std::less<>> _files;
    static inline bool _isListed = false;
};

// "BoxCollider#Head": the class, and what tells it from others of its class.
std::pair<std::string_view, std::string_view> ClassAndLabel(std::string_view name)
{
    auto mark = name.find('#');
    return {name.substr(0, mark), mark == name.npos ? std::string_view{} : name.substr(mark + 1)};
}
} // namespace

bool RegisterComponent(ComponentClass& known, const Fields& (*fields)())
{
    known.GetFields = fields;
    Classes()[known.Name] = &known;
    return true;
}

void Template::SetFolders(std::vector<std::string> folders)
{
    Templates().Clear();
    TemplateFiles::Folders = std::move(folders);
    TemplateFiles::Forget();
}

const Template* Template::Find(std::string_view name)
{
    const Template* found = Named(name);
    if (found && found->_state == State::Unread)
        Add(name, Files::Read(TemplateFiles::All().find(name)->second));
    return found;
}

const Template* Template::Named(std::string_view name)
{
    if (auto* known = Templates().Find(name))
        return known->get();
    if (!TemplateFiles::All().contains(name))
        return nullptr;
    return (Templates()[name] = std::unique_ptr<Template>(new Template(name))).get();
}

const Object& Template::Prototype() const
{
    if (_state == State::Unread)
        Find(Name());
    return _prototype;
}

const Template* Template::Need(std::string_view name)
{
    const Template* found = Find(name);
    if (!found)
        Missing::Note("template", name);
    return found;
}

std::vector<std::string> Template::Names(std::string_view folder)
{
    std::vector<std::string> names;
    for (const auto& [name, path] : TemplateFiles::All())
        if (folder.empty() || path.parent_path().filename() == folder)
            names.push_back(name);
    return names;
}

const Template& Template::Add(std::string_view name, std::string json)
{
    auto& place = Templates()[name];
    if (!place || place->_state != State::Unread)
        place.reset(new Template(name));
    Template& added = *place;
    added._state = State::BeingRead;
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
    added._state = State::Read;
    if (!reading.Errors().empty())
        Templates().Remove(name);
    reading.ThrowErrors();
    return added;
}

// First everything is made that can be referred to ...
void Template::Build(Object& object, const Json& json, Reading& reading)
{
    static constexpr std::string_view Entries[] = {"extends",    "at",      "depth", "turn",
                                                   "scale",      "layer",   "tag",   "active",
                                                   "components", "children"};
    if (!reading.Expect(json, Json::Type::Map))
        return;
    if (const Json* base = json.Find("extends"))
    {
        const Template* found = Find(base->Text());
        if (found && found->_state == State::Read)
            CopyTree(found->_prototype, object);
        else
            reading.Fail(found ? "extends itself in a circle" : "extends an unknown template");
    }
    const std::size_t inherited = object._components.size();
    for (const Json& part : json)
    {
        if (part.Name() == "components")
            for (const Json& component : part)
            {
                Reading::Step step(reading, component.Name());
                auto [name, label] = ClassAndLabel(component.Name());
                if (auto* found = Classes().Find(name))
                    ComponentOf(object, **found, label, inherited);
                else
                    reading.FailUnknown("component", name, Classes().Keys());
            }
        else if (part.Name() == "children")
            for (const Json& child : part)
            {
                Reading::Step step(reading, child.Name());
                if (Object* found = ChildOf(object, child.Name()))
                    Build(*found, child, reading);
                else
                    reading.Fail("has no parent");
            }
        else if (!Contains(Entries, part.Name()))
            reading.FailUnknown("entry '" + std::string(part.Name()) + "'", part.Name(),
                                {std::begin(Entries), std::end(Entries)});
    }
}

// ... then the members are filled.
void Template::Fill(Object& object, const Json& json, Reading& reading)
{
    FillPlace(object, json, reading);
    if (const Json* components = json.Find("components"))
        for (const Json& component : *components)
            if (auto [name, label] = ClassAndLabel(component.Name());
                auto* found = Classes().Find(name))
            {
                Reading::Step step(reading, component.Name());
                Component& filled = *FindPart(object, **found, label, object._components.size());
                if (dynamic_cast<void*>(&filled) != &filled)
                    reading.Fail("the base that is a component must stand first");
                reading.Holder = &object;
                (*found)->GetFields().Read(component, &filled, reading);
            }
    if (const Json* children = json.Find("children"))
        for (const Json& child : *children)
        {
            Reading::Step step(reading, child.Name());
            if (Object* found = ChildOf(object, child.Name()))
                Fill(*found, child, reading);
        }
}

void Template::FillPlace(Object& object, const Json& json, Reading& reading)
{
    const auto read = [&](std::string_view name, auto value, auto set) {
        if (const Json* member = json.Find(name))
        {
            Reading::Step step(reading, name);
            ::Read(*member, value, reading);
            set(value);
        }
    };
    Transform& place = object._transform;
    read("at", Vec2{}, [&](Vec2 at) { place.SetLocalPosition(at / PixelsPerUnit); });
    read("depth", 0.f, [&](float depth) { place.SetLocalDepth(depth); });
    read("turn", 0.f, [&](float degrees) { place.SetLocalRotation(degrees); });
    read("scale", Vec2{}, [&](Vec2 scale) { place.SetLocalScale(scale); });
    read("tag", std::string(), [&](std::string tag) { object._tag = std::move(tag); });
    read("active", true, [&](bool isActive) { object._isActive = isActive; });
    read("layer", 0, [&](int layer) {
        if (layer < 0 || layer > 31)
            reading.Fail("a layer is a number from 0 to 31");
        else
            object._layer = layer;
    });
}

// The one of just this class, or else one derived from it.
Component* Template::FindPart(Object& object, const ComponentClass& known, std::string_view label,
                              std::size_t count)
{
    for (auto& component : object._components)
        if (component->_class == &known && component->_label == label)
            return component.get();
    for (std::size_t i = 0; i < count; ++i)
        if (Component& one = *object._components[i]; one._label == label && known.Includes(one))
            return &one;
    return nullptr;
}

Component& Template::ComponentOf(Object& object, const ComponentClass& known,
                                 std::string_view label, std::size_t inherited)
{
    if (Component* found = FindPart(object, known, label, inherited))
        return *found;
    Component& made = object.AddComponent(known, label);
    for (std::size_t i = 0; i < inherited; ++i)
        if (const Component& one = *object._components[i];
            one._label == label && one._class->Includes(made))
        {
            Replace(object, i, made);
            break;
        }
    return made;
}

// The successor, last so far, takes over place, members, and whoever refers to the one before.
void Template::Replace(Object& object, std::size_t place, Component& successor)
{
    std::swap(object._components[place], object._components.back());
    const std::unique_ptr<Component> before = std::move(object._components.back());
    object._components.pop_back();
    successor._isEnabled = before->_isEnabled;
    before->_class->GetFields().Copy(before.get(), &successor, {});

    Copies copies;
    copies.Pairs.emplace_back(before.get(), &successor);
    const Object* root = &object;
    while (root->_parent)
        root = root->_parent;
    for (Component* one : root->GetAllInChildren<Component>(Object::Whose::All))
        one->_class->GetFields().Copy(one, one, copies); // onto itself: only references change
}

Object* Template::ChildOf(Object& object, std::string_view path)
{
    if (Object* found = object.FindChild(path))
        return found;
    const auto slash = path.rfind('/');
    Object* parent = slash == path.npos ? &object : object.FindChild(path.substr(0, slash));
    return parent ? &parent->AddChild(std::string(path.substr(slash + 1))) : nullptr;
}

void Template::CopyTree(const Object& from, Object& to)
{
    Copies copies;
    copies.Pairs.reserve(16);
    CopyParts(from, to, copies);
    CopyMembers(copies);
}

void Template::CopyParts(const Object& from, Object& to, Copies& copies)
{
    // What is new may have several parts of one name, as the rows of a list.
    const std::size_t inherited = to._components.size();
    const bool mayMerge = inherited > 0 || !to._children.empty();
    to._isActive = from._isActive;
    to._tag = from._tag;
    if (from._layer != Object::LayerOfParent)
        to._layer = from._layer;
    to._transform.PlaceLike(from._transform);

    copies.Pairs.emplace_back(&from, &to);
    for (const auto& component : from._components)
        if (component->IsLiving())
        {
            const ComponentClass& kind = *component->_class;
            Component& copy = mayMerge ? ComponentOf(to, kind, component->_label, inherited)
                                       : to.AddComponent(kind, component->_label);
            copy._isEnabled = component->_isEnabled;
            copies.Pairs.emplace_back(component.get(), &copy);
        }
    for (const auto& child : from._children)
        if (child->IsLiving())
            CopyParts(*child, mayMerge ? *ChildOf(to, child->_name) : to.AddChild(child->_name),
                      copies);
}

void Template::CopyMembers(const Copies& copies)
{
    for (auto [from, to] : copies.Pairs)
        if (auto* component = dynamic_cast<const Component*>(from);
            component && component->_class->GetFields)
            component->_class->GetFields().Copy(component, to, copies);
}

Object& Template::CopyBelow(const Object& original, Object& parent, const Vec2* place)
{
    Object& made = parent.AddChild(original._name);
    made._isBorn = false;
    CopyTree(original, made);
    if (place)
        made._transform.SetPosition(*place);
    return made;
}

void Template::Populate(const std::array<Object*, 3>& roots) const
{
    Copies copies;
    std::vector<Object*> made;
    for (const auto& part : _prototype._children)
    {
        const auto root = std::find_if(roots.begin(), roots.end(),
                                       [&](Object* one) { return one->_name == part->_name; });
        if (root == roots.end())
            LogError("[Template] the scene {} has no place for '{}'", Name(), part->_name);
        else
            for (const auto& child : part->_children)
            {
                made.push_back(&(*root)->AddChild(child->_name));
                made.back()->_isBorn = false;
                CopyParts(*child, *made.back(), copies);
            }
    }
    CopyMembers(copies);
    for (Object* one : made)
        one->Wake();
    for (Object* one : made)
        SwitchOn(*one);
}

void Template::SwitchOn(Object& made)
{
    if (!made._parent->_isBorn)
        return; // comes on with its parent
    made.FinishBirth();
    made.Refresh();
}

// ---------------------------------------------------------------------------------- references

Target ReadTarget(const Json& json, Reading& reading)
{
    if (json.Is(Json::Type::Null) || !reading.Expect(json, Json::Type::Text))
        return {};
    auto [path, label] = ClassAndLabel(json.Text());
    auto* holder = static_cast<Object*>(reading.Holder);
    Object* found = path.empty() || path == "." ? holder : holder->FindChild(path);
    if (!found)
        reading.Fail("there is no child '" + std::string(path) + "'");
    return {found, label};
}

void FailMissing(std::string_view component, Reading& reading)
{
    reading.Fail("there is no " + std::string(component) + " on it");
}

void Read(const Json& json, Ref<const Template>& ref, Reading& reading)
{
    if (!reading.Expect(json, Json::Type::Text))
        return;
    ref = Template::Named(json.Text());
    if (!ref)
        reading.Fail("there is no template '" + std::string(json.Text()) + "'");
}
