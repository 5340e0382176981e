// The belt at the bottom: the traps that the player has brought along, each with its price and key.
#pragma once

#include "data/types/TrapTypes.h"
#include "ui/battle/BattlePanel.h"

#include <vector>

class UILayoutGroup;
class UISlot;

class UI_TrapSlot : public BattlePanel
{
public:
    static constexpr int Places = 9; // those that the player has not earned yet carry a padlock

    void Press(int place);        // takes the trap there into the hand, or says why not
    void ShowDeck();              // anew: other levels were bought
    void ShowKeys(bool areShown); // an open ring has some of them for itself

    // The player's deck, as the loadout changes it before the battle.
    const std::vector<TrapType>& Deck() const { return _deck; }
    bool IsEquipped(TrapType type) const;
    bool HasRoomFor(TrapType type) const;
    const std::vector<TrapType>& LeftBehind() const { return _leftBehind; }
    static bool IsLent(TrapType type);         // by this stage
    std::string LoanOf(int place) const;       // until when it is there; empty: it is his own
    const Object* SlotOf(TrapType type) const; // none: it isn't there
    float UpperEdge() const;                   // of its prices as well, on the interface
    int Add(TrapType type);                    // to the first empty place; -1: there is none
    int Remove(TrapType type);                 // -1: it wasn't there
    void Reset();
    void FillIfEmpty();

    bool TakeCommand(const GameInputManager::Command& command) override;
    void OnPhaseChanged(BattleState state) override;
    void OnGoldChanged(float) override { ShowPrices(); }
    void OnPricesChanged() override { ShowPrices(); }
    void OnTrapBuilt(Trap& trap) override;
    void OnFreeTrapsChanged(TrapType, int) override { ShowPrices(); }

    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    void ReadDeck();
    void AddNewTraps();
    bool BringsPlace(TrapType type) const;
    void OpenPlaces();
    void SetPlace(int place, TrapType type);
    void KeepDeck();
    void ToggleTrapCostVisibility(); // as the player wants it
    void ShowPrices();

    Ref<UILayoutGroup> _traps;
    BattleState _phase = BattleState::SetUp;
    std::vector<TrapType> _deck;        // Count: an empty place
    std::vector<TrapType> _kept;        // as the profile has it
    TrapType _newest = TrapType::Count; // unlocked with the last victory
    std::vector<TrapType> _leftBehind;  // the last battle had room for them
    bool _areKeysShown = true;
    bool _hasToldOfRise = false; // of prices
};
