// How the buttons of a gamepad are called in texts.
#pragma once

#include <string>
#include <string_view>

namespace ControllerConstants
{
// "Press #A#" with the label that this kind of gamepad has there; unknown kinds are labelled alike.
std::string ReplaceButtonText(std::string_view controller, std::string text);
} // namespace ControllerConstants
