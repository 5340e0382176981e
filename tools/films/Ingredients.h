// What a film is made of, so that it is made anew when some of that has changed: the templates,
// sources and pictures of its machines, and of all that these name, as their shots. What all
// machines or all creatures share is left out, or one number would change all films.
#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>

class Ingredients
{
public:
    Ingredients(const std::filesystem::path& content, const std::filesystem::path& resources);

    // Of things called so, as "Trap_Dart", and of all that they name.
    std::string FingerprintOf(std::set<std::string> names) const;

private:
    void ReadPictures(const std::filesystem::path& folder);

    std::multimap<std::string, std::filesystem::path, std::less<>> _texts; // by the file's name
    std::map<std::string, std::string, std::less<>> _pictures; // the hashes of their drawings
};
