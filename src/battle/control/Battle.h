// The battle that is being fought; there is one at most. What belongs to a battle and to no part of
// it stands here.
#pragma once

#include "engine/core/Random.h"
#include "engine/scene/Single.h"

class Battle : public Component, public Single<Battle>
{
public:
    void Init(std::int32_t seed) { _random = ::Random(seed); }

    // For what changes hit points, gold, targets, drops or places.
    static ::Random& Random() { return Instance()->_random; }

protected:
    void Awake() override { Claim(*this); }

private:
    ::Random _random = ::Random(0);
};
