// Four builds that the player keeps, each with its belt, its mastery and its sigils, to change back
// to with one click.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

class ItemSlot;
class TextMesh;
class UIButton;
class UILayoutGroup;
class UISlot;
class UITabs;
struct GamePresetData;

class BuildSwitcherPanel : public Component
{
public:
    Event<> Loaded; // the player goes on with another build

    void Refresh();
    void OnClickSave();
    void OnClickLoad();

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void OnEnable() override { Refresh(); }

private:
    void ShowTraps(const GamePresetData& preset);
    void ShowMastery(const GamePresetData& preset);

    // Given by the template.
    Ref<UITabs> _slots;
    Ref<TextMesh> _title, _empty;
    Ref<Object> _contents;
    Ref<UISlot> _hero;
    Ref<UILayoutGroup> _traps, _consumables, _mastery, _sigils;
    Ref<UIButton> _saveButton, _loadButton;
};
