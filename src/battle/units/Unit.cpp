#include "battle/units/Unit.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/SpawnManager.h"
#include "battle/grid/Field.h"
#include "battle/units/UnitCorpse.h"
#include "battle/units/UnitVisual.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/units/EnemyData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/core/Looks.h"
#include "engine/physics/Body.h"
#include "engine/physics/CircleCollider.h"
#include "engine/scene/Template.h"

COMPONENT(Unit);

void Unit::Describe(Fields& field)
{
    HittableObject::Describe(field);
    field("type", &Unit::_type);
    field("visual", &Unit::_visual);
    field("moveSpeed", &Unit::_moveSpeed);
    field("strength", &Unit::_strength);
    field("intelligence", &Unit::_intelligence);
    field("healthRegen", &Unit::_healthRegen);
    field("armor", &Unit::_armor);
    field("shield", &Unit::_shield);
    field("sight", &Unit::_sight);
    field("physicalResistance", &Unit::_physicalResistance);
    field("magicResistance", &Unit::_magicResistance);
    field("forceResistance", &Unit::_forceResistance);
    field("slowResistance", &Unit::_slowResistance);
    field("isPhasing", &Unit::_isPhasing);
    field("isStunImmune", &Unit::IsStunImmune);
    field("lifeCost", &Unit::_lifeCost);
    field("skills", &Unit::_skills);
    field("hurtSoundName", &Unit::_hurtSoundName);
    field("hurtSoundPlayChance", &Unit::_hurtSoundPlayChance);
    field("deathSoundName", &Unit::_deathSoundName);
    field("deathSoundPlayChance", &Unit::_deathSoundPlayChance);
    field("skillSoundName", &Unit::_skillSoundName);
}

void Unit::Awake()
{
    _body = GetObject().GetComponent<Body>();
    _collider = GetObject().GetComponent<CircleCollider>();
    _data = DataManager::GetEnemyData(_type);
    _visual->FrameEvent().Add(this, [this](const AnimationClip::Frame&) {
        if (_state == UnitState::Casting && _skills.Picked())
        {
            const UnitSkillInfo skill = *_skills.Picked();
            ProcessSkillEffect(skill);
        }
    });
    _visual->ClipEnded.Add(this, [this] {
        if (_state == UnitState::Casting)
            Resume();
    });
}

void Unit::Init(int route, int wave)
{
    _route = route;
    SpawnWave = wave;
    SpawnedPosition = Position();
    _originSide = Side();
    _currentTile = Field::Instance()->GetTile(Position());
    InitNumbers(wave);
    _collider->SetEnemySide(Side() == SideType::Enemy);
    SetPlace(Position());
}

// From the template's numbers: the level's share, then what the battle changes.
void Unit::InitNumbers(int wave)
{
    const GameStats& stats = Battle::Stats();
    const bool isEnemy = Side() == SideType::Enemy;
    if (isEnemy && wave >= 0 && SpawnManager::Instance())
        _waveStats = &SpawnManager::Instance()->StatsOf(wave);
    const auto of = [&](StatType type) { return stats.Of(type, _waveStats); };

    float hp = MaxHP();
    if (isEnemy)
    {
        _level = std::max(1, Field::Instance()->GetFieldData().EnemyBaseLevel +
                                 static_cast<int>(of(StatType::UnitLevel).Absolute));
        const StatBonusPerLevel& growth = _data->StatBonusPerLevel;
        const auto levels = static_cast<float>(_level - 1);
        hp = of(StatType::HP).Apply(hp + growth.Health * levels);
        _strength = of(StatType::Damage).Apply(_strength + growth.Damage * levels);
        _intelligence = of(StatType::Damage).Apply(_intelligence + growth.Damage * levels);
        _moveSpeed = of(StatType::MoveSpeed).Apply(_moveSpeed + growth.MoveSpeed * levels);
        _armor = of(StatType::Armor).Apply(_armor + growth.Armor * levels);
        _shield += static_cast<int>(of(StatType::Shield).Absolute);
        _xpValue = _data->Exp * (1 + GameConstants::EnemyXPMultiplierPerLevel * levels);
    }
    else
        hp = of(StatType::PlayerHP).Apply(hp);
    InitHP(hp);
}

// ------------------------------------------------------------------------------------ what it is

bool Unit::IsFlying() const { return GetObject().Layer() == Layer::FlyingUnit; }

bool Unit::IsBossUnit() const
{
    constexpr std::array Bosses = {UnitType::Boss_Robot,        UnitType::Boss_Knight,
                                   UnitType::Boss_Frog,         UnitType::Boss_Archmage,
                                   UnitType::Boss_ShieldMaster, UnitType::Boss_Centipede,
                                   UnitType::Boss_Shaper};
    return GameConstants::Contains(Bosses, _type);
}

bool Unit::IsLargeUnit() const
{
    constexpr std::array Large = {UnitType::Knight,
                                  UnitType::Golem,
                                  UnitType::Dwarf,
                                  UnitType::Horseman,
                                  UnitType::HeavyArmor,
                                  UnitType::Brute,
                                  UnitType::Boss_Robot,
                                  UnitType::Boss_Knight,
                                  UnitType::Vanguard,
                                  UnitType::MasterThief,
                                  UnitType::BlackKnight,
                                  UnitType::Ram,
                                  UnitType::Boss_Archmage,
                                  UnitType::Boss_ShieldMaster,
                                  UnitType::BlueKnight,
                                  UnitType::Heroic_Necromancer,
                                  UnitType::Heroic_Fisherman,
                                  UnitType::Mauler,
                                  UnitType::Ballista,
                                  UnitType::Charger,
                                  UnitType::BloodGolem,
                                  UnitType::Boss_Centipede,
                                  UnitType::MrMoneybags};
    return GameConstants::Contains(Large, _type);
}

bool Unit::CountsAsEnemy() const
{
    return _originSide == SideType::Enemy && _type != UnitType::Critter && _type != UnitType::Bison;
}

bool Unit::IsTargettable() const
{
    return !IsDead() && !IsTargettingImmune && Side() != SideType::NonTargetable;
}

float Unit::BodyRadius() const { return _collider->Radius(); }

// ----------------------------------------------------------------------------------- its numbers

float Unit::GetDamage(AttackType attack) const
{
    return (attack == AttackType::Magic ? _intelligence : _strength) * _buffs.Total().Damage;
}

float Unit::MoveSpeed() const { return _moveSpeed * _buffs.Total().MoveSpeed; }

float Unit::Bounty() const
{
    return static_cast<float>(_data->Gold) * (1 + _buffs.Total().Gold) + KillBonusGold;
}

void Unit::IncreaseMaxHP(float factor)
{
    const float more = MaxHP() * (factor - 1);
    SetMaxHP(MaxHP() + more);
    RestoreHP(HP() + more);
}

void Unit::IncreaseWeight(float factor) { _body->SetMass(_body->Mass() * factor); }

void Unit::SetShield(int blows)
{
    _shield = std::max(blows, 0);
    OnShieldChanged();
}

void Unit::DamageShield(int blows) { SetShield(_shield - blows); }

int Unit::DamageSourceIndex() const { return GameConstants::GetDamageSourceIndex(_type); }

void Unit::SetPuppetCount(int count)
{
    _puppetCount = count;
    const SideType turned = _originSide == SideType::Enemy ? SideType::Player : SideType::Enemy;
    SetSide(count > 0 ? turned : _originSide);
    _collider->SetEnemySide(Side() == SideType::Enemy && count == 0);
    _target = nullptr;
}

// ---------------------------------------------------------------------------------------- its end

void Unit::Dead(UnitDeathReason reason, const EffectSourceContext& source)
{
    if (IsDead())
        return;
    _state = UnitState::Dead;
    if (source.IsValid())
        _lastDamageSourceIndex = source.DamageSourceIndex();
    _steering.LeaveCrowd();
    OnDead(reason);
    _buffs.OnDead(*this);
    Died.Raise(*this, reason);

    const UnitDeath death = {*this, reason, _lastDamageSourceIndex, DamageSources.Count()};
    if (GameManager::Instance())
        GameManager::Instance()->OnUnitDead(death);
    Battle::Tell(&BattleScreen::OnUnitDied, death);
    SpawnDeadEffect(reason);
    if (reason != UnitDeathReason::EnterPortal &&
        Looks::Random().PercentBelow(static_cast<float>(_deathSoundPlayChance)))
        Sound::Play(_deathSoundName, Position());
    GetObject().Destroy();
}

void Unit::SpawnDeadEffect(UnitDeathReason reason)
{
    if (reason != UnitDeathReason::EnterPortal && _visual->Has(UnitAnimation::Dead))
        UnitCorpse::Spawn(*this);
}

// ------------------------------------------------------------------------------------------- read

std::string Unit::GetTopPanelNameString() const
{
    const auto look =
        std::min<std::size_t>(static_cast<std::size_t>(_visual->Look()), _data->Name.size() - 1);
    return _data->Name[look];
}

std::string Unit::GetTopPanelLevelString() const
{
    return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Level"), _level);
}

std::string Unit::GetTopPanelStat1String() const
{
    return Format("{0}: {1:F1}", TextManager::GetLocalizedText("@UI_Damage"),
                  GetDamage(AttackType::Physical));
}

std::string Unit::GetTopPanelStat2String() const
{
    return Format("{0}: {1:F1}", TextManager::GetLocalizedText("@UI_Armor"), ModifiedArmor());
}
