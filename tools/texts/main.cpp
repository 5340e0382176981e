// Gathers the texts of all languages, content/texts/<language>/<topic>.json and what lies in
// folders beside them, into one table. A text that is itself a key stands for the text of that key;
// such ones, and codes of colours, are taken from English by whichever language has none of its
// own. Does nothing when nothing has changed.
#include "engine/core/Json.h"
#include "engine/core/OrderedMap.h"
#include "shared/Files.h"

#include <cstdio>
#include <set>

namespace fs = std::filesystem;

struct Words
{
    std::string Text, File;
};

// No key stands in two files.
static void Add(const fs::path& file, OrderedMap<std::string, Words>& all)
{
    const JsonDocument document(ReadFile(file));
    if (!document.Root().Is(Json::Type::Map))
        throw std::runtime_error("must hold texts by key");
    for (const Json& text : document.Root())
    {
        const std::string key(text.Name());
        if (!key.starts_with('@') || !text.Is(Json::Type::Text))
            throw std::runtime_error("'" + key +
                                     "' must be a key that begins with @, and its text");
        if (const Words* other = all.Find(key))
            throw std::runtime_error("'" + key + "' stands in " + other->File + " already");
        all[key] = {std::string(text.Text()), file.filename().string()};
    }
}

static bool IsForTranslators(const std::string& key, const Words& words)
{
    return !words.Text.starts_with('@') && !key.ends_with("_ColorCode");
}

static void Write(const OrderedMap<std::string, Words>& all, JsonWriter& table)
{
    table.BeginMap();
    for (const auto& [key, words] : all)
    {
        const Words* meant = words.Text.starts_with('@') ? all.Find(words.Text) : &words;
        if (!meant || (meant != &words && meant->Text.starts_with('@')))
            throw std::runtime_error(words.File + ": '" + key + "' needs the text of " +
                                     words.Text + ", which has none of its own");
        table.Name(key);
        table.Text(meant->Text);
    }
    table.EndMap();
}

int main(int count, char** arguments)
{
    if (count != 3)
        return std::fprintf(stderr, "texts CONTENT_FOLDER RESOURCES_FOLDER\n"), 2;
    fs::path at = fs::path(arguments[1]) / "texts";
    try
    {
        JsonWriter table;
        table.BeginMap();
        OrderedMap<std::string, Words> english;
        for (const fs::path& file : FilesIn(at / "English", ".json"))
            Add(at = file, english);
        at = fs::path(arguments[1]) / "texts";
        std::set<fs::path> languages;
        for (const auto& entry : fs::directory_iterator(at))
            if (entry.is_directory())
                languages.insert(entry.path());
        for (const fs::path& language : languages)
        {
            OrderedMap<std::string, Words> all;
            for (const fs::path& file : FilesIn(language, ".json"))
                Add(at = file, all);
            at = language;
            for (const auto& [key, words] : english)
                if (!IsForTranslators(key, words) && !all.Contains(key))
                    all[key] = words;
            table.Name(language.filename().string());
            Write(all, table);
        }
        table.EndMap();

        at = fs::path(arguments[2]) / "Meta" / "TextData.json";
        WriteFile(at, table.Written());
    }
    catch (const std::exception& error)
    {
        return std::fprintf(stderr, "%s: %s\n", at.c_str(), error.what()), 1;
    }
}
