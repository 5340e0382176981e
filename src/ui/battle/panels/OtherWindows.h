// Windows of higher floors, which the battle's interface knows by their names alone.
#pragma once

#include <string_view>

class Object;
class UIWindow;

namespace OtherWindows
{
constexpr std::string_view Options = "OptionsMenu", Encyclopedia = "TutorialMenu",
                           Mastery = "MasterUpgradeWindow";

bool Exists(std::string_view name);
// Made below the parent when it is first asked for.
UIWindow* Open(std::string_view name, Object& parent);
} // namespace OtherWindows
