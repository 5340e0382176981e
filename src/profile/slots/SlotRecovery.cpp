#include "profile/slots/SlotRecovery.h"

#include "engine/core/Format.h"
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "profile/UserProfile.h"
#include "profile/slots/CloudManager.h"

std::optional<UserGameProfile> SlotRecovery::CheckFile(const Path& file)
{
    try
    {
        ProfileParts parts;
        parts.Read(SaveFile(file).ReadAll());
        return parts.Game;
    }
    catch (const std::exception&)
    {
        return std::nullopt;
    }
}

std::vector<SlotRecovery::Backup> SlotRecovery::FindBackups(int slotIndex)
{
    std::vector<Backup> backups;
    const Path folder = UserProfile::GetBackUpSavePath(slotIndex).parent_path();
    for (const Path& file : Files::List(folder, Format("SaveData_{0}*.dat", slotIndex)))
        if (auto game = CheckFile(file))
            backups.push_back({file, std::move(*game)});
    return backups;
}

std::optional<SlotRecovery::Backup> SlotRecovery::FindBestBackup(int slotIndex)
{
    std::optional<Backup> best;
    for (Backup& backup : FindBackups(slotIndex))
        if (!best || CloudManager::CompareProfiles(best->Game, backup.Game))
            best = std::move(backup);
    return best;
}

bool SlotRecovery::Restore(int slotIndex, const Path& backup)
{
    try
    {
        Files::Copy(backup, UserProfile::GetRestoreBackUpSavePath(slotIndex),
                    Files::Existing::Refuse);
    }
    catch (const std::exception&)
    {} // the backup itself stays where it is
    try
    {
        // Somebody may still be able to mend it.
        const Path slot = UserProfile::GetSavePath(slotIndex);
        if (Files::Exists(slot))
            Files::Copy(slot, Path(slot) += ".damaged");
        SaveFile(backup).CopyTo(SaveFile(slot));
        return true;
    }
    catch (const std::exception& error)
    {
        LogError("[SlotRecovery] slot {} is not restored: {}", slotIndex, error.what());
        return false;
    }
}
