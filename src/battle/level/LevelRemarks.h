// What the maker of a level should know although it can be played. As long as somebody gathers
// remarks they are his; otherwise they go into the log.
#pragma once

#include "battle/level/LevelWords.h"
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

    const std::vector<std::string>& All() const { return _all; } // in the player's language

    static bool AreGathered() { return _gathering; }
    template <class... Parts>
    static void Add(fmt::format_string<Parts...> sentence, const Parts&... parts)
    {
        constexpr std::size_t Most = 50; // nobody reads more, and a bad file has thousands
        if (!_gathering)
            LogWarning("[Level] {}", LevelWords::Fill(sentence, parts...));
        else if (_gathering->_all.size() < Most)
            _gathering->_all.push_back(LevelWords::Tell(sentence, parts...));
    }

private:
    static inline LevelRemarks* _gathering = nullptr;
    LevelRemarks* _outer;
    std::vector<std::string> _all;
};
