// What the player has achieved on each stage, and the difficulty runes that make stages harder. A
// rune is chosen for a stage, fixed when the player confirms the choice, and used by the victory.
#pragma once

#include "data/progress/RuneItem.h"
#include "profile/parts/ProfilePart.h"
#include "profile/parts/StageClearInfo.h"

#include <string>
#include <vector>

struct StageData;

class StageRecords : public ProfilePart
{
public:
    static constexpr int RuneInventorySize = 108;
    using Runes = OrderedMap<DifficultyType, int>; // to their levels; 0: the rune is not active

    OrderedMap<std::string, ::StageClearInfo> StageClearInfo;
    OrderedMap<std::string, ::StageClearInfo> CustomStageClearInfo; // of players' own maps
    OrderedMap<std::string, Runes> StageDifficultyRunes;
    std::vector<std::optional<RuneItem>> RuneDifficultyInventory;
    std::vector<DifficultyType> RunesUnlockedHistory;

    StageRecords();

    // ----------------------------------------------------------------------- results
    struct Result
    {
        int Gem = 0;
        std::int64_t EXP = 0;
        int BonusShopGold = 0;
        int ClearRuneCount = 0;
        const Runes* ClearRunes = nullptr;
        bool IsEndless = false;
        float EXPMultiplier = 1;
        std::vector<bool> MissionClearState = {};
    };
    struct Reward
    {
        std::int64_t EXP = 0; // what goes beyond the former best, except in a labyrinth
        int Gem = 0, ShopGold = 0;

        bool operator==(const Reward&) const = default;
    };
    Reward SetStageClearInfo(std::string_view stageID, const Result& result);
    Reward SetCustomStageClearInfo(std::string_view mapID, const Result& result);

    // What the next victory there brings to the shop, apart from what the battle finds: for being
    // the first, and for the runes that are chosen now.
    int NextShopGold(const StageData& stage) const;
    int FirstClearShopGold(const StageData& stage) const;
    bool IsEndless(const StageData& stage) const; // as it would be played now

    // None: the stage has no record yet.
    const ::StageClearInfo* GetStageClearInfo(std::string_view stageID) const;
    ::StageClearInfo* GetStageClearInfo(std::string_view stageID);
    // A map that is being tried out has one only since the program started.
    const ::StageClearInfo* GetCustomStageClearInfo(std::string_view mapID) const;
    // All maps that are being tried out share one, which tells only of the last that was won.
    const ::StageClearInfo* RecordOf(const StageData& stage) const;

    void SetStageInstallInfo(std::string_view stageID, int row, int col);
    bool IsStageCleared(std::string_view stageID) const;
    int GetStageClearCount(std::string_view stageID) const;

    // ------------------------------------------------------------------------- runes
    // False: there is no room, or it is no such rune.
    bool AddRuneItem(std::optional<RuneItem> item);
    RuneItem* GetDifficultyRuneItem(DifficultyType type);
    const RuneItem* GetDifficultyRuneItem(DifficultyType type) const;

    Runes& GetDifficultyRuneLevels(std::string_view stageID)
    {
        return StageDifficultyRunes[stageID];
    }
    int GetDifficultyRuneLevel(std::string_view stageID, DifficultyType type) const;
    int GetActivatedRuneCount(std::string_view stageID) const;
    bool HasActivatedRune(std::string_view stageID, DifficultyType type) const;
    float GetEXPMultiplier(const RuneItem& rune,
                           std::string_view stageID) const; // what it adds to 1

    bool HasDifficultyRuneHistory(DifficultyType type) const;
    void SetDifficultyRuneHistory(DifficultyType type);
    int GetUnlockedRuneCount() const; // the rune that makes stages easier doesn't count
    bool IsDifficultyRuneUnlocked(DifficultyType type) const;
    bool HasReachedRunes() const; // beginners have other worries

    void FixDifficultyRunes(std::string_view stageID);
    void UseDifficultyRunes(std::string_view stageID);
    void LoseWithDifficultyRunes(std::string_view stageID);
    void ClearUsedDifficultyRunes(std::string_view stageID); // they may be chosen anew

protected:
    std::string WonCreatedMap; // its file, of which the record "CreatedMap" tells

private:
    int SetClearRunes(std::string_view stageID, ::StageClearInfo& info, const Result& result);
    std::vector<RuneItem*> RunesOf(std::string_view stageID);
};
