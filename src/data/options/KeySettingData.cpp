/*
 * Holds the player's key bindings: looks them up by action and slot, finds the action that holds a
 * key, and turns them into JSON and back. Bindings links each action to its member, and Find
 * follows that link for GetKeyCode, SetKeyCode and, through the first, Contains. FromText walks
 * the same table to repair what it has read. A new action therefore needs a row in Bindings, a
 * line in Describe and, if it is to be found by its key, a place in Contains.
 */
#include "data/options/KeySettingData.h"

#include "engine/core/Fields.h"
#include "engine/core/Log.h"

namespace
{
using Type = GameKeyType;

// Exactly one of the two pointers is set in a row: Keys for an action with several slots, Key for
// one with a single key. Where Key is null, Keys is followed without a further test, so a row with
// neither must not be added.
struct Binding
{
    Type Action;
    KeySettingData::Keys KeySettingData::*Keys = nullptr;
    KeyCode KeySettingData::*Key = nullptr;
};

// An action without a row has no place: reading it gives KeyCode::None and setting it does
// nothing.
constexpr Binding Bindings[] = {
    {Type::ScrollUp, &KeySettingData::ScrollUp},
    {Type::ScrollDown, &KeySettingData::ScrollDown},
    {Type::ScrollLeft, &KeySettingData::ScrollLeft},
    {Type::ScrollRight, &KeySettingData::ScrollRight},
    {Type::Consumable1, &KeySettingData::UseConsumable},
    {Type::Consumable2, &KeySettingData::UseConsumable2},
    {Type::Pause, &KeySettingData::Pause},
    {Type::Trap, &KeySettingData::BuildTrap},
    {Type::TrapUpgrade1, &KeySettingData::TrapUpgrade1},
    {Type::TrapUpgrade2, &KeySettingData::TrapUpgrade2},
    {Type::TrapUpgrade3, &KeySettingData::TrapUpgrade3},
    {Type::TrapRally, &KeySettingData::TrapRally},
    {Type::GameSpeed, nullptr, &KeySettingData::GameSpeed},
    {Type::CallNextWave, nullptr, &KeySettingData::CallNextWave},
    {Type::Cancel, nullptr, &KeySettingData::Cancel},
    {Type::Menu, nullptr, &KeySettingData::Menu},
    {Type::RestoreLastSetup, nullptr, &KeySettingData::RestoreLastSetup},
    {Type::Mute, nullptr, &KeySettingData::Mute},
    {Type::Zoom, nullptr, &KeySettingData::Zoom},
    {Type::SelectFamiliar, nullptr, &KeySettingData::SelectCompanion},
    {Type::SelectHero, nullptr, &KeySettingData::SelectHero},
    {Type::OpenWindow_Inventory, nullptr, &KeySettingData::OpenWindow_Inventory},
    {Type::OpenWindow_Mastery, nullptr, &KeySettingData::OpenWindow_Mastery},
    {Type::OpenWindow_SkillTree, nullptr, &KeySettingData::OpenWindow_SkillTree},
};

// The place of one binding, or none.
template <class Data> auto Find(Data& data, Type type, int index) -> decltype(&data.Zoom)
{
    // Serves constant and changeable settings alike, as the type of &data.Zoom carries the const
    // over to the result. For an action with a single key the index is not looked at.
    for (const Binding& binding : Bindings)
        if (binding.Action == type && binding.Key)
            return &(data.*binding.Key);
        else if (binding.Action == type)
        {
            auto& keys = data.*binding.Keys;
            // Slots count from 0, so a list of two has no slot 2, and a negative index finds
            // nothing either.
            const bool exists = index >= 0 && index < static_cast<int>(keys.size());
            return exists ? &keys[static_cast<std::size_t>(index)] : nullptr;
        }
    return nullptr;
}
} // namespace

void KeySettingData::Describe(Fields& field)
{
    // These keys follow the names of the members, not those of the actions: SelectFamiliar is
    // stored as "SelectCompanion", and Trap as "BuildTrap".
    field("ScrollUp", &KeySettingData::ScrollUp);
    field("ScrollDown", &KeySettingData::ScrollDown);
    field("ScrollLeft", &KeySettingData::ScrollLeft);
    field("ScrollRight", &KeySettingData::ScrollRight);
    field("BuildTrap", &KeySettingData::BuildTrap);
    field("UseConsumable", &KeySettingData::UseConsumable);
    field("UseConsumable2", &KeySettingData::UseConsumable2);
    field("Pause", &KeySettingData::Pause);
    field("GameSpeed", &KeySettingData::GameSpeed);
    field("CallNextWave", &KeySettingData::CallNextWave);
    field("Cancel", &KeySettingData::Cancel);
    field("Menu", &KeySettingData::Menu);
    field("RestoreLastSetup", &KeySettingData::RestoreLastSetup);
    field("Mute", &KeySettingData::Mute);
    field("Zoom", &KeySettingData::Zoom);
    field("OpenWindow_Inventory", &KeySettingData::OpenWindow_Inventory);
    field("OpenWindow_Mastery", &KeySettingData::OpenWindow_Mastery);
    field("OpenWindow_SkillTree", &KeySettingData::OpenWindow_SkillTree);
    field("TrapUpgrade1", &KeySettingData::TrapUpgrade1);
    field("TrapUpgrade2", &KeySettingData::TrapUpgrade2);
    field("TrapUpgrade3", &KeySettingData::TrapUpgrade3);
    field("TrapRally", &KeySettingData::TrapRally);
    field("SelectCompanion", &KeySettingData::SelectCompanion);
    field("SelectHero", &KeySettingData::SelectHero);
}

// A missing slot and a slot set to None give the same answer.
KeyCode KeySettingData::GetKeyCode(GameKeyType type, int index) const
{
    const KeyCode* key = Find(*this, type, index);
    return key ? *key : KeyCode::None;
}

// Changes existing slots only; a list never grows here. Nothing stops two actions from getting the
// same key, so a caller who minds asks Contains first.
void KeySettingData::SetKeyCode(GameKeyType type, int index, KeyCode key)
{
    if (KeyCode* bound = Find(*this, type, index))
        *bound = key;
}

// Gives the first holder in a fixed order, even if several share the key. The trap upgrades, the
// rally and the windows are not searched, so a key that only they use yields the empty Holder. Ask
// for a real key: None would also match a slot that is unset or missing.
KeySettingData::Holder KeySettingData::Contains(KeyCode key) const
{
    constexpr Type InPairs[] = {Type::ScrollUp,    Type::ScrollDown,  Type::ScrollLeft,
                                Type::ScrollRight, Type::Consumable1, Type::Consumable2,
                                Type::Pause};
    // The slot is the outer loop, so a first slot of any of these actions is found before a second
    // slot of another.
    for (int index : {0, 1})
        for (Type type : InPairs)
            if (GetKeyCode(type, index) == key)
                return {true, type, index};
    // The number of slots for traps is not fixed, so the list itself sets the bound.
    for (int index = 0; index < static_cast<int>(BuildTrap.size()); ++index)
        if (GetKeyCode(Type::Trap, index) == key)
            return {true, Type::Trap, index};
    for (Type type :
         {Type::GameSpeed, Type::CallNextWave, Type::Cancel, Type::Menu, Type::RestoreLastSetup,
          Type::Mute, Type::Zoom, Type::SelectFamiliar, Type::SelectHero})
        if (GetKeyCode(type, 0) == key)
            return {true, type, 0};
    return {};
}

// Settings are taken over as a whole or not at all: a single error while reading gives back the
// defaults for every key. Without an error, single keys and missing slots are still put right one
// by one.
KeySettingData KeySettingData::FromText(const std::string& json)
{
    const KeySettingData defaults;
    KeySettingData settings;
    Reading reading("KeySetting", Reading::Mode::Tolerant);
    try
    {
        const JsonDocument document(json);
        Read(document.Root(), settings, reading);
    }
    catch (const std::exception& error)
    {
        // Text that cannot be parsed ends up in the same list as the errors of the reader, so the
        // one test below covers both.
        reading.Fail(error.what());
    }
    if (!reading.Errors().empty())
    {
        LogWarning("[KeySettingData] {}; all keys are as at first", reading.Errors().front());
        return defaults;
    }

    // An older game may have known fewer slots, and no keyboard has keys of other numbers.
    const auto check = [](KeyCode& key, KeyCode usual) {
        // None passes, so a key that the player has unbound stays unbound. Count is the first
        // number that is no key.
        if (key < KeyCode::None || key >= KeyCode::Count)
            key = usual;
    };
    for (const Binding& binding : Bindings)
        if (binding.Key)
            check(settings.*binding.Key, defaults.*binding.Key);
        else
        {
            const Keys& all = defaults.*binding.Keys;
            Keys& read = settings.*binding.Keys;
            // Brings the list to the length of the defaults: with two usual slots, a list of three
            // loses its last, and a list of one keeps its key and gets the usual second. The loop
            // below depends on both being equally long.
            read.resize(std::min(read.size(), all.size()));
            read.insert(read.end(), all.begin() + static_cast<long>(read.size()), all.end());
            for (std::size_t i = 0; i < all.size(); ++i)
                check(read[i], all[i]);
        }
    return settings;
}

// Writes the form that FromText reads. The text is copied into a string of its own because the
// writer ends with this function.
std::string KeySettingData::ToText() const
{
    JsonWriter json;
    Write(*this, json);
    return std::string(json.Written());
}
