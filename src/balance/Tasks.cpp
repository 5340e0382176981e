/*
 * Runs each task in a forked child whose standard output goes to a temporary file, and hands the
 * files' text to the caller in the order of the tasks, whichever ends first. With one job and
 * nobody to read the reports, the tasks run in this process instead and print directly.
 */
#include "balance/Tasks.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <deque>
#include <stdexcept>
#include <sys/wait.h>
#include <unistd.h>

namespace
{
struct Worker
{
    pid_t Process; // 0: it has ended
    std::FILE* Report;
};

Worker Begin(const Task& task)
{
    // Text still in a buffer would be copied by fork and written twice, by parent and child.
    std::fflush(nullptr);
    std::FILE* report = std::tmpfile();
    const pid_t process = report ? fork() : -1;
    if (process < 0)
        throw std::runtime_error("no process can be started");
    if (process == 0)
    {
        dup2(fileno(report), STDOUT_FILENO);
        int result = 0;
        try
        {
            task();
        }
        catch (const std::exception& error)
        {
            std::fprintf(stderr, "%s: %s\n", program_invocation_short_name, error.what());
            result = 1;
        }
        // _exit doesn't flush the streams, so without this the end of the report would be lost.
        std::fflush(stdout);
        _exit(result);
    }
    return {process, report};
}

std::string Take(std::FILE* report)
{
    // Parent and child share the position in the file, which is at the end after the child has
    // written.
    std::rewind(report);
    std::string text;
    std::array<char, 4096> part;
    while (const std::size_t length = std::fread(part.data(), 1, part.size(), report))
        text.append(part.data(), length);
    std::fclose(report);
    return text;
}
} // namespace

bool RunTasks(const std::vector<Task>& tasks, int jobs,
              const std::function<void(const std::string& report)>& read)
{
    bool isWell = true;
    std::deque<Worker> workers; // whose reports aren't read yet
    int running = 0;
    const auto awaitOne = [&] {
        int result = 0;
        const pid_t ended = wait(&result);
        isWell &= result == 0;
        if (WIFSIGNALED(result))
            std::fprintf(stderr, "a game has crashed: %s\n", strsignal(WTERMSIG(result)));
        --running;
        std::ranges::find(workers, ended, &Worker::Process)->Process = 0;
        // A finished worker waits here for those before it: if the second task ends first, its
        // report is read only after the first one's.
        for (; !workers.empty() && workers.front().Process == 0; workers.pop_front())
            read(Take(workers.front().Report));
    };
    for (const Task& task : tasks)
    {
        if (running == jobs)
            awaitOne();
        workers.push_back(Begin(task));
        ++running;
    }
    while (running > 0)
        awaitOne();
    return isWell;
}

bool RunTasks(const std::vector<Task>& tasks, int jobs)
{
    if (jobs > 1)
        return RunTasks(tasks, jobs, [](const std::string& report) {
            std::fputs(report.c_str(), stdout);
            std::fflush(stdout);
        });
    for (const Task& task : tasks)
        task();
    return true;
}
