/*
 * Sends a unit after a barricade or door in sight and lets it die there, its death being the
 * burst. Search keeps or replaces _prey, Update_Move runs towards it, and OnDead sets off the
 * blast. Without prey it moves and wanders as a plain Unit does.
 */
#include "battle/units/kinds/siege/Unit_BarricadeHunter.h"

#include "battle/control/Battle.h"
#include "battle/control/hits/Blast.h"
#include "battle/control/hits/Hits.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/grid/ProxyHittableObject.h"
#include "battle/units/kinds/siege/Siege.h"

void Unit_BarricadeHunter::Update_Move()
{
    constexpr float Interval = 0.1f;
    if ((_untilSearch -= Time::Game.Delta) <= 0)
    {
        _untilSearch = Interval;
        Search();
    }
    // The skill goes first and may kill its user, as FillEmptyTile does, so life is checked before
    // the unit is moved.
    if (UseSkillIfReady() || IsDead())
        return;
    if (!_prey)
        return Unit::Update_Move();
    MoveTo(_prey->Position() - Position());
    // Only this reason makes OnDead burst.
    if (Distance(_prey->Position(), Position()) < BurstDistance)
        Dead(UnitDeathReason::Damage);
}

void Unit_BarricadeHunter::Update_Wander()
{
    Search();
    if (UseSkillIfReady() || IsDead())
        return;
    if (_prey)
        Resume();
    else
        Unit::Update_Wander();
}

void Unit_BarricadeHunter::Search()
{
    constexpr int LeavesBarricadesAlone = 1;             // who comes by a pact
    constexpr float NoticeTime = 1.3f, EmoteTime = 1.2f; // seconds
    if (_prey)
    {
        // Lost prey is dropped here, but a new one is sought only at the next call.
        if (_prey->IsDead() || !IsSeen(*_prey))
            _prey = nullptr;
        return;
    }
    if (SpecialTag == LeavesBarricadesAlone)
        return;
    for (const Contact& contact :
         Physics::InCircle(Position(), SearchRadius, MaskOf(Layer::Object)))
    {
        ProxyHittableObject* thing = Siege::BarricadeOf(contact);
        if (!thing)
            thing = Siege::DoorOf(contact);
        // The first fit in the order of the physics query is taken, which need not be the nearest.
        if (!thing || thing->IsDead() || !IsSeen(*thing))
            continue;
        _prey = thing;
        Battle::Tell(&BattleScreen::ShowNotice, BattleScreen::Notice::Object, Position(),
                     NoticeTime);
        EffectManager::SpawnEmoteOnUnit(*this, "emote_exclamation", EmoteTime);
        return OnTargetSeen();
    }
}

// Beyond a pit it is none of his business: he would stand at the edge for ever.
bool Unit_BarricadeHunter::IsSeen(const HittableObject& thing) const
{
    constexpr float Width = 0.03f, AtItsFoot = 0.4f; // units
    // A walk that ends 0.5 short of the thing rules it out, one that ends 0.3 short does not.
    const Vec2 reached = Field::Instance()->Walk(Position(), thing.Position(), IsFlying());
    if (Distance(reached, thing.Position()) > AtItsFoot)
        return false;
    const Vec2 way = (thing.Position() - Position()).Normalized() * SearchRadius;
    const Contact hit = Physics::FirstAlong(
        Position(), way, MaskOf(Layer::Wall, Layer::BreakableWall, Layer::Object), Width);
    // The thing itself must be the first hit; a wall or another object in front hides it.
    return hit && hit.Owner<HittableObject>() == &thing;
}

void Unit_BarricadeHunter::OnDead(UnitDeathReason reason)
{
    if (reason != UnitDeathReason::Damage)
        return;
    Battle::AfterBlow([place = Position(), damage = GetDamage(AttackType::Physical),
                       source = EffectSourceContext::FromBurst(this)] {
        Blast{.Damage = damage, .Source = source}.Burst(place);
    });
}
