// Maps that count. A missing key counts from zero.
#pragma once

#include "engine/core/OrderedMap.h"

#include <utility>

template <class K, class V>
V ValueIn(const OrderedMap<K, V>& counts, typename OrderedMap<K, V>::Asked key,
          std::type_identity_t<V> otherwise = {})
{
    const V* value = counts.Find(key);
    return value ? *value : otherwise;
}

template <class K, class V>
void AddOrIncrease(OrderedMap<K, V>& counts, typename OrderedMap<K, V>::Asked key,
                   std::type_identity_t<V> value)
{
    counts[key] += value;
}

// Only the first number counts; the second stays, or is replaced where a pair is given.
template <class K>
void AddOrIncrease(OrderedMap<K, std::pair<int, int>>& counts,
                   typename OrderedMap<K, std::pair<int, int>>::Asked key, int value)
{
    counts[key].first += value;
}
template <class K>
void AddOrIncrease(OrderedMap<K, std::pair<int, int>>& counts,
                   typename OrderedMap<K, std::pair<int, int>>::Asked key,
                   std::pair<int, int> value)
{
    counts[key] = {counts[key].first + value.first, value.second};
}

// A new key begins at the default value.
template <class K>
void AddValueWithDefault(OrderedMap<K, float>& values, typename OrderedMap<K, float>::Asked key,
                         float value, float defaultValue)
{
    if (!values.Contains(key))
        values[key] = defaultValue;
    values[key] += value;
}

// All values of an enumeration, each with the same number.
template <class K> OrderedMap<K, int> ForAll(int value)
{
    OrderedMap<K, int> values;
    for (int i = 0; i < static_cast<int>(K::Count); ++i)
        values[static_cast<K>(i)] = value;
    return values;
}

template <class K, class V> void AddRange(OrderedMap<K, V>& sums, const OrderedMap<K, V>& others)
{
    for (const auto& [key, value] : others)
        if (V* sum = sums.Find(key))
            *sum = *sum + value;
        else
            sums[key] = value;
}
