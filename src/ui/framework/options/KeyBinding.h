// The row of one action among the key bindings: its name and a button for each key that it has.
#pragma once

#include "data/options/KeySettingData.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"

class TextMesh;
class UIButton;

class KeyBinding : public Component
{
public:
    Event<int> Chosen; // a key's place in the row

    GameKeyType Type() const { return _type; }
    int KeyCount() const { return static_cast<int>(_keys.size()); }
    UIButton& Button(int index) const { return *_keys[static_cast<std::size_t>(index)]; }

    // Those that differ from what is saved are marked; so is the one that waits for a key.
    void Show(const KeySettingData& current, const KeySettingData& saved, int waiting = -1);

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    GameKeyType _type = GameKeyType::None;
    Ref<TextMesh> _name;
    std::vector<Ref<UIButton>> _keys;
};
