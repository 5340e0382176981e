// How records name their texts and icons after themselves.
#pragma once

#include "engine/core/Format.h"

std::string InLowerCase(std::string_view text);

// Gives a text that the table leaves empty its own key.
template <class... Args>
void FillIn(std::string& text, std::string_view key, const Args&... arguments)
{
    if (text.empty())
        text = Format(key, arguments...);
}
