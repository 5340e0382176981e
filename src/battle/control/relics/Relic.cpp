/*
 * Keeps a table of relic classes and puts those of the current run into a battle. The RELIC macro
 * calls Register while static objects are being set up, so the table is complete before AddAll
 * walks it. The remaining functions are deeds that relic classes share: gold, damage to the enemy
 * side and free traps.
 */
#include "battle/control/relics/Relic.h"

#include "battle/control/GameManager.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

// A local static is built at its first use. Register is called from static initialisers in other
// source files, whose order is not fixed, so a plain global might not exist yet.
static std::vector<std::pair<RelicName, Relic::Maker>>& Makers()
{
    static std::vector<std::pair<RelicName, Relic::Maker>> all;
    return all;
}

bool Relic::Register(RelicName relic, Maker make)
{
    Makers().emplace_back(relic, make);
    return true;
}

void Relic::AddAll(Object& battle)
{
    const RoguelikeRun* run = UserProfile::RunProfile();
    if (!run || run->HeldRelics().empty())
        return;
    // One object is made for each relic name, however many copies are held; the count goes to
    // Init. Three copies make one relic with Count() 3.
    for (const auto& [relic, make] : Makers())
        if (const int held = run->GetRelicItemCount(relic); held > 0)
            Battle::Instance()->AddRelic(make(battle, held));
}

void Relic::Earn(int gold)
{
    if (gold != 0)
        GameManager::Instance()->AddGold(static_cast<float>(gold), GoldChangeReason::Misc);
}

void Relic::HurtAllEnemies(float damage, DamageType kind)
{
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        if (unit && !unit->IsFalling())
            unit->Damage({.Damage = damage, .HitPosition = unit->Position(), .Kind = kind});
}

// Takes the first open side in the order down, left, up, right. A trap that does not hang on a
// wall or has no direction looks down.
static Facing LookFrom(const TileBase& tile, const TrapData& data)
{
    if (data.InstallOnWall && data.UseDirection)
        for (Facing facing : {Facing::Down, Facing::Left, Facing::Up, Facing::Right})
            if (const TileBase* next = tile.ConnectedTile(To<Neighbour>(facing));
                next && !next->IsWall())
                return facing;
    return Facing::Down;
}

void Relic::Plant(TileBase& tile, TrapType type)
{
    Trap* trap = Traps::Install(tile, type, LookFrom(tile, *DataManager::GetTrapData(type)), {});
    const Tile* rally =
        trap ? Field::Instance()->FindNearestSuitableUnitSummonTile(tile.GetCell()) : nullptr;
    if (rally)
        trap->OnClickAction(rally->Position());
}
