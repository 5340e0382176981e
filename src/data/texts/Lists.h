// Names in a row, with what the player's language puts between them: "Spikes, Tar".
#pragma once

#include <span>
#include <string>
#include <string_view>

enum class TrapType : int;

void AddToList(std::string& list, std::string_view name);
std::string ListOf(std::span<const TrapType> traps);
