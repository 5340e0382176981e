/*
 * Run puts a job at the end of a queue, and a single thread takes the jobs from its front. A job
 * leaves the queue only after it has run, so an empty queue also means that none is running, which
 * is what Wait looks for. A job must not call Wait, as it would wait for itself.
 */
#include "engine/storage/FileWriter.h"

#include "engine/core/Log.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace
{
class Worker
{
public:
    // Begun with the first job, so it ends before whatever that job needs.
    static Worker& Instance()
    {
        static Worker worker;
        return worker;
    }

    ~Worker()
    {
        // An empty job tells the thread to end. It stands behind the others, so join returns after
        // they are done.
        Add(nullptr);
        _thread.join();
    }

    void Add(std::function<void()> job)
    {
        {
            std::lock_guard guard(_lock);
            _jobs.push_back(std::move(job));
        }
        _changed.notify_all();
    }

    void Wait()
    {
        std::unique_lock guard(_lock);
        _changed.wait(guard, [this] { return _jobs.empty(); });
    }

private:
    void Work()
    {
        for (std::unique_lock guard(_lock);;)
        {
            _changed.wait(guard, [this] { return !_jobs.empty(); });
            auto& job = _jobs.front(); // stays the first until it is done
            if (!job)
                return;
            // The job runs without the lock, so others can add to the queue meanwhile; push_back
            // on a deque leaves the reference to the front valid.
            guard.unlock();
            try
            {
                job();
            }
            catch (const std::exception& error)
            {
                LogError("[FileWriter] {}", error.what());
            }
            guard.lock();
            _jobs.pop_front();
            _changed.notify_all();
        }
    }

    std::mutex _lock;
    std::condition_variable _changed;
    std::deque<std::function<void()>> _jobs; // none: the end
    // Stays the last member, as the thread starts at once and uses those above.
    std::thread _thread{[this] { Work(); }};
};
} // namespace

void FileWriter::Run(std::function<void()> job) { Worker::Instance().Add(std::move(job)); }

void FileWriter::Wait() { Worker::Instance().Wait(); }
