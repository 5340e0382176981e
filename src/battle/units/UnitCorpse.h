// What is left lying of a creature, until it fades.
#pragma once

#include "data/UnitTypes.h"
#include "engine/scene/Component.h"

class Unit;

class UnitCorpse : public Component
{
public:
    static UnitCorpse* Spawn(Unit& unit);
    static void Describe(Fields& field);
    void Init(Ref<Unit> unit);

    UnitType GetType() const { return _type; }

private:
    Routine Coroutine_Fade();

    Ref<class Animator> _animator;
    float _restTime = 4, _fadeTime = 1; // seconds
    UnitType _type = UnitType::Count;
};
