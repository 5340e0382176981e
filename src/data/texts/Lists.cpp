/*
 * Joins names through the text "@List", with the list so far as its first argument, so each
 * language decides what stands between two names.
 */
#include "data/texts/Lists.h"

#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"

void AddToList(std::string& list, std::string_view name)
{
    list = list.empty() ? std::string(name) : TextManager::Format("@List", list, name);
}

std::string ListOf(std::span<const TrapType> traps)
{
    std::string names;
    // Kinds without data are passed over; if none is left, the answer is empty.
    for (const TrapType type : traps)
        if (const TrapData* trap = DataManager::GetTrapData(type))
            AddToList(names, TextManager::GetText(trap->Name));
    return names;
}
