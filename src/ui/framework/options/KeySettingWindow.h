// Binds the game's keys anew. Nothing counts before it is saved.
#pragma once

#include "ui/framework/UIWindow.h"
#include "ui/framework/options/KeyBinding.h"

class KeySettingWindow : public UIWindow
{
public:
    bool TryHandleBack() override; // while an action waits for its key, this is that key

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnDisable() override;

private:
    void ShowKeys();
    void Bind(GameKeyType type, int index, KeyCode key);
    Routine Coroutine_Binding(Ref<KeyBinding> row, int index);

    Ref<UIItem> _save, _cancel, _default;
    std::vector<Ref<KeyBinding>> _rows;
    KeySettingData _lastKeySettingData, _currentKeySettingData;
    Running _binding;
    Ref<KeyBinding> _waitingRow;
    int _waitingIndex = -1;
};
