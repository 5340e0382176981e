// Notes who gets through a portal, and how, so that a lost battle can name what lost it.
#pragma once

#include "battle/BattleScreen.h"
#include "data/types/UnitTypes.h"
#include "engine/core/OrderedMap.h"
#include "engine/scene/Component.h"

#include <array>
#include <set>

class DefeatCauses : public Component, public BattleScreen
{
public:
    // The first that holds is told. None: no life was lost, as when the player gives up.
    MEMBER_ENUM(Cause, None, Goal, Boss, Wrath, Gap, Wall, Gold, Fliers, Shields, Untouched, Kind);
    struct Verdict
    {
        Cause Why = Cause::None;
        UnitType Who = NoUnit; // took the most of these lives
        int Number = 0;        // lives, gold, wrath, or a wave
        int AllLives = 0;      // that were lost
    };
    Verdict Find() const;

    void OnPhaseChanged(BattleState state) override;
    void OnWaveStarted(int wave, bool isEndless) override;
    void OnEnemyEntered(Unit& who) override;
    void OnWallSetOut() override;
    void OnDecorationDestroyed(TileBase& tile) override { _gaps.insert(&tile); }
    void OnBarricadeDestroyed(TileBase& tile) override { _gaps.insert(&tile); }

protected:
    void Awake() override;
    void Update() override;

private:
    // How somebody came. A life may count for several.
    enum How {
        Somehow,
        AsBoss,
        ThroughGap,
        AfterWall,
        Angry,
        Flying,
        Shielded,
        Untouched,
        HowCount
    };
    int LivesLost(How how) const;
    Verdict Blame(Cause why, How how) const; // on who took most of these

    using Ways = OrderedMap<int, int>; // lengths in tiles, by route
    static Ways MeasureWays();
    bool IsWayShorter() const; // than before the first wave
    static std::vector<Cell> TilesOnWays();
    bool IsWayClosedByWall() const; // that led on when the last one set out

    OrderedMap<UnitType, std::array<int, HowCount>> _lives;
    Ways _waysBefore;
    std::set<const TileBase*> _gaps; // where something that closed the way has fallen
    std::set<int> _throughGaps;      // numbers of those who walked there
    std::set<int> _angryWaves;
    std::vector<Cell> _beforeWall; // that people walked over when the last one set out
    int _wallsWave = 0;            // in which it did, counted from 1
    int _goldInTime = 0;           // that lay there while half the lives did
    float _untilLook = 0;
};
