// Writes down a battle of the campaign: with what the player began, what he did, in order, and how
// it ended. Those without an end and those of a run aren't written down.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/scene/Single.h"
#include "online/attic/TelemetryRecords.h"

class TelemetryStatisticsCollector : public Component,
                                     public Single<TelemetryStatisticsCollector>,
                                     public BattleScreen
{
public:
    const std::optional<TelemetryBattleSession>& CurrentSession() const { return _session; }

protected:
    void Awake() override;

    void OnPhaseChanged(BattleState state) override;
    void OnResults(const BattleResult& result) override { EndBattleSession(result, result.Gems); }
    void OnAbandoned(const BattleResult& result) override
    {
        EndBattleSession(result, BattleOutcome::Abandoned);
    }

    void OnTrapBuilt(Trap& trap) override;
    void OnTrapChanged(Trap& trap) override;
    void OnTrapSold(Trap& trap, int gold) override;
    void OnRallyPointSet(Trap& trap, TileBase& tile) override;
    void OnBoulderReleased(TileBase& tile) override;
    void OnConsumableUsed(int slot, TileBase& tile) override;
    void OnPortalInstalled(TileBase& tile) override;
    void OnWaveStarted(int wave, bool isEndless) override;

private:
    void Record(BuildActionType type, BuildAction action);
    void RecordAt(BuildActionType type, const TileBase& tile, BuildAction action = {});
    void StartBattleSession();
    void EndBattleSession(const BattleResult& result, int gems);

    std::optional<TelemetryBattleSession> _session;
    std::vector<BuildAction> _preStartActions; // before the first wave
    int _goldSpent = 0;                        // on new traps
    double _startTime = 0;                     // game time
    std::int64_t _bestBefore = -1;             // experience; -1: the stage was never won
};
