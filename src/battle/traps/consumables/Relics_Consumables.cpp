// Relics that make more of what is used once.
#include "battle/control/relics/Relic.h"
#include "battle/traps/Traps.h"
#include "battle/traps/consumables/ConsumableTrap.h"

namespace
{
// Some leave another one behind, which leaves nothing.
class Uncommon_Replicator : public Relic
{
    void OnConsumableSpent(ConsumableTrapType, TileBase& tile) override
    {
        constexpr std::array Gifts = {ConsumableTrapType::Snare, ConsumableTrapType::Bomb,
                                      ConsumableTrapType::Fear, ConsumableTrapType::Frost,
                                      ConsumableTrapType::SummonSkeleton};
        constexpr float ChancePerRelic = 0.3f;
        if (Battle::Random().Range(0, 1) >= ChancePerRelic * static_cast<float>(Count()))
            return;
        const ConsumableTrap* gift = ConsumableTrap::Of(Battle::Random().Item(Gifts));
        if (gift && gift->IsUsableOn(tile))
            gift->UseOn(tile, false);
    }
};
RELIC(Uncommon_Replicator);

// Each that has killed makes the next ones of its kind stronger.
class Uncommon_HoardersHandbook : public Relic
{
    static constexpr float PerUse = 0.1f;

    float TrapDamageBonus(const Trap& trap) const override
    {
        const auto* consumable = dynamic_cast<const ConsumableTrap*>(&trap);
        const auto known =
            consumable ? _deadlyUses.find(consumable->ConsumableType()) : _deadlyUses.end();
        return known == _deadlyUses.end() ? 0
                                          : PerUse * static_cast<float>(Count() * known->second);
    }
    void OnTrapHit(Trap& trap, float, bool isKill) override
    {
        const auto* consumable = dynamic_cast<const ConsumableTrap*>(&trap);
        if (!isKill || !consumable ||
            (consumable->ConsumableType() != ConsumableTrapType::Snare &&
             consumable->ConsumableType() != ConsumableTrapType::Bomb) ||
            std::exchange(_last, &trap).Get() == &trap) // one deadly use, however many it kills
            return;
        ++_deadlyUses[consumable->ConsumableType()];
        Traps::Refresh();
    }
    std::map<ConsumableTrapType, int> _deadlyUses;
    Ref<Trap> _last; // that has killed
};
RELIC(Uncommon_HoardersHandbook);
} // namespace
