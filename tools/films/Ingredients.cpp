/*
 * Computes a fingerprint of the things shown in a film by following names from file to file. The
 * constructor indexes templates and sources by file name and picture hashes by the name of their
 * thing. FingerprintOf then walks from the given names through the quoted names in those files,
 * gathers texts and hashes, and condenses them into one value. The files' contents are read during
 * that walk, the pictures' records once at the start.
 */
#include "Ingredients.h"

#include "engine/sprites/CollectionData.h"
#include "shared/Files.h"

#include <regex>

namespace fs = std::filesystem;

namespace
{
// Whole file names, not beginnings: "Trap" is dropped, "Trap_Dart" stays.
constexpr std::string_view Shared[] = {"Trap", "Traps", "Projectile", "ConsumableTrap", "Unit"};

// As the picture tool notes where it has put each drawing.
struct Print
{
    int Page = 0, X = 0, Y = 0;
    static void Describe(Fields& field)
    {
        field("page", &Print::Page);
        field("x", &Print::X);
        field("y", &Print::Y);
    }
};
struct PaintedPictures
{
    OrderedMap<std::string, OrderedMap<std::string, Print>> Collections; // by the drawing's hash
    static void Describe(Fields& field) { field("collections", &PaintedPictures::Collections); }
};

template <class T> T ReadRecord(const fs::path& file)
{
    const JsonDocument document(ReadFile(file));
    Reading reading(file.string(), Reading::Mode::Tolerant);
    T record;
    Read(document.Root(), record, reading);
    // Errors are gathered while reading and thrown here, so a faulty record does not reach the
    // caller.
    reading.ThrowErrors();
    return record;
}

// "Projectile_Dart", "InGame/Trap_Dart", "battle/traps/ropes/Chain.h"
std::set<std::string> NamesIn(const std::string& text)
{
    // The group keeps the last part of a path without ".h": "battle/traps/ropes/Chain.h" gives
    // Chain. Quoted text with a space or another sign in it does not match.
    static const std::regex Quoted(R"re("(?:\w+/)*(\w+)(?:\.h)?")re");
    std::set<std::string> names;
    for (std::sregex_iterator found(text.begin(), text.end(), Quoted), last; found != last; ++found)
        names.insert((*found)[1].str());
    return names;
}
} // namespace

Ingredients::Ingredients(const fs::path& content, const fs::path& resources)
{
    const fs::path battle = content / "../src/battle";
    // A header and a source of the same name share a key, hence the multimap.
    for (const fs::path& folder : {content / "templates", battle / "traps", battle / "units/kinds"})
        for (const fs::path& file : FilesIn(folder))
            _texts.emplace(file.stem(), file);
    for (const std::string_view name : Shared)
        _texts.erase(std::string(name));
    ReadPictures(resources / "pictures");
}

// Their names begin with that of their thing: "Trap_Dart@90.Attack.0".
void Ingredients::ReadPictures(const fs::path& folder)
{
    const std::string collection = "InGame";
    const auto painted = ReadRecord<PaintedPictures>(folder / "painted.json");
    // Finds a drawing's hash by its page and corner. The views point into the record above, which
    // must outlive this map.
    std::map<std::tuple<int, int, int>, std::string_view> drawings;
    if (const auto* prints = painted.Collections.Find(collection))
        for (const auto& [hash, print] : *prints)
            drawings[{print.Page, print.X, print.Y}] = hash;
    for (const FrameData& frame :
         ReadRecord<CollectionData>(folder / (collection + ".json")).Frames)
        _pictures[frame.Name.substr(0, frame.Name.find_first_of(".@"))] += drawings[{
            frame.Page, static_cast<int>(frame.Place.X), static_cast<int>(frame.Place.Y)}];
}

std::string Ingredients::FingerprintOf(std::set<std::string> names) const
{
    std::string all;
    // Names still to visit and names already seen. Two files that name each other would otherwise
    // keep the loop running for ever.
    std::set<std::string> open = std::move(names), known;
    while (!open.empty())
    {
        const std::string name = std::move(open.extract(open.begin()).value());
        if (!known.insert(name).second)
            continue;
        if (const auto pictures = _pictures.find(name); pictures != _pictures.end())
            all += pictures->second;
        // Most quoted words belong to no file or picture and simply add nothing. Files of the same
        // name follow in the order in which the constructor found them, so that order is part of
        // the fingerprint.
        for (auto [file, last] = _texts.equal_range(name); file != last; ++file)
        {
            const std::string text = ReadFile(file->second);
            all += text;
            open.merge(NamesIn(text));
        }
    }
    return Fingerprint(all);
}
