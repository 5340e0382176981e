// The colours of words, for what is set in code. Templates call them by name, as "$gold".
#pragma once

#include "engine/math/Color.h"

namespace UIColors
{
constexpr Color Text = Color::FromBytes(0xFFF3DCFF), Soft = Color::FromBytes(0xCFC3E6FF),
                Faint = Color::FromBytes(0xA89DC2FF), Gold = Color::FromBytes(0xFFCF5CFF),
                Good = Color::FromBytes(0x9FE56EFF), Bad = Color::FromBytes(0xFF9384FF),
                Level = Color::FromBytes(0x8FC2FFFF), Soul = Color::FromBytes(0x7FE3E0FF),
                Magic = Color::FromBytes(0xD0A8FFFF);

// Of rarities
constexpr Color Uncommon = Color::FromBytes(0x7ED36AFF), Rare = Color::FromBytes(0x5DB9FFFF),
                Epic = Color::FromBytes(0xC68BFFFF), Legendary = Color::FromBytes(0xFFB43AFF);
} // namespace UIColors
