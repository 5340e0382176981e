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

bool Finish(const Worker& worker)
{
    int result = 0;
    waitpid(worker.Process, &result, 0);
    std::rewind(worker.Report);
    std::array<char, 4096> text;
    while (const std::size_t length = std::fread(text.data(), 1, text.size(), worker.Report))
        std::fwrite(text.data(), 1, length, stdout);
    std::fflush(stdout);
    std::fclose(worker.Report);
    return result == 0;
}
} // namespace

bool RunTasks(const std::vector<Task>& tasks, int jobs)
{
    bool isWell = true;
    if (jobs == 1)
    {
        for (const Task& task : tasks)
            task();
        return isWell;
    }
    std::deque<Worker> workers;
    for (const Task& task : tasks)
    {
        if (std::ssize(workers) == jobs)
        {
            isWell &= Finish(workers.front());
            workers.pop_front();
        }
        workers.push_back(Begin(task));
    }
    for (const Worker& worker : workers)
        isWell &= Finish(worker);
    return isWell;
}
