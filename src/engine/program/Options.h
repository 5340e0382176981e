// What the program is told when it starts.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

struct Options
{
    std::string Scene; // empty: the first one
    std::string Script;
    std::string Saves; // a folder; empty: the player's own, and for a script one that is forgotten
    std::optional<std::int32_t> Seed;
    double Speed = 1;               // of everything that one sees, the interface included
    int Width = 0, Height = 0;      // pixels; 0: as the player chose
    bool AreSavesForgotten = false; // where no folder is named; as a script's always are
    bool HasWindow = true;
    bool IsSilent = false;
    long Frames = 0; // 0: until the player leaves

    struct Screenshot
    {
        std::string File;
        long Frame;
    };
    std::vector<Screenshot> Screenshots;

    // Each frame takes so long then, however fast the machine is: with a script or without a
    // window.
    static constexpr double FixedFrame = 1 / 60.0; // seconds
    bool IsTimeFixed() const { return !HasWindow || !Script.empty(); }

    // One that the game itself understands.
    struct Own
    {
        const char* Name;  // "--stage"
        const char* Value; // "NAME"; none: it takes none
        const char* Help;
        std::function<void(const std::string& value)> Take;
    };

    // Throws an error in words for the player.
    static Options Parse(const std::vector<std::string>& arguments,
                         const std::vector<Own>& own = {});
    static std::string Help(const std::vector<Own>& own = {});
    bool WantsHelp = false;
};
