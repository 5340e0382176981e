// All that a save slot holds: what the campaign owns and five parts. They are kept as five texts,
// in the slot's file as in its backups and copies.
#pragma once

#include "engine/core/Json.h"
#include "engine/storage/SaveFile.h"
#include "profile/Belongings.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <functional>

enum class SavedParts : unsigned {
    None = 0,
    Game = 1,
    Stage = 2,
    Upgrade = 4,
    Stat = 8,
    World = 16,
    All = 31
};
constexpr SavedParts operator|(SavedParts one, SavedParts other)
{
    return static_cast<SavedParts>(static_cast<unsigned>(one) | static_cast<unsigned>(other));
}
constexpr bool Has(SavedParts all, SavedParts one)
{
    return static_cast<unsigned>(all) & static_cast<unsigned>(one);
}

struct ProfileParts
{
    static constexpr const char* Names[] = {"gameProfile", "stageProfile", "upgradeProfile",
                                            "statProfile", "worldProfile"};

    ProfileParts();
    ~ProfileParts(); // elsewhere: half of all sources read this file

    Belongings Campaign;
    UserGameProfile Game;
    UserStageProfile Stage;
    UserUpgradeProfile Upgrade;
    UserStatProfile Stat;
    UserWorldProfile World;

    // What some of the texts hold. The campaign's belongings are spread over four of them.
    void TakeOver(const ProfileParts& other, SavedParts which);

    // By these names.
    SaveFile::Texts Write(SavedParts which = SavedParts::All) const;

    // Hands over one text after the other; each lasts until the next. Who saves often keeps the
    // writer, whose memory then serves all of them.
    using Taker = std::function<void(const char* name, std::string_view text)>;
    void Write(SavedParts which, JsonWriter& json, const Taker& take) const;

    // A part that is missing or no text of its kind throws an error that says so. A member that
    // can't be read keeps its first value; false: there was one.
    bool Read(const SaveFile::Texts& texts, SavedParts which = SavedParts::All);
};
