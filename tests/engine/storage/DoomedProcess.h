// A disabled test of this program that runs in a process of its own until it is killed. Meanwhile
// it tells the numbers of what is safe on the disk.
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <fcntl.h>
#include <spawn.h>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

class DoomedProcess
{
public:
    explicit DoomedProcess(const std::string& test)
    {
        int ends[2] = {-1, -1};
        EXPECT_EQ(pipe2(ends, O_CLOEXEC), 0);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, ends[1], Channel);
        for (int output : {1, 2})
            posix_spawn_file_actions_addopen(&actions, output, "/dev/null", O_WRONLY, 0);
        for (const char* part : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"})
            unsetenv(part); // it runs one test, whoever runs the others
        const std::string filter = "--gtest_filter=" + test;
        const char* arguments[] = {"/proc/self/exe", filter.c_str(),
                                   "--gtest_also_run_disabled_tests", nullptr};
        EXPECT_EQ(posix_spawn(&_process, "/proc/self/exe", &actions, nullptr,
                              const_cast<char**>(arguments), environ),
                  0);
        posix_spawn_file_actions_destroy(&actions);
        close(ends[1]);
        _channel = ends[0];
    }

    void WaitUntilItTells() { EXPECT_GT(read(_channel, &_last, sizeof _last), 0); }

    int KillAfter(std::chrono::microseconds time) // returns the last number told; 0: none
    {
        std::this_thread::sleep_for(time);
        kill(_process, SIGKILL);
        waitpid(_process, nullptr, 0);
        while (read(_channel, &_last, sizeof _last) > 0)
            ;
        close(_channel);
        return _last;
    }

    static void Tell(int number) // what the doomed one calls
    {
        if (write(Channel, &number, sizeof number) < 0)
            _exit(1);
    }

private:
    static constexpr int Channel = 3;
    pid_t _process = 0;
    int _channel = -1, _last = 0;
};
