// How the player goes into battle: decks and hero, the run with all that belongs to it, and the
// history of runs.
#pragma once

#include "data/types/Directions.h"
#include "profile/run/RoguelikeRun.h"
#include "profile/run/RoguelikeRunLog.h"

#include <array>

// A trap that the player built on the stage, so that a restart can lay it out again.
struct TrapInstallInfo
{
    TrapType Type = TrapType::Spike;
    int Row = 0, Col = 0;
    bool IsOnPlatform = false; // then the cell is the one where its tile was at first
    int RallyPointRow = 0, RallyPointCol = 0; // of traps that send out creatures
    Facing Direction = Facing::Down, RotateDirection = Facing::Left;
    std::array<int, 6> Traits = {-1, -1, -1, -1, -1, -1}; // by tier; -1: none
    int Gold = 0;                                         // that it has cost
};

struct PortalInstallInfo
{
    int Row = 0, Col = 0;
    int Index = 0; // of the finish
};

struct DifficultyData;

class UserStageProfile : public ProfilePart
{
public:
    RoguelikeRun Run; // in the file, its members stand among those of this one
    UnitType HeroUnit = NoUnit;
    std::vector<UnitType> UnlockedHeroUnits;

    // Of the stage at hand; not saved
    std::vector<TrapInstallInfo> TrapInstallInfos;
    std::vector<PortalInstallInfo> PortalInstallInfos;
    bool IsEndless = false;

    // -------------------------------------------------------------------------- decks
    int DeckSize() const;
    int DeckSizeLimit() const;  // of the campaign, with all that adds to it
    void SetDeckSize(int size); // what the player's level gives; a run has its own
    int ConsumableDeckSize() const;
    const std::vector<TrapType>& Deck() const;
    void SetDeck(std::vector<TrapType> deck); // fills it up with empty places
    const std::vector<ConsumableTrapType>& CurrentConsumableDeck() const;
    void SetCurrentConsumableDeck(std::vector<ConsumableTrapType> deck);
    void AddTrap(TrapType type);                           // if there is room
    int GetConsumableIndex(ConsumableTrapType type) const; // -1: it isn't there

    bool IsHeroUnlocked(UnitType hero) const;
    bool MayChooseHero(UnitType hero) const;
    UnitType ChooseHero();        // for the next battle; Count: nobody comes along
    void KeepHero(UnitType hero); // for the next ones; in a run, its relics choose each time
    void UnlockHero(UnitType hero);

    // The difficulty runes in force, on the stage that is played or on another. In the campaign
    // they are the player's own, a run has those of the catalog.
    struct RuneInForce
    {
        const DifficultyData* Data;
        int Level;
        float EXPBonus;
    };
    std::vector<RuneInForce> RunesInForce() const;
    std::vector<RuneInForce> RunesInForce(std::string_view stageID) const;
    float CalcExpRatio() const;
    float CalcExpRatio(std::string_view stageID) const;
    int ActivatedRuneCount() const; // the rune that makes stages easier doesn't count
    bool IsInForce(DifficultyType rune) const;

    // ------------------------------------------------------------------------ history
    // A run that was begun is logged once, however often the game is left before its end.
    void StartNewRoguelikeRunLog();
    void EnsureRoguelikeRunLogActive();
    void RecordRoguelikeRunLog();
    bool RoguelikeRunLogPending = false;
    std::int64_t RoguelikeRunStartTimeTicks = 0; // UTC, 100 nanoseconds each

    // Those that ended since the slot was opened, and before them the older ones once they were
    // loaded.
    const RoguelikeRunLog::Entries& RoguelikeRunLogs() const { return _runLogs; }
    void LoadRunLogsFromFile(int slotIndex = -1); // -1: its own
    void SetRunLogsForSlotLoading(RoguelikeRunLog::Entries logs) { _runLogs = std::move(logs); }
    static RoguelikeRunLog::Entries LoadRunLogsFromFileStatic(int slotIndex);
    static RoguelikeRunLog::Path GetRunLogPath(int slotIndex);
    std::optional<std::string> GetRunLogString(int slotIndex = -1) const;

    void Postprocess(); // after each reading, and when it begins anew
    void Ascension();
    static void Describe(Fields& field);

private:
    int _deckSize = 5;
    RoguelikeRunLog::Entries _runLogs;
};
