// What the player uses on a tile, once: it lies there, strikes the first who comes, and is gone; or
// it acts at once, and nothing is left lying. The template's is asked where it may be used.
#pragma once

#include "battle/traps/Trap.h"
#include "data/GameConstants.h"

struct ConsumableTrapData;

class ConsumableTrap : public Trap
{
public:
    static void Describe(Fields& field);

    ConsumableTrapType ConsumableType() const { return _consumableType; }
    int DamageSourceIndex() const override
    {
        return GameConstants::GetDamageSourceIndex(_consumableType);
    }
    int MasteryLevel() const;
    static bool CanLieOn(const TileBase& tile);

    // Both are asked of the template's. Whoever acts at once overrides them, and tells the player
    // why not (Refuse).
    virtual bool IsUsableOn(const TileBase& tile) const { return CanLieOn(tile); }
    virtual bool UseOn(TileBase& tile) const; // whether it was possible

    bool IsPlayers = true; // laid down by the player, not by a relic

    std::string GetTopPanelNameString() const override;
    std::string GetTopPanelLevelString() const override;
    bool GetTopPanelStatTextVisible() const override { return false; }
    bool GetTopPanelProgressBarVisible() const override { return false; }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override {}
    void OnAttackOver() override;
    float MasteryBonus(std::string_view key) const override;
    static bool Refuse(const std::string& why); // a text key; answers no

private:
    ConsumableTrapType _consumableType = ConsumableTrapType::Count;
};
