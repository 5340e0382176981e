// Texts carry marks that take no room:
//
//     ^C + 8 hex digits, ^c + 4     colour
//     ^G + 16 hex digits, ^g + 8    gradient from top to bottom; ^ + digit: a row of the table
//     ^R                            back to the colour before
//     ^S + digit                    shaking, 0 for none
//     ^L alone on a line            a separator
//     <#RRGGBB>                     colour
//     <sprite=n color=#RRGGBB>      an icon; $ and @ are icons as well
//
// Whatever is not one of these stands as it is.
#pragma once

#include "engine/math/Color.h"

#include <cstdint>
#include <string_view>
#include <vector>

struct Paint
{
    Color Top, Bottom;
    bool IsOwn = false; // else the text's colour is shown

    bool operator==(const Paint&) const = default;
};

struct Letter
{
    static constexpr char32_t Separator = 0xE000; // among the characters that no font has
    static constexpr char32_t Icon = 0xE001;

    char32_t Character;
    Paint Shown = {};
    std::int8_t Shaking = 0;
    int IconNumber = -1;
};

// The icons that stand for a single character.
constexpr int GoldIcon = 0, ExperienceIcon = 1;

// The letters of a text, with line ends ('\n') and separators among them.
std::vector<Letter> ReadMarkup(std::string_view text, bool hasMarkup = true);
