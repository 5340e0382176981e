// What the player has in his hand, a trap or a consumable: it follows the pointer from tile to
// tile, shows what it would reach there, and a tap builds or uses it. Nothing is chosen but what is
// seen, so that nothing comes back that was cancelled.
#pragma once

#include "data/types/TrapTypes.h"
#include "ui/battle/field/FieldTool.h"

class TileBase;
class TrapPreviewRange;

class TrapPreview : public FieldTool
{
public:
    void Hold(TrapType type);
    void HoldConsumable(int slot);
    TrapType Held() const { return _type; } // Count: none
    int HeldSlot() const { return _slot; }  // of a consumable; -1: none

    bool IsOpen() const override { return _type != TrapType::Count || _slot >= 0; }
    void Close() override;
    bool TakeTap(Vec2 place, TileBase* tile) override;
    void TakeElsewhere(Vec2 place, TileBase* tile); // what came from the hand, and isn't built yet

protected:
    void Awake() override;
    void Update() override;

private:
    bool BeginTurn(Vec2 place);      // false: there is nothing to turn
    Facing TurnAt(Vec2 place) const; // None: the hand has hardly moved, or there it can't look
    void ShowTurn(Vec2 place);
    void EndTurn(Vec2 place);
    void PutDown(TileBase& tile, Facing turn = Facing::None); // None: it is asked for, if it must
    void TakeAgain();
    bool MustWait(TileBase& tile, Facing turn);
    void BuildWhatWaited();
    void ShowOn(TileBase* tile);
    void ShowConsumableOn(TileBase& tile);
    void WarnOfItsFall(bool isOn);
    void ExplainPlace(); // what a look at it doesn't tell

    Ref<TrapPreviewRange> _range;
    TrapType _type = TrapType::Count;
    int _slot = -1;
    struct
    {
        TrapType Type = TrapType::Count;
        bool IsFree = false;
        int Before = 0;      // that had been built
    } _put;                  // where a ring may still ask for the direction
    bool _isWarning = false; // that a barricade would break on somebody
    Ref<TileBase> _restsOn;
    float _rested = 0;       // seconds
    Ref<TileBase> _turnedOn; // where a press holds a trap that the hand turns
    Ref<TileBase> _awaited;  // where it is built once there is gold, if the pointer stays
    Facing _awaitedTurn = Facing::None;
};
