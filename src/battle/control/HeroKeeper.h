// Brings the player's hero into the battle, beside the first portal, and back some time after each
// of its deaths.
#pragma once

#include "battle/units/Unit.h"

#include <optional>

class HeroKeeper : public Component
{
public:
    static constexpr float RespawnTime = 30; // seconds

    Unit* Hero() const { return _hero.Get(); }
    // The present one leaves. Count: whom the player, or a relic of the run, brings along.
    void Bring(UnitType type, std::optional<Vec2> place);
    void FollowChoice(); // the player may have made another one
    float RespawnTimeLeft() const { return _timeLeft; }

protected:
    void Update() override;

private:
    static UnitType ChooseHero();
    void Spawn(Vec2 portal);

    UnitType _type = NoUnit, _choice = NoUnit; // who comes, and whom the player has chosen
    std::optional<Vec2> _place;                // for the first time only
    std::optional<Vec2> _fallen;               // where it has died
    Ref<Unit> _hero;
    float _timeLeft = 0;
};
