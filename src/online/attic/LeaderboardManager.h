// Tells the store how well the player has done on a stage, and asks it for his rank there.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/scene/Component.h"

class LeaderboardManager : public Component, public BattleScreen
{
public:
    // In place of a rank. Other programs know these numbers.
    static constexpr int ServiceDisabled = -100, NotCleared = -99, Loading = -1, WaitingSubmit = 0;

    static int GetRank(std::string_view stageID);
    static int GetTotalEntryCount(std::string_view stageID); // 0 where nobody knows

protected:
    void Awake() override;
    void OnResults(const BattleResult& result) override;
};
