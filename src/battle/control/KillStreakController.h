// Rewards who kills fast: kills fill a meter that runs empty by itself, and each time it is full
// its level rises and pays. The player has chosen one of several tracks of rewards.
#pragma once

#include "data/progress/KillStreakData.h"
#include "data/types/ProgressTypes.h"
#include "engine/scene/Component.h"

class KillStreakController : public Component
{
public:
    void Init(AnimaTrackType track) { SelectTrack(track); }
    void SelectTrack(AnimaTrackType track); // begins anew; what the former one gave is taken back

    const KillStreakData* Track() const { return _data; }
    int Level() const { return _level; }
    float Kills() const { return _kills; } // in the meter
    float Progress() const;                // its share
    bool IsAtLastLevel() const { return _data && _level >= LevelCount(); }
    float TrapDamageBonus() const { return _trapDamage; } // one share among the others of a trap

    static std::string GetRewardText(const KillStreakData::LevelData& step);
    // What the levels bring: those up to the next one, or all of them.
    std::string GetRewardTooltipText(bool showsAll) const;
    static std::string GetRewardTooltipText(const KillStreakData& track, int level, bool showsAll);

    void OnUnitDead(UnitType type);
    void DoUpdate(float seconds);  // of the battle
    void PayFlyingGold();          // what is still on its way arrives now
    void ApplyBonuses(float sign); // of all levels; -1 takes them back

    // A reward in gold flies from the meter to the purse, and counts when it arrives.
    static constexpr float FlightTime = 1; // seconds

private:
    int LevelCount() const { return static_cast<int>(_data->LevelDatas.size()); }
    const KillStreakData::LevelData& Step() const; // the last one counts on
    void LevelUp();
    std::string Pay(const KillStreakData::LevelData& step);
    void TellNews();
    void ApplyBonuses(const KillStreakData::LevelData& step, float sign);
    Routine Coroutine_PlayLater(std::string sound);

    const KillStreakData* _data = nullptr;
    int _level = 0;
    float _kills = 0, _trapDamage = 0;
    int _shownKills = 0;
    int _flyingGold = 0;
    float _flight = 0; // seconds left
    std::string _news; // of the level, told when its reward is there
};
