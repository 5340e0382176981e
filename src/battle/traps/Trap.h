// Everything that is built on a tile and strikes by itself. A kind overrides what it does in its
// clip's event, and seldom more; numbers, traits and charms stand in its template.
#pragma once

#include "battle/control/TopPanelDisplayable.h"
#include "battle/control/hits/Hits.h"
#include "battle/grid/HittableObject.h"
#include "battle/grid/TileOccupants.h"
#include "battle/traps/TrapBonus.h"
#include "battle/traps/TrapRange.h"
#include "data/roguelike/RelicName.h"
#include "engine/physics/Layers.h"
#include "engine/sprites/AnimationLibrary.h"

#include <map>
#include <optional>

class Animator;
class Collider;
class Projectile;
class TextMesh;
class TileBase;
struct TrapData;
struct TrapTierData;

class Trap : public VisualObject, public ITileTrap, public ITopPanelDisplayable
{
public:
    struct Building
    {
        Facing RotateDirection = Facing::Down; // the player's second choice, where there is one
        int Price = 0;                         // that was paid
        bool IsPrebuilt = false;               // by the level, for every player alike
        int PrebuiltCharm = -1;                // that it has then
        std::vector<int> Learnt = {};          // traits that it has from the beginning
    };

    static void Describe(Fields& field);
    void Init(TileBase* tile, Facing facing, Building building);

    // --------------------------------------------------------------------------- what it is

    TrapType GetType() const override { return _type; }
    const TrapData* Data() const; // none for consumables
    TileBase& ParentTile() const { return *_parentTile; }
    Facing GetFacing() const { return _facing; }
    Facing RotateDirection() const { return _building.RotateDirection; }
    bool IsPrebuilt() const { return _building.IsPrebuilt; }
    int PaidPrice() const { return _building.Price; }              // for building it
    bool IsBuiltAnew() const { return !_building.Learnt.empty(); } // as it was before it fell
    virtual int DamageSourceIndex() const { return static_cast<int>(_type); }
    Object& GetTrapObject() const override { return GetObject(); }
    void SetParentCollider(Collider* wall) override { _parentCollider = wall; }

    // -------------------------------------------------------------------------------- range

    // Where it would stand; asked of the template's trap too, so that the preview is the range.
    TrapRange RangeAt(const TileBase& tile, Facing facing) const;
    const TrapRange& Range() const { return Numbers().Range; } // where it stands
    virtual float Reach() const { return 0; } // all around, in units; 0: as its range tells
    virtual std::vector<TileBase*> GetAffectedTiles() const;
    // Some aim at nobody behind a wall, however far they reach.
    bool CanAim(Vec2 from, Vec2 to) const;

    // ------------------------------------------------------------------------------ numbers

    bool IsProjectileTrap() const { return _isProjectileTrap; } // hits one after the other
    bool StrikesObjects() const { return _targetsObjects; }     // aims at vaults and the like, too
    bool StrikesFliers() const { return _targetType != TargetType::GroundOnly; }
    float ModifiedDamage() const { return Numbers().Damage; }
    float BaseDamage() const { return _damage; } // as authored
    float PlainForce(float mastery) const { return _force * (1 + mastery); }
    // Of one that has just been built, by the share that mastery adds: with the charm that the
    // player wears, and all that strengthens his traps.
    float DamageWhenBuilt(float mastery) const;
    float ForceWhenBuilt(float mastery) const;
    float ReloadTimeWhenBuilt(float mastery) const; // seconds
    // What mastery raises of its kind alone, as how long it holds; likewise of a new one.
    struct OwnNumber
    {
        std::string_view Label;
        std::string Value;
    };
    virtual std::vector<OwnNumber> OwnNumbers(float /*mastery*/) const { return {}; }
    float Cooldown() const { return _cooldown; } // as authored, in seconds
    float ModifiedForce() const { return Numbers().Force; }
    float ReloadSpeed() const;                                           // 1 as authored
    float AdjustedCooldown() const { return _cooldown / ReloadSpeed(); } // seconds
    // Until it can strike again after an attack, in seconds.
    float ReloadTime() const { return PlainReloadTime() / ReloadSpeed(); }
    virtual float PlainReloadTime() const { return _cooldown + LoadClipTime(); } // as authored
    void Refresh() { _isStale = true; } // adds up anew when asked

    struct Boost
    {
        float Reload = 0, Damage = 0; // shares
    };
    // Each name counts once, and given again only lasts longer; stacking ones add up as well.
    void AddBoost(const std::string& name, Boost boost, float seconds, bool isStacking = false);
    bool HasBoost(const std::string& name) const { return _boosts.contains(name); }
    void Strengthen(const TrapBonus& bonus); // for the rest of its life
    void Stun(float seconds);
    bool IsStunned() const { return _stunTime > 0; }
    virtual void ResetCooldown() { _cooldownLeft = 0; }
    virtual void Rearm(float seconds) { _cooldownLeft -= seconds * ReloadSpeed(); }

    // ------------------------------------------------------------------------------- growth

    int Tier() const { return _tier; }
    void SetTier(int tier, int price = 0);         // for the few kinds that grow by tiers
    const TrapTierData* TierData() const;          // none: its data know no such tier
    bool AddTrait(int tier, int index, int price); // only of the next tier
    bool AddFreeTrait();       // the next one that the player has chosen, up to the second tier
    int Trait(int tier) const; // the index that was taken; -1: none
    int TraitTier() const { return static_cast<int>(_traits.size()); }
    bool HasTrait(TraitID trait) const { return Trait(trait.Tier) == trait.Index; }
    bool HasCharm(int charm) const { return Charm() == charm; }
    int Charm() const; // -1: none; that which the player wears, for the template's trap
    bool IsAscensionUpgraded() const;
    TrapCraft Craft() const { return {_traits, Charm(), IsAscensionUpgraded()}; }
    bool IsUltimate() const;          // has learnt all it can
    bool IsFinal() const;             // has a trait after which none follows
    int PassedWaves() const;          // that came since it was built
    virtual int EmpowerPrice() const; // of the next level; 0: it can't be empowered
    bool Empower(int price);
    int EmpowerLevel() const { return _empowerLevel; }
    // What gold makes better: a share more of damage or force, beside the others or of all that
    // they come to, or something that only its kind knows.
    MEMBER_ENUM(Gain, Damage, DamageFactor, Force, ForceFactor, Own);
    float EmpowerValue() const { return _empowerValue; } // that share, which is reckoned in already
    float EmpowerValuePerLevel() const { return _empowerValuePerLevel; }
    int SpentGold() const { return _spentGold; }
    int EmpowerGold() const { return _empowerGold; } // of that; nobody gets it back
    virtual int SellPrice() const;                   // all of it until the first wave
    bool IsSellable = true;
    void Link(Trap& other); // makes a pair, which this one leads
    Trap* LinkedTrap() const { return _linked.Get(); }
    bool IsLeader() const { return _isLeader; } // of the pair

    // --------------------------------------------------------------------------------- hits

    // A blow that counts as its source's, also in the records of the trap if that still stands.
    // Both answer whether it killed.
    static bool Deal(HittableObject& target, const DamageInfo& blow);
    bool DamageUnit(HittableObject& target, float damage, AttackType attack,
                    DamageType kind = DamageType::Once);
    virtual void NoteHit(float damage, bool isKill, AttackType attack); // for what it has sent out
    // Of traits and charms; some do a share of the hit's damage once more, over time.
    std::vector<BuffProfile> HitBuffs(float damage) const;
    void AddHitBuffs(Unit& target, int activation);
    // From whom it has hit on to the next enemies nearby, one after the other.
    void StartChainLightning(Unit& first, float damage, int jumps = 2);

    // What all traps count, and under plain numbers what only its kind does. Stored as tenths.
    void AddStat(TrapCommonStatKey key, double value) { AddTenths(static_cast<int>(key), value); }
    void AddStat(int ownKey, double value) { AddTenths(IndexOf(ownKey), value); }
    void SetMaxStat(int ownKey, double value);
    std::int64_t GetStat(TrapCommonStatKey key) const { return Tenths(static_cast<int>(key)); }
    std::int64_t GetStat(int ownKey) const { return Tenths(IndexOf(ownKey)); }
    void ApplyStats(); // to the profile, when it goes or the battle ends

    // ------------------------------------------------------------------------ what may happen

    virtual void OnInstalled() {} // its tile knows it now
    virtual void OnTraitAdded(int /*tier*/, int /*index*/) {}
    virtual void OnTierChanged(int /*now*/, int /*before*/) {}
    virtual void OnCharmAdded(int /*charm*/) {}
    virtual void OnEmpowered() {}
    virtual void OnBattleStarted() {}
    virtual void OnWaveStarted(int /*wave*/) {}
    virtual void OnRemoved() {} // sold, or its ground has gone: what it has called goes, too
    virtual int EarnedShopGold() const { return 0; } // by souls that it has gathered
    virtual void OnApplyStats() {}                   // the last chance to count something
    virtual void OnClickAction(Vec2 /*place*/) {}    // the player has picked a place for it
    virtual std::optional<Vec2> RallyPoint() const { return {}; }        // that he has picked
    virtual bool IsManualSkillUsable() const { return false; }           // the player sets it off
    virtual bool IsFreeUpgradeAvailable() const { return false; }        // by a charm
    virtual std::string GetFreeUpgradeDescription() const { return {}; } // how far it is

    bool IsTopPanelDisplayable() const override { return true; }
    std::string GetTopPanelNameString() const override;
    std::string GetTopPanelLevelString() const override;
    bool GetTopPanelStatTextVisible() const override { return true; }
    std::string GetTopPanelStat1String() const override;
    std::string GetTopPanelStat2String() const override;
    bool GetTopPanelProgressBarVisible() const override { return true; }
    std::string GetTopPanelCooldownString() const override;
    float GetTopPanelCooldownProgress() const override;

protected:
    void Awake() override;
    void Update() override;

    virtual void OnSkillAction(const AnimationClip::Frame& frame) = 0; // the attack itself
    virtual void OnLoadAction(const AnimationClip::Frame&) {}          // while it loads
    virtual void OnAttackOver() {}
    virtual void OnLoaded() {} // ready again
    // Its attack goes on after its clip; only then does it begin to load.
    virtual bool IsBusy() const { return false; }
    virtual bool IsUnitInSight() const;

    // Lines for the player; none where there is nothing to tell.
    static std::string DamageText(float damage);
    std::string ForceText() const;
    // "Free trait: 12 / 20 kills".
    static constexpr int KillsPerFreeTrait = 20; // of charms that count them
    static std::string ProgressText(std::string_view key, int done, int needed);

    // Its reload time is used up. Where there is a clip "Load", it is ready when that has ended.
    virtual void Load();

    // Shares and tiles that only this kind knows of; call Refresh when they change.
    virtual float DamageBonus() const { return 0; }
    virtual float FlatDamageBonus() const { return 0; } // also asked of the template's trap
    // What a point of damage, gathered in the battle, adds to a number that may be a factor.
    virtual float PointOfDamage() const { return 1; }
    virtual float ForceBonus() const { return 0; }        // likewise
    virtual float DamageByAscension() const { return 0; } // once the player has chosen it there
    float AscensionDamage() const { return IsAscensionUpgraded() ? DamageByAscension() : 0; }
    virtual float ReloadBonus() const { return 0; }
    // What the shares come to: its own, and those that battle and relics give to all traps.
    virtual float DamageFactor(float own, float general) const
    {
        return std::max(1 + own + general, 0.0f);
    }
    virtual float RangeBonus() const { return 0; } // also asked of the template's trap
    // Somebody slides away from it as far as its force reaches: the player is shown that, too.
    virtual bool IsThrowing() const { return false; }
    virtual float ForceFactor() const { return 1; } // also asked of the template's trap

    // What mastery adds to it, as "damageBonusPerLevel", in all.
    virtual float MasteryBonus(std::string_view key) const;

    // A creature that fights for it, and whose deeds are this trap's.
    Unit* SpawnMinion(UnitType type, Vec2 place);
    int MasteryLevel() const;               // the player's; 1 without one
    static int RelicCount(RelicName relic); // that the player holds in this run

    void UseSkill();
    void EndAttack(); // by kinds whose clip gives way to another one, and so never tells its end
    bool IsLoaded() const { return _isLoaded; }
    void SetLoaded(bool isLoaded) { _isLoaded = isLoaded; }
    bool IsAttacking() const { return _isAttacking; }
    void SetCooldown(float seconds) { _cooldown = seconds; } // that a part of it says

    // Whom it can hit now: enemies at whom one may aim.
    Hits<HittableObject> FindTargets(LayerMask moreLayers = 0) const;
    // Whom it can throw or send away: creatures of every side. Hurt only enemies among them.
    Hits<Unit> FindMovable() const;
    LayerMask TargetLayers() const;

    // Offsets are given as if it looked down; the spread is in degrees, to either side.
    Projectile* CreateProjectile(Vec2 offset, float spread = 0);
    Projectile* CreateProjectile(std::string_view shot, Vec2 offset, float spread = 0);
    void PlayAnimation(std::string_view name);               // in its present look
    virtual std::string ClipOf(std::string_view name) const; // there
    int Look() const; // the variant of its clips; 0: the plain ones
    Animator* GetAnimator() const { return _animator.Get(); }
    const TrapBonus& Bonus() const { return Numbers().Bonus; }
    Vec2 Turned(Vec2 offset) const; // from a place seen looking down
    Vec2 Forward() const;           // the way it looks

private:
    // The sum of all that counts, made when somebody asks after a change.
    struct Sums
    {
        float Damage = 0, Force = 0, Reload = 1;
        TrapBonus Bonus;
        TrapRange Range;
    };
    const Sums& Numbers() const
    {
        if (_isStale)
            AddUp();
        return _sums;
    }
    void AddUp() const;
    // What all that strengthens his traps comes to.
    float OwnDamage(const TrapBonus& bonus, float mastery) const; // before the shares below
    float GeneralDamage() const;                                  // a share
    float GeneralForce() const;                                   // a factor
    float GeneralReload() const;                                  // a share
    TrapBonus SumOfBonuses() const;
    struct RunningBoost
    {
        Boost Share;
        float Left;
    };

    void Raise();
    float LoadClipTime() const; // seconds at its plain speed; 0: it has none
    float LoadingLeft() const;  // seconds until it is ready, at its plain speed
    Routine Coroutine_Skill();
    Routine Coroutine_ChainLightning(std::vector<Ref<Unit>> struck, Vec2 place, float damage,
                                     int jumps);
    void OnClipOver();
    void CountDown(float seconds);
    void BeginAnew(); // after it has grown: loaded, with nothing under way
    void ShowGrowth();

    static int IndexOf(int ownKey) { return static_cast<int>(TrapCommonStatKey::Count) + ownKey; }
    void AddTenths(int key, double value);
    std::int64_t Tenths(int key) const;

    // Authored
    TrapType _type = TrapType::Count;
    float _cooldown = 3; // seconds
    float _damage = 0, _force = 0;
    TrapRange _range;
    bool _isRangeCutByWalls = true, _isProjectileTrap = false, _firesByItself = true;
    TargetType _targetType = TargetType::All;
    bool _targetsObjects = false;    // that break, once the battle has begun
    bool _needsClearLine = false;    // walls hide whom it might aim at
    float _skillDelay = 0;           // seconds from seeing somebody to the clip
    float _empowerValuePerLevel = 0; // a share of what it gains; 0: it can't be empowered
    Gain _empowers = Gain::Damage;
    std::string _projectile; // its template
    std::string _installSoundName, _loadSoundName, _triggeredSoundName, _skillSoundName;
    OrderedMap<std::string, TrapBonus> _traitBonuses, _charmBonuses; // "2.0", "1"

    // Its life
    Ref<Animator> _animator;
    const TrapData* _data = nullptr;
    TileBase* _parentTile = nullptr;
    Facing _facing = Facing::Down;
    Building _building;
    Ref<Collider> _parentCollider;
    mutable Sums _sums;
    mutable bool _isStale = true;
    std::map<std::string, RunningBoost> _boosts;
    TrapBonus _strength;      // gathered in the battle
    std::vector<int> _traits; // by tier, from 1
    int _tier = 0, _charm = -1, _builtInWave = 0;
    int _spentGold = 0, _empowerGold = 0, _empowerLevel = 0;
    float _empowerValue = 0;
    Ref<TextMesh> _empowerText;
    Ref<Trap> _linked;
    bool _isLeader = false;
    float _cooldownLeft = 0, _stunTime = 0, _untilLook = 0; // seconds
    bool _isLoaded = false, _isLoading = false, _isAttacking = false;
    std::vector<std::int64_t> _statistics, _appliedStatistics;
};
