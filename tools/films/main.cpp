// Makes the films that show what machines do. Each is played, and made anew when something has
// changed of which it is made.
#include "Ingredients.h"
#include "Recipe.h"
#include "Scene.h"
#include "balance/Tasks.h"
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/audio/SoundLibrary.h"
#include "engine/core/Log.h"
#include "engine/render/Window.h"
#include "engine/scene/Template.h"
#include "engine/storage/Files.h"
#include "engine/storage/Resources.h"
#include "engine/video/VideoFile.h"
#include "profile/UserProfile.h"
#include "shared/Files.h"
#include "shared/Parallel.h"
#include "ui/framework/UIConstants.h"

#include <chrono>
#include <cstdio>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

// Turns the wishes of the command line into films: it finds the recipes whose film is absent or
// whose note bears another fingerprint, and plays, checks and packs each as a task of its own.
// MakeFilms holds recipes and orders until the tasks are through, as the orders point into the
// recipes and the tasks refer to the orders. Whether a window can be opened is tried before any
// task starts.
static constexpr const char* Help = R"(films CONTENT_FOLDER [--all] [--sheets FOLDER] [NAME...]

Makes the films of machines and consumables beside the game, where something has changed.

  --all            makes all anew
  --sheets FOLDER  also draws them there as pictures, which show two moments a second
  NAME             makes only these anew, as Dart
)";

namespace
{
struct Wishes
{
    fs::path Content, Sheets;
    std::set<std::string> Names;
    bool IsAll = false;
};

// The first plain word is the content folder and later ones are names, with options anywhere
// between: "content --sheets out Dart" draws sheets into out and makes Dart. A --sheets with no
// word after it counts as unknown.
Wishes ReadWishes(const std::vector<std::string>& words)
{
    Wishes wishes;
    for (std::size_t i = 0; i < words.size(); ++i)
        if (words[i] == "--all")
            wishes.IsAll = true;
        else if (words[i] == "--sheets" && i + 1 < words.size())
            wishes.Sheets = words[++i];
        else if (words[i].starts_with("--"))
            throw std::runtime_error("unknown: " + words[i] + "\n\n" + Help);
        else if (wishes.Content.empty())
            wishes.Content = words[i];
        else
            wishes.Names.insert(words[i]);
    if (wishes.Content.empty())
        throw std::runtime_error(Help);
    return wishes;
}

fs::path FileOf(const std::string& machine)
{
    const fs::path known = UIConstants::VideoPreviewPath(machine);
    if (known.empty())
        throw std::runtime_error(machine + " has no film");
    return Resources::Root() / "films" / known.stem().concat(".webp");
}

// Beside a film stands of what it was made.
fs::path NoteOf(fs::path film) { return film.replace_extension(".txt"); }

// Nobody's options and nobody's progress change a film: the folder is empty.
void OpenGame(const fs::path& saves)
{
    Files::SetPersistentFolder(saves);
    HushLog(LogLevel::Warning);
    DataManager::Init();
    Template::SetFolders({Resources::Root() / "templates"});
    SoundLibrary::Open(); // nothing is heard, but each sound is known
    OptionManager::Init();
    TextManager::Init();
    UserProfile::InitForTitle();
}

// Four pictures a row.
void DrawSheet(const std::vector<Pixels>& pictures, const fs::path& file)
{
    constexpr int Columns = 4, Every = FilmRate / 2;
    // There must be at least one picture, whose size counts for all. The counts below round up:
    // 100 pictures give 10 moments in 3 rows.
    const int width = pictures[0].Width(), height = pictures[0].Height();
    const int count = (static_cast<int>(pictures.size()) + Every - 1) / Every;
    const int rows = (count + Columns - 1) / Columns;
    Pixels sheet(width * Columns, height * rows, 0x000000FF);
    for (int i = 0; i < count; ++i)
    {
        const Pixels& picture = pictures[static_cast<std::size_t>(i * Every)];
        // The first pictures get the highest rows: of 3, picture 0 lies at row 2 * height, and
        // picture 9 at column width and row 0.
        const Cell corner = {i % Columns * width, (rows - 1 - i / Columns) * height};
        for (int row = 0; row < height; ++row)
            std::copy_n(&picture[{0, row}], width, &sheet[corner + Cell{0, row}]);
    }
    WritePicture(sheet, file.string());
}

bool CanDraw()
{
    std::fflush(nullptr);
    const pid_t process = fork(); // for what has opened a window can start no others that do
    if (process == 0)
        try
        {
            Window window({.Width = 64, .Height = 64, .IsOnScreen = false});
            // Ends the child at once, without running destructors or exit handlers that it has
            // from the parent.
            _exit(0);
        }
        catch (const std::exception& error) // who only builds may have no graphics at all
        {
            std::fprintf(stderr, "films: none are made. %s\n", error.what());
            _exit(1);
        }
    // Starts as a failure; only a child that was waited for and left with 0 by itself makes it a
    // success.
    int result = 1;
    return process > 0 && waitpid(process, &result, 0) == process && result == 0;
}

// A film that is to be made.
struct Order
{
    std::string Machine;
    const Recipe* Scene;
    const Ground* Place;
    fs::path File;
    std::string MadeOf; // a fingerprint

    bool IsDone() const
    {
        const fs::path note = NoteOf(File);
        return fs::exists(File) && fs::exists(note) && ReadFile(note) == MadeOf;
    }
};

std::vector<Order> FindOrders(const Recipes& recipes, const Wishes& wishes)
{
    const Ingredients ingredients(wishes.Content, Resources::Root());
    const std::string tool = FingerprintOfTool("films", wishes.Content);
    std::vector<Order> orders;
    for (const auto& [name, recipe] : recipes.Films)
    {
        const Ground* ground = recipes.Grounds.Find(recipe.Ground);
        if (!ground)
            throw std::runtime_error(name + ": there is no ground '" + recipe.Ground + "'");
        // The name is taken as both kinds, since a recipe doesn't say which it is. Machines beside
        // it are seen too, so a change in them makes the film anew.
        std::set<std::string> machines = {"Trap_" + name, "Consumable_" + name};
        for (const PrebuiltTrapData& other : recipe.Beside)
            machines.insert("Trap_" + std::string(NameOf(other.Type)));
        // Only this film's recipe and ground go in, so a change to another film's recipe leaves
        // this one done.
        JsonWriter written;
        written.BeginList();
        Write(recipe, written);
        Write(*ground, written);
        written.EndList();
        const Order order = {name, &recipe, ground, FileOf(name),
                             Fingerprint(tool + ingredients.FingerprintOf(std::move(machines)) +
                                         std::string(written.Written()))};
        // Names pick just those films, done or not, and --all adds nothing to them. Without names,
        // --all takes every film, and otherwise those that are not done. A name that no film bears
        // picks nothing.
        if (wishes.Names.empty() ? wishes.IsAll || !order.IsDone() : wishes.Names.contains(name))
            orders.push_back(order);
    }
    return orders;
}

void Make(const Order& order, const fs::path& sheets)
try
{
    const Film film = PlayScene(order.Machine, *order.Scene, *order.Place);
    // Drawn before the check below, so that a film that is turned down can still be looked at.
    if (!sheets.empty())
        DrawSheet(film.Pictures, sheets / (order.Machine + ".png"));
    if (!film.HasWorked)
        throw std::runtime_error("the machine does nothing in its film");
    // The old note goes first and the new one comes last: if this stops midway there is no note,
    // and IsDone has the film made again.
    fs::remove(NoteOf(order.File));
    WriteFile(order.File, VideoFile::Pack(film.Pictures, FilmRate));
    WriteFile(NoteOf(order.File), order.MadeOf);
}
catch (const std::exception& error)
{
    throw std::runtime_error(order.Machine + ": " + error.what());
}

bool MakeFilms(const Wishes& wishes)
{
    const auto begin = std::chrono::steady_clock::now();
    const Recipes recipes = Recipes::Read(wishes.Content / "films/films.json");
    const std::vector<Order> orders = FindOrders(recipes, wishes);
    // Having no graphics counts as success, so a build without them goes on.
    if (orders.empty() || !CanDraw())
        return true;

    // mkdtemp writes the folder's real name over the six X's in place, so it needs a string that
    // can be changed.
    std::string saves = fs::temp_directory_path() / "films-XXXXXX";
    if (!mkdtemp(saves.data()))
        throw std::runtime_error(saves + " can't be made");
    setenv("LP_NUM_THREADS", "0", 0); // each paints by itself, as all cores are busy
    std::vector<Task> tasks;          // the same chance for each, whichever others are made
    // The tasks hold references, so orders, saves and wishes must last until RunTasks is back, and
    // the folder is removed only then.
    for (const Order& order : orders)
        tasks.emplace_back([&] {
            OpenGame(saves);
            Make(order, wishes.Sheets);
        });
    const bool areMade =
        RunTasks(tasks, static_cast<int>(CountOfHelpers()), [](const std::string&) {});
    fs::remove_all(saves);
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin;
    if (areMade)
        std::printf("films: %zu of %zu made in %.1f s\n", orders.size(), recipes.Films.Size(),
                    time.count());
    return areMade;
}
} // namespace

int main(int count, char** arguments)
try
{
    return MakeFilms(ReadWishes({arguments + 1, arguments + count})) ? 0 : 1;
}
catch (const std::exception& error)
{
    return std::fprintf(stderr, "films: %s\n", error.what()), 1;
}
