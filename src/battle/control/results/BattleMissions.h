// What may be achieved on a stage beside winning it: told to the player when the battle begins,
// decided as early as it is certain, and judged at its end.
#pragma once

#include "data/stages/StageMissionData.h"

#include <array>

class GameManager;
struct FieldData;

class BattleMissions
{
public:
    explicit BattleMissions(const GameManager& battle) : _battle(battle) {}

    static const StageMissionDataGroup* OfStage(); // none in a run or without end
    // The one that is lost with the first trap of this kind; empty: there is none.
    static std::string ObjectiveAgainst(TrapType type);

    void TellObjectives(); // those of the stage that are still to be achieved
    void Watch();          // in each step
    void Forget() { _watched.clear(); }

    struct Outcome
    {
        int Gems = 0;
        std::int64_t EXP = 0;
    };
    bool Check(const StageMissionData& mission, const Outcome& outcome) const;
    std::vector<bool> CheckAll(const Outcome& outcome) const; // of the stage; none: it has none
    bool AreAllWavesRushed() const;
    bool CanRushAllWaves() const; // still

    // As far as it is certain already.
    enum class Verdict { Open, Done, Failed };
    Verdict Decide(const StageMissionData& mission) const;

private:
    bool HasRunes(const StageMissionData& mission) const;
    bool HasRuneGrades(const StageMissionData& mission) const;
    float TimeLimit(const StageMissionData& mission) const; // seconds

    const GameManager& _battle;
    std::vector<const StageMissionData*> _watched; // by line; none: decided
};

inline constexpr std::array RuneGrades = {RuneRarityType::Common, RuneRarityType::Uncommon,
                                          RuneRarityType::Rare, RuneRarityType::Unique};

// An objective as a sentence; empty where its kind has none. One whose rune the player doesn't know
// yet can be left out.
std::string GetMissionObjectiveDesc(const StageMissionData& mission, bool hideLocked);
// The goal of a stage that asks for gold.
std::string GetGoldObjectiveDesc(const FieldData& level);
