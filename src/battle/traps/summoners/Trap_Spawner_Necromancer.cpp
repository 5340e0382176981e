/*
 * Gives the called creatures their craft by kind, weapons and necromancers each from their own set
 * of traits, and adds to the health and places that Trap_Spawner reckons with. With BurningFaith
 * each summoning also throws out burning shots.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameUtilities.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/summoners/Trap_Spawner.h"
#include "battle/units/kinds/called/Unit_ArsenalSword.h"
#include "battle/units/kinds/called/Unit_Necromancer.h"
#include "engine/scene/Template.h"

namespace
{
constexpr TraitID BoneBroth{1, 1}, SecondBowl{2, 0}, BurningFaith{2, 1}, WasteNot{2, 2},
    Choir{3, 0}, CarryingVoice{3, 1};
} // namespace

// A pulpit that calls necromancers.
class Trap_Spawner_Necromancer : public Trap_Spawner
{
protected:
    void Teach(Unit& unit) const override
    {
        if (auto* weapon = dynamic_cast<Unit_ArsenalSword*>(&unit)) // with a charm
            weapon->SetCraft({.Explodes = HasTrait(WasteNot), .Force = ModifiedForce()});
        if (auto* necromancer = dynamic_cast<Unit_Necromancer*>(&unit))
            necromancer->SetCraft({.ShootsFire = HasTrait(BurningFaith),
                                   .RaisesMany = HasTrait(CarryingVoice),
                                   .BurstsCorpses = HasTrait(WasteNot)});
    }
    float HealthBonus() const override
    {
        constexpr float PerBowl = 0.3f;
        // Each of the two traits counts as 1, so both together give a share of 0.6.
        return PerBowl * static_cast<float>(HasTrait(BoneBroth) + HasTrait(SecondBowl));
    }
    int MoreUnits() const override
    {
        const bool callsWeapons = Charm() >= 0; // who have no dead to wake
        // CarryingVoice lets necromancers raise many; weapons get one more place for it instead.
        // With a charm and both traits that makes two, without a charm one.
        return HasTrait(Choir) + (callsWeapons && HasTrait(CarryingVoice));
    }

    // He steps out of a ring of flames. All of them set somebody on fire once.
    void OnSummoned(Vec2 place) override
    {
        constexpr int Flames = 15;
        if (!HasTrait(BurningFaith))
            return;
        const auto source = EffectSourceContext::FromTrap(this);
        // The activation number is drawn once, as the handler is made, and all fifteen flames
        // carry it. Drawn inside the handler it would be a new one at each hit, and they would no
        // longer count as one. Both values are captured by copy, because the flames fly on after
        // this method has returned.
        const auto ignite = [source,
                             activation = Battle::NextActivation()](HittableObject& target) {
            if (auto* unit = dynamic_cast<Unit*>(&target))
                unit->AddBuff(GameUtilities::FlameBuffProfile(), source, activation);
        };
        for (int i = 0; i < Flames; ++i)
            ::SpawnAt<Projectile>(
                "Projectile_FlameSpread", place, Battle::Instance()->ParentOfShots(),
                Projectile::Flight{
                    .Direction = Battle::Random().Direction(), .Source = source, .OnHit = ignite});
    }
};
COMPONENT(Trap_Spawner_Necromancer);
