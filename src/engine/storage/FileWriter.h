// Does beside the game what would hold up a frame: one thread, one job after the other, in order.
#pragma once

#include <functional>

class FileWriter
{
public:
    static void Run(std::function<void()> job);
    static void Wait(); // until all jobs are done; the end of the program waits by itself
};
