// What the player uses on a tile, once: it lies there, strikes the first who comes, and is gone.
// Whatever acts at once is an InstantConsumable. The template's is asked where it may be used.
#pragma once

#include "battle/traps/Trap.h"
#include "data/GameConstants.h"

class ConsumableTrap : public Trap
{
public:
    static void Describe(Fields& field);
    static const ConsumableTrap* Of(ConsumableTrapType type); // the template's; none: it has none

    ConsumableTrapType ConsumableType() const { return _consumableType; }
    int DamageSourceIndex() const override
    {
        return GameConstants::GetDamageSourceIndex(_consumableType);
    }
    int MasteryLevel() const;
    static bool CanLieOn(const TileBase& tile);

    // These three are asked of the template's.
    virtual bool IsUsableOn(const TileBase& tile) const { return CanLieOn(tile); }
    virtual std::string WhyNotOn(const TileBase&) const { return {}; } // a text, for who insists
    virtual bool UseOn(TileBase& tile, bool isPlayers = true) const;   // whether it was possible

    float Reach() const override { return _reach; }

    bool IsPlayers = true; // laid down by the player, not by a relic

    std::string GetTopPanelNameString() const override;
    std::string GetTopPanelLevelString() const override;
    bool GetTopPanelStatTextVisible() const override { return false; }
    bool GetTopPanelProgressBarVisible() const override { return false; }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override {}
    void OnAttackOver() override;
    float MasteryBonus(std::string_view key) const override;

    Unit* NearestTarget() const;
    virtual bool IsInReach(const HittableObject& /*target*/) const { return true; }
    void LayBuffOn(Unit& unit); // the template's, which then counts for combos as well
    const BuffProfile& Buff() const { return _buff; }
    static std::string DurationText(float seconds); // for the top panel

private:
    ConsumableTrapType _consumableType = ConsumableTrapType::Count;
    BuffProfile _buff;
    float _reach = 0;
};
