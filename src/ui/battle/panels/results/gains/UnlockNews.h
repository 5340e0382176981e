// What a finished battle has opened, in the order in which it is announced. The profile has it
// already.
#pragma once

#include "battle/BattleScreen.h"
#include "ui/framework/widgets/RewardDifficultyButton.h"

#include <string>
#include <vector>

class GameManager;
class UserProfile;
struct DifficultyData;
struct StageClearInfo;
struct StageData;

struct UnlockNews
{
    enum class Fanfare { Treasure, Rune, Breeze, Find, Gems };

    std::string Key;                // by which it is known that it was announced
    std::string Message, Name = {}; // the name, and in further lines what it is good for
    std::string Icon;
    RewardContents Contents = {};
    Fanfare Played = Fanfare::Treasure;
    std::string SecondSound = {}; // runes have a voice of their own
};

class UnlockReport
{
public:
    UnlockReport(GameManager& battle, UserProfile& profile, const StageData& stage)
        : _battle(battle), _profile(profile), _stage(stage)
    {}

    std::vector<UnlockNews> OfVictory(const BattleResult& won);
    std::vector<UnlockNews> OfDefeat();
    std::vector<UnlockNews> OfRun(); // after a won stage

    // Whose experience has grown in this battle.
    std::vector<DifficultyType> LevelledRunes() const;

private:
    void AddTraps(const std::vector<TrapType>& traps);
    void AddStageRunes(const StageClearInfo* record);
    void AddRunesOfLevels();
    void AddCharms(const std::vector<CharmKey>& ofStage);
    void AddConsumables(std::vector<ConsumableTrapType> fresh);
    void AddSecondPlace();
    void AddSigils(bool isFirstClear, const StageClearInfo* record);
    void AddHiddenStages();
    void AddEnigma();
    void AddRune(const DifficultyData& rune);

    GameManager& _battle;
    UserProfile& _profile;
    const StageData& _stage;
    std::vector<UnlockNews> _news;
    bool _hasRune = false;
};
