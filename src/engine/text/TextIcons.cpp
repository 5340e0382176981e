/*
 * Keeps the program's icons in one table, indexed by number.
 */
#include "engine/text/TextIcons.h"

#include <vector>

static std::vector<TextIcon> Icons;

void TextIcon::Set(int number, TextIcon icon)
{
    if (static_cast<std::size_t>(number) >= Icons.size())
        Icons.resize(static_cast<std::size_t>(number) + 1);
    Icons[static_cast<std::size_t>(number)] = std::move(icon);
}

const TextIcon& TextIcon::Find(int number)
{
    static const TextIcon none;
    // A negative number becomes huge here and so finds the empty icon.
    const auto place = static_cast<std::size_t>(number);
    return place < Icons.size() ? Icons[place] : none;
}
