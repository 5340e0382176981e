// Names in a row, with what the player's language puts between them: "Spikes, Tar".
#pragma once

#include <string>
#include <string_view>

void AddToList(std::string& list, std::string_view name);
