/*
 * Keeps console commands by name and runs a typed line. Execute splits the line into words, looks
 * the first one up in lower case and gives the rest to the handler, whose answer is the text to
 * show. Handlers can use ParseInt and ParseLong to turn their words into numbers with a fallback.
 * The table of commands is shared by the whole program and has no lock.
 */
#include "data/attic/DebugCommandRegistry.h"

#include "data/TextKeys.h"
#include "engine/core/ParseNumber.h"

#include <algorithm>
#include <map>
#include <stdexcept>

namespace
{
struct Entry
{
    DebugCommandRegistry::Handler Handler;
    std::string Description, Usage;
};

std::map<std::string, Entry>& Commands()
{
    // Built at the first call, so commands can be registered even while other static objects are
    // still being set up.
    static std::map<std::string, Entry> commands;
    return commands;
}

// Drops one leading plus, so "+5" is read as "5". "+-5" keeps its plus, or it would pass for -5.
// The type of the fallback chooses the type of the number.
template <class T> T Parse(std::string_view text, T otherwise)
{
    if (text.size() > 1 && text[0] == '+' && text[1] != '-')
        text.remove_prefix(1);
    return ParseNumber<T>(text).value_or(otherwise);
}
} // namespace

void DebugCommandRegistry::RegisterCommand(std::string_view name, Handler handler,
                                           std::string_view description, std::string_view usage)
{
    // An empty name is ignored without a word. The key is in lower case, but a usage taken from
    // the name keeps its capitals.
    if (!name.empty())
        Commands()[InLowerCase(name)] = {std::move(handler), std::string(description),
                                         std::string(usage.empty() ? name : usage)};
}

std::string DebugCommandRegistry::Execute(std::string_view line)
{
    std::vector<std::string> words = ParseArguments(line);
    if (words.empty())
        return {};
    const std::string name = InLowerCase(words.front());
    words.erase(words.begin());

    auto found = Commands().find(name);
    if (found == Commands().end())
        return "Unknown command: '" + name + "'. Type 'help' for a list of commands.";
    try
    {
        const Handler handler = found->second.Handler; // it may register itself anew
        return handler(words);
    }
    catch (const std::exception& error)
    {
        // Keeps a failing handler from ending the console; what is not a std::exception still
        // passes through.
        return "Error executing '" + name + "': " + error.what();
    }
}

std::vector<DebugCommandRegistry::Command> DebugCommandRegistry::GetAllCommands()
{
    std::vector<Command> all;
    for (const auto& [name, entry] : Commands())
        all.push_back({name, entry.Description, entry.Usage});
    return all;
}

std::vector<std::string> DebugCommandRegistry::ParseArguments(std::string_view line)
{
    // The last word is the one being built, so there has to be one from the start.
    std::vector<std::string> words(1);
    char quote = 0;
    for (char sign : line)
    {
        // Within quotes only the same sign closes them, so "it's" in double quotes keeps its
        // apostrophe. Quotes may also stand inside a word: a"b c"d gives the single word ab cd.
        if (quote ? sign == quote : sign == '"' || sign == '\'')
            quote = quote ? 0 : sign;
        else if (quote || (sign != ' ' && sign != '\t'))
            words.back() += sign;
        else if (!words.back().empty())
            words.emplace_back();
    }
    // Blanks at the end, or an empty line, leave a word that was never filled. Without this,
    // Execute would look for a command with no name.
    if (words.back().empty())
        words.pop_back();
    return words;
}

int DebugCommandRegistry::ParseInt(std::string_view text, int otherwise)
{
    return Parse(text, otherwise);
}

std::int64_t DebugCommandRegistry::ParseLong(std::string_view text, std::int64_t otherwise)
{
    return Parse(text, otherwise);
}
