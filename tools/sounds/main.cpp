// Makes all that is heard: sounds from the recipes in content/sounds/, music from the scores in
// content/music/.
#include "Performance.h"
#include "Synthesizer.h"
#include "Workshop.h"

#include "engine/audio/SoundIndex.h"
#include "shared/Files.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <sstream>

namespace fs = std::filesystem;

static constexpr double CommonLoudness = -15; // of sounds, decibels
static constexpr double MusicLoudness = -21;  // on the whole

static void ReadRecipes(const fs::path& path, OrderedMap<std::string, Recipe>& recipes,
                        std::vector<std::string>& errors)
try
{
    JsonDocument document(ReadFile(path));
    Reading reading(path.filename());
    for (const Json& json : document.Root())
    {
        Reading::Step step(reading, json.Name());
        Recipe recipe;
        // Starts from a copy of the earlier recipe, over which Read then lays the entry's own
        // fields. The map is shared by all files, so the model may stand in a file read before.
        if (const Json* like = json.Find("like"))
        {
            if (const Recipe* known = recipes.Find(like->Text()))
                recipe = *known;
            else
                reading.Fail("is like a recipe that doesn't stand before it");
            // What makes up the model's family isn't inherited, or the copy could order the same
            // files again.
            recipe.Names.clear();
            recipe.Count = 0;
            recipe.With.clear();
        }
        if (recipes.Contains(json.Name()))
            reading.Fail("stands there twice");
        Read(json, recipe, reading);
        recipes[json.Name()] = std::move(recipe);
    }
    errors.insert(errors.end(), reading.Errors().begin(), reading.Errors().end());
}
catch (const std::exception& error)
{
    errors.push_back(path.filename().string() + ": " + error.what());
}

static void ReadConnections(const fs::path& path, SoundIndex& index,
                            std::vector<std::string>& errors)
try
{
    if (!fs::exists(path))
        return;
    JsonDocument document(ReadFile(path));
    Reading reading(path.filename());
    Read(document.Root(), index.Connections, reading);
    // Needs the tracks that OrderScores has entered, so it must run after that.
    for (const auto& [name, tracks] : index.Connections)
        for (const std::string& track : tracks)
            if (!index.Tracks.Contains(track))
                reading.Fail("'" + name + "' names no track '" + track + "'");
    errors.insert(errors.end(), reading.Errors().begin(), reading.Errors().end());
}
catch (const std::exception& error)
{
    errors.push_back(path.filename().string() + ": " + error.what());
}

static void OrderSound(Workshop& workshop, const std::string& name, const Recipe& recipe)
{
    JsonWriter text;
    // The complete recipe is written back as text for the fingerprint, so a change in a model also
    // remakes the sounds that are like it.
    Write(recipe, text);
    workshop.Order("sounds/" + name + ".wav", name, std::string(text.Written()),
                   [name, recipe](const std::string& path, Product& product) {
                       // The seed comes from the name, so members of a family differ though they
                       // share a recipe, and each comes out the same in every run.
                       Wave wave = Synthesize(recipe, StableStringHash(name));
                       // Checked before Level, which would raise even a faint remainder. 1e-4 is
                       // -80 dB.
                       if (Peak(wave) < 1e-4)
                           throw std::runtime_error("is silent");
                       Level({&wave}, CommonLoudness + recipe.Loudness);
                       WriteWav(path, {&wave});
                       product.Seconds = static_cast<double>(wave.size()) / SampleRate;
                   });
}

// One that is like another stands behind it.
static std::string ReadScore(const fs::path& path)
{
    const std::string text = ReadFile(path);
    if (text.rfind("like ", 0) != 0)
        return text;
    // In a text that begins with "like march", the name runs from 5 to the line's end and leads to
    // march.score in the same folder. Without a line break, end is the size of the text and
    // nothing is left to append.
    const std::size_t end = std::min(text.find('\n'), text.size());
    const fs::path other = path.parent_path() / (text.substr(5, end - 5) + ".score");
    // A missing file is treated as one that begins with "like ", so the check below refuses both
    // that and a chain of likes.
    const std::string before = fs::exists(other) ? ReadFile(other) : "like ";
    if (before.rfind("like ", 0) == 0)
        throw std::runtime_error(path.filename().string() + ": is like no score of its own");
    // The rest keeps its leading line break. As the joined text is what gets ordered, a change in
    // the model remakes this one too.
    return before + text.substr(end);
}

static Performance Perform(const std::string& name, const std::string& text, double loudness)
{
    // Read only when the order is carried out, so mistakes in a score are reported by Work under
    // the name of its file.
    const Score score = Score::Read(text, StableStringHash(name));
    // The score's own loudness is an offset in decibels to the common one.
    return Performance::Of(score, loudness + score.Loudness);
}

static void OrderMusic(Workshop& workshop, const std::string& name, const std::string& text)
{
    workshop.Order("music/" + name + ".ogg", name + ".score", text,
                   [=](const std::string& path, Product& product) {
                       const Performance performance = Perform(name, text, MusicLoudness);
                       WriteOgg(path, performance.Sound, 0.4f);
                       product.Seconds =
                           static_cast<double>(performance.Sound.Left.size()) / SampleRate;
                       product.LoopFrom = performance.LoopFrom;
                       product.LoopTo = performance.LoopTo;
                   });
}

// A tune that is a sound of the game.
static void OrderTune(Workshop& workshop, const std::string& name, const std::string& text)
{
    workshop.Order("sounds/" + name + ".wav", name + ".score", text,
                   [=](const std::string& path, Product& product) {
                       const Performance performance = Perform(name, text, CommonLoudness - 2);
                       WriteWav(path, {&performance.Sound.Left, &performance.Sound.Right});
                       product.Seconds =
                           static_cast<double>(performance.Sound.Left.size()) / SampleRate;
                   });
}

static void OrderScores(Workshop& workshop, const fs::path& content, SoundIndex& index)
{
    for (const fs::path& path : FilesIn(content / "music", ".score"))
    {
        OrderMusic(workshop, path.stem(), ReadScore(path));
        // An empty entry, so that connections can be checked against the name. Its length and loop
        // are filled in after Work.
        index.Tracks[path.stem().string()] = {};
    }
    for (const fs::path& path : FilesIn(content / "sounds", ".score"))
    {
        const std::string text = ReadScore(path);
        OrderTune(workshop, path.stem(), text);
        SoundRecord& record = index.Sounds[path.stem().string()];
        record.AtOnce = 1;
        // Looks through the bare words instead of reading the score: the number after "lowers"
        // counts, and the last one if there are several.
        std::istringstream words(text);
        for (std::string word; words >> word;)
            if (word == "lowers")
                words >> record.LowersMusic;
    }
}

static void OrderRecipe(Workshop& workshop, const std::string& name, const Recipe& recipe,
                        SoundIndex& index)
{
    // With Count 3, First 1 and no Names, "step" gives step_1, step_2 and step_3. With Names
    // "foot" it gives foot1, foot2 and foot3. A Count of 0 gives one sound with the recipe's own
    // name.
    std::vector<std::string> names;
    for (int i = 0; i < recipe.Count; ++i)
        names.push_back((recipe.Names.empty() ? name + "_" : recipe.Names) +
                        std::to_string(recipe.First + i));
    if (names.empty())
        names.push_back(name);
    for (const std::string& each : names)
    {
        OrderSound(workshop, each, recipe);
        // The length isn't known yet, so it stays 0 until main fills it in.
        index.Sounds[each] = {0, recipe.AtOnce, static_cast<float>(recipe.LowersMusic)};
    }
    if (recipe.Count > 0)
    {
        // Added after the loop, so these sounds join the family without being ordered here.
        names.insert(names.end(), recipe.With.begin(), recipe.With.end());
        index.Families[name] = {names, recipe.AtOnce};
    }
}

int main(int count, char** arguments)
try
{
    if (count != 3)
        return std::fprintf(stderr, "sounds CONTENT_FOLDER RESOURCES_FOLDER\n"), 2;
    const fs::path content = arguments[1], resources = arguments[2];
    Workshop workshop(content, resources);
    SoundIndex index;
    std::vector<std::string> errors;

    OrderScores(workshop, content, index); // first, since music takes longest
    ReadConnections(content / "music/connections.json", index, errors);
    OrderedMap<std::string, Recipe> recipes;
    for (const fs::path& path : FilesIn(content / "sounds", ".json"))
        ReadRecipes(path, recipes, errors);
    for (const auto& [name, recipe] : recipes)
        OrderRecipe(workshop, name, recipe, index);

    // Work removes files that nobody ordered. After a reading error some orders may be missing,
    // and their finished files would be deleted, so it doesn't run at all then.
    if (errors.empty())
        errors = workshop.Work();
    for (const std::string& error : errors)
        std::fprintf(stderr, "sounds: %s\n", error.c_str());
    // Must leave before the lookups below, as Made needs an entry for each file and failed ones
    // have none. The former index stays as it was.
    if (!errors.empty())
        return 1;

    // For files that were kept, the length comes from the list of an earlier run.
    for (auto& [name, record] : index.Sounds)
        record.Seconds = workshop.Made("sounds/" + name + ".wav").Seconds;
    for (auto& [name, record] : index.Tracks)
    {
        const Product& made = workshop.Made("music/" + name + ".ogg");
        record = {made.Seconds, made.LoopFrom, made.LoopTo};
    }
    JsonWriter json;
    Write(index, json);
    WriteFile(resources / "sounds/index.json", json.Written());
}
catch (const std::exception& error)
{
    return std::fprintf(stderr, "sounds: %s\n", error.what()), 1;
}
