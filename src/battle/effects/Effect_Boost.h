// Two gears that turn over a trap as long as it is boosted.
#pragma once

#include "engine/scene/Component.h"

class Trap;

class Effect_Boost : public Component
{
public:
    static void Describe(Fields& field);
    void Init(const Trap& trap) { _trap = &trap; }

protected:
    void Update() override;

private:
    Ref<Object> _largeGear, _smallGear;
    Ref<const Trap> _trap;
};
