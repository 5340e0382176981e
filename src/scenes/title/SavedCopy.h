// One of several copies of a slot, as the player compares them: how far its game has come, or why
// there is nothing to see. Stands on the template RecoveryCopy.
#pragma once

#include <string_view>

class Object;
struct GameProgress;

namespace SavedCopy
{
void Show(Object& copy, const GameProgress& progress);
void ShowNothing(Object& copy, std::string_view why);
} // namespace SavedCopy
