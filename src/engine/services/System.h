// What the game asks of the computer it runs on.
#pragma once

#include <filesystem>
#include <string>

class System
{
public:
    static constexpr const char* Version = "1.0.0";

    static std::string Language(); // of the player's desktop, as "de_DE"; "en" if it tells none

    // A random text that is made once and kept; it tells nothing about the computer.
    static std::string DeviceIdentifier();
    static std::string NewUuid(); // as "7d444840-9dc0-41d1-b245-5ffdce74fad2"

    // Shows a web page or a folder in the program that the player uses for them. Other addresses
    // than those of the web are refused, since some come from outside.
    static bool OpenAddress(const std::string& address);
    static bool OpenFolder(const std::filesystem::path& folder);
};
