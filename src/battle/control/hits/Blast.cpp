/*
 * Deals one explosion to everything around a place. Burst settles whose deed it is and how far it
 * reaches, shows the picture, passes the ground to DamageGround, and then pushes, burns and hurts
 * what the physics query finds. Its answer sums what Trap::Deal returns, so broken ground and
 * corpses don't count.
 */
#include "battle/control/hits/Blast.h"

#include "battle/control/Battle.h"
#include "battle/control/GameUtilities.h"
#include "battle/control/hits/Hits.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"

void Blast::DamageGround(Vec2 place, float range, const DamageInfo& blow)
{
    const Field& field = *Field::Instance();
    // The cells of the square around the circle are walked, and IsInRange drops those in the
    // corners that the circle misses. Cells without a tile are skipped, so the square may reach
    // past the field.
    const Cell first = PathfindingLibrary::CellOf(place - Vec2{range, range});
    const Cell last = PathfindingLibrary::CellOf(place + Vec2{range, range});
    for (int row = first.Row; row <= last.Row; ++row)
        for (int column = first.Column; column <= last.Column; ++column)
        {
            Tile* tile = field.GetTile(Cell{column, row});
            if (!tile || !tile->IsInRange(place, range))
                continue;
            if (ITileDecoration* decoration = tile->InstalledDecoration())
                decoration->OnBlast(blow);
            if (tile->IsDestroyable())
                tile->Damage(blow);
        }
    for (HittableObject& clutter :
         Hits<HittableObject>(Physics::InCircle(place, range, MaskOf(Layer::Clutter))))
        clutter.Damage(blow);
}

int Blast::Burst(Vec2 place) const
{
    if (!Field::Instance())
        return 0;
    EffectSourceContext source = Source;
    // A valid Source wins over the ignored creature. If Ignored is null or no unit, the cast gives
    // null and the source stays as it was.
    if (auto* unit = dynamic_cast<Unit*>(Ignored); unit && !source.IsValid())
        source = EffectSourceContext::FromUnit(unit);
    const DamageInfo blow = {.Damage = Damage,
                             .HitPosition = place,
                             .Type = AttackType::Explosive,
                             .DamageSourceIndex = source.DamageSourceIndex(),
                             .SourceContext = source};

    constexpr float PicturedRange = 0.36f; // units, at a scale of 1
    const GameStats& stats = Battle::Stats();
    // With Range 0.36 and a factor of 1.5 the blast reaches 0.54 units, and the picture is drawn
    // at a scale of 1.5.
    const float range = Range * stats.Factor(StatType::ExplosionRange);
    EffectManager::SpawnExplosion(place, {.Scale = range / PicturedRange});
    DamageGround(place, range, {.Damage = Damage, .HitPosition = place, .Type = blow.Type});

    LayerMask layers = MaskOf(Layer::GroundUnit);
    // Corpses are searched along with objects, so sparing the objects of both sides leaves corpses
    // untouched too. Flying units are in neither mask.
    if (!SparesPlayerObjects || !SparesEnemyObjects)
        layers |= MaskOf(Layer::Object, Layer::Corpse);
    const float burnChance = stats.Bonus(StatType::ExplosionBurnProbability);
    const int activation = Battle::NextActivation();
    int kills = 0;
    for (HittableObject& target : Hits<HittableObject>(Physics::InCircle(place, range, layers)))
    {
        if (&target == Ignored || target.IsDead())
            continue;
        const int layer = target.GetObject().Layer();
        if (layer == Layer::Object && ((SparesPlayerObjects && target.Side() == SideType::Player) ||
                                       (SparesEnemyObjects && target.Side() == SideType::Enemy)))
            continue;
        if (auto* unit = dynamic_cast<Unit*>(&target))
        {
            if (SparesPlayerUnits && unit->Side() == SideType::Player)
                continue;
            // Whoever is thrown far isn't thrown high.
            const float share = Battle::Random().Range(0, 1);
            // A share of 0.25 with the default limits gives a push of 97.5 and a lift of 7.5. Push
            // and fire come before the damage, so a creature that this blow kills has already had
            // both.
            if (MostPush > 0)
                unit->Knockback((unit->Position() - place).Normalized(),
                                Lerp(LeastPush, MostPush, share),
                                Lerp(LeastLift, MostLift, 1 - share), source.RootTrap().Get());
            // The second random number is drawn only when fire is neither certain nor impossible.
            if (SetsOnFire || (burnChance > 0 && Battle::Random().Range(0, 1) < burnChance))
                unit->AddBuff(GameUtilities::FlameBuffProfile(), source, activation);
        }
        if (layer == Layer::Corpse)
            target.Damage(blow); // which nobody counts
        else
            kills += Trap::Deal(target, blow);
    }
    return kills;
}
