/*
 * Draws numbers by subtracting entries of a table from each other. The constructor fills the table
 * from the seed, and Next() walks two positions through it, 21 apart, and writes each result back.
 * The other draws are built on Next(), so calling any of them moves the same stream on.
 */
#include "engine/math/Random.h"

#include "engine/core/Utf8.h"

namespace
{
constexpr std::int32_t Big = 2147483647;

constexpr std::int32_t Wrapped(std::int64_t value) { return static_cast<std::int32_t>(value); }
} // namespace

// Knuth's subtractive method.
Random::Random(std::int32_t seed)
{
    // The smallest seed has no positive counterpart, so abs would overflow. Seeds 5 and -5 start
    // the same stream.
    std::int32_t last = 161803398 - (seed == INT32_MIN ? Big : std::abs(seed));
    std::int32_t value = 1;
    _table[55] = last;
    for (int i = 1; i < 55; ++i)
    {
        // 21 and 55 share no factor, so places 1 to 54 are each filled once: 21, 42, 8 and so on.
        // Slot 0 stays unused.
        int place = 21 * i % 55;
        _table[place] = value;
        value = last - value;
        if (value < 0)
            value += Big;
        last = _table[place];
    }
    for (int round = 0; round < 4; ++round)
        for (int i = 1; i < 56; ++i)
        {
            // Subtracted in 64 bits, since overflow in 32 would be undefined; the cast then wraps.
            _table[i] = Wrapped(std::int64_t{_table[i]} - _table[1 + (i + 30) % 55]);
            if (_table[i] < 0)
                _table[i] += Big;
        }
}

std::int32_t Random::Next()
{
    _next = _next == 55 ? 1 : _next + 1;
    _nextBehind = _nextBehind == 55 ? 1 : _nextBehind + 1;
    std::int32_t drawn = Wrapped(std::int64_t{_table[_next]} - _table[_nextBehind]);
    // Big itself would make NextDouble answer 1, which has to stay out of reach.
    if (drawn == Big)
        --drawn;
    if (drawn < 0)
        drawn += Big;
    return _table[_next] = drawn;
}

double Random::NextDouble() { return Next() * (1.0 / Big); }

std::int32_t Random::Next(std::int32_t end)
{
    assert(end >= 0);
    return static_cast<std::int32_t>(NextDouble() * end);
}

std::int32_t Random::Next(std::int32_t begin, std::int32_t end)
{
    assert(begin <= end);
    const std::int64_t span = std::int64_t{end} - begin;
    if (span <= Big)
        return static_cast<std::int32_t>(NextDouble() * static_cast<double>(span)) + begin;

    // A span this wide needs more than one draw holds.
    std::int32_t drawn = Next();
    if (Next() % 2 == 0)
        drawn = -drawn;
    // The drawn number lies between -(Big - 1) and Big - 1, so the share starts at 0 and stays
    // below 1.
    const double share = (drawn + (Big - 1.0)) / (2.0 * Big - 1);
    return static_cast<std::int32_t>(static_cast<std::int64_t>(share * static_cast<double>(span)) +
                                     begin);
}

std::int32_t Random::Within(std::int32_t first, std::int32_t last)
{
    // Adding 1 to the largest integer would overflow, so that range is drawn one lower and moved
    // up again.
    return last == INT32_MAX ? Next(first - 1, last) + 1 : Next(first, last + 1);
}

float Random::Range(float least, float most)
{
    // Divided by the largest number that Next() gives, so that `most` can be reached.
    return least + static_cast<float>(Next() * (1.0 / (Big - 1))) * (most - least);
}

Vec2 Random::Direction() { return Vec2{1, 0}.Turned(static_cast<float>(NextDouble() * 360)); }

Vec2 Random::InUnitDisc()
{
    // A statement of its own fixes the order of the two draws; within one expression it would be
    // left open.
    auto direction = Direction();
    // The root spreads points evenly over the area: a quarter of them belong within half the
    // radius, and 0.25 gives 0.5.
    return direction * static_cast<float>(std::sqrt(NextDouble()));
}

std::int32_t StableStringHash(std::string_view utf8)
{
    std::uint32_t hashes[2] = {5381, 5381};
    int turn = 0;
    for (char16_t unit : ToUtf16(utf8))
    {
        // UTF-16 units go to the two hashes in turn; unsigned arithmetic lets them wrap.
        auto& hash = hashes[turn++ % 2];
        hash = (hash * 33) ^ unit;
    }
    return static_cast<std::int32_t>(hashes[0] + hashes[1] * 1566083941u);
}
