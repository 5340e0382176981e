// Something that waits for the player's next word about a place of the field: a ring, a trap in his
// hand, a question. One is open at a time; the back key closes it.
#pragma once

#include "ui/battle/BattlePanel.h"

class FieldTool : public BattlePanel
{
public:
    virtual bool IsOpen() const = 0;
    virtual void Close() = 0;

    bool TryHandleBack() override;
    void OnPhaseChanged(BattleState state) override; // nothing is open when the battle has ended

protected:
    void CloseOthers(); // by whoever opens
    // At the screen's edge the view moves, not the tool: that would cover what it belongs to. Soon
    // after the tool has closed it is given back.
    void UncoverOnScreen(const Rect& area) const;
    void GiveViewBack() const;
};
