// A trap or consumable that may be taken along, with what the player knows of it.
#pragma once

#include "data/types/TrapTypes.h"
#include "ui/framework/widgets/UISlot.h"

class AvailableTrapButton : public UISlot
{
public:
    void Show(TrapType type); // Count: one that isn't unlocked yet
    void Show(ConsumableTrapType type);
    TrapType GetTrapType() const { return _trapType; }

    void SetLevel(int level); // 0: none is shown
    void SetHighlight(bool isTaken);

    static void Describe(Fields& field);

private:
    TrapType _trapType = TrapType::Count;
};
