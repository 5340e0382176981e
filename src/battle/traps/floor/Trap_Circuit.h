// Pieces that answer a signal. Each hears only what sets it off itself: nothing passes one on yet.
#pragma once

#include "battle/traps/Trap.h"

class Trap_Circuit : public Trap
{
public:
    std::string GetTopPanelStat2String() const override { return {}; }

    virtual bool CircuitAction() { return true; } // answers whether it took the signal

protected:
    void OnSkillAction(const AnimationClip::Frame&) override {}
};
