// Lays what needs next to no work beside the game: tables, templates, scenes, levels.
// "$gold" in them is the interface's colour of that name.
#include "engine/core/Json.h"
#include "shared/Files.h"

#include <cstdio>
#include <regex>

namespace fs = std::filesystem;

// Mirrors four content folders into the resources, replaces colour names on the way by the values
// that art/skins.json gives them, then copies the credits. NameColours keeps the text between the
// matches unchanged and throws, naming the file, where the palette lacks a name.
static std::string NameColours(const std::string& text, const Json& palette, const fs::path& file)
{
    // Both quotes belong to the match, so only a whole string of small letters and hyphens counts:
    // "$gold" is replaced, while "$gold ring" and "$Gold" stay.
    static const std::regex Named(R"re("\$([a-z-]+)")re");
    if (text.find("\"$") == text.npos)
        return text;
    std::string named;
    auto end = text.begin();
    for (std::sregex_iterator found(text.begin(), text.end(), Named), last; found != last; ++found)
    {
        const Json* colour = palette.Find((*found)[1].str());
        if (!colour)
            throw std::runtime_error(file.string() + ": no colour is called " + found->str());
        // The value gets quotes of its own, since those of the match are left out.
        named.append(end, (*found)[0].first).append('"' + std::string(colour->Text()) + '"');
        end = (*found)[0].second;
    }
    return named.append(end, text.end());
}

int main(int count, char** arguments)
try
{
    if (count != 3)
        return std::fprintf(stderr, "gather CONTENT_FOLDER RESOURCES_FOLDER\n"), 2;
    const fs::path content = arguments[1], resources = arguments[2];
    const JsonDocument skins(ReadFile(content / "art/skins.json"));
    for (const char* folder : {"tables", "templates", "scenes", "levels"})
        Mirror(content / folder, resources / folder, [&](const fs::path& file) {
            return NameColours(ReadFile(file), *skins.Root().Find("colours"), file);
        });
    WriteFile(resources / "credits.txt", ReadFile(content / "credits.txt"));
}
catch (const std::exception& error)
{
    return std::fprintf(stderr, "gather: %s\n", error.what()), 1;
}
