// Calls creatures to a tile beside it, which the player picks, and calls new ones for those who
// fall. Its damage and force are factors: it gives them to the creatures.
#pragma once

#include "battle/BattleScreen.h"
#include "battle/traps/Trap.h"

class Tile;

class Trap_Spawner : public Trap, public BattleScreen
{
public:
    static void Describe(Fields& field);

    std::vector<OwnNumber> OwnNumbers(float mastery) const override;
    std::string GetTopPanelStat1String() const override;
    bool IsManualSkillUsable() const override { return true; }
    std::optional<Vec2> RallyPoint() const override;
    void OnClickAction(Vec2 place) override;

    // Whom its own have woken is stronger as they are, and takes none of their places.
    void Strengthen(Unit& woken) const;

protected:
    void OnInstalled() override;
    void Update() override;
    bool IsUnitInSight() const override;
    void OnSkillAction(const AnimationClip::Frame& frame) override;
    void OnTraitAdded(int tier, int index) override;
    void OnApplyStats() override;
    float DamageFactor(float own, float general) const override
    {
        return (1 + own) * (1 + general);
    }
    float PointOfDamage() const override { return 1 / PlainBlow(); } // one for each of their blows
    float MasteryBonus(std::string_view key) const override;

    virtual void Teach(Unit& unit) const = 0;       // how it is to fight
    virtual float HealthBonus() const { return 0; } // a share
    virtual int MoreUnits() const { return 0; }     // at a time
    virtual void OnSummoned(Vec2 /*place*/) {}

private:
    struct Minion
    {
        Ref<Unit> Who;
        bool IsExtra;                 // doesn't count
        float Health = 1, Damage = 1; // the factors that it was given
    };
    void OnTrapRemoved(Trap& trap) override;
    Vec2 Summon(UnitType type, bool isExtra);
    void Strengthen(Minion& minion) const;
    UnitType Summons() const;
    float PlainBlow() const; // of whom it summons, as authored
    float HealthFactor(float mastery) const;
    int Count(bool ofExtras) const; // of the living
    void GatherOn(Tile& tile);
    void Dismiss();

    UnitType _summons = NoUnit;
    int _mostUnits = 2; // at a time

    Tile* _rallyTile = nullptr; // none until the player has picked it
    std::vector<Minion> _minions;
};
