// What lies on top of what. Drawing and picking go by the same order.
#pragma once

#include <cstdint>

class Object;

struct SortKey
{
    // By order, then by depth: smaller ones lie behind, but a smaller depth is nearer. Of those
    // alike, what was made later lies on top.
    struct Rank
    {
        int Order = 0;
        float Nearness = 0;
        std::int64_t Number = 0;

        // Numbers only, so the order is total.
        friend bool operator<(const Rank& one, const Rank& other)
        {
            if (one.Order != other.Order)
                return one.Order < other.Order;
            if (one.Nearness != other.Nearness)
                return one.Nearness < other.Nearness;
            return one.Number < other.Number;
        }
        bool operator==(const Rank&) const = default;
    };
    Rank Group; // of the outermost sorting group; without one the same as Own
    Rank Own;

    // For something that lies at an object, with an order of its own.
    static SortKey Of(const Object& object, int order);

    friend bool operator<(const SortKey& behind, const SortKey& before)
    {
        return behind.Group == before.Group ? behind.Own < before.Own : behind.Group < before.Group;
    }
};
