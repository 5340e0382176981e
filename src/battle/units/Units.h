// All creatures of the battle, of every side.
#pragma once

#include "battle/control/hits/Hits.h"
#include "battle/units/PortalGuards.h"
#include "battle/units/Unit.h"
#include "engine/scene/Single.h"

class Units : public Component, public Single<Units>
{
public:
    // How creatures come. `wave` is the number of theirs; -1: none.
    static Unit* Spawn(UnitType type, Vec2 place, int route = 0, int wave = -1);
    // Out of a tomb or a nest they come stronger than with the waves.
    static Unit* Spawn(UnitType type, Vec2 place, int route, const WaveStats& more);
    const WaveStats* StatsOfNewcomer() const { return _statsOfNewcomer; } // none, mostly
    static Unit* SpawnAtEntrance(UnitType type, int route, int wave);
    static Vec2 EntranceOf(const RouteInfo& route); // a gate may be several tiles wide

    // Of any side, the dead excepted.
    static Hits<Unit> Within(Vec2 centre, float radius,
                             LayerMask layers = MaskOf(Layer::GroundUnit, Layer::FlyingUnit));
    // In the order in which they came; those that end meanwhile are left out.
    static std::vector<Ref<Unit>> All(SideType side);
    static Unit* Nearest(Vec2 place, float range, SideType side);
    // Of those that are wanted; of equals the first.
    template <class F>
    static Unit* Nearest(Vec2 place, float range, F isWanted,
                         LayerMask layers = MaskOf(Layer::GroundUnit, Layer::FlyingUnit))
    {
        const auto distance = [=](const Unit& unit) {
            return (unit.Position() - place).SquaredLength();
        };
        Unit* nearest = nullptr;
        for (Unit& unit : Within(place, range, layers))
            if (isWanted(unit) && (!nearest || distance(unit) < distance(*nearest)))
                nearest = &unit;
        return nearest;
    }
    // The same question, cheaper: without the layers on which nobody of this side is.
    static LayerMask LayersOf(SideType side, LayerMask layers);

    static int EnemyCount(); // that a battle waits for
    // 0 in a small battle, 1 among hundreds: by that much, all that hides the fight steps back.
    static float Throng();
    static bool IsBossAlive() { return CurrentBoss(); }
    static Unit* CurrentBoss();

protected:
    void Awake() override { Claim(*this); }
    void Start() override { GetObject().Add<PortalGuards>(); }
    void Update() override;

private:
    friend class Unit;
    void Join(Unit& unit); // also when it changes sides
    // What relics and runes make of a death: somebody rises, others are healed.
    static void OnDead(Unit& unit, UnitDeathReason reason);

    std::vector<Ref<Unit>> _all;
    int _counts[2][2] = {}; // whether ours, whether flying; as of this step
    double _nextRising = 0; // game time
    const WaveStats* _statsOfNewcomer = nullptr;
};
