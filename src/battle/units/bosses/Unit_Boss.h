// Those who end battles. Each is heard before anybody fights it, and shows when half of it is gone.
#pragma once

#include "battle/units/Unit.h"

class Unit_Boss : public Unit
{
public:
    static void Describe(Fields& field);

    // A boss has music of its own; without it, all share one piece.
    static void PlayMusicOf(UnitType type);

protected:
    void Start() override { Announce(); }
    void OnHPChanged(float currentHP, float lastHP) override;
    void SpawnDeadEffect(UnitDeathReason reason) override; // always the whole scene
    void OnDead(UnitDeathReason reason) override;          // kinds call it when they are done

    void Announce(float pitch = 1) const; // by a sound that nobody else has
    virtual void OnHalfGone();
    // Whether this loss is one that knocks pieces off.
    bool IsHardBlow(float currentHP, float lastHP) const;

private:
    std::string _announcement;
    bool _wearsDown = false; // its look 1 is the worn one
};
