/*
 * Sends out a ghost and, when Lure is called for a place, puts the spell built by SpellFor on the
 * enemies around it. Remember enters each of them in _guests, which keeps him from being lured
 * twice, and raises the count that earns free traits and an achievement. With a relic Lure deals
 * damage instead and leaves that list and count alone. WayFrom answers the way to the trap and
 * keeps its answers by cell, while WayOut searches anew at each call.
 */
#include "battle/traps/summoners/Trap_Lure.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "battle/units/kinds/called/Unit_LureGhost.h"
#include "data/Creatures.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"

COMPONENT(Trap_Lure, Trap, _duration);

namespace
{
constexpr TraitID LongStory{1, 0}, FreeBeer{1, 1}, Accomplice{1, 2}, LongWayBack{2, 0},
    GoodMood{2, 1}, OffGuard{2, 2}, RecruitingOffice{3, 0}, GhostStory{3, 1};
constexpr int Pickpocket = 0, RunningGhost = 1, GuestBook = 2; // charms
constexpr int GuestsPerTrait = 100;
} // namespace

// --------------------------------------------------------------------------------------- its ghost

bool Trap_Lure::IsUnitInSight() const { return Battle::IsRunning() && Units::EnemyCount() > 0; }

void Trap_Lure::OnSkillAction(const AnimationClip::Frame&)
{
    constexpr float Hurry = 2;
    Unit* ghost = SpawnMinion(UnitType::LureGhost, Position());
    // IsBusy reads this Ref, so the trap is busy as long as the ghost exists, and not at all if
    // none could be summoned.
    _ghost = ghost;
    if (auto* own = dynamic_cast<Unit_LureGhost*>(ghost))
        own->Haunt(*this);
    if (ghost && HasCharm(RunningGhost))
        ghost->IncreaseMoveSpeed(Hurry);
    EffectManager::SpawnDemonSummonEffect(Position());
}

// ----------------------------------------------------------------------------------- whom it lures

float Trap_Lure::Duration(float mastery) const
{
    // The factors multiply: 5 seconds with a mastery bonus of 0.2, no empowering and LongStory
    // make 5 * 1.2 * 1 * 2 = 12 seconds.
    return _duration * (1 + mastery) * (1 + EmpowerValue()) * (HasTrait(LongStory) ? 2 : 1);
}

std::vector<Trap::OwnNumber> Trap_Lure::OwnNumbers(float mastery) const
{
    return {{"@UI_Duration", SecondsText(Duration(mastery), "F2")}};
}

BuffProfile Trap_Lure::SpellFor(const Unit& unit) const
{
    constexpr float DazedTime = 2; // seconds
    BuffProfile spell = {.Type = BuffType::Lure,
                         .Duration = Duration(),
                         .Effect = BuffEffectType::Lure,
                         .Value = 1,
                         .Tint = {0.4f, 0.05f, 0.25f, 0}};
    if (HasTrait(FreeBeer))
        spell.Subeffects.push_back(SubbuffType::LureSpeedBoost);
    if (HasTrait(OffGuard))
        spell.Subeffects.push_back(SubbuffType::LureDamageAmplify);
    if (HasTrait(LongWayBack))
        spell.StunAtEnd = DazedTime;
    // Puppet goes before Fear: with both traits, a unit that can't be a puppet is frightened
    // instead. With neither, the effect stays Lure.
    if (HasTrait(RecruitingOffice) && unit.CanBePuppet())
        spell.Effect = BuffEffectType::Puppet;
    else if (HasTrait(GhostStory))
        spell.Effect = BuffEffectType::Fear;
    return spell;
}

bool Trap_Lure::IsGuest(const Unit& unit) const { return Contains(_guests, &unit); }

void Trap_Lure::Remember(Unit& unit)
{
    constexpr int Famous = 500; // guests
    // The list shrinks as guests vanish, so the total is kept apart in _guestCount, which only
    // grows.
    std::erase_if(_guests, [](const Ref<Unit>& guest) { return !guest; });
    _guests.emplace_back(&unit);
    // Equality and not "at least", so that it is told once and not again with each later guest.
    if (++_guestCount == Famous)
        Battle::Tell(&BattleScreen::OnAchieved, AchievementType::Lure500UnitsWithSingleLureTrap);
    // The first free trait is due at 100 guests, the second at 200. _freeTraits rises only when
    // AddFreeTrait succeeds, so a refused one is tried again with the next guest.
    if (IsFreeUpgradeAvailable() && _guestCount >= GuestsPerTrait * (_freeTraits + 1) &&
        AddFreeTrait())
        ++_freeTraits;
}

void Trap_Lure::Lure(Vec2 place)
{
    constexpr float Reach = 0.24f, ComboTime = 5, MoodTime = 30; // units, seconds
    constexpr float GoldPerGuest = 2;
    const auto source = EffectSourceContext::FromTrap(this);
    // With a relic it borrows the strength of a machine nearby, and hurts them instead.
    const int mines = RelicCount("Common_ResonanceMine");
    const float damage = mines > 0 ? StrongestNeighbour(place) * static_cast<float>(mines) : 0;
    int guests = 0;
    for (Unit& unit : Units::Within(place, Reach, MaskOf(Layer::GroundUnit)))
    {
        // The guest list counts only without the relic. With it the same enemy may be hurt again
        // and again, but nobody is touched while no neighbour lends any damage.
        if (unit.Side() != SideType::Enemy || !unit.IsTargettable() ||
            (mines > 0 ? damage <= 0 : IsGuest(unit)))
            continue;
        // Counted in both modes, so the gold below is paid for the hurt as well as for the lured.
        ++guests;
        if (HasTrait(Accomplice))
            unit.ComboSources.Add(GameConstants::DamageSourceIndex_Trap_Lure_Trait, ComboTime);
        if (HasTrait(GoodMood))
            unit.AddSubbuff(SubbuffType::LureAttackDamageDecrease, MoodTime, source);
        if (mines > 0)
        {
            DamageUnit(unit, damage, AttackType::Magic);
            continue;
        }
        unit.AddBuff(SpellFor(unit), source);
        Remember(unit);
    }
    GameManager* manager = GameManager::Instance();
    if (guests == 0 || !manager || !HasCharm(Pickpocket))
        return;
    // Three guests ask for 3 * 2 = 6 gold. What AddGold answers, cut to a whole number, is what
    // the text shows and the stat records.
    const float gold = GoldPerGuest * static_cast<float>(guests);
    const int stolen =
        static_cast<int>(manager->AddGold(gold, GoldChangeReason::CharmLureStealGold));
    EffectManager::SpawnTextEffect(Format("${0}", stolen), place, {}, 0.5f);
    AddStat(TrapCommonStatKey::Gold, stolen);
}

float Trap_Lure::StrongestNeighbour(Vec2 place) const
{
    float strongest = 0;
    const Tile* tile = Field::Instance()->GetTile(place);
    // Looks around the given place, not around the trap. Without a tile there the loop never
    // starts and the answer is 0, with which Lure passes everybody over.
    for (int side = 0; tile && side < static_cast<int>(Neighbour::None); ++side)
        if (const TileBase* beside = tile->ConnectedTile(static_cast<Neighbour>(side)))
            if (const auto* trap = dynamic_cast<const Trap*>(beside->InstalledTrap()))
                strongest = std::max(strongest, trap->ModifiedDamage());
    return strongest;
}

// ----------------------------------------------------------------------------------- the way to it

Vec2 Trap_Lure::WayFrom(Vec2 place)
{
    const PathfindingManager& paths = Field::Instance()->Paths();
    // Stores the present number and compares the old one with it in a single step; when the
    // terrain has changed, all the remembered ways are dropped.
    if (std::exchange(_waysOfTerrain, paths.FlowFieldUniqueIndex()) != paths.FlowFieldUniqueIndex())
        _ways.clear();
    const Cell from = PathfindingLibrary::CellOf(place), to = ParentTile().GetCell();
    if (from == to)
        return Position();
    // The entry is made before the search, so a failed search leaves a zero behind. That is
    // remembered too, and the cell isn't searched again until the terrain changes.
    const auto [known, isNew] = _ways.try_emplace(from);
    if (isNew)
        if (const auto path = paths.Pathfind(from, to, true, PathfindingManager::Doors::Closed);
            path.size() > 1)
            known->second = PathfindingLibrary::CentreOf(path[1]);
    return known->second;
}

std::vector<Cell> Trap_Lure::WayOut(Vec2 from)
{
    const Field& field = *Field::Instance();
    const Tile* nearest = nullptr;
    // Nearest in a straight line, not by the length of the way. Of two entrances equally far the
    // earlier one stays.
    for (const IPathfindingTile* start : field.StartPoints())
        if (const Tile* tile = field.GetTile(Cell{start->Col(), start->Row()});
            !nearest || Distance(tile->Position(), from) < Distance(nearest->Position(), from))
            nearest = tile;
    return nearest ? field.Paths().Pathfind(PathfindingLibrary::CellOf(from), nearest->GetCell(),
                                            false, PathfindingManager::Doors::Closed)
                   : std::vector<Cell>();
}

// -------------------------------------------------------------------------------------------- read

bool Trap_Lure::IsFreeUpgradeAvailable() const { return HasCharm(GuestBook) && TraitTier() < 2; }

std::string Trap_Lure::GetFreeUpgradeDescription() const
{
    // Only the progress since the last free trait: 230 guests with two traits given read as 30 of
    // 100.
    return ProgressText("@UI_Charm_FreeUpgrade_Lure", _guestCount - GuestsPerTrait * _freeTraits,
                        GuestsPerTrait);
}

std::string Trap_Lure::GetTopPanelStat1String() const
{
    return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Duration"),
                  SecondsText(Duration()));
}
