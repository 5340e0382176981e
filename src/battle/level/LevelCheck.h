// Looks at a level once, before anything of it is built. What passes can be built: every row, table
// and record that it still holds is in order.
#pragma once

#include "battle/level/LevelWords.h"
#include "data/levels/FieldData.h"
#include "data/levels/StageWaveData.h"

#include <stdexcept>

// A level that cannot be used, with the reason for the log, and for whoever drew it in his
// language.
struct LevelError : std::runtime_error
{
    explicit LevelError(const std::string& reason)
        : std::runtime_error(reason), Told(LevelWords::Translated(reason))
    {}
    template <class... Parts>
    requires(sizeof...(Parts) > 0) explicit LevelError(fmt::format_string<Parts...> sentence,
                                                       const Parts&... parts)
        : std::runtime_error(LevelWords::Fill(sentence, parts...)),
          Told(LevelWords::Tell(sentence, parts...))
    {}

    std::string Told;
};

constexpr int MostThings = 5000; // of one family

// Throws a LevelError when the ground cannot be built or leads nowhere. Single records that are
// wrong are taken out, each with a line in the log.
void CheckLevel(FieldData& level);

// The same for a room of a run, which needs neither entrance nor portal nor ways between them.
void CheckRoom(FieldData& room);

// Takes out what names no creature. Throws a LevelError when more come than a battle can hold.
void CheckWaves(StageWaveData& waves);
