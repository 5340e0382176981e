#include "data/texts/Lists.h"

#include "data/texts/TextManager.h"

void AddToList(std::string& list, std::string_view name)
{
    list = list.empty() ? std::string(name) : TextManager::Format("@List", list, name);
}
