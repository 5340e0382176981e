/*
 * Edits a working copy of the key settings and keeps the saved ones beside it, so that the rows
 * can mark what differs. A click on a row's button starts a routine that waits for a key, puts it
 * into the working copy and draws all rows again. Only the save button hands that copy to
 * OptionManager.
 */
#include "ui/framework/options/KeySettingWindow.h"

#include "data/options/OptionManager.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIPanel.h"

COMPONENT(KeySettingWindow, UIWindow, _save, _cancel, _default);

void KeySettingWindow::OnInitialize(bool isFirstTime)
{
    // Both copies are fetched at each initialization, which drops edits that were cancelled.
    _lastKeySettingData = _currentKeySettingData = OptionManager::GetKeySettingData();
    if (isFirstTime)
    {
        for (KeyBinding* row : GetObject().GetAllInChildren<KeyBinding>())
        {
            _rows.push_back(row);
            row->Chosen.Add(this, [this, row](int index) {
                // An earlier wait must end first, or two routines would take the same key.
                StopRoutine(_binding);
                _binding = StartRoutine(Coroutine_Binding(row, index));
            });
        }
        _save->Clicked.Add(this, [this] {
            OptionManager::SetKeySettingData(_currentKeySettingData);
            HideWindow();
        });
        _cancel->Clicked.Add(this, [this] { HideWindow(); });
        _default->Clicked.Add(this, [this] {
            _currentKeySettingData = {};
            ShowKeys();
        });
    }
    ShowKeys();
}

void KeySettingWindow::ShowKeys()
{
    for (const Ref<KeyBinding>& row : _rows)
        row->Show(_currentKeySettingData, _lastKeySettingData,
                  row == _waitingRow ? _waitingIndex : -1);
}

void KeySettingWindow::OnDisable()
{
    UIWindow::OnDisable();
    // If the window goes during a wait, the routine may not reach its end, so its state is undone
    // here too.
    _waitingRow = nullptr;
    if (auto* panel = GetObject().GetComponent<UIPanel>())
        panel->HearsKeys = true;
}

bool KeySettingWindow::TryHandleBack() { return _waitingRow || UIWindow::TryHandleBack(); }

// Escape is always the back key, and F1 always opens the encyclopedia.
static bool MayBind(GameKeyType type, KeyCode key)
{
    return key != KeyCode::None && key != KeyCode::F1 &&
           (key != KeyCode::Escape || type == GameKeyType::Cancel);
}

// Whatever key comes next is bound, if it may be. A click elsewhere leaves all as it was.
Routine KeySettingWindow::Coroutine_Binding(Ref<KeyBinding> row, int index)
{
    UIPanel& panel = *GetObject().GetComponent<UIPanel>();
    panel.HearsKeys = false;
    _waitingRow = row;
    _waitingIndex = index;
    ShowKeys();
    // At least one frame passes before the test, so the click that began the wait doesn't end it.
    do
        co_await NextFrame();
    while (Input::PressedKey() == KeyCode::None && !Input::IsPressed(PointerButton::Left));

    if (const KeyCode key = Input::PressedKey(); MayBind(row->Type(), key))
        Bind(row->Type(), index, key);
    // _waitingRow stays set during this frame, so TryHandleBack still swallows an Escape.
    co_await NextFrame(); // nobody else is to hear that key
    _waitingRow = nullptr;
    panel.HearsKeys = true;
    ShowKeys();
}

// Who had the key takes the one that it replaces, if he may. A trap's open menu may share keys with
// the rest.
void KeySettingWindow::Bind(GameKeyType type, int index, KeyCode key)
{
    constexpr GameKeyType OfTrapMenu[] = {GameKeyType::TrapUpgrade1, GameKeyType::TrapUpgrade2,
                                          GameKeyType::TrapUpgrade3, GameKeyType::TrapRally};
    KeySettingData& keys = _currentKeySettingData;
    // Read before anything is overwritten, for the swap. If Cancel gives up Escape for a key of
    // another action, that action may not take Escape and gets None.
    const KeyCode before = keys.GetKeyCode(type, index);
    if (std::ranges::find(OfTrapMenu, type) != std::end(OfTrapMenu))
    {
        // Only these four swap among themselves; an action outside the menu keeps the same key.
        for (GameKeyType other : OfTrapMenu)
            if (keys.GetKeyCode(other, 0) == key)
                keys.SetKeyCode(other, 0, before);
    }
    else if (const auto holder = keys.Contains(key); holder.IsFound)
        keys.SetKeyCode(holder.Type, holder.Index,
                        MayBind(holder.Type, before) ? before : KeyCode::None);
    // Written last, so it also holds where the action already had this key and was its own holder.
    keys.SetKeyCode(type, index, key);
}
