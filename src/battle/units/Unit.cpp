/*
 * Brings a creature into the battle with its numbers and takes it out again. Awake fetches the
 * parts and keeps authored values; Init then settles side, level and numbers, on which the speed
 * and the look depend. The numbers grow in place from the authored fields, so a second Init would
 * grow them once more. Dead closes the state first, then shows, tells and rewards, and destroys
 * the object last, because the listeners still read it.
 */
#include "battle/units/Unit.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/stats/DifficultyCurve.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/pathfinding/DynamicObstacleManager.h"
#include "battle/traps/Trap.h"
#include "battle/units/UnitCorpse.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "battle/units/buffs/BuffRule.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/stages/TilesetData.h"
#include "data/texts/TextManager.h"
#include "data/types/DamageSources.h"
#include "data/units/EnemyData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/physics/CircleCollider.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"

COMPONENT(Unit, HittableObject, _type, _visual, _moveSpeed, _strength, _intelligence, _healthRegen,
          _armor, _shield, _sight, _baseHeight, _physicalResistance, _magicResistance,
          _forceResistance, _slowResistance, _isPhasing, IsStunImmune, _isImmuneToBarricadeStrike,
          _seeksThings, IsRotationFixed, _steering, _skills, _hurtSoundName, _hurtSoundPlayChance,
          _deathSoundName, _deathSoundPlayChance, _skillSoundName);

// ------------------------------------------------------------------------------------- its coming

void Unit::Awake()
{
    _body = GetObject().GetComponent<Body>();
    _collider = GetObject().GetComponent<CircleCollider>();
    _bodyRadius = _collider ? _collider->Radius() : 0;
    _layer = GetObject().Layer();
    _isFlying = _layer == Layer::FlyingUnit;
    // Kept before Init lets _moveSpeed grow: RecalcMoveSpeed measures the pace of the walking clip
    // against it.
    _authoredSpeed = _moveSpeed;
    _data = DataManager::GetEnemyData(_type);
    _skills.Start();
    if (_seeksThings)
        TargetLayers = MaskOf(Layer::Object);
    IsSeparationEnabled = _type != UnitType::Ram;
    IsPenetrationEnabled = IsSeparationEnabled && !IsBossUnit();

    _visual->FrameEvent().Add(this, [this](const AnimationClip::Frame&) {
        if (UnitSkillInfo* skill = _skills.Picked(); skill && _state == UnitState::Casting)
        {
            _skills.HasActed = true;
            ProcessSkillEffect(*skill);
        }
    });
    // A clip without a frame event still has to do its work, so the effect comes at the clip's end
    // if HasActed says that it hasn't come yet.
    _visual->ClipEnded.Add(this, [this] {
        if (_state != UnitState::Casting)
            return;
        if (UnitSkillInfo* skill = _skills.Picked(); skill && !_skills.HasActed)
            ProcessSkillEffect(*skill);
        // Asked again, since the effect itself may have changed the state, for instance by killing
        // the caster.
        if (_state == UnitState::Casting)
            OnSkillComplete();
    });
}

void Unit::Init(int route, int wave)
{
    constexpr float LatestNews = 1.5f, Interval = 0.15f, Depth = 0.01f; // seconds, seconds, units
    Random& chance = Battle::Random();
    SpawnWave = wave;
    SpawnedPosition = Position();
    // Has to stand before InitNumbers, which chooses by it how the creature grows. Side() may
    // change later for a puppet; this one stays.
    _originSide = Side();
    // Random starting times keep creatures that arrive together from doing their checks in the
    // same step.
    _untilBattleCheck = chance.Range(0, Interval);
    _noticeTime = chance.Range(0, LatestNews);
    _front = {chance.Range(-1, 1), chance.Range(-1, 1)};
    SetZOffset(-Looks::Random().Range(0, Depth));
    InitNumbers(wave);
    if (_collider)
        _collider->SetEnemySide(_originSide == SideType::Enemy);

    SetRoute(route);
    SetPlace(Position());
    _currentTile = Field::Instance()->GetTile(Position());
    // With _baseHeight at its default of -1 the ground decides: the tile's height, or 0 where
    // there is no tile. A floating creature keeps its own height unless the ground is higher.
    SetHeight(std::max(_baseHeight, _currentTile ? _currentTile->BaseHeight() : 0));
    RecalcMoveSpeed();

    // Comes after InitNumbers, because HueShiftLevel needs the final _level.
    _visual->Init(*this, HueShiftLevel(), _data->SortingOrderOffset);
    EnterState(UnitState::Default);

    const GameStats& stats = Battle::Stats();
    const float mire = stats.Amount(StatType::MireDuration);
    if (mire > 0 && _originSide == SideType::Enemy && _type != UnitType::Critter)
        AddBuff({.Type = BuffType::Mire,
                 .Duration = mire,
                 .Effect = BuffEffectType::MoveSpeed,
                 .Value = 0.7f,
                 .Tint = {0, 0.05f, 0.05f, 0}},
                {});
}

// They grow faster and faster.
static int MoreLevelsInEndlessMode(int wave)
{
    using namespace GameConstants;
    // Whole-number division makes both factors climb in steps. If the constants were 10 and 50,
    // wave 49 would give 4 * 1 = 4 levels, and wave 60 would give 6 * 2 = 12.
    return wave / EndlessUnitLevelIncreaseWaveCount *
           ((wave - 1) / EndlessUnitLevelIncrementIncreaseWaveCount + 1);
}

static int BaseLevel()
{
    const UserProfile* profile = UserProfile::Instance();
    const int ofStage = Field::Instance()->GetFieldData().EnemyBaseLevel;
    return profile ? profile->EnemyBaseLevel(ofStage) : ofStage;
}

int Unit::LevelOfEnemies(const WaveStats* stats)
{
    const StatModifier more = Battle::Stats().Of(StatType::UnitLevel, stats);
    const int level = static_cast<int>(std::nearbyint(more.Apply(static_cast<float>(BaseLevel()))));
    const SpawnManager* spawner = SpawnManager::Instance();
    // The level is raised to at least 1 before the endless levels are added, so a modifier that
    // pushes it below 1 can't eat them up.
    return std::max(level, 1) + (spawner && spawner->IsEndlessMode()
                                     ? MoreLevelsInEndlessMode(spawner->CurrentWave())
                                     : 0);
}

// Its hue tells how much stronger it is than the stage's own.
int Unit::HueShiftLevel() const
{
    if (_originSide != SideType::Enemy || _type == UnitType::MrMoneybags)
        return 0;
    const UserProfile* profile = UserProfile::Instance();
    const int ascended =
        profile && !profile->IsInRun()
            ? BattleEconomy::GetOriginalAscensionUnitLevelBonus(profile->Game.AscensionCount)
            : 0;
    // Level 12 where the stage has 8 and ascension accounts for 2 leaves a shift of 2. The base is
    // raised to 1 just as in LevelOfEnemies, or a stage level of 0 would already shift the hue.
    return _level - std::max(BaseLevel(), 1) - ascended;
}

void Unit::InitNumbers(int wave)
{
    const UserProfile* profile = UserProfile::Instance();
    // Critters and whoever belongs to neither side keep this, which is as good as no limit;
    // InitMinion and InitEnemy set their own.
    _mostDamage = std::numeric_limits<float>::max();
    if (_originSide == SideType::Player)
    {
        // Only these two follow the helper level. The others take an empty growth, so just the
        // battle's own bonuses change them.
        const bool grows = _type == UnitType::Skeleton || _type == UnitType::SkeletonWarrior;
        if (grows && profile)
            _level = std::clamp(profile->HelperLevel(), 1, GameConstants::MaxEnemyLevel);
        InitMinion(grows ? _data->StatBonusPerLevel.At(_level) : StatBonusPerLevel());
    }
    else if (_originSide == SideType::Enemy && _type != UnitType::Critter)
    {
        const GameStats& stats = Battle::Stats();
        const WaveStats* ofWave = nullptr;
        // Whoever comes with a wave takes that wave's stats; others take what Units holds for
        // newcomers. If neither exists, ofWave stays null, and InitEnemy then leaves out the
        // wave's XP factor and compression.
        if (wave >= 0 && SpawnManager::Instance())
            ofWave = &SpawnManager::Instance()->StatsOf(wave);
        else if (const Units* units = Units::Instance())
            ofWave = units->StatsOfNewcomer();
        _level = LevelOfEnemies(ofWave);
        if (_type == UnitType::BloodGolem)
            _level += static_cast<int>(
                std::nearbyint(stats.Of(StatType::BloodGolemLevelBonus, ofWave).Apply(0)));
        InitEnemy(_data->StatBonusPerLevel.At(_level), ofWave);
    }
    else
        InitHP(MaxHP());
}

void Unit::InitMinion(const StatBonusPerLevel& growth)
{
    const GameStats& stats = Battle::Stats();
    InitHP(stats.Of(StatType::PlayerHP).Apply(std::nearbyint(growth.Health + MaxHP())));
    // Growth is added before the modifier, so bonuses multiply what the level gave as well.
    _strength = stats.Of(StatType::PlayerDamage).Apply(growth.Damage + _strength);
    _intelligence = stats.Of(StatType::PlayerDamage).Apply(growth.Damage + _intelligence);
    _armor = stats.Of(StatType::PlayerArmor).Apply(growth.Armor + _armor);
    _healthRegen += stats.Bonus(StatType::PlayerHealthRegen);
    _moveSpeed += growth.MoveSpeed;
    _body->SetMass(_body->Mass() + growth.Weight);
    _mostDamage = 10;
}

void Unit::InitEnemy(const StatBonusPerLevel& growth, const WaveStats* ofWave)
{
    constexpr float Fastest = 1.1f; // units a second
    constexpr float SpeedPerEndlessWave = 0.006f;
    const GameStats& stats = Battle::Stats();
    const auto of = [&](EitherStat type) { return stats.Of(type, ofWave); };

    _strength = of(StatType::Damage).Apply(growth.Damage + _strength);
    if (_skills.HasBasic())
        _intelligence = of(StatType::Damage).Apply(growth.Damage + _intelligence);
    // The factor is one of speed, hence the division: 1.25 turns 5 seconds into 4.
    for (UnitSkillInfo& skill : _skills.Basic)
        skill.Cooldown /= stats.Factor(StatType::Cooldown, ofWave);

    float hp = of(StatType::HP).Apply(std::nearbyint(growth.Health + MaxHP()));
    // Takes only the multiplier from the modifier and adds the whole points inside the brackets,
    // so they are multiplied too: growth 2, own 3 and 1 more at 1.5 make 9.
    _armor = of(StatType::Armor).Multiplier *
             (growth.Armor + _armor + static_cast<float>(stats.Whole(StatType::Armor)));
    _shield += stats.Whole(StatType::Shield, ofWave);
    const SpawnManager* spawner = SpawnManager::Instance();
    const int endlessWave = spawner && spawner->IsEndlessMode() ? spawner->CurrentWave() : 0;
    StatModifier speed = of(StatType::MoveSpeed);
    // Outside endless mode the wave counts as 0 and this changes nothing; in endless wave 50 it is
    // a factor of 1.3.
    speed.Multiplier *= 1 + SpeedPerEndlessWave * static_cast<float>(endlessWave);
    // The cap holds for the plain speed only. RecalcMoveSpeed multiplies by buffs afterwards, so a
    // hastened enemy can still be faster.
    _moveSpeed = std::min(speed.Apply(growth.MoveSpeed + _moveSpeed), Fastest);

    constexpr float Lightest = 0.25f; // share of its weight: something must be left to throw
    const GameManager* manager = GameManager::Instance();
    const StatModifier mass = of(StatType::Mass);
    // The absolute bonus is added outside the curve, so neither difficulty nor the multiplier
    // scales it.
    _body->SetMass(mass.Absolute + DifficultyCurve::Mass(growth.Weight + _body->Mass(),
                                                         manager ? manager->DifficultyFactor() : 1,
                                                         std::max(mass.Multiplier, Lightest)));
    if (!IsBossUnit())
        _healthRegen += stats.Bonus(StatType::HealthRegen, ofWave);
    _slowResistance += static_cast<float>(stats.Whole(StatType::SlowResistance));
    _isPhasing |= stats.Has(StatType::Phasing, ofWave);
    _isImmuneToBarricadeStrike |= stats.Has(StatType::BarricadeStrikeImmunity, ofWave);

    _xpValue = _data->ExpAt(_level);
    // Rounding happens for a single creature, before the compression multiplies: 7 at a factor of
    // 1.5 gives 10, and one that stands for three is then worth 30.
    if (ofWave)
        _xpValue = std::trunc(_xpValue * ofWave->EXPMultiplier);
    if (manager && manager->SacrificeDifficulty > 0)
    {
        const float more = 1 + DifficultyCurve::Sacrificed(manager->SacrificeDifficulty);
        hp *= more;
        _xpValue = std::nearbyint(_xpValue * more);
    }

    // Of a large wave, one may stand for several.
    _compression = ofWave ? ofWave->Compression : 1;
    const auto share = static_cast<float>(_compression);
    hp *= share;
    _strength *= share;
    _xpValue *= _compression;
    // Weight grows by half the share: 2 weigh as much as one, 4 twice as much. A single one has to
    // be left out, or it would lose half its weight.
    if (_compression > 1)
        _body->SetMass(_body->Mass() * share / 2);
    InitHP(std::max(hp, 1.0f)); // whatever decays in the land, they come alive
    // Hit points have been multiplied by the share, so the limit is divided by it: with a ratio of
    // 0.5 and 4 in one, a blow may take 0.125 of the whole, which is half of one creature.
    _mostDamage = stats.Factor(StatType::MaximumDamageRatio, ofWave) / share; // of one of them
}

// Route, its info and its flow field change together; this also replaces ways that were set
// through Follow.
void Unit::SetRoute(int route)
{
    _route = route;
    _routeInfo = Field::Instance()->GetRouteInfo(route);
    _flowField = Field::Instance()->Paths().GetFlowField(route);
}

// ------------------------------------------------------------------------------------ what it is

bool Unit::IsBossUnit() const { return _data->IsBoss(); }
bool Unit::IsLargeUnit() const { return _data->IsLarge; }

// Goes by the original side, so an enemy who fights as a puppet for the player still counts.
bool Unit::CountsAsEnemy() const { return _originSide == SideType::Enemy && !_data->IsHarmless; }

// ----------------------------------------------------------------------------------- its numbers

float Unit::GetDamage(AttackType attack) const
{
    return (attack == AttackType::Magic ? _intelligence : _strength) * _buffs.Total().Damage;
}

float Unit::Bounty() const { return static_cast<float>(_data->Gold * _compression); }

void Unit::IncreaseMaxHP(float factor)
{
    // Worked out from the old hit points before the maximum changes: 40 of 100 at a factor of 1.5
    // hands 60 to RestoreHP, with a maximum of 150.
    const float hp = HP() * factor;
    SetMaxHP(MaxHP() * factor);
    RestoreHP(hp);
}

void Unit::SetPlainMoveSpeed(float speed)
{
    _moveSpeed = speed;
    RecalcMoveSpeed();
}

void Unit::SetBodyRadius(float radius)
{
    _bodyRadius = radius;
    _collider->SetRadius(radius);
}

void Unit::IncreaseMoveSpeed(float factor) { SetPlainMoveSpeed(_moveSpeed * factor); }

void Unit::IncreaseWeight(float factor) { _body->SetMass(_body->Mass() * factor); }

void Unit::RecalcMoveSpeed()
{
    _currentSpeed = _moveSpeed * _hitSpeed * _buffs.Total().MoveSpeed;
    _visual->SetWalkSpeed(_authoredSpeed > 0 ? _currentSpeed / _authoredSpeed : 0);
}

int Unit::DamageSourceIndex() const { return GameConstants::GetDamageSourceIndex(_type); }

void Unit::SetEffectSource(const EffectSourceContext& source)
{
    _effectSource = source.IsValid() ? source.WithInstigator(this) : EffectSourceContext{};
}

// ---------------------------------------------------------------------------------------- its end

void Unit::Dead(UnitDeathReason reason, const EffectSourceContext& source)
{
    // A second death changes nothing. If Survives answers true, nothing below has happened yet, so
    // the kind can go on with what it began instead.
    if (IsDead() || Survives(reason))
        return;
    SetPuppet(false);
    // Damage without a valid source keeps the index that was noted earlier. Any other reason
    // without one clears it, so an old blow isn't credited for, say, a fall.
    if (source.IsValid())
        _lastDamageSourceIndex = source.DamageSourceIndex();
    else if (reason != UnitDeathReason::Damage)
        _lastDamageSourceIndex = -1;
    // Has to be read before ForceState, which overwrites the Knockback that tells a throw onto
    // spikes from a step into them.
    const bool isThrown =
        reason == UnitDeathReason::Fall ||
        (reason == UnitDeathReason::ImpaledOnSpikedWall && _state == UnitState::Knockback);
    if (Trap* trap = _lastKnockbackTrap.Get(); trap && isThrown)
        trap->NoteHit(0, true, AttackType::Physical);
    // Forced, because SetState can be refused by who can't be interrupted. From here on IsDead()
    // holds, and a call of Dead from one of the listeners below returns at once.
    ForceState(UnitState::Dead);
    if (CountsAsHeadway())
        Battle::NoteActivity(Battle::Activity::Headway);

    if (reason == UnitDeathReason::Damage || reason == UnitDeathReason::CrushedByBarricade ||
        reason == UnitDeathReason::SpawnerRemoved ||
        reason == UnitDeathReason::ImpaledOnSpikedWall ||
        reason == UnitDeathReason::CrushedByMovingWall)
        SpawnDeadEffect(reason);
    else if (reason == UnitDeathReason::Fall)
        Splash();
    else if (reason == UnitDeathReason::EnterPortal)
    {
        EffectManager::SpawnDemonSummonEffect(Position(), {1, 9, true});
        EffectManager::SpawnDistortionRing(Position(), {0.2f, 1, 0.2f, 5, 9});
        if (GameManager::Instance())
            Sound::Play("sinisterbell");
    }

    // The kind itself comes first, then its buffs, then the listeners. The buffs have to stay
    // readable through all of this, as their gold is still paid out further down.
    OnDead(reason);
    _buffs.OnDead();
    Died.Raise(*this, reason);

    constexpr int BestCombo = 9;
    const GameStats& stats = Battle::Stats();
    const auto times = [&](ShareStat type) { return StatModifier::RoundStat(stats.Factor(type)); };
    // The limit of 9 holds for the sources only, and the bonuses multiply afterwards. With 12
    // sources, a cart factor of 2 and a fall factor of 2, a creature that a cart threw into a pit
    // makes 9 * 2 * 2 = 36.
    int combo = std::clamp(ComboSources.Count(), 1, BestCombo);
    if (_lastDamageSourceIndex == GameConstants::DamageSourceIndex_MineCart)
        combo *= times(StatType::EXPBonusCartKill);
    if (reason == UnitDeathReason::Fall)
        combo *= times(StatType::EXPBonusFall);
    else if (reason == UnitDeathReason::Damage && DamageSources::IsUnit(_lastDamageSourceIndex))
        combo *= times(StatType::EXPBonusUnitKill);
    // Stays -1 unless it fell, and also when it fell where there is no tile.
    const int pit =
        reason == UnitDeathReason::Fall && _currentTile ? _currentTile->SacrificialPitIndex : -1;
    // What relics and machines make of a creature's blow isn't its own any more.
    const bool isByCreature =
        reason == UnitDeathReason::Damage &&
        (_lastDamageSourceIndex < 0 || DamageSources::IsUnit(_lastDamageSourceIndex));
    const UnitDeath death = {*this, reason, _lastDamageSourceIndex,
                             combo, pit,    isByCreature ? source.DoneBy() : Doer::None};
    if (GameManager* manager = GameManager::Instance())
    {
        manager->OnUnitDead(death);
        if (_buffs.Total().Gold > 0 && reason != UnitDeathReason::Skill)
            manager->AddGoldAt(Position(), _buffs.Total().Gold, GoldChangeReason::Misc);
    }
    Battle::Tell(&BattleScreen::OnUnitDied, death);
    // Death by Skill brings neither the gold of buffs nor this call, though the manager and the
    // screen were told of it above.
    if (reason != UnitDeathReason::Skill)
        Units::OnDead(*this, reason);
    // Stays last: the calls above were handed this creature by reference.
    GetObject().Destroy();
}

// What is seen of a violent death. Whoever was frozen shatters; who dies on the ground without
// being torn apart leaves a corpse.
void Unit::SpawnDeadEffect(UnitDeathReason reason)
{
    const Vec2 place = Position();
    Random& chance = Looks::Random();
    if (_lastAttack == AttackType::Removal)
        return;
    // Returns early, so a frozen creature leaves neither coins nor a corpse.
    if (HasBuff(BuffType::Frost) || HasBuff(BuffType::Ice))
    {
        EffectManager::SpawnBloodExplosion(place, {0.5f, 12, true});
        EffectManager::SpawnIcyExplosion(place, {0.5f, 12, true});
        EffectManager::SpawnIce(place, {.Count = chance.Within(4, 5)});
        Sound::Play("shatter", place);
        return;
    }
    // The coins come on top of whichever end follows below.
    if (HasBuff(BuffType::Midas))
        EffectManager::SpawnCoinExplosion(place, chance.Within(10, 14));

    constexpr float OverkillShare = 0.1f, LeastOverkill = 5;
    const bool isCrushed = reason == UnitDeathReason::CrushedByBarricade ||
                           reason == UnitDeathReason::ImpaledOnSpikedWall ||
                           reason == UnitDeathReason::CrushedByMovingWall;
    // Hit points below zero tell how hard the last blow was. With a maximum of 100, -8 leaves the
    // body whole and -12 tears it apart; with 20 the tenth would be just 2, so the least of 5
    // counts.
    const bool isWhole =
        _height == 0 && !isCrushed && HP() > -std::max(MaxHP() * OverkillShare, LeastOverkill);
    // Without a clip for dying there is nothing to lie down with, so even a whole body takes one
    // of the ends below.
    if (isWhole && _visual->Has(UnitAnimation::Dead))
    {
        PlayCorpseSound();
        if (_type == UnitType::Wizard || _type == UnitType::Golem)
            EffectManager::SpawnSimpleSmoke(place, chance.Within(4, 5));
        else if (_type == UnitType::King)
            EffectManager::SpawnCoinExplosion(place, 5);
        if (!HasSubbuff(SubbuffType::PoisonDeathPetrified))
            UnitCorpse::Spawn(*this);
    }
    else if (_type == UnitType::Skeleton || _type == UnitType::SkeletonWarrior ||
             _type == UnitType::ArsenalSword)
    {
        EffectManager::SpawnRadialSmoke(place, 6, 0.04f);
        if (_type != UnitType::ArsenalSword)
            Sound::Play(_deathSoundName, place);
    }
    else if (_type == UnitType::Bloon)
    {
        EffectManager::SpawnImpact(place, 0.5f);
        Sound::Play(_deathSoundName, place);
    }
    else
    {
        EffectManager::SpawnBloodExplosion(place, {0.5f, 12, true});
        EffectManager::SpawnUnitGore(*this);
        Sound::Play("gib", place);
    }
}

void Unit::Splash() const
{
    const Vec2 place = _visual->BodyPosition();
    if (EffectManager::SpawnSplash(place))
        EffectManager::SpawnDistortionRing(place, {0.1f, 0.3f, 2, 4, -1});
}

void Unit::PlayCorpseSound()
{
    constexpr float GroanChance = 25;
    // The second roll is made only if the first fails. With a chance of 20 percent, its own sound
    // comes in 20 of 100 deaths, the groan in a quarter of the other 80, which is 20, and the fall
    // in 60.
    if (!Looks::Random().PercentAbove(static_cast<float>(_deathSoundPlayChance)))
        Sound::Play(_deathSoundName, Position());
    else if (Looks::Random().PercentBelow(GroanChance))
        Sound::Play("death_generic", Position(), 0.5f);
    else
        Sound::Play("bodyfall", Position(), 0.4f);
}

// ------------------------------------------------------------------------------------------- read

std::string Unit::GetBaseName() const
{
    // Looks beyond the last name share it: with 2 names, look 3 reads index 1. The data has to
    // hold at least one name, or the subtraction wraps round.
    const auto look = std::min(static_cast<std::size_t>(_visual->Look()), _data->Name.size() - 1);
    return TextManager::GetLocalizedText(_data->Name[look]);
}

std::string Unit::GetTopPanelNameString() const
{
    std::string name = GetBaseName();
    if (_level > 1 || _originSide != SideType::Player) // few of the player's grow
        name = TextManager::Format("@UI_OfLevel", name, _level);
    return _compression == 1 ? name : Format("{0} x {1}", name, _compression);
}

std::string Unit::GetTopPanelStat1String() const
{
    // Shows the stronger of its two kinds of damage, with buffs included.
    return Format(
        "{0}: {1}", TextManager::GetLocalizedText("@UI_Damage"),
        FormatNumber(std::max(GetDamage(AttackType::Physical), GetDamage(AttackType::Magic)),
                     "0.#"));
}

std::string Unit::GetTopPanelCooldownString() const
{
    // The panel's cooldown text serves for hit points here. They are cut off before formatting, so
    // 12.9 reads 12 and isn't rounded up to 13.
    return FormatNumber(std::trunc(HPLeft()), "F0");
}
