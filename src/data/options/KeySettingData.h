// Which keys do what.
#pragma once

#include "engine/input/Keys.h"

#include <string>
#include <vector>

class Fields;

ENUM(GameKeyType, ScrollUp, ScrollDown, ScrollLeft, ScrollRight, Trap, Consumable1, Consumable2,
     Pause, GameSpeed, CallNextWave, Cancel, Menu, RestoreLastSetup, Mute, Zoom,
     OpenWindow_Inventory, OpenWindow_SkillTree, OpenWindow_Mastery, TrapUpgrade1, TrapUpgrade2,
     TrapUpgrade3, TrapRally, SelectHero, SelectFamiliar, None);

// An action has one key, or some slots that do the same; those of the traps stand for the places of
// the belt. The keys of an open trap's menu may be in use elsewhere as well.
struct KeySettingData
{
    using Keys = std::vector<KeyCode>;

    Keys ScrollUp = {KeyCode::W, KeyCode::UpArrow};
    Keys ScrollDown = {KeyCode::S, KeyCode::DownArrow};
    Keys ScrollLeft = {KeyCode::A, KeyCode::LeftArrow};
    Keys ScrollRight = {KeyCode::D, KeyCode::RightArrow};
    Keys BuildTrap = {KeyCode::Alpha1, KeyCode::Alpha2, KeyCode::Alpha3, KeyCode::Alpha4,
                      KeyCode::Alpha5, KeyCode::Alpha6, KeyCode::Alpha7, KeyCode::Alpha8,
                      KeyCode::Alpha9, KeyCode::Alpha0};
    Keys UseConsumable = {KeyCode::BackQuote, KeyCode::None};
    Keys UseConsumable2 = {KeyCode::Q, KeyCode::None};
    Keys Pause = {KeyCode::P, KeyCode::Space};
    KeyCode GameSpeed = KeyCode::Tab;
    KeyCode CallNextWave = KeyCode::E;
    KeyCode Cancel = KeyCode::Escape;
    KeyCode Menu = KeyCode::F10;
    KeyCode RestoreLastSetup = KeyCode::Insert;
    KeyCode Mute = KeyCode::M;
    KeyCode Zoom = KeyCode::R;
    KeyCode OpenWindow_Inventory = KeyCode::I;
    KeyCode OpenWindow_Mastery = KeyCode::Y;
    KeyCode OpenWindow_SkillTree = KeyCode::T;
    Keys TrapUpgrade1 = {KeyCode::Alpha1, KeyCode::Q};
    Keys TrapUpgrade2 = {KeyCode::Alpha2, KeyCode::W};
    Keys TrapUpgrade3 = {KeyCode::Alpha3, KeyCode::E};
    Keys TrapRally = {KeyCode::Alpha4, KeyCode::R};
    KeyCode SelectCompanion = KeyCode::Z; // the familiar
    KeyCode SelectHero = KeyCode::X;

    // Where there is one key for all slots, the slot doesn't matter. No slot: no key.
    KeyCode GetKeyCode(GameKeyType type, int index) const;
    void SetKeyCode(GameKeyType type, int index, KeyCode key);

    // Who holds a key. The window's keys and those of a trap's menu are not asked.
    struct Holder
    {
        bool IsFound = false;
        GameKeyType Type = GameKeyType::ScrollUp;
        int Index = 0;

        bool operator==(const Holder&) const = default;
    };
    Holder Contains(KeyCode key) const;

    // What can't be read, or is missing, is as it was at first.
    static KeySettingData FromText(const std::string& json);
    std::string ToText() const;

    static void Describe(Fields& field);
};
