// A charm by its trap and its number. Saves write it as "Spike_0".
#pragma once

#include "data/types/TrapTypes.h"

#include <optional>
#include <string>

struct CharmKey
{
    TrapType Trap;
    int Index;

    std::string Text() const;
    static std::optional<CharmKey> Parse(std::string_view text); // none: it is no such text
};
