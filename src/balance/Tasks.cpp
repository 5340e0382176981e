#include "balance/Tasks.h"

#include <array>
#include <cstdio>
#include <deque>
#include <stdexcept>
#include <sys/wait.h>
#include <unistd.h>

namespace
{
struct Worker
{
    pid_t Process;
    std::FILE* Report;
};

Worker Begin(const Task& task)
{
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
            std::fprintf(stderr, "balance: %s\n", error.what());
            result = 1;
        }
        std::fflush(stdout);
        _exit(result);
    }
    return {process, report};
}

using Reader = std::function<void(const std::string& report)>;

bool Finish(const Worker& worker, const Reader& read)
{
    int result = 0;
    waitpid(worker.Process, &result, 0);
    std::rewind(worker.Report);
    std::string report;
    std::array<char, 4096> text;
    while (const std::size_t length = std::fread(text.data(), 1, text.size(), worker.Report))
        report.append(text.data(), length);
    read(report);
    std::fclose(worker.Report);
    return result == 0;
}
} // namespace

bool RunTasks(const std::vector<Task>& tasks, int jobs, const Reader& read)
{
    bool isWell = true;
    std::deque<Worker> workers;
    for (const Task& task : tasks)
    {
        if (std::ssize(workers) == jobs)
        {
            isWell &= Finish(workers.front(), read);
            workers.pop_front();
        }
        workers.push_back(Begin(task));
    }
    for (const Worker& worker : workers)
        isWell &= Finish(worker, read);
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
