// Copies of a slot outside its file: two in the cloud, and one among the preferences, to go back to
// after an import. Windows ask and tell the player; this does the work.
#pragma once

#include "engine/services/CloudStore.h"
#include "engine/storage/SaveFile.h"

#include <compare>
#include <cstdint>
#include <optional>
#include <string>

class Fields;
class UserGameProfile;
class UserProfile;

// How far a game has come. Of two, the first number that differs decides.
struct GameProgress
{
    std::int64_t AscensionAccEXP = 0, RoguelikeConquerorEXP = 0;
    int BestAscensionCount = 0, AscensionStack = 0, Ascension = 0;
    std::int64_t EXP = 0;
    int RoguelikeMaxAscension = 0, RoguelikeRunsCompleted = 0;

    GameProgress() = default;
    GameProgress(const UserGameProfile& game);
    auto operator<=>(const GameProgress&) const = default;
};

struct CloudSaveData : GameProgress
{
    std::string GameProfileString, StageProfileString, UpgradeProfileString, StatProfileString,
        WorldProfileString; // as the save file keeps them

    CloudSaveData() = default;
    explicit CloudSaveData(const UserProfile& profile);
    CloudSaveData(const GameProgress& progress, SaveFile::Texts texts);
    bool IsValid() const; // all five are there
    SaveFile::Texts Texts() const;

    static void Describe(Fields& field);
};

class CloudManager
{
public:
    enum class SaveSlotType { SlotAuto, SlotManual, SlotRestore };

    static bool IsCloudAvailable() { return CloudStore::Instance().IsAvailable(); }
    static void Init(); // before it, and without a cloud, there are no copies

    static std::string SaveSlotToKey(SaveSlotType type, int slotIndex);
    static std::optional<CloudSaveData> LoadSaveData(SaveSlotType type, int slotIndex);
    static std::string LoadRunLogString(SaveSlotType type, int slotIndex); // empty: there is none

    // Writes the open slot into a copy. False: there is no cloud, it refuses, or no slot is open.
    static bool Export(SaveSlotType type, int slotIndex, bool isEndOfRoguelikeRun);
    static void ExportUnlessBetter(int slotIndex, bool isEndOfRoguelikeRun); // the automatic copy
    static void BackupCurrentProgress(int slotIndex);                        // of the open slot
    // Of one that isn't open, from its file. What can't be read keeps the backup that there was.
    static void BackupSlot(int slotIndex);

    // First the copy is fetched and checked, then it is put into a slot, or into the open one (-1).
    // A broken file makes room for it.
    static bool Import(SaveSlotType type, int slotIndex);
    static bool InstallImport(int slotIndex, bool isDataBroken);

    // Whether the second one has come farther
    static bool CompareProfiles(const GameProgress& one, const GameProgress& other)
    {
        return other > one;
    }

private:
    static void OnSavedDataChange(CloudStore::Reason reason, const std::vector<std::string>& keys);

    static inline bool _isInitialized = false;
    static inline SaveFile::Texts _imported;
    static inline std::string _importedRunLog;
};
