// A creature of the battlefield: an invader, a minion, a hero or a boss. Its life stands in
// Unit.cpp, what it does in UnitActions.cpp, what it suffers in UnitBlows.cpp.
#pragma once

#include "battle/control/TopPanelDisplayable.h"
#include "battle/grid/HittableObject.h"
#include "battle/units/UnitBuffs.h"
#include "battle/units/UnitSteering.h"
#include "battle/units/skills/SkillCycle.h"
#include "engine/core/Event.h"
#include "engine/physics/Layers.h"

#include <set>

class Body;
class CircleCollider;
class FlowField;
class Tile;
class Trap;
class UnitVisual;
class WaveStats;
struct EnemyData;
struct RouteInfo;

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
    SideType OriginSide() const { return _originSide; } // a puppet fights for another one
    bool IsPuppet() const { return Side() != _originSide; }
    bool IsFlying() const;
    virtual bool IsBossUnit() const;
    virtual bool IsLargeUnit() const;
    bool IsRangeUnit() const { return _skills.LongestRange() > 0.32f; }
    virtual bool CountsAsEnemy() const; // a battle isn't won while it lives
    bool IsUnit() const override { return true; }
    bool IsDead() const override { return _state == UnitState::Dead; }
    bool IsTargettable() const override;

    UnitVisual& Visual() const { return *_visual; }
    Body& GetBody() const { return *_body; }
    float BodyRadius() const;
    int SpawnWave = -1; // -1: it came without one
    int SpecialTag = 0; // of the group with which it came
    Vec2 SpawnedPosition;

    // ------------------------------------------------------------------------------ numbers

    float GetDamage(AttackType attack) const; // of its blows
    float ModifiedArmor() const { return _armor + _buffs.Total().Armor; }
    int Shield() const { return _shield; } // blows that it still swallows
    float MoveSpeed() const;               // units a second, as it walks now
    bool IsSlowed() const { return _buffs.Total().MoveSpeed < 1; }
    float Bounty() const;
    double XPValue() const { return _xpValue; }
    int LifeCost() const { return _lifeCost; }
    float KillBonusGold = 0;

    void IncreaseMaxHP(float factor); // and as many hit points
    void IncreaseDamage(float factor) { _strength *= factor, _intelligence *= factor; }
    void IncreaseMoveSpeed(float factor) { _moveSpeed *= factor; }
    void IncreaseWeight(float factor);
    void DecreaseArmor(float amount) { _armor = std::max(_armor - amount, 0.0f); }
    void DamageShield(int blows);
    void SetShield(int blows);

    // -------------------------------------------------------------------------------- doing

    UnitState State() const { return _state; }
    // Refused by the dead, and by who can't be interrupted.
    bool SetState(UnitState state);
    void Resume(); // whatever held it is over
    HittableObject* Target() const { return _target.Get(); }
    void SetTarget(HittableObject* target) { _target = target; }
    void ForceChase(HittableObject& taunter); // as long as that lives

    // ------------------------------------------------------------------------------- moving

    int Route() const { return _route; }
    const RouteInfo* GetRouteInfo() const;
    FlowField* GetFlowField() const;
    Tile* CurrentTile() const { return _currentTile; }
    Vec2 FrontVector() const { return _front; }
    bool IsPhasing() const { return _isPhasing; }
    void ReturnToEntrance();
    // The trap is thanked if this ends in a pit or on spikes.
    virtual void Knockback(Vec2 direction, float forceH, float forceV, Trap* trap = nullptr,
                           bool ignoreResistance = false);
    // Given in every step, for ropes, black holes and wind; the creature walks on against it.
    void Pull(Vec2 force, Trap* trap = nullptr);
    bool IsFalling() const { return _isFalling; }
    float Height() const { return _height; } // above the ground
    void SetHeight(float height) { _height = height; }
    void SetImpale(bool isImpaled, float height);

    // -------------------------------------------------------------------------------- blows

    // Hits somebody itself; answers whether that killed.
    bool Strike(HittableObject& target, float damage, AttackType attack);
    void Heal(float amount, bool ignoreHealMultiplier = false);
    void AddBuff(const BuffProfile& profile, const EffectSourceContext& source, int activation = 0);
    void AddSubbuff(SubbuffType type, float seconds, const EffectSourceContext& source,
                    bool isCrowdControl = false);
    bool HasBuff(BuffType type) const { return _buffs.Find(type); }
    bool HasSubbuff(SubbuffType type) const { return _buffs.Has(type); }
    void ClearPositiveBuffs() { _buffs.ClearPositive(); }
    int ClearAllBuffs() { return _buffs.ClearAll(); } // how many there were
    // Plain seconds; what lengthens them is added here.
    void ApplyStun(float seconds, const EffectSourceContext& source);
    bool IsStun() const { return _stunTime > 0; }
    bool HasCC() const;
    float AddCrowdControl(); // answers the share that this one still does
    bool IsStunImmune = false;

    // The sources that have hurt it lately; several together are a combo.
    struct Sources
    {
        void Add(int index, float seconds);
        int Count() const { return static_cast<int>(_indices.size()); }

    private:
        friend class Unit;
        std::set<int> _indices;
        float _left = 0; // seconds until all of them are forgotten
    } DamageSources;

    // Raised and lowered by whoever holds it.
    int WeaknessCount = 0, NoHealingCount = 0, HarpoonCount = 0;
    void SetPuppetCount(int count); // above 0 it fights for the other side
    int PuppetCount() const { return _puppetCount; }

    // ------------------------------------------------------------------------ whom to thank

    const EffectSourceContext& EffectSource() const { return _effectSource; } // who made it
    void SetEffectSource(const EffectSourceContext& source) { _effectSource = source; }
    int DamageSourceIndex() const;

    // ---------------------------------------------------------------------------------- end

    void Dead(UnitDeathReason reason, const EffectSourceContext& source = {});
    // Everything can still be read, its buffs too.
    Event<Unit&, UnitDeathReason> Died;

    // ------------------------------------------------------------------------------ to read

    bool IsTopPanelDisplayable() const override { return !IsDead(); }
    std::string GetTopPanelNameString() const override;
    std::string GetTopPanelLevelString() const override;
    bool GetTopPanelStatTextVisible() const override { return true; }
    std::string GetTopPanelStat1String() const override;
    std::string GetTopPanelStat2String() const override;
    bool GetTopPanelProgressBarVisible() const override { return true; }
    std::string GetTopPanelCooldownString() const override { return HPText(); }
    float GetTopPanelCooldownProgress() const override { return HP() / MaxHP(); }

    // What kinds may do otherwise. Whoever overrides an update calls the family's first.
    virtual void OnSkillBegin(const UnitSkillInfo&) {}
    virtual void ProcessSkillEffect(const UnitSkillInfo& skill); // at its clip's event
    virtual void OnShieldChanged() {}
    virtual void OnKill(HittableObject& /*target*/) {}
    virtual void OnProjectileCreated(class Projectile&, const UnitSkillInfo&) {}
    virtual UnitType ModifySummonUnitType(UnitType type) const { return type; }
    virtual void OnUnitSummoned(Unit&) {}
    virtual void OnCorpseExploded(Vec2 /*place*/) {}
    SkillCycle& Skills() { return _skills; }

protected:
    void Awake() override;
    void Update() override;
    void TakeDamage(const DamageInfo& damage) override;
    void OnSpikesTouched(Tile& wall) override;
    void OnHPChanged(float currentHP, float lastHP) override;

    // One for each state that lasts.
    virtual void Update_Move();
    virtual void Update_Idle();
    virtual void Update_Chase();
    virtual void Update_Battle();
    virtual void Update_Casting();
    virtual void Update_Return();
    virtual void Update_Wander() {}

    virtual Vec2 GetTargetPoint(); // where its way leads next
    virtual bool CheckBattle();    // finds somebody to fight, and goes for him
    virtual LayerMask TargetsOfBattle() const;
    virtual void UseSkill(UnitSkillInfo& skill);
    virtual void OnDead(UnitDeathReason) {}
    virtual void SpawnDeadEffect(UnitDeathReason reason);
    void MoveTo(Vec2 direction);                                              // takes a step
    virtual float ChangeDamage(const DamageInfo& damage, float amount) const; // the whole chain

private:
    friend class Units;
    void UpdateStun();
    void UpdateFlight();
    void EnterPortal();
    void Fall();
    void SetPlace(Vec2 place);
    void InitNumbers(int wave);

    // Authored
    UnitType _type = UnitType::Count;
    float _moveSpeed = 0.5f, _strength = 1, _intelligence = 1, _healthRegen = 0, _armor = 0;
    int _shield = 0;
    float _sight = 0.3f; // how far it looks for somebody to fight
    float _physicalResistance = 0, _magicResistance = 0, _forceResistance = 0, _slowResistance = 0;
    bool _isPhasing = false;
    std::string _hurtSoundName, _deathSoundName, _skillSoundName;
    int _hurtSoundPlayChance = 10, _deathSoundPlayChance = 20; // percent

    // Its life
    const EnemyData* _data = nullptr;
    const WaveStats* _waveStats = nullptr;
    Ref<UnitVisual> _visual;
    Ref<Body> _body;
    Ref<CircleCollider> _collider;
    SideType _originSide = SideType::Enemy;
    int _level = 1, _lifeCost = 1, _route = 0;
    double _xpValue = 0;
    UnitState _state = UnitState::Move;
    Ref<HittableObject> _target, _taunter;
    SkillCycle _skills;
    UnitBuffs _buffs;
    UnitSteering _steering;
    Tile* _currentTile = nullptr;
    Vec2 _front = {0, -1};
    float _stunTime = 0, _checkBattleTimer = 0;
    float _height = 0, _zVelocity = 0; // units, units a second
    bool _isFalling = false;
    Ref<Trap> _lastKnockbackTrap;
    int _puppetCount = 0;
    EffectSourceContext _effectSource;
    int _lastDamageSourceIndex = -1;
};
