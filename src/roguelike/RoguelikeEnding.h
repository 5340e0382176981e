// How a run ends: with its first defeat, or with its fifth victory.
#pragma once

#include <string>

class UserProfile;

namespace RoguelikeEnding
{
bool IsWon(const UserProfile& profile);
bool IsOver(); // of the open slot

// Books a won run, once; whatever else is asked of it is told as often as one likes.
void Win(UserProfile& profile);

std::int64_t Experience(const UserProfile& profile); // of all stages that were won
} // namespace RoguelikeEnding
