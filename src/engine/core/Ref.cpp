#include "engine/core/Ref.h"

#include <cstdio>
#include <cstdlib>

Life Life::Begin()
{
    if (FreeSlots.empty())
    {
        Generations.push_back(1);
        return {static_cast<std::uint32_t>(Generations.size() - 1), 1};
    }
    auto slot = FreeSlots.back();
    FreeSlots.pop_back();
    return {slot, Generations[slot]};
}

void Life::End() const
{
    if (!Lasts())
        return;
    ++Generations[Slot];
    FreeSlots.push_back(Slot);
}

void StopAtMissingTarget(const void* reference, const char* type, bool wasGiven)
{
    const std::string name = NameOfReference ? NameOfReference(reference) : std::string();
    std::fprintf(stderr, "[Ref] %s was used, but %s: %s\n",
                 name.empty() ? "a reference" : name.c_str(),
                 wasGiven ? "its target has gone" : "nobody has ever given it a target", type);
    std::abort();
}
