// Holds a troop that comes out when it breaks, or when its wave has come.
#pragma once

#include "battle/control/Battle.h"
#include "battle/control/stats/GameStats.h"
#include "battle/decorations/barriers/Decoration_Block.h"
#include "data/levels/InGameEventData.h"

class Decoration_Tomb : public Decoration_Block
{
public:
    static void Describe(Fields& field);
    void Init(Tile* tile, DecorationData data) override;

    std::string GetTopPanelStat1String() const override;

    // It rests until the first wave, or its troop would come before the battle has begun.
    bool CanBeDamaged() const override { return Battle::IsRunning(); }
    bool CountsAsHeadway() const override { return false; } // it bars nobody's way

protected:
    void Update() override;
    void OnOpen() override { OpenGround(); } // nothing is built there until it has fallen
    void DestroyDecoration() override { StartRoutine(Coroutine_Spawn()); }
    virtual void OnFallen() {}

private:
    Routine Coroutine_Spawn();

    float _healthPerLevel = 0.5f; // a share
    WaveStats _troopStats;
    InGameEventData _opening; // by itself
    float _untilBlink = 0;
};
