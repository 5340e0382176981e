// An item of the rune inventory: a difficulty rune, or a sigil, charm or relic that is shown like
// one.
#pragma once

#include "data/progress/DifficultyData.h"
#include "data/types/StatTypes.h"

class Json;
class Reading;
struct CharmData;
struct RelicItemData;
struct SigilData;

struct RuneItemData
{
    std::string Index, Name;
    RuneItemActionType ActionType = RuneItemActionType::Difficulty;
    ::DifficultyType DifficultyType = ::DifficultyType::Count;
    bool IsPermanent = false, IsRandomlyGenerate = false;

    static void Describe(Fields& field);
};

struct RuneItem
{
    static constexpr std::string_view MapSigilPrefix = "item_map_sigil_";

    std::string Index;
    RuneRarityType RarityType = RuneRarityType::Common;
    ::DifficultyType DifficultyType = ::DifficultyType::Count;
    float DifficultyFactor = 0;
    int Wins = 0, Losses = 0;
    std::int64_t EXP = 0;
    bool IsIdentified = false, IsFixed = false, IsUsed = false;
    std::string CustomName, CustomDesc; // text keys
    int CustomNameRarePrefixIndex = 0, CustomNameRareSuffixIndex = 0;
    std::optional<StatMap> CustomValues; // in place of the difficulty's
    std::string CustomIcon_Base, CustomIcon_Sigil;
    std::vector<int> CustomIcon_MapSigilIndice;
    std::vector<int> CustomIcon_MapSigilRotations; // quarter turns
    int RandomSeed = 0;
    std::string CustomMapID;

    // Not saved: the experience before the last battle, and what the item stands for.
    std::int64_t PreviousEXP = 0;
    const RuneItemData* Data = nullptr;
    const ::DifficultyData* DifficultyData = nullptr;
    const ::SigilData* SigilData = nullptr;
    const ::CharmData* CharmData = nullptr;
    const RelicItemData* RelicData = nullptr;

    void Init(); // finds Data and DifficultyData in the catalog; reading does it, too

    static std::optional<RuneItem> GenerateDifficultyRune(::DifficultyType type);
    static std::optional<RuneItem> GenerateCharmRune(TrapType trapType, int index);
    static std::optional<RuneItem> GenerateRelicRune(std::string_view index);
    static std::optional<RuneItem> GenerateSigilRune(std::string_view index);

    RuneItemActionType ActionType() const;
    std::string Name() const; // as the player reads it
    const StatMap* Values() const;
    std::string Icon_Base() const;

    static constexpr std::int64_t NoNextLevel = -100;
    int MaxLevel() const { return GetMaxLevel(EXP); }
    int GetMaxLevel(std::int64_t exp) const;
    std::int64_t GetNeedExpForNextLevel(std::int64_t exp) const; // in all, or NoNextLevel
    std::int64_t GetNeedExp(int level) const;                    // in all
    const StatMap* GetValuesForLevel(int level) const;

    // A factor on the experience of a stage; at a level, what it adds to 1.
    float EXPMultiplier() const;
    float GetEXPMultiplier(int level) const;

    static void Describe(Fields& field);
};

void Read(const Json& json, RuneItem& item, Reading& reading);
