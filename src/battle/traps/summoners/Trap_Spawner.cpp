/*
 * Keeps a band of creatures around a rally tile that the player picks by a click. An attack calls
 * one more while a place is free, with haunted weapons beside him if there is a relic, and every
 * update brings the living up to the trap's present strength. _minions remembers who was called
 * and which factors he already has. The tile's OccupySpawnerCount has to rise and fall together
 * with _rallyTile, so only GatherOn and Dismiss change either. Derived traps supply Teach, and may
 * add health and places.
 */
#include "battle/traps/summoners/Trap_Spawner.h"

#include "battle/control/Battle.h"
#include "battle/effects/BezierBeam.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "profile/parts/UserStatProfile.h"

namespace
{
// Haunted weapons come in their place with a charm, or beside them with a relic.
constexpr UnitType Weapons[] = {UnitType::ArsenalAxe, UnitType::ArsenalBow, UnitType::ArsenalHammer,
                                UnitType::ArsenalSword};
constexpr int Hammers = 2; // a charm
} // namespace

void Trap_Spawner::Describe(Fields& field)
{
    Trap::Describe(field);
    field("summons", &Trap_Spawner::_summons);
    field("mostUnits", &Trap_Spawner::_mostUnits);
}

void Trap_Spawner::OnInstalled() { Battle::Instance()->AddScreen(*this); }

// ------------------------------------------------------------------------------- where they gather

std::optional<Vec2> Trap_Spawner::RallyPoint() const
{
    return _rallyTile ? std::optional(_rallyTile->Position()) : std::nullopt;
}

void Trap_Spawner::OnClickAction(Vec2 place)
{
    Tile* tile = Field::Instance()->GetTile(place);
    if (!tile || !tile->IsUnitPassable(false) || tile->IsOccupiedBySpawner())
        return;
    // The eight cells around it will do, corners included: one column and one row away passes, two
    // columns away doesn't, nor does its own cell.
    const Cell away = tile->GetCell() - ParentTile().GetCell();
    if (away == Cell{} || std::abs(away.Column) > 1 || std::abs(away.Row) > 1)
        return;
    // Has to come first: it lets the old band die with the old place, gives that tile's count back
    // and clears _rallyTile, so GatherOn finds nothing to give back a second time.
    Dismiss();
    GatherOn(*tile);
}

void Trap_Spawner::GatherOn(Tile& tile)
{
    if (_rallyTile)
        --_rallyTile->OccupySpawnerCount;
    _rallyTile = &tile;
    ++tile.OccupySpawnerCount;
    EffectManager::SpawnPentagram(tile.Position(), {.Order = 9});
    Battle::Tell(&BattleScreen::OnRallyPointSet, *this, tile);
}

void Trap_Spawner::Dismiss()
{
    // The list is emptied before anybody dies, so whatever a death sets off finds no minions here.
    for (const Minion& minion : std::exchange(_minions, {}))
        if (minion.Who)
            minion.Who->Dead(UnitDeathReason::SpawnerRemoved);
    if (_rallyTile)
        --std::exchange(_rallyTile, nullptr)->OccupySpawnerCount;
}

void Trap_Spawner::OnTrapRemoved(Trap& trap)
{
    if (&trap == this)
        Dismiss();
}

// -------------------------------------------------------------------------------------- who comes

int Trap_Spawner::Count(bool ofExtras) const
{
    return static_cast<int>(
        std::count_if(_minions.begin(), _minions.end(), [ofExtras](const Minion& minion) {
            return minion.Who && !minion.Who->IsDead() && minion.IsExtra == ofExtras;
        }));
}

bool Trap_Spawner::IsUnitInSight() const
{
    return _rallyTile && Field::Instance()->HasRoom(_rallyTile->GetCell()) && Battle::IsRunning() &&
           Count(false) < _mostUnits + MoreUnits();
}

void Trap_Spawner::OnSkillAction(const AnimationClip::Frame&)
{
    // Summon reads _rallyTile without asking, so nothing may be called before this check.
    if (!_rallyTile)
        return;
    // Drops those whose object is gone. The dead who are still there remain for now, and Count
    // leaves them out.
    std::erase_if(_minions, [](const Minion& minion) { return !minion.Who; });
    Vec2 place = Summon(Summons(), false);
    const int totems = RelicCount("Common_ArsenalTotem");
    // With two totems and room for three, an attack brings up to two weapons while fewer than 2 *
    // 3 = 6 of them live. The effects below then go to the place of the last one called.
    for (int i = 0; i < totems && Count(true) < totems * (_mostUnits + MoreUnits()); ++i)
        place = Summon(Battle::Random().Item(Weapons), true);

    const auto flash = [](Vec2 at, int order) {
        EffectManager::SpawnAnimatedStationaryParticle(
            at, "PortalGuardianAttack",
            {.Order = order, .Rotation = Looks::Random().Range(0, 360)});
    };
    flash(Position(), 18);
    flash(place, 17);
    ::SpawnAt<BezierBeam>("Effect_SummonBeam", Position(), GetObject(), place);
    EffectManager::SpawnDemonSummonEffect(place);
    Sound::Play("arsenal_summon", place);
    OnSummoned(place);
}

// The charm's number is the index into Weapons, so the order there must follow the charms: Hammers
// is 2, and so is the place of ArsenalHammer.
UnitType Trap_Spawner::Summons() const { return Charm() >= 0 ? Weapons[Charm()] : _summons; }

Vec2 Trap_Spawner::Summon(UnitType type, bool isExtra)
{
    constexpr float Spread = 0.08f; // units
    Random& chance = Battle::Random();
    const Vec2 place =
        _rallyTile->Position() + Vec2{chance.Range(-Spread, Spread), chance.Range(-Spread, Spread)};
    if (Unit* unit = SpawnMinion(type, place))
    {
        Teach(*unit);
        // A new entry starts with factors of 1, so this first call gives him the whole strength at
        // once.
        Strengthen(_minions.emplace_back(unit, isExtra));
    }
    return place;
}

// ----------------------------------------------------------------------------- how strong they are

// Those who are here grow with the machine. Where a wall or a barricade comes up, nobody gathers;
// one that slides over the place will leave it again.
void Trap_Spawner::Update()
{
    Trap::Update();
    // Unlike a click, this dismisses nobody: only the gathering place moves. If no free tile is
    // found, the old one is kept, and the next update looks again.
    if (_rallyTile && !_rallyTile->IsUnitPassable(false))
        if (Tile* free =
                Field::Instance()->FindNearestSuitableUnitSummonTile(ParentTile().GetCell()))
            GatherOn(*free);
    for (Minion& minion : _minions)
        if (minion.Who && !minion.Who->IsDead())
            Strengthen(minion);
}

void Trap_Spawner::Strengthen(Minion& minion) const
{
    const float health = HealthFactor(Trap::MasteryBonus("healthAndDamageBonusPerLevel"));
    const float damage = ModifiedDamage();
    // Only the change is applied, since the unit already carries the old factor: from 1.2 to 1.5
    // his health is multiplied by 1.5 / 1.2 = 1.25. Applying the whole factor would let it pile up
    // with each update.
    if (health != minion.Health)
        minion.Who->IncreaseMaxHP(health / std::exchange(minion.Health, health));
    if (damage != minion.Damage)
        minion.Who->IncreaseDamage(damage / std::exchange(minion.Damage, damage));
}

void Trap_Spawner::Strengthen(Unit& woken) const
{
    // A passing entry with factors of 1, so he gets the full strength. It isn't kept in _minions,
    // and so Update won't make him grow later.
    Minion minion = {&woken, true};
    Strengthen(minion);
    woken.RestoreHP(woken.MaxHP());
}

void Trap_Spawner::OnTraitAdded(int, int)
{
    for (Minion& minion : _minions)
        if (minion.Who && !minion.Who->IsDead())
        {
            // Before SetHP, so that he is healed to his new maximum and not to the old one.
            Strengthen(minion);
            Teach(*minion.Who);
            minion.Who->SetHP(minion.Who->MaxHP());
        }
}

float Trap_Spawner::HealthFactor(float mastery) const
{
    constexpr float OfHammers = 0.3f;
    // A mastery bonus of 0.5 with the hammers' charm, and nothing else, gives 1.5 * 1.3 * 1 =
    // 1.95.
    return (1 + mastery) * (1 + HealthBonus() + (HasCharm(Hammers) ? OfHammers : 0)) *
           (1 + EmpowerValue());
}

float Trap_Spawner::PlainBlow() const
{
    const Unit* unit = Template::Get<Unit>(Format("Unit_{0}", Summons()));
    const float blow =
        unit ? std::max(unit->GetDamage(AttackType::Physical), unit->GetDamage(AttackType::Magic))
             : 0;
    // At least 1, also without a template, because PointOfDamage divides by it.
    return std::max(blow, 1.0f);
}

std::vector<Trap::OwnNumber> Trap_Spawner::OwnNumbers(float mastery) const
{
    const Unit* unit = Template::Get<Unit>(Format("Unit_{0}", Summons()));
    if (!unit)
        return {};
    const GameStats& stats = Battle::Stats();
    // Reckoned from the template and the player's stats, so it needs no living creature.
    const float health = stats.Of(StatType::PlayerHP).Apply(unit->MaxHP()) * HealthFactor(mastery);
    const float damage =
        stats.Of(StatType::PlayerDamage).Apply(PlainBlow()) * DamageWhenBuilt(mastery);
    return {{"@UI_SummonHealth", Format("{0:#,0}", health)},
            {"@UI_SummonDamage", Format("{0:F1}", damage)}};
}

// One number serves health, damage and force.
float Trap_Spawner::MasteryBonus(std::string_view key) const
{
    const bool isTheirs = key == "damageBonusPerLevel" || key == "forceBonusPerLevel";
    return Trap::MasteryBonus(isTheirs ? "healthAndDamageBonusPerLevel" : key);
}

// ------------------------------------------------------------------------------------------- read

std::string Trap_Spawner::GetTopPanelStat1String() const
{
    return Format("{0}: {1}/{2}", TextManager::GetLocalizedText("@UI_Units"), Count(false),
                  _mostUnits + MoreUnits());
}

void Trap_Spawner::OnApplyStats()
{
    constexpr int Tenths = 10;
    // A stat of 25 is entered as 2.5; the cast comes before the division to keep the fraction.
    SetMaxStat(UserStatProfile::Key_Spawner_Demon_MaxSummon,
               static_cast<double>(GetStat(TrapCommonStatKey::Summon)) / Tenths);
}
