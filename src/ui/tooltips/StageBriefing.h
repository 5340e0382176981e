// All there is to tell of a stage before the player enters it. What awaits him there is asked of
// the functions that the battle uses.
#pragma once

#include "battle/control/economy/BattleEconomy.h"
#include "data/levels/FieldData.h"
#include "data/levels/StageWaveData.h"
#include "ui/tooltips/ItemFace.h"
#include "ui/tooltips/texts/TooltipText.h"

#include <span>

class RoguelikeRun;
struct StageClearInfo;
struct StageData;
struct StageMissionDataGroup;

class StageBriefing
{
public:
    // In a run, stages have their place on its way; -1: this one has none yet.
    explicit StageBriefing(const StageData& stage, int indexInRun = -1);

    // None: it grows during the battle, or nobody can read it.
    const std::optional<FieldData>& Level() const { return _level; }
    std::shared_ptr<const Texture> Picture() const;

    struct Tier
    {
        int Plain = 0, Shown = 0; // with what the player's victories have added
    };
    static Tier TierOf(const StageData& stage); // in the campaign
    std::string TierText() const;

    struct Fact
    {
        std::string_view Icon;
        std::string Text;
    };
    std::vector<Fact> Facts() const; // what wins it, begins it, is opened by it and stands there
    std::vector<Fact> TakenRunes() const; // that a run meets there
    BattleEconomy::StartGold StartGold() const;
    Fact Goal() const; // how many waves; without a text: something else wins it
    std::vector<ItemFace> Visitors() const; // each kind once, as they come
    static bool Flies(UnitType type);       // over spikes and pits
    static std::vector<ItemFace> VisitorsOf(std::span<const std::shared_ptr<WaveData>> waves);

    const StageMissionDataGroup* Missions() const;                // none: it has none
    bool IsDone(int mission) const;                               // never in a run
    static ItemFace PrizeOf(std::string_view stage, int mission); // a charm or a sigil, or none

    const StageClearInfo* Record() const; // of the campaign, or of a player's own map
    std::int64_t TotalEXP() const;        // that the stage has brought, outside runs

    // All of it in a few lines, for whoever points at the stage.
    TooltipText Tooltip() const;

private:
    std::vector<std::shared_ptr<WaveData>> Waves() const; // the first ones, where they never end
    bool HasVault(bool& isEmpty) const;
    std::string RunesOfRun() const; // by their names
    bool IsWonInRun() const;
    bool HasGemsLeft() const;
    void AddRecords(std::string& text) const;

    const StageData& _stage;
    const RoguelikeRun* _run; // none in the campaign
    int _indexInRun;
    Tier _tier;
    std::optional<FieldData> _level;
    VictoryCondition _goal;
};
