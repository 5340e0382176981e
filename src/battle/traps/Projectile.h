// A shot: flies, hits, and counts as its trap's or its creature's deed.
#pragma once

#include "battle/grid/HittableObject.h"
#include "battle/grid/Tile.h"
#include "engine/physics/ContactListener.h"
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
        EffectSourceContext Source;
        float Damage = 0;
        SideType Targets = SideType::Enemy;
        int MorePierce = 0;
        Ref<Collider> Ignored; // the wall on which its trap hangs
        std::function<void(HittableObject&)> OnHit = {};
    };

    static void Describe(Fields& field);
    virtual void Init(Flight flight);

    const EffectSourceContext& Source() const { return _flight.Source; }
    Trap* SourceTrap() const { return _flight.Source.RootTrap().Get(); }
    Vec2 Direction() const { return _flight.Direction; }
    float Damage() const { return _flight.Damage; }
    void SetDamage(float damage) { _flight.Damage = damage; }
    bool Strike(HittableObject& target, float damage, AttackType attack); // whether it killed
    void IgnoreCollision() { _isClinging = true; } // from now on it touches nobody
    void End();

protected:
    void Update() override;

    virtual void Fly(float /*seconds*/) {}
    virtual void OnHitObject(HittableObject& target);
    virtual bool OnHitWall(const Contact& /*wall*/) { return true; } // whether that ends it
    virtual void OnHitAllyObject(HittableObject&) {}
    virtual void OnProjectileDestroy() {}
    int PierceLeft() const { return _pierce; }
    AttackType Attack() const { return _attack; }

private:
    void OnContactBegins(Collider& own, const Contact& contact) override;

    float _speed = 3;      // units a second
    float _lifeTime = 3;   // seconds
    int _pierce = 0;       // creatures that it passes through
    bool _isTurned = true; // looks where it flies
    AttackType _attack = AttackType::Physical;
    std::string _hitSoundName;

    Flight _flight;
    std::vector<Ref<HittableObject>> _hit;
    bool _isClinging = false, _isOver = false;
};
