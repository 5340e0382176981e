// Chance. One algorithm serves all of it and never changes, since saved games replay on it.
#pragma once

#include "engine/math/Vector.h"

#include <array>
#include <cassert>
#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

// A stream of numbers that is the same for the same seed on every machine. How many numbers are
// drawn, and in which order, is part of a rule's behaviour.
class Random
{
public:
    explicit Random(std::int32_t seed);

    std::int32_t Next();                                     // 0 ... 2147483646
    std::int32_t Next(std::int32_t end);                     // [0, end)
    std::int32_t Next(std::int32_t begin, std::int32_t end); // [begin, end), over the whole range
    double NextDouble();                                     // [0, 1)

    std::int32_t Within(std::int32_t first, std::int32_t last); // both ends included
    float Range(float least, float most);                       // both ends included
    bool OneIn(int count) { return Next(count) == 0; }
    int Sign() { return Next(2) ? 1 : -1; }
    Vec2 Direction();  // of length 1; one draw
    Vec2 InUnitDisc(); // evenly spread; two draws

    // A rule that speaks of percent means one of these three.
    bool PercentBelow(float chance) { return Within(1, 100) < chance; }
    bool PercentUpTo(float chance) { return Next(100) <= chance; }
    bool PercentAbove(float chance) { return Next(1, 100) > chance; }

    // One entry, with one draw. An empty list answers a default value and draws nothing.
    template <class List> auto Item(const List& list) -> std::decay_t<decltype(list[0])>
    {
        if (std::empty(list))
            return {};
        return list[static_cast<std::size_t>(Next(static_cast<std::int32_t>(std::size(list))))];
    }

    template <class List> void Shuffle(List& list)
    {
        using std::swap;
        for (auto last = static_cast<std::int32_t>(std::size(list)) - 1; last > 0; --last)
            swap(list[static_cast<std::size_t>(last)],
                 list[static_cast<std::size_t>(Next(last + 1))]);
    }

private:
    std::array<std::int32_t, 56> _table{};
    int _next = 0, _nextBehind = 21;
};

// Turns a text into a seed; fixed for all time.
std::int32_t StableStringHash(std::string_view utf8);
