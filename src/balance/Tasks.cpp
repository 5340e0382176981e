#include "balance/Tasks.h"

#include <algorithm>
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
    bool IsDone = false;
    int Result = 0;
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

void AwaitAny(std::deque<Worker>& workers)
{
    int result = 0;
    const pid_t process = wait(&result);
    for (Worker& worker : workers)
        if (worker.Process == process)
        {
            worker.IsDone = true;
            worker.Result = result;
        }
}

void Print(std::FILE* report)
{
    std::rewind(report);
    std::array<char, 4096> text;
    while (const std::size_t length = std::fread(text.data(), 1, text.size(), report))
        std::fwrite(text.data(), 1, length, stdout);
    std::fflush(stdout);
    std::fclose(report);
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
    std::deque<Worker> workers; // whose reports aren't printed yet
    for (auto next = tasks.begin(); next != tasks.end() || !workers.empty();)
    {
        if (next != tasks.end() && std::ranges::count(workers, false, &Worker::IsDone) < jobs)
        {
            workers.push_back(Begin(*next++));
            continue;
        }
        AwaitAny(workers);
        for (; !workers.empty() && workers.front().IsDone; workers.pop_front())
        {
            Print(workers.front().Report);
            isWell &= workers.front().Result == 0;
        }
    }
    return isWell;
}
