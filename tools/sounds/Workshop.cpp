/*
 * Keeps a folder of finished files in step with the orders given, remaking only those whose
 * fingerprint has changed or whose file is missing. The constructor loads the list of the last
 * run, Order queues tasks, and Work compares the two, runs the open tasks in parallel, sweeps out
 * leftovers and saves the new list. Made may be asked only after Work, and only for files that
 * were ordered and succeeded.
 */
#include "Workshop.h"

#include "shared/Files.h"
#include "shared/Parallel.h"

#include <fmt/core.h>

#include <chrono>
#include <mutex>
#include <set>

namespace fs = std::filesystem;

void Product::Describe(Fields& field)
{
    field("recipe", &Product::Recipe);
    field("seconds", &Product::Seconds);
    field("loopFrom", &Product::LoopFrom);
    field("loopTo", &Product::LoopTo);
}

Workshop::Workshop(const std::string& content, std::string products)
    : _folder(std::move(products)), _tools(FingerprintOfTool("sounds", content))
{
    if (const std::string list = _folder + "/made.json"; fs::exists(list))
        try
        {
            JsonDocument document(ReadFile(list));
            Reading reading(list, Reading::Mode::Tolerant);
            Read(document.Root(), _made, reading);
        }
        catch (const std::exception&)
        {
            // Reading may have stopped halfway, so entries already read have to go too.
            _made.Clear(); // then all is made anew
        }
}

void Workshop::Order(const std::string& file, const std::string& source, const std::string& recipe,
                     std::function<void(const std::string&, Product&)> make)
{
    Product planned;
    // The tools' fingerprint is part of each order's, so a change in it makes everything anew.
    planned.Recipe = Fingerprint(_tools + file + recipe);
    _tasks.push_back({file, source, planned, std::move(make)});
}

std::vector<std::string> Workshop::Work()
{
    const auto begin = std::chrono::steady_clock::now();
    // Holds only what was kept or succeeded. A failed task is missing from the saved list and is
    // therefore tried again next time.
    OrderedMap<std::string, Product> made;
    std::vector<Task*> open;
    for (Task& task : _tasks)
    {
        const Product* before = _made.Find(task.File);
        if (before && before->Recipe == task.Planned.Recipe &&
            fs::exists(_folder + "/" + task.File))
            made[task.File] = *before;
        else
            open.push_back(&task);
    }

    std::vector<std::string> errors;
    std::mutex lock;
    ForAll(open.size(), [&](std::size_t number) {
        Task& task = *open[number];
        // Made under another name and renamed when complete, so a failure leaves the former file
        // in place. A leftover such as hit.wav.new is swept out below.
        const fs::path path = fs::path(_folder) / task.File, unfinished = path.string() + ".new";
        try
        {
            fs::create_directories(path.parent_path());
            task.Make(unfinished, task.Planned);
            fs::rename(unfinished, path);
            // The lock guards only the shared results. The making itself runs outside it, and each
            // task belongs to one call.
            std::lock_guard guard(lock);
            made[task.File] = task.Planned;
        }
        catch (const std::exception& error)
        {
            std::lock_guard guard(lock);
            errors.push_back(task.Source + ": " + error.what());
        }
    });

    std::set<fs::path> kept;
    for (const Task& task : _tasks)
        kept.insert(fs::path(_folder) / task.File);
    // Collected first, since removing files while iterating over their folder may disturb the
    // iteration.
    std::vector<fs::path> gone;
    for (const char* room : {"sounds", "music"})
        if (fs::exists(fs::path(_folder) / room))
            for (const auto& entry : fs::directory_iterator(fs::path(_folder) / room))
                if (!kept.contains(entry.path()) && entry.path().extension() != ".json")
                    gone.push_back(entry.path());
    for (const fs::path& path : gone)
        fs::remove(path);

    _made = std::move(made);
    if (!open.empty() || !gone.empty())
    {
        JsonWriter list;
        Write(_made, list);
        WriteFile(_folder + "/made.json", list.Written());
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin;
        fmt::print("sounds: {} of {} made in {:.1f} s\n", open.size() - errors.size(),
                   _tasks.size(), time.count());
    }
    return errors;
}
