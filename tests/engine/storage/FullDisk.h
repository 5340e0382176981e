// As long as this lives, no file can grow.
#pragma once

#include <csignal>
#include <sys/resource.h>

class FullDisk
{
public:
    FullDisk()
    {
        getrlimit(RLIMIT_FSIZE, &_before);
        const rlimit none{0, _before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    FullDisk(const FullDisk&) = delete;
    ~FullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &_before);
        std::signal(SIGXFSZ, _signal);
    }

private:
    rlimit _before{};
    void (*_signal)(int) = std::signal(SIGXFSZ, SIG_IGN); // else it ends the program
};
