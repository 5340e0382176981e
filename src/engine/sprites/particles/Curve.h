// Numbers and colours that change over time or along a line, as data.
#pragma once

#include "engine/core/Fields.h"

#include <vector>

// Between two keys the value goes evenly; before the first and after the last it stays. In files a
// single value, or a list of [time, value].
template <class T> struct Keys
{
    struct Key
    {
        float Time;
        T Value;
        bool operator==(const Key&) const = default;
    };
    std::vector<Key> All; // in the order of time; at least one

    Keys(T value) : All{{0, value}} {}
    Keys(std::initializer_list<Key> keys) : All(keys) {}

    T At(float time) const
    {
        if (time <= All.front().Time)
            return All.front().Value;
        for (std::size_t i = 1; i < All.size(); ++i)
            if (time < All[i].Time)
            {
                const Key &from = All[i - 1], &to = All[i];
                return Lerp(from.Value, to.Value, (time - from.Time) / (to.Time - from.Time));
            }
        return All.back().Value;
    }
    bool operator==(const Keys&) const = default;
};
using Curve = Keys<float>;
inline void Rescale(Curve& curve, float factor)
{
    for (auto& key : curve.All)
        key.Value *= factor;
}
using Gradient = Keys<Color>;

template <class T> void Read(const Json& json, Keys<T>& keys, Reading& reading)
{
    // A colour may be a list of numbers as well, but its first entry is none of lists.
    if (!json.Is(Json::Type::List) || json.begin() == json.end() ||
        !(*json.begin()).Is(Json::Type::List))
    {
        T value = keys.All.front().Value;
        Read(json, value, reading);
        keys = value;
        return;
    }
    std::vector<typename Keys<T>::Key> read;
    for (int number = 0; const Json& item : json)
    {
        Reading::Step step(reading, number++);
        auto part = item.begin();
        typename Keys<T>::Key key{};
        if (!item.Is(Json::Type::List) || part == item.end())
            return reading.Fail("is no [time, value]");
        Read(*part, key.Time, reading);
        if (++part == item.end())
            return reading.Fail("is no [time, value]");
        Read(*part, key.Value, reading);
        if (!read.empty() && key.Time < read.back().Time)
            return reading.Fail("comes before the key in front of it");
        read.push_back(key);
    }
    keys.All = std::move(read);
}

template <class T> void Write(const Keys<T>& keys, JsonWriter& json)
{
    if (keys.All.size() == 1)
        return Write(keys.All.front().Value, json);
    json.BeginList();
    for (const auto& key : keys.All)
    {
        json.BeginList();
        Write(key.Time, json);
        Write(key.Value, json);
        json.EndList();
    }
    json.EndList();
}
