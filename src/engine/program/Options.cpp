/*
 * Turns the command line into Options by way of a table, in which each entry carries its name, its
 * help and the function that stores its value. Parse puts the game's own options and this table
 * into one list and lets the matching entry take each argument; Help prints from the same two
 * sources. Mistakes are thrown as runtime errors, worded for the player.
 */
#include "engine/program/Options.h"

#include "engine/core/ParseNumber.h"

#include <algorithm>
#include <fmt/format.h>
#include <stdexcept>

namespace
{
template <class T> T Number(std::string_view text, std::string_view option)
{
    const auto number = ParseNumber<T>(text);
    if (!number)
        throw std::runtime_error(fmt::format("{} needs a number, not '{}'", option, text));
    return *number;
}

struct Known
{
    const char* Name;
    const char* Value;
    const char* Help;
    void (*Take)(Options& options, const std::string& value);
};

// Help shows them in this order.
const Known All[] = {
    {"--scene", "NAME", "begin with this scene",
     [](Options& options, const std::string& value) { options.Scene = value; }},
    {"--saves", "FOLDER", "keep saves and options there",
     [](Options& options, const std::string& value) { options.Saves = value; }},
    {"--seed", "NUMBER", "the same chance every time",
     [](Options& options, const std::string& value) {
         options.Seed = Number<std::int32_t>(value, "--seed");
     }},
    {"--speed", "FACTOR", "how fast the game runs",
     [](Options& options, const std::string& value) {
         options.Speed = Number<double>(value, "--speed");
         // Asked this way round, a NaN fails as well, since it compares false with everything. 0
         // is allowed and makes time stand still.
         if (!(options.Speed >= 0 && options.Speed <= 100))
             throw std::runtime_error("--speed goes from 0 to 100");
     }},
    {"--size", "WIDTHxHEIGHT", "of the window, in pixels",
     [](Options& options, const std::string& value) {
         // "800x600" is cut at 3 into "800" and "600". Without an x the height is read from an
         // empty text, as npos + 1 wraps to 0 and would take the whole value again.
         auto cross = value.find('x');
         options.Width = Number<int>(std::string_view(value).substr(0, cross), "--size");
         options.Height = Number<int>(
             cross == value.npos ? "" : std::string_view(value).substr(cross + 1), "--size");
         if (options.Width < 64 || options.Height < 64 || options.Width > 8192 ||
             options.Height > 8192)
             throw std::runtime_error("--size goes from 64x64 to 8192x8192");
     }},
    {"--no-window", nullptr, "draw without a screen, in silence and as fast as it goes",
     [](Options& options, const std::string&) { options.HasWindow = false; }},
    {"--silent", nullptr, "without sounds",
     [](Options& options, const std::string&) { options.IsSilent = true; }},
    {"--frames", "COUNT", "leave after so many frames",
     [](Options& options, const std::string& value) {
         options.Frames = Number<long>(value, "--frames");
     }},
    {"--screenshot", "FILE.png[@FRAME]",
     "of this frame, or of the last one; may be given several times",
     [](Options& options, const std::string& value) {
         auto mark = value.rfind('@');
         options.Screenshots.push_back(
             {value.substr(0, mark),
              mark == value.npos
                  ? 0
                  : Number<long>(std::string_view(value).substr(mark + 1), "--screenshot")});
     }},
    {"--script", "FILE", "play these clicks and keys, and leave",
     [](Options& options, const std::string& value) { options.Script = value; }},
    {"--help", nullptr, "tell these options",
     [](Options& options, const std::string&) { options.WantsHelp = true; }},
};
} // namespace

Options Options::Parse(const std::vector<std::string>& arguments, const std::vector<Own>& own)
{
    Options options;
    // The game's own come first and the search takes the first match, so they win over an engine
    // option of the same name. The functions added below refer to the local options, so this list
    // can't outlive the call.
    std::vector<Own> all = own;
    for (const Known& known : All)
        all.push_back({known.Name, known.Value, known.Help,
                       [&](const std::string& value) { known.Take(options, value); }});
    for (std::size_t i = 0; i < arguments.size(); ++i)
    {
        const auto known = std::find_if(all.begin(), all.end(),
                                        [&](const Own& one) { return arguments[i] == one.Name; });
        if (known == all.end())
            throw std::runtime_error(
                fmt::format("there is no option '{}'; see --help", arguments[i]));
        if (known->Value && i + 1 == arguments.size())
            throw std::runtime_error(fmt::format("{} needs {}", known->Name, known->Value));
        // The next argument is the value, whatever it looks like, and ++i keeps it from being read
        // as an option itself.
        known->Take(known->Value ? arguments[++i] : std::string());
    }
    return options;
}

std::string Options::Help(const std::vector<Own>& own)
{
    std::string help;
    // Generic, as Own and Known are different types with the same member names. Names and values
    // are padded to 32 characters so that the help texts line up.
    const auto add = [&help](const auto& option) {
        help += fmt::format("  {:<32}{}\n",
                            fmt::format("{} {}", option.Name, option.Value ? option.Value : ""),
                            option.Help);
    };
    std::for_each(own.begin(), own.end(), add);
    std::for_each(std::begin(All), std::end(All), add);
    return help;
}
