// The consumables at the end of the belt. One is used by its button or key and a tap, or by holding
// the pointer on a tile.
#pragma once

#include "data/types/TrapTypes.h"
#include "ui/battle/BattlePanel.h"

class ConsumableSkill;
class TileBase;
class UILayoutGroup;

class ConsumableSlots : public BattlePanel
{
public:
    void Press(int slot);
    void SetConsumable(int slot, ConsumableTrapType type); // by the loadout, before the battle
    static bool IsUsableOn(ConsumableTrapType type, const TileBase& tile);

    void OpenSecond(Vec2 place); // where it was earned: the view flies there first
    bool IsSecondUntold() const { return _isSecondUntold; } // the battle was over too early
    void OnUnlocked(const std::string& key) override;
    void OnConsumableReady(int slot) override;
    bool TakeCommand(const GameInputManager::Command& command) override;

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    void FillEmptySlots();
    void ShowSlots(int count);
    void ShowKeys();
    int FindReady(int slot); // the other one if that is ready instead; -1: the player is told
    void BeginHold(GameInputManager::Hold& hold);
    void FinishHold(Vec2 place);
    Routine Coroutine_OpenSecond(Vec2 place);

    Ref<UILayoutGroup> _slots;
    int _heldSlot = 0;
    bool _isSecondUntold = false;
};
