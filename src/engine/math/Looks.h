// Chance for everything that is only looked at or heard. What changes the course of a battle draws
// from the battle's own stream, so that it stays the same however it is shown.
#pragma once

#include "engine/math/Random.h"

struct Looks
{
    static ::Random& Random() { return _random; }
    static void Seed(std::int32_t seed) { _random = ::Random(seed); }

private:
    static inline ::Random _random{1};
};
