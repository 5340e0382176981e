// Which backups could bring back a slot whose file does not open.
#pragma once

#include "profile/parts/UserGameProfile.h"

#include <filesystem>

class SlotRecovery
{
public:
    using Path = std::filesystem::path;
    struct Backup
    {
        Path File;
        UserGameProfile Game;
    };

    // The progress in a save file, if all of its parts can be read.
    static std::optional<UserGameProfile> CheckFile(const Path& file);

    static std::vector<Backup> FindBackups(int slotIndex);      // those that would open
    static std::optional<Backup> FindBestBackup(int slotIndex); // of equal ones the first
    static bool Restore(int slotIndex, const Path& backup);     // false: the slot is as it was

    // Makes room for a new game where something lies that can't be read. False: it stays.
    static bool SetAside(int slotIndex);

    // Whether the backup holds a game that was erased, and the new one has won nothing yet.
    static bool IsOfErasedGame(const Path& backup, const UserGameProfile& present);
};
