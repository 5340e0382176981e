// Everything that is built on a tile and strikes by itself. A kind overrides what it does in its
// clip's event, and seldom more; numbers, traits and charms stand in its template.
#pragma once

#include "battle/control/Hits.h"
#include "battle/control/TopPanelDisplayable.h"
#include "battle/grid/HittableObject.h"
#include "battle/grid/TileOccupants.h"
#include "battle/traps/TrapBonus.h"
#include "battle/traps/TrapRange.h"
#include "engine/physics/Layers.h"
#include "engine/sprites/AnimationLibrary.h"

#include <array>
#include <map>

class Animator;
class Collider;
class Projectile;
class TileBase;
struct TrapData;

class Trap : public VisualObject, public ITileTrap, public ITopPanelDisplayable
{
public:
    struct Building
    {
        Facing RotateDirection = Facing::Down; // the player's second choice, where there is one
        int Price = 0;                         // that was paid
        bool IsPrebuilt = false;               // by the level
    };

    static void Describe(Fields& field);
    void Init(TileBase* tile, Facing facing, Building building);

    // --------------------------------------------------------------------------- what it is

    TrapType GetType() const override { return _type; }
    const TrapData* Data() const { return _data; } // none for consumables
    TileBase& ParentTile() const { return *_parentTile; }
    Facing GetFacing() const { return _facing; }
    Facing RotateDirection() const { return _building.RotateDirection; }
    bool IsPrebuilt() const { return _building.IsPrebuilt; }
    virtual int DamageSourceIndex() const { return static_cast<int>(_type); }
    Object& GetTrapObject() const override { return GetObject(); }
    void SetParentCollider(Collider* wall) override { _parentCollider = wall; }

    // -------------------------------------------------------------------------------- range

    // Where it would stand; asked of the template's trap too, so that the preview is the range.
    TrapRange RangeAt(const TileBase& tile, Facing facing) const;
    const TrapRange& Range() const; // where it stands
    virtual std::vector<TileBase*> GetAffectedTiles() const;

    // ------------------------------------------------------------------------------ numbers

    float ModifiedDamage() const { return Numbers().Damage; }
    float ModifiedForce() const { return Numbers().Force; }
    float ReloadSpeed() const { return Numbers().Reload; }               // 1 as authored
    float AdjustedCooldown() const { return _cooldown / ReloadSpeed(); } // seconds
    void Refresh() { _isStale = true; }                                  // adds up anew when asked

    struct Boost
    {
        float Reload = 0, Damage = 0; // shares
    };
    // Each name counts once; stacking ones add up and begin anew.
    void AddBoost(const std::string& name, Boost boost, float seconds, bool isStacking = false);
    void Stun(float seconds);
    bool IsStunned() const { return _stunTime > 0; }
    void ResetCooldown() { _cooldownLeft = 0; }
    void Rearm(float seconds) { _cooldownLeft = std::max(_cooldownLeft - seconds, 0.0f); }

    // ------------------------------------------------------------------------------- growth

    bool AddTrait(int tier, int index, int price); // only of the next tier
    int Trait(int tier) const;                     // the index that was taken; -1: none
    int TraitTier() const { return static_cast<int>(_traits.size()); }
    bool HasTrait(TraitID trait) const { return Trait(trait.Tier) == trait.Index; }
    bool HasCharm(int charm) const { return _charm == charm; }
    bool IsUltimate() const;
    virtual int EmpowerPrice() const { return 0; } // 0: it can't be empowered
    bool Empower(int price);
    int SpentGold() const { return _spentGold; }
    int SellPrice() const; // all of it until the first wave
    bool IsSellable = true;

    // --------------------------------------------------------------------------------- hits

    // Answers whether it killed.
    bool DamageUnit(HittableObject& target, float damage, AttackType attack,
                    DamageType kind = DamageType::Once);
    void NoteHit(float damage, bool isKill, AttackType attack); // for what it has sent out
    void AddHitBuffs(Unit& target, int activation);
    void AddStat(int key, std::int64_t value) { _statistics[key] += value; }
    void SetMaxStat(int key, std::int64_t value);
    std::int64_t GetStat(int key) const;
    void ApplyStats(); // once, when it goes or the battle ends

    // ------------------------------------------------------------------------ what may happen

    virtual void OnTraitAdded(int /*tier*/, int /*index*/) {}
    virtual void OnCharmAdded(int /*charm*/) {}
    virtual void OnEmpowered() {}
    virtual void OnBattleStarted() {}
    virtual void OnWaveStarted(int /*wave*/) {}
    virtual void OnSell() {}
    virtual void OnClickAction(Vec2 /*place*/) {} // the player has picked a place for it
    virtual bool IsManualSkillUsable() const { return false; } // the player sets it off
    virtual bool IsFreeUpgradeAvailable() const { return false; }

    bool IsTopPanelDisplayable() const override { return true; }
    std::string GetTopPanelNameString() const override;
    bool GetTopPanelStatTextVisible() const override { return true; }
    std::string GetTopPanelStat1String() const override;
    std::string GetTopPanelStat2String() const override;
    bool GetTopPanelProgressBarVisible() const override { return true; }
    float GetTopPanelCooldownProgress() const override;

protected:
    void Awake() override;
    void Update() override;

    virtual void OnSkillAction(const AnimationClip::Frame& frame) = 0; // the attack itself
    virtual void OnAttackOver() {}
    virtual bool IsUnitInSight() const { return !FindTargets().IsEmpty(); }
    virtual void Load();                            // ready again
    virtual float DamageBonus() const { return 0; } // a share, of the kind's own

    void UseSkill();
    Hits<HittableObject> FindTargets(LayerMask moreLayers = 0) const;
    // Offsets are given as if it looked down; the spread is in degrees.
    Projectile* CreateProjectile(Vec2 offset, float spread = 0);
    void PlayAnimation(std::string_view name); // in its present look
    const TrapBonus& Bonus() const { return Numbers().Bonus; }
    Vec2 Turned(Vec2 offset) const; // from a place seen looking down

private:
    // The sum of all that counts, made when somebody asks after a change.
    struct Sums
    {
        float Damage = 0, Force = 0, Reload = 1;
        TrapBonus Bonus;
    };
    const Sums& Numbers() const;
    struct RunningBoost
    {
        Boost Share;
        float Left;
    };

    // Authored
    TrapType _type = TrapType::Count;
    float _cooldown = 3; // seconds
    float _damage = 0, _force = 0;
    TrapRange _range;
    bool _isRangeCutByWalls = true, _isProjectileTrap = false, _firesByItself = true;
    TargetType _targetType = TargetType::All;
    float _skillDelay = 0;
    std::string _projectile; // its template
    std::string _installSoundName, _triggeredSoundName, _skillSoundName;
    OrderedMap<std::string, TrapBonus> _traitBonuses, _charmBonuses; // "2.0", "1"

    // Its life
    Ref<Animator> _animator;
    const TrapData* _data = nullptr;
    TileBase* _parentTile = nullptr;
    Facing _facing = Facing::Down;
    Building _building;
    Ref<Collider> _parentCollider;
    mutable Sums _sums;
    mutable TrapRange _liveRange;
    mutable bool _isStale = true;
    std::map<std::string, RunningBoost> _boosts;
    std::vector<int> _traits; // by tier, from 1
    int _charm = -1, _spentGold = 0, _empowerLevel = 0;
    float _cooldownLeft = 0, _stunTime = 0, _untilLook = 0; // seconds
    bool _isLoaded = false, _isAttacking = false;
    std::map<int, std::int64_t> _statistics;
};
