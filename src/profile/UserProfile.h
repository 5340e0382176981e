// A save slot: five parts in one encrypted file. Battles and windows change the parts of the open
// slot in place and then save it, which writes what has changed. That costs a frame next to
// nothing, however often it is asked, and what the file holds is always one whole state.
#pragma once

#include "data/stages/StageData.h"
#include "data/traps/TrapPrices.h"
#include "data/types/ProgressTypes.h"
#include "engine/core/Json.h"
#include "engine/storage/SaveFile.h"
#include "profile/BattleBonuses.h"
#include "profile/ProfileProgress.h"
#include "profile/TutorialTypes.h"

#include <filesystem>
#include <memory>
#include <optional>

struct Belongings;
struct GamePresetData;
struct ProfileParts;
class RoguelikeRun;
class UserGameProfile;
class UserStageProfile;
class UserStatProfile;
class UserUpgradeProfile;
class UserWorldProfile;
enum class SavedParts : unsigned;

// Whoever uses a part includes it: then a change of another one leaves him alone.
class UserProfile
{
    const std::unique_ptr<ProfileParts> _parts; // first, since the next ones refer to it

public:
    ProfileParts& Parts;
    ::Belongings& Campaign;
    UserGameProfile& Game;
    UserStageProfile& Stage;
    UserUpgradeProfile& Upgrade;
    UserStatProfile& Stat;
    UserWorldProfile& World;

    using Path = std::filesystem::path;
    static constexpr int LatestDataTypeVersion = 8;

    // ----------------------------------------------------------------- the open slot
    static UserProfile* Instance() { return _instance.get(); } // none before the first Init
    static UserGameProfile* GameProfile() { return _instance ? &_instance->Game : nullptr; }
    static UserStageProfile* StageProfile() { return _instance ? &_instance->Stage : nullptr; }
    static RoguelikeRun* RunProfile();
    static UserUpgradeProfile* UpgradeProfile()
    {
        return _instance ? &_instance->Upgrade : nullptr;
    }
    static UserStatProfile* StatProfile() { return _instance ? &_instance->Stat : nullptr; }
    static UserWorldProfile* WorldProfile() { return _instance ? &_instance->World : nullptr; }

    // Opens the slot that the player chose last, unless it is open. False: its file can't be read.
    // Whoever asked stops there and leads to the recovery.
    static bool Init();
    static void InitForTitle();           // a profile of no slot
    static inline bool IsShow = false;    // then that one stays: scenes open no slot in its place
    static void MakeEmpty(int slotIndex); // for a copy that is to be imported
    static int RecentSlotIndex();
    static void SetRecentSlotIndex(int slotIndex);

    // Saves are gathered until the frame ends. Whoever runs the frames calls this in each, also in
    // the last one; where nobody does, every save is written at once.
    static void EndFrame();
    static void Close(); // writes the last ones, and waits for the disk

    // What scenes hand to one another
    static std::optional<StageData> SelectedStageData; // that the next battle plays
    static const StageData* SelectedStage()            // none: a battle without a stage
    {
        return SelectedStageData ? &*SelectedStageData : nullptr;
    }
    static inline std::string EditingMapName;
    static inline int ForceMasteryLevel = 0;
    static inline bool ForceInfiniteMode = false;

    // ------------------------------------------------------------------------ a slot
    explicit UserProfile(int slotIndex, bool skipLoad = false); // below 0: never on the disk
    UserProfile(const UserProfile&) = delete;
    ~UserProfile();

    int SlotIndex() const { return _slotIndex; }
    const std::string& Problem() const { return _problem; } // why it didn't open; empty: it did
    bool CanSave() const { return _slotIndex >= 0 && _problem.empty(); }
    void Save();

    BattleBonuses Bonuses;
    void ForgetBattle(); // it is over: its bonuses go, and relics that it switched off are back
    bool IsInRun() const;
    ::Belongings& Belongings();  // of the run, while there is one
    int ConquerorLevel() const;  // likewise
    int ConquerorPoints() const; // those that are left
    void CountGems();            // anew, once levels have changed
    AnimaTrackType AnimaTrack() const;
    int HelperLevel() const;               // of heroes, guards and risen skeletons
    float ObjectStrength() const;          // of what helps on the field, as a factor
    int EnemyBaseLevel(int ofStage) const; // a run has its own

    // What only the campaign has
    bool HasLessons() const { return !IsInRun(); }    // and advice, and tips for losers
    bool KeepsWinnings() const { return !IsInRun(); } // for good, with missions to earn them
    bool MayTryAgain() const { return !IsInRun(); }   // a run ends with its first defeat
    bool CountsForRecords() const;                    // the battle at hand: not if it is endless
    static int ExpansionWaveInterval();               // after how many waves a dungeon grows

    // What the rules of the catalog want to know about the player
    const PlayerProgress& Progress() const { return _progress; }
    StageCircumstances GetStageCircumstances(const StageData& stage) const;
    PriceCircumstances GetPriceCircumstances(TrapType trap) const; // the battle adds its share

    void UpdateLevel(); // what the player's level gives, once for each
    void Reset();
    void ApplyPreset(const GamePresetData& preset);
    void Ascension(int targetAscensionLevel);

    // Takes a copy's texts into this slot and opens it like any other. False: it can't be read, and
    // nothing has changed.
    bool Import(const SaveFile::Texts& texts, const std::string& runLog);

    bool IsStageCardInHand(std::string_view stageID) const;
    bool IsStageInstalledOnBoard(std::string_view stageID) const;
    void GrantStageCardIfMissing(std::string_view stageID);

    // ------------------------------------------------------------------------- files
    static void SetEncryption(bool isEnabled);
    static Path GetSavePath(int slotIndex);
    static Path GetBackUpSavePath(int slotIndex);
    static Path GetRestoreBackUpSavePath(int slotIndex);
    void MakeBackup() const; // one of a game that was erased lasts until the new one has won
    void DumpProfile(int dumpIndex); // keeps a copy of the parts beside them in the file
    void KeepCopy(const std::string& ending) const; // of the file as it is, beside it

    struct SlotInfo
    {
        int Index = 0;
        int Level = 0;
        std::int64_t LastEXP = 0;
        int AscensionLevel = 0;
        ::TutorialType TutorialType = ::TutorialType::None;
        bool IsBroken = false;
    };
    static std::optional<SlotInfo> GetSlotInfoFromFile(const Path& file); // none: an empty slot
    static bool HasSlotInfoFromFile(const Path& file);
    static void LoadTitleProfilesFromFile(int slotIndex); // shows them in the profile of no slot

private:
    static void WriteInstance();

    void Load();
    void RescueStatistics();
    bool IsUnderstood(const SaveFile::Texts& texts) const;
    void FinishOpening(bool isWrittenByModernVersion);
    void Postprocess();
    void WriteChanges();
    void WriteChanges(SavedParts parts);

    static std::unique_ptr<UserProfile> _instance;
    static inline bool _areFramesRunning = false;

    int _slotIndex;
    SaveFile _file;
    std::string _problem;
    bool _isSaveAsked = false;
    SaveFile::Texts _written; // the parts as the file has them
    JsonWriter _json;
    ProfileProgress _progress{*this};
};

// The open one, for whoever is only there while it is.
inline UserProfile& Profile() { return *UserProfile::Instance(); }
