// Walks its road and stops for nobody: whoever touches it is thrown aside, its own side too, and
// doors burst. Hard blows knock pieces off its armour.
#pragma once

#include "battle/units/bosses/Unit_Boss.h"
#include "engine/physics/ContactListener.h"

class Unit_HeavyBoss : public Unit_Boss, public ContactListener
{
protected:
    explicit Unit_HeavyBoss(int firstPiece, float firstDust)
        : _firstPiece(firstPiece), _untilDust(firstDust)
    {}

    void Update_Move() override;
    void OnHPChanged(float currentHP, float lastHP) override;
    void OnContactBegins(Collider& own, const Contact& contact) override;

private:
    void CheckUnitHit();
    void ShowHardBlow() const;

    int _firstPiece;                 // of the armour that it wears
    float _untilDust, _untilHit = 0; // seconds
};
