#include "battle/traps/Trap.h"

#include "battle/control/Battle.h"
#include "battle/control/PrefabManager.h"
#include "battle/control/Targeting.h"
#include "battle/control/relics/Relic.h"
#include "battle/grid/Field.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Traps.h"
#include "battle/units/Unit.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "profile/UserProfile.h"

void TrapBonus::Describe(Fields& field)
{
    field("damage", &TrapBonus::Damage);
    field("reload", &TrapBonus::Reload);
    field("force", &TrapBonus::Force);
    field("flatDamage", &TrapBonus::FlatDamage);
    field("range", &TrapBonus::Range);
    field("pierce", &TrapBonus::Pierce);
    field("onHit", &TrapBonus::OnHit);
}

TrapBonus& TrapBonus::operator+=(const TrapBonus& other)
{
    Damage += other.Damage;
    Reload += other.Reload;
    Force += other.Force;
    FlatDamage += other.FlatDamage;
    Range += other.Range;
    Pierce += other.Pierce;
    OnHit.insert(OnHit.end(), other.OnHit.begin(), other.OnHit.end());
    return *this;
}

void Trap::Describe(Fields& field)
{
    VisualObject::Describe(field);
    field("type", &Trap::_type);
    field("animator", &Trap::_animator);
    field("cooldown", &Trap::_cooldown);
    field("damage", &Trap::_damage);
    field("force", &Trap::_force);
    field("range", &Trap::_range);
    field("isRangeCutByWalls", &Trap::_isRangeCutByWalls);
    field("isProjectileTrap", &Trap::_isProjectileTrap);
    field("firesByItself", &Trap::_firesByItself);
    field("targetType", &Trap::_targetType);
    field("skillDelay", &Trap::_skillDelay);
    field("projectile", &Trap::_projectile);
    field("installSoundName", &Trap::_installSoundName);
    field("triggeredSoundName", &Trap::_triggeredSoundName);
    field("skillSoundName", &Trap::_skillSoundName);
    field("traits", &Trap::_traitBonuses);
    field("charms", &Trap::_charmBonuses);
}

void Trap::Awake()
{
    _data = DataManager::GetTrapData(_type);
    if (!_animator)
        return;
    _animator->FrameEvent.Add(this,
                              [this](const AnimationClip::Frame& frame) { OnSkillAction(frame); });
    _animator->AddCompleted(this, [this] {
        if (!_isAttacking)
            return;
        _isAttacking = false;
        OnAttackOver();
        PlayAnimation("Idle");
    });
}

void Trap::Init(TileBase* tile, Facing facing, Building building)
{
    _parentTile = tile;
    _facing = _data && !_data->UseDirection ? Facing::None : facing;
    _building = building;
    _spentGold = building.Price;
    if (_data && UserProfile::Instance())
        _charm = UserProfile::Instance()->GetPriceCircumstances(_type).ActiveCharm;
    SetPosition(tile->Position());
    if (_facing != Facing::None && _facing != Facing::Down && _animator)
        // A machine is drawn anew for each side.
        _animator->SetLibrary(fmt::format("{}@{}", _animator->Library()->Path(),
                                          360 - 90 * static_cast<int>(_facing)));
    if (!IsPrebuilt())
        Sound::Play(_installSoundName, Position());
    PlayAnimation("Idle");
}

// ---------------------------------------------------------------------------------------- range

TrapRange Trap::RangeAt(const TileBase& tile, Facing facing) const
{
    float grown = 0;
    if (IsLiving() && _parentTile)
        grown = Numbers().Bonus.Range;
    if (_isProjectileTrap)
        grown += Battle::Stats().Of(StatType::ProjectileTrapRange).Absolute;
    const TrapRange turned = (grown != 0 ? _range.Grown(grown) : _range).Turned(facing);
    return _isRangeCutByWalls ? turned.Cut(*Field::Instance(), tile.GetCell(), facing) : turned;
}

const TrapRange& Trap::Range() const
{
    Numbers();
    return _liveRange;
}

std::vector<TileBase*> Trap::GetAffectedTiles() const
{
    std::vector<TileBase*> tiles;
    const Rect area = Range().Sight.Moved(_parentTile->Position());
    for (Tile* tile : Field::Instance()->Tiles())
        if (area.Contains(tile->Position()))
            tiles.push_back(tile);
    return tiles;
}

Vec2 Trap::Turned(Vec2 offset) const
{
    return offset.Turned(_facing == Facing::None ? 0 : -90.0f * static_cast<float>(_facing));
}

// -------------------------------------------------------------------------------------- numbers

const Trap::Sums& Trap::Numbers() const
{
    if (!_isStale)
        return _sums;
    _isStale = false;
    _sums = {};
    for (int tier = 1; tier <= TraitTier(); ++tier)
        if (const auto* bonus = _traitBonuses.Find(fmt::format("{}.{}", tier, Trait(tier))))
            _sums.Bonus += *bonus;
    if (const auto* bonus = _charmBonuses.Find(std::to_string(_charm)))
        _sums.Bonus += *bonus;

    const GameStats& stats = Battle::Stats();
    const StatModifier damage = stats.Of(_type, TrapStatType::Damage);
    const StatModifier rearm = stats.Of(_type, TrapStatType::Rearm);
    float moreDamage = _sums.Bonus.Damage + damage.Multiplier - 1 + DamageBonus();
    float moreReload =
        _sums.Bonus.Reload + rearm.Multiplier - 1 + stats.Bonus(StatType::TrapRearmSpeed);
    for (const auto& [name, boost] : _boosts)
    {
        moreDamage += boost.Share.Damage;
        moreReload += boost.Share.Reload;
    }
    for (const Ref<Relic>& relic : Battle::Relics())
        if (relic)
        {
            moreDamage += relic->TrapDamageBonus(*this);
            moreReload += relic->TrapReloadBonus(*this);
        }
    constexpr float Slowest = 0.1f;
    _sums.Damage =
        (stats.Of(StatType::TrapDamage).Apply(_damage) + damage.Absolute + _sums.Bonus.FlatDamage) *
        std::max(1 + moreDamage, 0.0f);
    _sums.Force = stats.Of(_type, TrapStatType::TrapForce).Apply(_force) * (1 + _sums.Bonus.Force);
    _sums.Reload = std::max(1 + moreReload, Slowest);
    _liveRange = RangeAt(*_parentTile, _facing);
    return _sums;
}

void Trap::AddBoost(const std::string& name, Boost boost, float seconds, bool isStacking)
{
    RunningBoost& running = _boosts[name];
    if (isStacking)
        boost = {running.Share.Reload + boost.Reload, running.Share.Damage + boost.Damage};
    running = {boost, seconds};
    Refresh();
}

void Trap::Stun(float seconds)
{
    _stunTime = std::max(_stunTime, seconds);
    _isAttacking = false; // its clip is replaced, and will never tell its end
    PlayAnimation("Idle");
}

// --------------------------------------------------------------------------------------- a step

void Trap::Update()
{
    const float seconds = Time::Game.Delta;
    if (seconds <= 0)
        return;
    for (auto& [name, boost] : _boosts)
        boost.Left -= seconds;
    if (std::erase_if(_boosts, [](const auto& boost) { return boost.second.Left <= 0; }) > 0)
        Refresh();
    if (_stunTime > 0)
    {
        _stunTime -= seconds;
        return;
    }
    if (_isAttacking)
        return;
    if (!_isLoaded)
    {
        _cooldownLeft -= seconds * ReloadSpeed();
        if (_cooldownLeft > 0)
            return;
        _cooldownLeft = 0;
        Load();
    }
    constexpr float Interval = 0.1f; // seconds between two looks
    if (!_firesByItself || (_untilLook -= seconds) > 0)
        return;
    _untilLook = Interval;
    if (IsUnitInSight())
        UseSkill();
}

void Trap::Load() { _isLoaded = true; }

void Trap::UseSkill()
{
    _isLoaded = false;
    _isAttacking = true;
    _cooldownLeft = _cooldown;
    Battle::NoteActivity(Battle::Activity::Traps);
    AddStat(static_cast<int>(TrapCommonStatKey::Activation), 1);
    Sound::Play(_skillSoundName, Position());
    PlayAnimation("Attack");
}

Hits<HittableObject> Trap::FindTargets(LayerMask moreLayers) const
{
    LayerMask layers =
        Units::LayersOf(SideType::Enemy, Targeting::GetTargetFilter(_targetType)) | moreLayers;
    const Rect area = Range().Hit.Moved(Position());
    return Hits<HittableObject>(
        Physics::InBox(area.Min, area.Max, layers), [](const HittableObject& object) {
            return object.Side() == SideType::Enemy && object.IsTargettable();
        });
}

Projectile* Trap::CreateProjectile(Vec2 offset, float spread)
{
    Vec2 direction = DirectionVector(_facing == Facing::None ? Facing::Down : _facing);
    if (spread > 0)
        direction = direction.Turned(Battle::Random().Range(-spread, spread) / 2);
    Projectile::Flight flight = {.Direction = direction,
                                 .Source = EffectSourceContext::FromTrap(this),
                                 .Damage = ModifiedDamage(),
                                 .MorePierce = Bonus().Pierce,
                                 .Ignored = _parentCollider};
    return ::SpawnAt<Projectile>(_projectile, Position() + Turned(offset),
                                 Battle::Instance()->ParentOfShots(), std::move(flight));
}

void Trap::PlayAnimation(std::string_view name)
{
    if (!_animator)
        return;
    const TrapTraitData* trait =
        _data && TraitTier() > 0 ? _data->GetTraitData(TraitTier(), Trait(TraitTier())) : nullptr;
    const int look = trait && trait->AnimationIndex >= 0 ? trait->AnimationIndex : TraitTier();
    _animator->PlayFromStart(look > 0 ? fmt::format("{}_{}", name, look) : std::string(name));
}

// --------------------------------------------------------------------------------------- growth

int Trap::Trait(int tier) const
{
    return tier >= 1 && tier <= TraitTier() ? _traits[static_cast<std::size_t>(tier - 1)] : -1;
}

bool Trap::AddTrait(int tier, int index, int price)
{
    if (tier != TraitTier() + 1 || !_data || !_data->GetTraitData(tier, index))
        return false;
    _traits.push_back(index);
    _spentGold += price;
    _isAttacking = false;
    AddStat(static_cast<int>(TrapCommonStatKey::Upgrade), 1);
    Refresh();
    PlayAnimation("Idle");
    OnTraitAdded(tier, index);
    Battle::Tell(&BattleScreen::OnTrapChanged, *this);
    return true;
}

bool Trap::IsUltimate() const
{
    for (int tier = 1; tier <= TraitTier(); ++tier)
        if (const TrapTraitData* trait = _data->GetTraitData(tier, Trait(tier)))
            if (trait->IsUltimate)
                return true;
    return false;
}

bool Trap::Empower(int price)
{
    if (EmpowerPrice() == 0)
        return false;
    ++_empowerLevel;
    _spentGold += price;
    Refresh();
    OnEmpowered();
    return true;
}

int Trap::SellPrice() const
{
    const float share = Battle::IsRunning() ? GameConstants::TrapSellReturnRatio : 1;
    return static_cast<int>(static_cast<float>(_spentGold) * share);
}

// ----------------------------------------------------------------------------------------- hits

bool Trap::DamageUnit(HittableObject& target, float damage, AttackType attack, DamageType kind)
{
    const Ref<Trap> self = this;
    const float before = target.HP();
    const bool isKilled = target.Damage({.Damage = damage,
                                         .HitPosition = target.Position(),
                                         .Type = attack,
                                         .Kind = kind,
                                         .DamageSourceIndex = DamageSourceIndex(),
                                         .SourceContext = EffectSourceContext::FromTrap(this)});
    if (self)
        NoteHit(before - std::max(target.HP(), 0.0f), isKilled, attack);
    return isKilled;
}

void Trap::NoteHit(float damage, bool isKill, AttackType)
{
    constexpr float Tenths = 10; // as statistics are stored
    AddStat(static_cast<int>(TrapCommonStatKey::Damage),
            static_cast<std::int64_t>(damage * Tenths));
    if (isKill)
        AddStat(static_cast<int>(TrapCommonStatKey::Kill), static_cast<std::int64_t>(Tenths));
}

void Trap::AddHitBuffs(Unit& target, int activation)
{
    for (const BuffProfile& buff : Bonus().OnHit)
        target.AddBuff(buff, EffectSourceContext::FromTrap(this), activation);
}

void Trap::SetMaxStat(int key, std::int64_t value)
{
    std::int64_t& most = _statistics[key];
    most = std::max(most, value);
}

std::int64_t Trap::GetStat(int key) const
{
    const auto found = _statistics.find(key);
    return found == _statistics.end() ? 0 : found->second;
}

void Trap::ApplyStats() { _statistics.clear(); }

// ----------------------------------------------------------------------------------------- read

std::string Trap::GetTopPanelNameString() const { return _data ? _data->Name : std::string(); }

std::string Trap::GetTopPanelStat1String() const
{
    return Format("{0}: {1:F1}", TextManager::GetLocalizedText("@UI_Damage"), ModifiedDamage());
}

std::string Trap::GetTopPanelStat2String() const
{
    return Format("{0}: {1:F2}", TextManager::GetLocalizedText("@UI_Cooldown"), AdjustedCooldown());
}

float Trap::GetTopPanelCooldownProgress() const { return 1 - _cooldownLeft / _cooldown; }
