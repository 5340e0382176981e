/*
 * Lays the released stages and the slot's map tokens on a grid and works out from the won ones
 * which stages are visible. The constructor fills the cells; At and HasNeighbour read them in map
 * coordinates, whose zero lies in the middle. EmptyCells builds on visibility, and
 * CreateStageByToken draws one of its cells, records the token in the slot, saves and adds the
 * stage here. Wins are looked up in the slot at each question, so they count without a new grid.
 */
#include "profile/attic/StageGrid.h"

#include "data/DataManager.h"
#include "data/progress/RuneItem.h"
#include "engine/core/Log.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <algorithm>
#include <cmath>

// Campaign stages come before tokens. That gives VisibleStages its order, and where two stages
// share a cell, the later one takes it.
StageGrid::StageGrid(UserProfile& profile) : _profile(profile)
{
    for (const StageData& stage : DataManager::GetStageDatas())
        if (stage.Released)
            Add(stage);
    for (const RandomStageInfo& token : profile.Game.RandomStages)
        AddToken(token);
}

static Cell PlaceOf(const StageData& stage) { return {stage.GridCol, stage.GridRow}; }

const StageData* StageGrid::At(Cell cell) const
{
    // Map coordinates are moved by Middle: column -15 becomes 0 and 14 becomes 29, the last of 30.
    // A cell outside gives null, so neighbours at the edge need no test of their own.
    const Cell place = {cell.Column + Middle, cell.Row + Middle};
    return _cells.Contains(place) ? _cells[place] : nullptr;
}

// A stage without a place, or with one outside, is still there.
void StageGrid::Add(const StageData& stage)
{
    _stages.push_back(&stage);
    const bool isPlaced =
        stage.GridRow != StageData::NotPlaced && stage.GridCol != StageData::NotPlaced;
    // The distance is tested before Middle is added, so that a far-off number is never used in the
    // sum. A 15 passes this test but becomes 30, which Contains turns away.
    if (const Cell place = PlaceOf(stage);
        isPlaced && std::abs(place.Row) <= Middle && std::abs(place.Column) <= Middle)
        if (const Cell cell = {place.Column + Middle, place.Row + Middle}; _cells.Contains(cell))
            _cells[cell] = &stage;
}

const StageData* StageGrid::AddToken(const RandomStageInfo& token)
{
    try
    {
        // The cells and _stages keep pointers to these stages. A deque leaves its elements where
        // they are when it grows at the end; a vector would move them.
        Add(_tokens.emplace_back(token));
        return &_tokens.back();
    }
    catch (const std::out_of_range& error)
    {
        LogWarning("[StageGrid] a map token is passed over: {}", error.what());
        return nullptr;
    }
}

bool StageGrid::IsWon(const StageData* stage) const
{
    const StageClearInfo* record =
        stage ? _profile.Game.GetStageClearInfo(stage->UniqueID) : nullptr;
    return record && record->Gem > 0;
}

template <class Test> bool StageGrid::HasNeighbour(Cell cell, Test test) const
{
    // Only the four cells that share a side count, not the diagonal ones.
    return std::ranges::any_of(std::initializer_list<Cell>{{0, -1}, {0, 1}, {-1, 0}, {1, 0}},
                               [&](Cell step) {
                                   const StageData* stage = At(cell + step);
                                   return stage && test(*stage);
                               });
}

bool StageGrid::IsStageVisible(const StageData& stage) const
{
    if (!stage.Released || IsWon(&stage))
        return stage.Released;
    const bool isPlaced =
        stage.GridRow != StageData::NotPlaced && stage.GridCol != StageData::NotPlaced;
    // An unlocked hidden stage needs neither a won neighbour nor its special requirement. For the
    // others both must hold: the stage is reached, and the custom map named as requirement, if
    // there is one, was won with at least one star.
    const bool isFound = _profile.Upgrade.IsHiddenStageUnlocked(stage.UniqueID);
    const bool isReached =
        isFound || stage.ForceVisible || !isPlaced || stage.IsGeneratedByToken ||
        IsWon(DataManager::GetStageData(stage.Prerequisite)) ||
        HasNeighbour(PlaceOf(stage), [this](const StageData& one) { return IsWon(&one); });
    const StageClearInfo* proof = _profile.Game.GetCustomStageClearInfo(stage.SpecialRequirement);
    return isReached && (isFound || stage.SpecialRequirement.empty() || (proof && proof->Gem > 0));
}

std::vector<const StageData*> StageGrid::VisibleStages() const
{
    std::vector<const StageData*> visible = _stages;
    std::erase_if(visible, [this](const StageData* stage) { return !IsStageVisible(*stage); });
    return visible;
}

std::vector<Cell> StageGrid::EmptyCells() const
{
    // Tokens get 12 by 12 cells, fewer than the grid has. Stages made by tokens are not counted as
    // neighbours, so tokens can't form a chain away from the campaign.
    constexpr int First = -6, Last = 5;
    std::vector<Cell> cells;
    for (int row = First; row <= Last; ++row)
        for (int column = First; column <= Last; ++column)
            if (const Cell cell = {column, row};
                !At(cell) && HasNeighbour(cell, [this](const StageData& stage) {
                    return !stage.IsGeneratedByToken && IsStageVisible(stage);
                }))
                cells.push_back(cell);
    return cells;
}

const StageData* StageGrid::CreateStageByToken(const RuneItem& token)
{
    const std::vector<Cell> cells = EmptyCells();
    if (token.ActionType() != RuneItemActionType::MapToken || cells.empty())
        return nullptr;
    // The place also depends on the list of cells, and so on their order and on the stages visible
    // at the time.
    Random random(token.RandomSeed); // its own: the same token finds the same place
    const Cell cell = random.Item(cells);
    RandomStageInfo& info = _profile.Game.RandomStages.emplace_back();
    info.Row = cell.Row;
    info.Col = cell.Column;
    info.RandomSeed = token.RandomSeed;
    // In the default rounding mode a half goes to the even number: 2.5 becomes 2 and 3.5 becomes
    // 4.
    info.DifficultyFactor = static_cast<int>(std::nearbyint(token.DifficultyFactor));
    info.CustomName = token.CustomName;
    info.CustomNameRarePrefixIndex = token.CustomNameRarePrefixIndex;
    info.CustomNameRareSuffixIndex = token.CustomNameRareSuffixIndex;
    info.CustomMapID = token.CustomMapID;
    if (token.CustomValues)
        for (const auto& [name, value] : *token.CustomValues)
            info.CustomValues[name] = value;
    _profile.Save();
    return AddToken(info);
}

std::vector<std::string> StageGrid::RemoveWonTokens()
{
    std::vector<std::string> won;
    // Only the slot's list gets shorter. This grid still holds the stages it made from the tokens;
    // one that is built afterwards has them no more.
    std::erase_if(_profile.Game.RandomStages, [&](const RandomStageInfo& token) {
        const StageClearInfo* record = _profile.Game.GetStageClearInfo(token.UniqueID());
        const bool isWon = record && record->Gem > 0;
        if (isWon)
            won.push_back(token.UniqueID());
        return isWon;
    });
    if (!won.empty())
        _profile.Save();
    return won;
}
