// All traps of the battle. They come and go here and nowhere else.
#pragma once

#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"

class Traps : public Component, public Single<Traps>
{
public:
    // The caller has asked whether it may stand there.
    static Trap* Install(TileBase& tile, TrapType type, Facing facing, Trap::Building building);
    static Trap* InstallConsumable(TileBase& tile, ConsumableTrapType type);
    static int Sell(TileBase& tile); // the gold for it
    static void Remove(Trap& trap);  // nobody gets anything

    static const std::vector<Ref<Trap>>& Of(TrapType type); // some may have ended
    static int Count(TrapType type);
    static int NeighborCount(const Trap& trap); // of the same kind, beside it
    template <class F> static void ForEach(F visit)
    {
        if (Instance())
            for (int type = 0; type <= static_cast<int>(TrapType::Count); ++type)
                for (std::size_t i = 0; i < Instance()->_all[type].size(); ++i)
                    if (Trap* trap = Instance()->_all[type][i].Get())
                        visit(*trap);
    }

    // By whoever changes what damage, speed or range depend on.
    static void Refresh();
    static void OnBattleStarted();
    static void OnWaveStarted(int wave);

protected:
    void Awake() override { Claim(*this); }
    void Start() override;

private:
    void Leave(Trap& trap);

    std::array<std::vector<Ref<Trap>>, static_cast<std::size_t>(TrapType::Count) + 1> _all;
};
