// What is left lying of a creature, until it dissolves. Whatever bursts beside it tears it apart.
#pragma once

#include "battle/grid/HittableObject.h"

class Animator;
class Body;

class UnitCorpse : public HittableObject
{
public:
    static UnitCorpse* Spawn(const Unit& unit);
    static void Describe(Fields& field);
    void Init(const Unit* unit);

    UnitType GetType() const { return _type; }

protected:
    void Update() override;
    void TakeDamage(const DamageInfo& damage) override;

private:
    void Linger(); // what the dead of some attacks give off

    Ref<Animator> _animator;
    AttackType _attack = AttackType::Count;
    float _untilParticle = 0; // seconds
    UnitType _type = NoUnit;
    float _age = 0, _waitTime = 5, _dissolveTime = 0.5f; // seconds
};
