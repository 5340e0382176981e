// What is wrong with a level, in the player's language. The tables of texts know each sentence by
// how it stands in the code; one that they lack is told as it stands there.
#pragma once

#include "engine/core/Log.h"

#include <string>
#include <string_view>
#include <type_traits>

namespace LevelWords
{
std::string Translated(std::string_view words);

// The parts of a sentence may be sentences themselves.
template <class T> auto Part(const T& part)
{
    if constexpr (std::is_convertible_v<const T&, std::string_view>)
        return Translated(part);
    else
        return part;
}

template <class... Parts> std::string Fill(fmt::string_view sentence, const Parts&... parts)
{
    return fmt::vformat(sentence, fmt::make_format_args(parts...));
}

template <class... Parts> std::string Tell(fmt::string_view sentence, const Parts&... parts)
{
    return Fill(Translated({sentence.data(), sentence.size()}), Part(parts)...);
}
} // namespace LevelWords
