// One of several copies of a slot, as the player compares them: how far its game has come, or why
// there is nothing to see. Stands on the template RecoveryCopy.
#pragma once

#include <string>
#include <string_view>

class Object;
struct GameProgress;

namespace SavedCopy
{
void Show(Object& copy, const GameProgress& progress);
std::string Summary(const GameProgress& progress); // for a question: experience and ascension
void ShowNothing(Object& copy, std::string_view why);
} // namespace SavedCopy
