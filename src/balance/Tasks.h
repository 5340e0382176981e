// Independent pieces of work, each of which prints what came of it.
#pragma once

#include <functional>
#include <string>
#include <vector>

using Task = std::function<void()>;

// So many at a time, each in a process of its own, for a process has one battle. Their reports come
// in order. False: one broke down.
bool RunTasks(const std::vector<Task>& tasks, int jobs);

// Reads the reports instead of printing them.
bool RunTasks(const std::vector<Task>& tasks, int jobs,
              const std::function<void(const std::string& report)>& read);
