// Writes into the player's profile how a battle ended, and tells the screens what that has brought.
// Without a profile there is nothing to write, and the screens are told all the same.
#pragma once

#include "battle/BattleScreen.h"
#include "battle/control/GameManager.h"
#include "battle/control/results/BattleMissions.h"

class UserProfile;
struct StageData;
struct StageClearInfo;
struct RoguelikeRunStats;

class BattleResults
{
public:
    explicit BattleResults(GameManager& battle);

    void Win();
    void Lose(); // also the end of a battle that has none
    void Leave(bool isRestarted);
    int GetEarnedShopGold() const; // by souls and kills

private:
    void WinStage();
    void WinStageOfRun();
    void LoseRun();
    BattleResult Result() const; // as it stands, before the player gets anything
    void SaveVictory(BattleResult& result);
    void WidenBelt();
    void GiveTraps(BattleResult& won);
    void GiveCharms(BattleResult& won, StageClearInfo& record);
    void WriteRecords(StageClearInfo& record) const;
    void KeepFinds();
    int GetRoguelikeEarnedShopGold() const;
    RoguelikeRunStats StatsOfRun(int shopGold) const;
    EXPParts PartsWith(int gems) const;

    GameManager& _battle;
    UserProfile* _profile;
    const StageData& _stage;
};
