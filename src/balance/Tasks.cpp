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
    pid_t Process; // 0: it has ended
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
    int running = 0;
    const auto awaitOne = [&] {
        int result = 0;
        const pid_t ended = wait(&result);
        isWell &= result == 0;
        --running;
        std::ranges::find(workers, ended, &Worker::Process)->Process = 0;
        for (; !workers.empty() && workers.front().Process == 0; workers.pop_front())
            Print(workers.front().Report);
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
