// Commands for a developer's console. Names are the same in capitals and small letters.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class DebugCommandRegistry
{
public:
    using Handler = std::function<std::string(const std::vector<std::string>& arguments)>;
    struct Command
    {
        std::string Name, Description, Usage;
    };

    // A name that is taken gets the new handler. Without a usage line, the name stands for it.
    static void RegisterCommand(std::string_view name, Handler handler,
                                std::string_view description = {}, std::string_view usage = {});
    static std::string Execute(std::string_view line); // answers what to show
    static std::vector<Command> GetAllCommands();      // by name

    // Words stand apart by blanks, unless "quotes" or 'quotes' hold them together.
    static std::vector<std::string> ParseArguments(std::string_view line);
    static int ParseInt(std::string_view text, int otherwise);
    static std::int64_t ParseLong(std::string_view text, std::int64_t otherwise);
};
