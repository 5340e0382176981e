// Numbers as a player can have them. Greater ones were typed into a slot's file: the next victory
// would make them overflow, and what is counted one by one would take hours.
#pragma once

#include "engine/core/OrderedMap.h"

#include <algorithm>
#include <cstdint>

namespace Bounds
{
// Many of either can be added up.
constexpr int Most = 10'000'000;
constexpr std::int64_t MostLong = 10'000'000'000'000'000;

inline void Keep(int& number) { number = std::clamp(number, 0, Most); }
inline void Keep(std::int64_t& number) { number = std::clamp<std::int64_t>(number, 0, MostLong); }
template <class T> void Keep(std::vector<T>& numbers)
{
    for (T& number : numbers)
        Keep(number);
}
template <class K, class V> void Keep(OrderedMap<K, V>& numbers)
{
    for (auto& [key, number] : numbers)
        Keep(number);
}
template <class... Numbers> void KeepAll(Numbers&... numbers) { (Keep(numbers), ...); }
} // namespace Bounds
