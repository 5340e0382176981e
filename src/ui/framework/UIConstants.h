// Marks that texts of the interface are put together with, and which clips show what a thing does.
#pragma once

#include <string>
#include <string_view>

namespace UIConstants
{
constexpr std::string_view ColorCode_White = "<#FFFFFF>", ColorCode_Gold = "<#FFA200>",
                           ColorCode_DarkGray = "<#333333>", ColorCode_Gray = "<#666666>",
                           ColorCode_LightGray = "<#999999>", ColorCode_Red = "<#FF0000>",
                           ColorCode_Crimson = "<#FF3333>", ColorCode_Labyrinth = "<#FFA200>",
                           ColorCode_Title = "<#55CC66>", ColorCode_Record = "<#FFCC66>";
constexpr std::string_view SpriteCode_Gold = "<sprite=0>", SpriteCode_EXP = "<sprite=1>",
                           SpriteCode_MissionComplete = "<sprite=1 color=\"#55FF99\">",
                           SpriteCode_MissionFailed = "<sprite=1 color=\"#991111\">";

// The preview clip of a trap or a consumable, by its name in any case; empty: there is none.
std::string_view VideoPreviewPath(std::string_view name);
} // namespace UIConstants
