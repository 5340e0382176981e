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

void StopAtMissingTarget(const char* where)
{
    std::fprintf(stderr, "[Ref] used without a test after its target had gone: %s\n", where);
    std::abort();
}
