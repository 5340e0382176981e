// Work on all cores.
#pragma once

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

// Does the work for 0 ... count - 1 on all cores, and throws what went wrong first.
template <class F> void ForAll(std::size_t count, F&& work)
{
    std::atomic<std::size_t> next = 0;
    std::exception_ptr failure;
    std::mutex lock;
    {
        std::vector<std::jthread> helpers;
        for (std::size_t i = 0;
             i < std::min<std::size_t>(count, std::thread::hardware_concurrency()); ++i)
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
