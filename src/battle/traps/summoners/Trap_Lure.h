// Sends out a ghost that talks enemies into visiting it. They come by the shortest way on foot, and
// each of them falls for it once.
#pragma once

#include "battle/traps/Trap.h"

#include <map>

struct BuffProfile;

class Trap_Lure : public Trap
{
public:
    static void Describe(Fields& field);

    // For the lured: where to go next from there. Zero: there is no way.
    Vec2 WayFrom(Vec2 place);

    // For whatever goes to fetch them: from there to the nearest entrance. Empty without a way.
    static std::vector<Cell> WayOut(Vec2 from);

    // For its ghost.
    bool IsGuest(const Unit& unit) const; // has been lured before
    void Lure(Vec2 place);                // all around, for the ghost has burst there
    void OnGhostFaded() { Load(); }       // it has found nobody

    bool IsFreeUpgradeAvailable() const override;
    std::string GetFreeUpgradeDescription() const override;
    std::vector<OwnNumber> OwnNumbers(float mastery) const override;
    std::string GetTopPanelStat1String() const override;

protected:
    bool IsUnitInSight() const override;
    bool IsBusy() const override { return bool(_ghost); }
    void OnSkillAction(const AnimationClip::Frame& frame) override;

private:
    float Duration() const { return Duration(MasteryBonus("durationBonusPerLevel")); }
    float Duration(float mastery) const; // seconds
    BuffProfile SpellFor(const Unit& unit) const;
    float StrongestNeighbour(Vec2 place) const;
    void Remember(Unit& unit);

    float _duration = 5; // seconds

    Ref<Unit> _ghost;
    std::vector<Ref<Unit>> _guests; // those who still live
    int _guestCount = 0, _freeTraits = 0;
    std::map<Cell, Vec2> _ways;
    int _waysOfTerrain = -1; // its number, when they were found
};
