// The older map of stages: a square grid on which a won stage opens those beside it and those that
// follow it, and where map tokens add stages of their own.
#pragma once

#include "data/stages/StageData.h"
#include "engine/math/Grid.h"

#include <deque>

class UserProfile;
struct RuneItem;

class StageGrid
{
public:
    explicit StageGrid(UserProfile& profile);

    std::vector<const StageData*> VisibleStages() const; // the campaign's first
    bool IsStageVisible(const StageData& stage) const;

    // Beside a visible stage of the campaign, cells where a token may add one.
    std::vector<Cell> EmptyCells() const;
    const StageData* CreateStageByToken(const RuneItem& token); // saved; none: there is no room
    std::vector<std::string> RemoveWonTokens();                 // whose stages are won; saved

private:
    static constexpr int Side = 30, Middle = 15;

    const StageData* At(Cell cell) const;
    void Add(const StageData& stage);
    const StageData* AddToken(const RandomStageInfo& token);
    bool IsWon(const StageData* stage) const;
    template <class Test> bool HasNeighbour(Cell cell, Test test) const;

    UserProfile& _profile;
    Grid<const StageData*> _cells{Side, Side};
    std::vector<const StageData*> _stages; // also those that have no cell
    std::deque<StageData> _tokens;
};
