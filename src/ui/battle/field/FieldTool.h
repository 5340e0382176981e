// Something that waits for the player's next word about a place of the field: a ring, a trap in his
// hand, a question. One is open at a time; the back key closes it.
#pragma once

#include "ui/battle/BattlePanel.h"

class FieldTool : public BattlePanel
{
public:
    virtual bool IsOpen() const = 0; // and what it asks about is still there
    virtual void Close() = 0;        // does nothing where nothing has opened

    bool TryHandleBack() override;
    void OnPhaseChanged(BattleState state) override; // nothing is open when the battle has ended

protected:
    void CloseOthers(); // by whoever opens; a press that goes on wasn't meant for it
    // So that what is seen goes that way on the screen, or stays where it is as long as the tool is
    // open. Soon after that it is given back.
    void MoveView(Vec2 way) const;
    void GiveViewBack() const;
};
