// What the player chose, for all slots: numbers and texts by key. Each change is on its way to the
// disk when the call returns and survives the end of the program, however that comes.
#pragma once

#include <string>
#include <string_view>

class Preferences
{
public:
    // Some couldn't be read, and their file lies beside the new one, of which the player should
    // hear.
    static inline bool WereSetAside = false;

    // What is missing or of another kind answers the second value.
    static int Whole(std::string_view key, int otherwise = 0);
    static float Real(std::string_view key, float otherwise = 0);
    static std::string Text(std::string_view key, std::string_view otherwise = {});
    static bool Flag(std::string_view key, bool otherwise); // a whole number: only 1 is yes
    static bool Has(std::string_view key);

    static void Set(std::string_view key, int value);
    static void Set(std::string_view key, float value);
    static void Set(std::string_view key, std::string_view value);
    static void Delete(std::string_view key);
    static void DeleteAll();
};
