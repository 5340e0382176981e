// All traps of the battle. They come and go here and nowhere else.
#pragma once

#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"

class Traps : public Component, public Single<Traps>
{
public:
    // The caller has asked whether it may stand there.
    static Trap* Install(TileBase& tile, TrapType type, Facing facing, Trap::Building building);
    // None if it can't lie there. What others than the player lay down is repeated by no relic.
    static Trap* InstallConsumable(TileBase& tile, ConsumableTrapType type, bool isPlayers = true);

    // The gold for it, by the rules or all that was spent.
    static int Sell(TileBase& tile, bool isFullRefund = false);
    static void Remove(Trap& trap); // nobody gets anything; what it carries goes first

    static const std::vector<Ref<Trap>>& Of(TrapType type); // some may have ended
    static int Count(TrapType type);
    static int BuiltCount(TrapType type);       // by the player, in the whole battle
    static int UltimateCount(TrapType type);    // that have learnt all
    static int UltimateLimit(TrapType type);    // how many may
    static int NeighborCount(const Trap& trap); // of the same kind, beside it
    template <class F> static void ForEach(F visit)
    {
        if (Instance())
            for (std::size_t type = 0; type < Instance()->_all.size(); ++type)
                for (std::size_t i = 0; i < Instance()->_all[type].size(); ++i)
                    if (Trap* trap = Instance()->_all[type][i].Get())
                        visit(*trap);
    }

    // By whoever changes what damage, speed or range depend on.
    static void Refresh();
    static void OnBattleStarted();
    static void OnWaveStarted(int wave);
    static void ApplyStats(); // of all that stand, when the battle ends

protected:
    void Awake() override { Claim(*this); }
    void Start() override;

    // Those on platforms ride along.
    void LateStep() override;
    StepPhase PhaseOfStep() const override { return StepPhase::Riders; }

private:
    void Leave(Trap& trap);
    static int Sell(Trap& trap, bool isFullRefund);
    static void ClearTile(TileBase& tile, Field::Leaving leaving);

    // By type; the last row is for consumables.
    std::array<std::vector<Ref<Trap>>, static_cast<std::size_t>(TrapType::Count) + 1> _all;
    std::array<int, static_cast<std::size_t>(TrapType::Count)> _builtCounts{};
    std::vector<Ref<Trap>> _riders;
};
