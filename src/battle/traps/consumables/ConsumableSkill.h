// A slot of the belt in battle: which consumable it holds, how many uses are ready, and the
// recharge that brings one back.
#pragma once

#include "data/types/TrapTypes.h"

class ConsumableSkill
{
public:
    ConsumableSkill(ConsumableTrapType type, int slot);

    ConsumableTrapType Type() const { return _type; }
    int Stack() const { return _stack; }
    bool IsUsable() const { return _stack > 0; }
    void Use() { --_stack; } // whoever calls has asked
    float Progress() const { return _fullTime <= 0 ? 1 : 1 - _timeLeft / _fullTime; }
    float RemainingTime() const { return _timeLeft; } // seconds; 0 while it is full

    // At most one use comes back at a time, however long that time is. By whoever rules the battle,
    // until it is over.
    void Update(float seconds);
    void Refresh(); // after numbers have changed on which the recharge depends

    // Of the authored recharge. What makes it longer or shorter, as a share, is reckoned against
    // the pace that the player's level gives.
    static float TimeShare(ConsumableTrapType type, float longer);

private:
    ConsumableTrapType _type;
    int _slot;
    int _stack = 1, _mostStack = 1;
    float _fullTime = 0, _timeLeft = 0; // seconds of one recharge
};
