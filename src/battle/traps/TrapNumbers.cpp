// What a trap's damage, speed and range come to.
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/relics/Relic.h"
#include "battle/control/stats/DifficultyCurve.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "engine/core/Contains.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

// Consumables are no kind of trap: what one kind has in addition isn't theirs.
static StatModifier StatOf(TrapType trap, TrapStatType type)
{
    return trap == TrapType::Count ? StatModifier{} : Battle::Stats().Of(trap, type);
}

TrapBonus Trap::SumOfBonuses() const
{
    TrapBonus sum = _strength;
    for (int tier = 1; tier <= TraitTier(); ++tier)
        if (const auto* bonus = _traitBonuses.Find(fmt::format("{}.{}", tier, Trait(tier))))
            sum += *bonus;
    if (const auto* bonus = _charmBonuses.Find(std::to_string(Charm())))
        sum += *bonus;
    return sum;
}

int Trap::MasteryLevel() const
{
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    return profile ? profile->GetUpgradeLevel(_type) : 1;
}

float Trap::MasteryBonus(std::string_view key) const
{
    const UpgradeGroupData* group = DataManager::GetUpgradeGroupData(_type);
    const float* perLevel = group ? group->Values.Find(std::string(key)) : nullptr;
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    if (!perLevel || !profile)
        return 0;
    return static_cast<float>(profile->GetUpgradeLevel(_type) - 1) * *perLevel;
}

float Trap::OwnDamage(const TrapBonus& bonus, float mastery) const
{
    const GameStats& stats = Battle::Stats();
    const StatModifier own = StatOf(_type, TrapStatType::Damage);
    const float plain = stats.Of(StatType::TrapDamage).Apply(_damage + bonus.AuthoredDamage);
    const float damage = (plain * (1 + mastery) + own.Absolute) * own.Multiplier;
    return _type == TrapType::Count ? damage * stats.Factor(StatType::ConsumableDamage) : damage;
}

float Trap::GeneralDamage() const
{
    const GameManager* battle = GameManager::Instance();
    return (_isProjectileTrap ? Battle::Stats().Bonus(StatType::ProjectileTrapDamage) : 0) +
           (battle ? battle->AnimaDamageBonus() : 0);
}

float Trap::GeneralForce() const
{
    return Battle::Stats().Factor(StatType::Force) *
           StatOf(_type, TrapStatType::TrapForce).Multiplier;
}

float Trap::GeneralReload() const
{
    return StatOf(_type, TrapStatType::Rearm).Multiplier - 1 +
           Battle::Stats().Bonus(StatType::TrapRearmSpeed);
}

float Trap::DamageWhenBuilt(float mastery) const
{
    const TrapBonus& bonus = Bonus();
    return (OwnDamage(bonus, mastery) + FlatDamageBonus()) *
           DamageFactor(bonus.Damage + AscensionDamage(), GeneralDamage());
}

float Trap::ForceWhenBuilt(float mastery) const
{
    return PlainForce(mastery) * ForceFactor() * (1 + Bonus().Force + ForceBonus()) *
           GeneralForce();
}

float Trap::ReloadTimeWhenBuilt(float mastery) const
{
    const TrapBonus& bonus = Bonus();
    return PlainReloadTime() * bonus.ReloadTime / (1 + mastery + bonus.Reload + GeneralReload());
}

void Trap::AddUp() const
{
    _isStale = !_parentTile; // the template's hears of no change, and stands nowhere
    const GameStats& stats = Battle::Stats();
    Sums sums;
    sums.Bonus = SumOfBonuses();
    const TrapBonus& bonus = sums.Bonus;

    const auto gained = [this](Gain what) { return _empowers == what ? _empowerValue : 0; };
    const float ownDamage = _parentTile ? DamageBonus() : 0; // by neighbours, kills, and the like
    float moreDamage = GeneralDamage();
    float moreReload =
        bonus.Reload + ReloadBonus() + MasteryBonus("cooldownBonusPerLevel") + GeneralReload();
    if (_type != TrapType::Count)
    {
        if (_parentTile)
            moreReload += static_cast<float>(Traps::NeighborCount(*this)) *
                          stats.Bonus(StatType::AdjacentSameTrapCooldown);
        if (Traps::Count(_type) <= stats.Whole(StatType::SingularityTrapRestrictionBonus) + 1)
            moreReload += stats.Bonus(StatType::SingleTrapCooldown);
    }
    for (const auto& [name, boost] : _boosts)
    {
        moreDamage += boost.Share.Damage;
        moreReload += boost.Share.Reload;
    }
    for (const Ref<Relic>& relic : Battle::Relics())
        if (relic && _parentTile)
        {
            moreDamage += relic->TrapDamageBonus(*this);
            moreReload += relic->TrapReloadBonus(*this);
        }

    float damage = OwnDamage(bonus, MasteryBonus("damageBonusPerLevel"));
    float cooldownOfTiers = 0;
    for (int level = 1; level <= _tier; ++level)
        if (const TrapTierData* tier = Data() ? Data()->Tiers.Find(level) : nullptr)
        {
            damage += tier->DamageBonus * stats.Of(StatType::TrapDamage).Multiplier;
            cooldownOfTiers += tier->CooldownBonus;
        }
    sums.Damage = (damage + bonus.FlatDamage * PointOfDamage() + FlatDamageBonus()) *
                  (1 + gained(Gain::DamageFactor)) *
                  DamageFactor(bonus.Damage + ownDamage + AscensionDamage() + gained(Gain::Damage),
                               moreDamage);
    sums.Force = ForceFactor() * _force * (1 + MasteryBonus("forceBonusPerLevel")) *
                 (1 + bonus.Force + ForceBonus() + gained(Gain::Force)) *
                 (1 + gained(Gain::ForceFactor)) * GeneralForce();
    constexpr float Slowest = 0.1f;
    sums.Reload = std::max(1 + moreReload, Slowest) / bonus.ReloadTime;
    if (cooldownOfTiers > 0 && cooldownOfTiers < _cooldown)
        sums.Reload *= _cooldown / (_cooldown - cooldownOfTiers);
    _sums = std::move(sums);
    if (_parentTile) // asks for what was added up
        _sums.Range = RangeAt(*_parentTile, _facing);
}

// Who has much gold may have a skill by which all traps load faster.
float Trap::ReloadSpeed() const
{
    const GameStats& stats = Battle::Stats();
    const GameManager* manager = GameManager::Instance();
    const float rich = stats.Bonus(StatType::TrapCooldownGoldBonus);
    const bool isRich =
        rich != 0 && manager && manager->WholeGold() > stats.Whole(StatType::TrapCooldownGold);
    return Numbers().Reload + (isRich ? rich : 0);
}

TrapRange Trap::RangeAt(const TileBase& tile, Facing facing) const
{
    const GameStats& stats = Battle::Stats();
    const TrapBonus bonus = SumOfBonuses();
    float factor = 1, tiles = bonus.Range + RangeBonus();
    const bool isFixed = Contains(GameConstants::NonEffectedByRangeStatTrapSet, _type);
    if (_isProjectileTrap && !isFixed)
    {
        const StatModifier general = stats.Of(StatType::ProjectileTrapRange);
        factor = general.Multiplier * StatOf(_type, TrapStatType::SightRange).Multiplier;
        tiles += general.Absolute / TileSize;
    }
    const TrapRange range =
        _range.Grown(tiles, std::max(factor, 1.0f)).Widened(bonus.Width).Turned(facing);
    // What rides on a platform looks over the ground, unless the platform is a wall itself.
    const Field& field = *Field::Instance();
    const bool isAmongWalls =
        dynamic_cast<const Tile*>(&tile) || field.IsCoveredWithFakeWall(tile.GetCell());
    TrapRange seen =
        _isRangeCutByWalls && isAmongWalls ? range.Cut(field, tile.GetCell(), facing) : range;
    if (!IsThrowing())
        return seen;
    constexpr float PerForce = 0.002f, Farthest = 1.4f; // units, for somebody of mass 1
    const GameManager* battle = GameManager::Instance();
    const float mass = DifficultyCurve::Mass(1, battle ? battle->DifficultyFactor() : 1);
    const Vec2 way =
        DirectionVector(facing) * std::min(PerForce * ModifiedForce() / mass, Farthest);
    TrapRange thrown = {seen.Hit, seen.Sight.Joined(seen.Sight.Moved(way)), {}};
    if (isAmongWalls)
        thrown = thrown.Cut(field, tile.GetCell(), facing);
    seen.Flight = thrown.Sight;
    return seen;
}

bool Trap::CanAim(Vec2 from, Vec2 to) const
{
    return !_needsClearLine || !Physics::FirstAlong(from, to - from, MaskOf(Layer::Wall));
}

std::vector<TileBase*> Trap::GetAffectedTiles() const
{
    std::vector<TileBase*> tiles;
    const Rect area = Range().Sight.Moved(_parentTile->Position());
    for (Tile* tile : Field::Instance()->Tiles())
        if (area.Contains(tile->Position()) && tile->IsUnitPassable(false))
            tiles.push_back(tile);
    return tiles;
}

// --------------------------------------------------------------------------------------- boosts

void Trap::AddBoost(const std::string& name, Boost boost, float seconds, bool isStacking)
{
    const auto [running, isNew] = _boosts.try_emplace(name, RunningBoost{boost, seconds});
    auto& [share, left] = running->second;
    if (!isNew)
        left = std::max(left, seconds);
    if (!isNew && isStacking)
        share = {share.Reload + boost.Reload, share.Damage + boost.Damage};
    if (isNew || isStacking)
        Refresh();
}

void Trap::CountDown(float seconds)
{
    if (_boosts.empty() || !Battle::IsRunning())
        return;
    for (auto& [name, boost] : _boosts)
        boost.Left -= seconds;
    if (std::erase_if(_boosts, [](const auto& boost) { return boost.second.Left <= 0; }) > 0)
        Refresh();
}

void Trap::Strengthen(const TrapBonus& bonus)
{
    _strength += bonus;
    Refresh();
}
