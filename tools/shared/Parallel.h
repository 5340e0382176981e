// Work on several cores.
#pragma once

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

// As many as the variable JOBS tells, else all cores.
inline std::size_t CountOfHelpers()
{
    const char* jobs = std::getenv("JOBS");
    const int wanted = jobs ? std::atoi(jobs) : 0;
    return wanted > 0 ? static_cast<std::size_t>(wanted)
                      : std::max(1u, std::thread::hardware_concurrency());
}

// Does the work for 0 ... count - 1, and throws what went wrong first.
template <class F> void ForAll(std::size_t count, F&& work)
{
    std::atomic<std::size_t> next = 0;
    std::exception_ptr failure;
    std::mutex lock;
    {
        std::vector<std::jthread> helpers;
        for (std::size_t i = 0; i < std::min(count, CountOfHelpers()); ++i)
            helpers.emplace_back([&] {
                for (std::size_t number; (number = next++) < count;)
                    try
                    {
                        work(number);
                    }
                    catch (...)
                    {
                        std::scoped_lock locked(lock);
                        failure = failure ? failure : std::current_exception();
                        next = count;
                    }
            });
    }
    if (failure)
        std::rethrow_exception(failure);
}
