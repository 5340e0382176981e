// What was asked for by name and isn't there: pictures, clips, sounds, texts, templates. The game
// goes on with something that stands in for it; tests and scripted plays look here.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class Missing
{
public:
    static void Note(std::string_view kind, std::string_view name); // first time: a line in the log
    static const std::vector<std::string>& All(); // "sound gong", each once, in the order of asking
    static void Forget();
};
