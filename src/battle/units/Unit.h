// A creature of the battlefield: an invader, a minion, a hero or a boss. Its life stands in
// Unit.cpp, what it does in UnitActions.cpp, how it moves in UnitMotion.cpp, what it suffers in
// UnitBlows.cpp.
#pragma once

#include "battle/control/TopPanelDisplayable.h"
#include "battle/grid/HittableObject.h"
#include "battle/units/UnitBuffs.h"
#include "battle/units/UnitSteering.h"
#include "battle/units/skills/SkillCycle.h"
#include "engine/core/Event.h"
#include "engine/physics/Layers.h"

#include <limits>

class Body;
class CircleCollider;
class FlowField;
class Tile;
class Trap;
class UnitVisual;
class WaveStats;
struct EnemyData;
struct RouteInfo;
struct StatBonusPerLevel;

class Unit : public HittableObject, public ITopPanelDisplayable
{
public:
    MEMBER_ENUM(UnitState, Move, Knockback, Uninterruptible, Casting, Follow, Stun, Dead, Idle,
                Chase, Battle, Return, Default, Blocked, Impaled, Wander, Transitioning, Count);

    static void Describe(Fields& field);
    virtual void Init(int route, int wave);

    // --------------------------------------------------------------------------- what it is

    UnitType GetType() const { return _type; }
    const EnemyData& Data() const { return *_data; }
    int Level() const { return _level; }                // 1 is the first
    static int LevelOfEnemies(const WaveStats* stats);  // of those that come now with these
    SideType OriginSide() const { return _originSide; } // a puppet fights for another one
    bool IsPuppet() const { return Side() != _originSide; }
    bool IsFlying() const { return _isFlying; }
    virtual bool IsBossUnit() const;
    virtual bool IsLargeUnit() const;
    bool IsRangeUnit() const { return _skills.IsShooter(); }
    virtual bool CountsAsEnemy() const; // a battle isn't won while it lives
    bool CountsAsHeadway() const override { return CountsAsEnemy() && !ComesForEver; }
    bool IsUnit() const override { return true; }
    bool IsDead() const override { return _state == UnitState::Dead; }
    bool IsTargettable() const override { return !IsDead() && !_isFalling && !IsTargettingImmune; }

    UnitVisual& Visual() const { return *_visual; }
    Body& GetBody() const { return *_body; }
    float BodyRadius() const { return _bodyRadius; }
    int SpawnWave = -1;        // -1: it came without one
    int SpecialTag = 0;        // of the group with which it came
    bool IsRewarded = true;    // no gold for those whom things of the level make
    bool ComesForEver = false; // whoever ends it is no nearer to the end of the battle
    Vec2 SpawnedPosition;      // the post to which minions return

    // ------------------------------------------------------------------------------ numbers

    float GetDamage(AttackType attack) const; // of its blows
    float ModifiedArmor() const { return _armor + _buffs.Total().Armor; }
    float DamageResistance() const { return _damageResistance; } // grows with every blow
    float SlowResistance() const { return _slowResistance; }
    int Shield() const { return _shield; }            // blows that it still swallows
    float MoveSpeed() const { return _currentSpeed; } // units a second, as it walks now
    float BaseMoveSpeed() const { return _authoredSpeed; }
    bool IsSlowed() const { return _currentSpeed < _moveSpeed; }
    float Bounty() const;
    double XPValue() const { return _xpValue; }
    float DamageTaken() const { return _healed + MaxHP() - HPLeft(); } // in all
    int LifeCost() const { return _compression; }                      // as many as it stands for
    float KillBonusGold = 0;

    void IncreaseMaxHP(float factor); // and as many hit points
    void IncreaseDamage(float factor) { _strength *= factor, _intelligence *= factor; }
    void AddDamage(float amount) { _strength += amount, _intelligence += amount; }
    void IncreaseMoveSpeed(float factor);
    void IncreaseWeight(float factor);
    void DecreaseArmor(float amount);
    void DamageShield(int blows);
    void SetShield(int blows);

    // -------------------------------------------------------------------------------- doing

    UnitState State() const { return _state; }
    // Refused by the dead, and by who can't be interrupted.
    bool SetState(UnitState state);
    void Resume() { SetState(UnitState::Default); }          // whatever held it is over
    bool IsHeld() const { return IsInTheAir() || IsStun(); } // begins nothing until that is over
    void ChangeLook(int look); // ends a cast as well, since its clip is gone
    HittableObject* Target() const { return _target.Get(); }
    void SetTarget(HittableObject* target) { _target = target; }
    // He goes for it, wherever it stands, as long as that leads to something. Refused by who can't
    // strike, is taunted already, or has tried that in vain before.
    bool ForceChase(HittableObject& taunter);
    const HittableObject* Taunter() const; // none: nothing taunts him, or no more
    // Whoever strikes what taunts him hurts himself; answers whether that killed him.
    bool CheckAttackTauntingObject(float damage, const HittableObject& target);

    // ------------------------------------------------------------------------------- moving

    int Route() const { return _route; }
    const RouteInfo* GetRouteInfo() const { return _routeInfo; }
    FlowField* GetFlowField() const { return _flowField; }
    void SetRoute(int route);
    bool IsUnableToReachGoal() const; // its way is blocked
    Tile* CurrentTile() const { return _currentTile; }
    Vec2 FrontVector() const { return _front; }
    void SetFront(Vec2 front) { _front = front; }
    Vec2 Velocity() const { return _velocity; }                // of its walk, units a second
    bool IsPhasing() const { return _isPhasing || IsLured(); } // walks through all others
    void SetPhasing(bool isPhasing) { _isPhasing = isPhasing; }
    bool IsImmuneToBarricadeStrike() const { return _isImmuneToBarricadeStrike; }
    void MoveTo(Vec2 direction); // takes a step
    void SetPlace(Vec2 place);   // is there at once
    void ReturnToEntrance();
    // The trap is thanked if this ends in a pit or on spikes.
    virtual void Knockback(Vec2 direction, float forceH, float forceV, Trap* trap = nullptr,
                           bool ignoreResistance = false);
    // Given in every step, for ropes, black holes and wind; the creature walks on against it.
    // `farthest` is how many units he may be moved in this step.
    void Pull(Vec2 force, Trap* trap = nullptr, float farthest = 1);
    Trap* LastKnockbackTrap() const { return _lastKnockbackTrap.Get(); }
    Vec2 KnockbackVelocityBeforeDeath() const { return _lastThrow; }
    bool IsFalling() const { return _isFalling; }
    float Height() const { return _height; } // above the ground
    float BaseHeight() const { return _baseHeight; }
    void SetHeight(float height);
    void SetImpale(bool isImpaled, float height);
    void SetFlying(bool isFlying);                                // it takes off or lands
    bool IsSeparationEnabled = true, IsPenetrationEnabled = true; // in the crowd
    bool IsRotationFixed = false;                                 // walking doesn't turn it
    bool PassesDoors = false;                                     // also closed ones

    // -------------------------------------------------------------------------------- blows

    // Hits somebody itself; answers whether that killed.
    virtual bool Strike(HittableObject& target, float damage, AttackType attack);
    void Heal(float amount, bool ignoreHealMultiplier = false);
    void AddBuff(const BuffProfile& profile, const EffectSourceContext& source, int activation = 0);
    void AddSubbuff(SubbuffType type, float seconds, const EffectSourceContext& source,
                    bool isCrowdControl = false);
    bool HasBuff(BuffType type) const { return _buffs.Has(type); }
    bool HasSubbuff(SubbuffType type) const { return _buffs.Has(type); }
    int ClearAllBuffs() { return _buffs.ClearAll(); }
    UnitBuffs& Buffs() { return _buffs; }
    const UnitBuffs& Buffs() const { return _buffs; }
    void OnBuffsChanged();

    // Plain seconds; what lengthens them is added here.
    void ApplyStun(float seconds, const EffectSourceContext& source);
    bool IsStun() const { return _stunTime > 0; }
    float StunTime() const { return _stunTime; }
    bool IsStunImmune = false;
    bool HasCC() const;
    float AddCrowdControl(); // answers the share that this one still does
    bool IsFear() const { return !IsPuppet() && !IsLured() && _buffs.Total().IsAfraid; }
    bool IsLured() const { return !IsPuppet() && _buffs.Total().IsLured; }

    // The sources that have hurt it lately; several together are a combo.
    struct Sources
    {
        void Add(int index, float moreSeconds);
        int Count() const;

    private:
        std::vector<int> _indices;
        double _renewed = 0; // game time from which their seconds count
    } ComboSources;
    AttackType LastAttackType() const { return _lastAttack; } // that hit it

    // Raised and lowered by whoever holds it.
    int WeaknessCount = 0, NoHealingCount = 0, HarpoonCount = 0;
    bool IsSlowedForGood = false; // by a chain, which does that only once
    struct
    {
        double LastInTar = 0, TimeInTar = 0; // of the game; seconds
        int ArcaneBlasts = 0, Hooks = 0;
        bool IsLightened = false; // by a black hole
    } Known; // to all machines of a kind, also when the one is gone that has seen it
    void SetPuppetCount(int count); // above 0 it fights for the other side
    int PuppetCount() const { return _puppetCount; }
    bool CanBePuppet() const { return _skills.HasBasic() && !IsBossUnit() && !IsFlying(); }

    // ------------------------------------------------------------------------ whom to thank

    const EffectSourceContext& EffectSource() const { return _effectSource; } // who made it
    void SetEffectSource(const EffectSourceContext& source);
    int DamageSourceIndex() const;

    // ---------------------------------------------------------------------------------- end

    void Dead(UnitDeathReason reason, const EffectSourceContext& source = {});
    // Everything can still be read, its buffs too.
    Event<Unit&, UnitDeathReason> Died;

    // ------------------------------------------------------------------------------ to read

    bool IsTopPanelDisplayable() const override { return true; }
    std::string GetTopPanelNameString() const override;
    std::string GetTopPanelLevelString() const override { return {}; }
    bool GetTopPanelStatTextVisible() const override { return true; }
    std::string GetTopPanelStat1String() const override;
    std::string GetTopPanelStat2String() const override { return {}; }
    bool GetTopPanelProgressBarVisible() const override { return true; }
    std::string GetTopPanelCooldownString() const override;
    float GetTopPanelCooldownProgress() const override { return HP() / MaxHP(); }
    std::string GetBaseName() const; // in its present look

    // ------------------------------------------- what kinds may do otherwise, in their skills

    virtual void OnSkillBegin(const UnitSkillInfo& skill);
    virtual void ProcessSkillEffect(const UnitSkillInfo& skill); // at its clip's event
    // For the targets and the effect "Custom".
    virtual std::vector<Ref<HittableObject>> CustomFindSkillTarget(float /*least*/, float /*most*/)
    {
        return {};
    }
    virtual void CustomSkillEffect(const UnitSkillInfo&, const std::vector<Ref<HittableObject>>&) {}
    virtual void Metamorphosis(int /*look*/) {} // takes another form
    virtual void OnKill(HittableObject& /*target*/) {}
    virtual void OnProjectileCreated(class Projectile&, const UnitSkillInfo&) {}
    virtual UnitType ModifySummonUnitType(UnitType type) const { return type; }
    virtual void OnUnitSummoned(Unit&) {}
    virtual void OnCorpseExploded(Vec2 /*place*/) {}
    virtual void OnShieldChanged() {}
    SkillCycle& Skills() { return _skills; }
    const SkillCycle& Skills() const { return _skills; }
    // Some look for things only, or for things alone while they are up to something.
    LayerMask TargetLayers = MaskOf(Layer::GroundUnit, Layer::FlyingUnit, Layer::Object);
    LayerMask HidingLayers = MaskOf(Layer::Wall, Layer::BreakableWall); // it sees nobody behind
    bool IgnoresUnits = false;

protected:
    void Awake() override;
    void Update() override;
    void TakeDamage(const DamageInfo& damage) override;
    void OnSpikesTouched(Tile& wall) override;
    void OnHPChanged(float currentHP, float lastHP) override;

    // One for each state that lasts. Whoever overrides Update calls the family's first.
    virtual void Update_Move();
    virtual void Update_Idle();
    virtual void Update_Chase();
    virtual void Update_Battle();
    virtual void Update_Casting();
    virtual void Update_Return();
    virtual void Update_Wander();

    virtual Vec2 GetTargetPoint();                // where its way leads next
    virtual bool CheckBattle(bool force = false); // finds somebody to fight, and goes for him
    void GiveUpTarget();
    bool IsTiredOfWaiting();
    bool IsTiredOfStriking();
    virtual std::string_view TargetsOfBattle() const; // the rule by which it looks for him
    virtual float Leash() const;         // how far from its post a minion fights; 0: anywhere
    virtual UnitSkillInfo* CheckSkill(); // that is to be used now
    bool UseSkillIfReady();
    virtual void UseSkill(UnitSkillInfo& skill);
    virtual void OnSkillComplete(); // its clip is over
    virtual void SetPuppet(bool isPuppet);
    virtual bool Survives(UnitDeathReason) { return false; } // something else begins instead
    virtual void OnDead(UnitDeathReason) {}
    virtual void SpawnDeadEffect(UnitDeathReason reason);
    // What the blow is worth against it, before shields and the most that one blow takes.
    virtual float ChangeDamage(const DamageInfo& blow);

    // What kinds change of themselves.
    float PlainMoveSpeed() const { return _moveSpeed; } // before what others lay upon it
    void SetPlainMoveSpeed(float speed);
    void SetStrength(float strength) { _strength = strength; }
    void SetBodyRadius(float radius);
    void HoldFor(float seconds); // a stun that no rule shortens; who is thrown has to land first
    void Update_Buff();          // for those who do without the states of others
    void Follow(FlowField* ways) { _flowField = ways; }
    void SetAltitude(float height);                    // at which it floats from now on
    void RunThrough(Vec2 direction, float speedShare); // a step that minds no crowd
    UnitSteering& Steering() { return _steering; }
    void RecalcMoveSpeed();
    void ForceState(UnitState state); // also of who can't be interrupted
    void FaceTarget();
    void PlayCorpseSound();
    void Splash() const;

private:
    static constexpr float PostRadius = 0.12f; // units in which a minion counts as at its post

    // Thrown or impaled: neither fear nor a stun ends that.
    bool IsInTheAir() const
    {
        return _state == UnitState::Knockback || _state == UnitState::Impaled;
    }
    void InitNumbers(int wave);
    int HueShiftLevel() const;
    void InitEnemy(const StatBonusPerLevel& growth, const WaveStats* ofWave);
    void InitMinion(const StatBonusPerLevel& growth);
    bool CheckEndOfWay();
    bool IsStuckInWall();
    bool IsCarried() const; // by a platform
    void UpdateHeight();
    void UpdateKnockback();
    void UpdateTaunt();
    void UpdateFall();
    void StartFalling();
    void StopFalling();
    bool IsOutOfLeash(Vec2 place) const;
    void ApplyPuppet();
    void EnterState(UnitState state);
    float CountShatter();
    void LoseHP(const DamageInfo& damage, float amount);
    void NoteTick(const DamageInfo& damage, float amount);
    void ShowTicks();

    // Authored
    UnitType _type = NoUnit;
    float _moveSpeed = 0.5f, _strength = 1, _intelligence = 1, _healthRegen = 0, _armor = 0;
    int _shield = 0;
    float _sight = 0.3f;    // how far it looks for somebody to fight
    float _baseHeight = -1; // of who floats; below 0 it falls into pits
    float _physicalResistance = 0, _magicResistance = 0, _forceResistance = 0, _slowResistance = 0;
    bool _isPhasing = false, _isImmuneToBarricadeStrike = false;
    bool _seeksThings = false; // fights doors and barricades only
    std::string _hurtSoundName, _deathSoundName, _skillSoundName;
    int _hurtSoundPlayChance = 10, _deathSoundPlayChance = 20; // percent

    // What it is
    const EnemyData* _data = nullptr;
    Ref<UnitVisual> _visual;
    Ref<Body> _body;
    Ref<CircleCollider> _collider;
    SideType _originSide = SideType::Enemy;
    int _layer = 0, _level = 1, _compression = 1;
    bool _isFlying = false;
    float _bodyRadius = 0, _authoredSpeed = 0;
    float _mostDamage = 1; // that one blow does: share of all hit points
    float _healed = 0;     // hit points
    double _xpValue = 0;

    // What it does
    UnitState _state = UnitState::Move;
    Ref<HittableObject> _target, _taunter;
    SkillCycle _skills;
    float _stunTime = 0, _untilBattleCheck = 0, _idleTime = 0, _nextFidget = 0, _wanderTime = 0;
    float _leastOwnHP = std::numeric_limits<float>::max(); // that its opponents have left
    float _unansweredTime = 0; // in which it fought, lost nothing and broke nothing
    float _tauntedTime = 0;    // in which it followed taunts and broke nothing
    Ref<HittableObject> _struckThing;
    float _leastHPOfThing = 0; // that its own blows have left
    bool _isFidgeting = false;
    Vec2 _fidgetFront;
    int _panicSign = -1;

    // Where it is
    int _route = -1;
    const RouteInfo* _routeInfo = nullptr;
    FlowField* _flowField = nullptr;
    float _noticeTime = 0; // seconds until it hears of new ways
    Tile* _currentTile = nullptr;
    int _leastWay = std::numeric_limits<int>::max(); // that was ever left to its goal
    int _stuckSteps = 0;
    UnitSteering _steering;
    Vec2 _velocity;     // of its walk in this step
    int _obstacle = -1; // while it stands and fights, others go round it
    Vec2 _front = {0, -1};
    float _currentSpeed = 0;
    float _height = 0, _zVelocity = 0; // units, units a second
    bool _isFalling = false;
    float _spin = 0, _spinTime = 0, _spinLeft = 0;
    Ref<Trap> _lastKnockbackTrap;
    float _pulledTime = 0; // seconds, since it was hurt
    float _throwSpeed = 0; // in the last step, units a second
    Vec2 _lastThrow;

    // What it suffers
    UnitBuffs _buffs{*this};
    int _puppetCount = 0;
    EffectSourceContext _effectSource;
    int _lastDamageSourceIndex = -1;
    EffectSourceContext _lastSource;
    AttackType _lastAttack = AttackType::Count;
    float _damageResistance = 0, _damageResistanceTime = 0;
    float _hitSpeed = 1;       // what its blows have made of its speed
    float _tickDamage[3] = {}; // poison, fire and the rest, until they are shown
    double _nextTickText = -1, _nextTickSound = 0; // game time
    std::vector<double> _crowdControls;            // when they came lately
};
