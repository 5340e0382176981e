#include "profile/CharmKey.h"

#include "engine/core/ParseNumber.h"

std::string CharmKey::Text() const
{
    return std::string(NameOf(Trap)) + '_' + std::to_string(Index);
}

// Names of traps may hold the sign as well, so the last one counts.
std::optional<CharmKey> CharmKey::Parse(std::string_view text)
{
    const auto sign = text.rfind('_');
    if (sign == text.npos || sign == 0)
        return std::nullopt;
    const auto name = text.substr(0, sign);
    auto trap = FindValue<TrapType>(name);
    if (!trap)
        if (const auto number = ParseNumber<int>(name))
            trap = static_cast<TrapType>(*number);
    const auto index = ParseNumber<int>(text.substr(sign + 1));
    return trap && index ? std::optional(CharmKey{*trap, *index}) : std::nullopt;
}
