/*
 * Swaps marks such as #A# for the letter in that place on the controller: B for "Switch", A for
 * others.
 */
#include "ui/framework/input/ControllerConstants.h"

std::string ControllerConstants::ReplaceButtonText(std::string_view controller, std::string text)
{
    constexpr std::string_view Names = "ABXY", Swapped = "BAYX";
    const std::string_view labels = controller == "Switch" ? Swapped : Names;
    // After a swap the search goes on behind the new letter; a mark like #Q# stays.
    for (std::size_t place = 0; (place = text.find('#', place)) != text.npos; ++place)
        if (place + 2 < text.size() && text[place + 2] == '#')
            if (const auto button = Names.find(text[place + 1]); button != Names.npos)
                text.replace(place, 3, 1, labels[button]);
    return text;
}
