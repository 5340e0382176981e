// A shot: flies, hits, and counts as its trap's or its creature's deed.
#pragma once

#include "battle/grid/HittableObject.h"
#include "battle/grid/Tile.h"
#include "battle/traps/TrapBonus.h"
#include "engine/physics/ContactListener.h"
#include "engine/physics/Contacts.h"
#include "engine/physics/Layers.h"

#include <functional>
#include <vector>

class Body;

class Projectile : public VisualObject, public ContactListener
{
public:
    struct Flight
    {
        Vec2 Direction;
        EffectSourceContext Source = {};
        float Damage = 0;
        SideType Targets = SideType::Enemy;
        int MorePierce = 0;
        Ref<Collider> Ignored = {};                      // the wall on which its trap hangs
        std::function<void(HittableObject&)> OnHit = {}; // with whoever survived it
    };

    static void Describe(Fields& field);
    virtual void Init(Flight flight);

    const EffectSourceContext& Source() const { return _flight.Source; }
    Trap* SourceTrap() const { return _flight.Source.RootTrap().Get(); }
    Vec2 Direction() const { return _flight.Direction; }
    void SetDirection(Vec2 direction); // turns it, at its present speed
    float Speed() const { return _speed; }
    void SetSpeed(float speed);
    void Hurry(float factor) { _acceleration *= factor, SetSpeed(_speed * factor); }
    // For shots that bend towards a place, or to somebody whom they follow.
    virtual void FlyTo(Vec2 /*place*/, Unit* /*target*/) {}
    float Damage() const { return _flight.Damage; }
    void SetDamage(float damage) { _flight.Damage = damage; }
    void SetOnHit(std::function<void(HittableObject&)> onHit) { _flight.OnHit = std::move(onHit); }
    bool Strike(HittableObject& target, float damage, AttackType attack); // whether it killed
    void IgnoreCollision() { _isClinging = true; } // from now on it touches nobody
    void End();

protected:
    void Update() override;

    virtual void Fly(float /*seconds*/) {}
    virtual void OnHitObject(HittableObject& target);
    virtual bool OnHitWall(const Contact& /*wall*/) { return true; } // whether that ends it
    virtual bool OnHitAllyObject(HittableObject&) { return true; }   // likewise
    virtual void OnProjectileDestroy() {}
    // To whoever shot it and wanted to know; for shots that hit in their own way.
    void TellOfHit(HittableObject& target) const
    {
        if (_flight.OnHit)
            _flight.OnHit(target);
    }
    // What its machine had learnt, if it is one of that kind; others shoot the same, but plain.
    TrapCraft CraftOf(TrapType kind) const;
    void LayHitBuffs(Unit& unit, int activation); // by which the machine makes its hits worse
    int MorePierce() const { return _flight.MorePierce; } // that its machine has given it
    int PierceLeft() const { return _pierce; }            // creatures that it will pass through
    AttackType Attack() const { return _attack; }
    SideType Targets() const { return _flight.Targets; }
    float LifeTime() const { return _lifeTime; } // seconds left
    void SetLifeTime(float seconds) { _lifeTime = seconds; }

private:
    void OnContactBegins(Collider& own, const Contact& contact) override;
    void OnContactLasts(Collider& own, const Contact& contact) override;
    bool IsReached(int layer) const; // by what it may hit
    void Accelerate(float seconds);
    void AddPlayersPierce();
    void ReapFrom(HittableObject& target);

    float _cruisingSpeed = 3;    // units a second
    float _startingSpeed = 0;    // likewise; counts where it accelerates
    float _acceleration = 0;     // units / second², towards its cruising speed
    float _lifeTime = 3;         // seconds
    int _pierce = 0;             // creatures that it passes through
    bool _piercesAll = false;    // or all of them
    bool _piercesThings = false; // doors, totems and the like stop it no more than those
    bool _isTurned = true;       // looks where it flies
    bool _ignoresWalls = false;  // flies over them, or is turned back by its own code
    TargetType _targetType = TargetType::All;
    AttackType _attack = AttackType::Physical;
    std::string _hitSoundName;

    Flight _flight;
    std::vector<BuffProfile> _hitBuffs;
    float _speed = 0;
    Contact _wall; // touched in this step: whoever stands before it is hit first
    bool _isClinging = false, _isOver = false;
};
