// What the maker of a level should know although it can be played. As long as somebody gathers
// remarks they are his; otherwise they go into the log.
#pragma once

#include "engine/core/Log.h"

#include <string>
#include <utility>
#include <vector>

class LevelRemarks
{
public:
    LevelRemarks() : _outer(std::exchange(_gathering, this)) {}
    LevelRemarks(const LevelRemarks&) = delete;
    ~LevelRemarks() { _gathering = _outer; }

    const std::vector<std::string>& All() const { return _all; }

    static bool AreGathered() { return _gathering; }
    template <class... Args> static void Add(fmt::format_string<Args...> format, Args&&... args)
    {
        Tell(fmt::format(format, std::forward<Args>(args)...));
    }

private:
    static void Tell(std::string remark)
    {
        constexpr std::size_t Most = 50; // nobody reads more, and a bad file has thousands
        if (!_gathering)
            LogWarning("[Level] {}", remark);
        else if (_gathering->_all.size() < Most)
            _gathering->_all.push_back(std::move(remark));
    }

    static inline LevelRemarks* _gathering = nullptr;
    LevelRemarks* _outer;
    std::vector<std::string> _all;
};
