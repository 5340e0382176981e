/*
 * Finds the backups of a slot that can still be read, picks one by CloudManager's comparison and
 * copies it over the slot. A backup counts only if CheckFile gets through it without an exception.
 * Restore and SetAside both keep what lies in the slot under another name before they change it,
 * and both log a failure and return false instead of throwing. No state is held between calls:
 * each one looks at the files again.
 */
#include "profile/slots/SlotRecovery.h"

#include "engine/core/Format.h"
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "profile/UserProfile.h"
#include "profile/parts/ProfileParts.h"
#include "profile/slots/CloudManager.h"

#include <algorithm>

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
    // A backup replaces the best so far only when CompareProfiles says so. The result is empty if
    // no backup could be read.
    for (Backup& backup : FindBackups(slotIndex))
        if (!best || CloudManager::CompareProfiles(best->Game, backup.Game))
            best = std::move(backup);
    return best;
}

// Somebody may still be able to mend it.
static void KeepDamaged(const SlotRecovery::Path& slot)
{
    // The ending goes behind the extension: a.dat becomes a.dat.damaged, which the *.dat pattern
    // of FindBackups doesn't match.
    const auto aside = SlotRecovery::Path(slot) += ".damaged";
    // This looks at a link itself and not at its target, so a link is renamed like a folder. If
    // nothing is there, neither branch runs.
    const auto found = std::filesystem::symlink_status(slot);
    if (std::filesystem::is_regular_file(found))
        Files::Copy(slot, aside);
    else if (std::filesystem::exists(found)) // a folder, which no file could replace
        std::filesystem::rename(slot, aside);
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
        const Path slot = UserProfile::GetSavePath(slotIndex);
        // This has to come before CopyTo, which writes over the slot. If it throws, the slot isn't
        // touched.
        KeepDamaged(slot);
        SaveFile(backup).CopyTo(SaveFile(slot));
        // The runs of a game that was erased went with it.
        const Path runs = RoguelikeRunLog::PathBeside(slot),
                   kept = RoguelikeRunLog::PathBeside(backup);
        if (!Files::Exists(runs) && Files::Exists(kept))
            Files::Copy(kept, runs);
        return true;
    }
    catch (const std::exception& error)
    {
        LogError("[SlotRecovery] slot {} is not restored: {}", slotIndex, error.what());
        return false;
    }
}

bool SlotRecovery::SetAside(int slotIndex)
{
    try
    {
        const Path slot = UserProfile::GetSavePath(slotIndex);
        KeepDamaged(slot);
        KeepDamaged(RoguelikeRunLog::PathBeside(slot));
        SaveFile(slot).Delete();
        return true;
    }
    catch (const std::exception& error)
    {
        LogError("[SlotRecovery] slot {} can't be begun anew: {}", slotIndex, error.what());
        return false;
    }
}

bool SlotRecovery::IsOfErasedGame(const Path& backup, const UserGameProfile& present)
{
    const auto hasWon = [](const UserGameProfile& game) {
        return std::ranges::any_of(game.StageClearInfo, [](const auto& stage) {
            return stage.Value.Gem > 0 || stage.Value.FirstCleared;
        });
    };
    // Asked first because it needs no file: a present game with a win settles the matter before
    // the backup is read.
    if (hasWon(present))
        return false;
    const auto game = CheckFile(backup);
    // The same ProfileUUID means an older state of the present game, not another game. An
    // unreadable backup counts as no.
    return game && game->ProfileUUID != present.ProfileUUID && hasWon(*game);
}
