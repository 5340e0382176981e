// What a stubborn barricade leaves behind: a heap of planks that becomes the same barricade again,
// as soon as nobody stands on it.
#pragma once

#include "battle/traps/Trap.h"

class Trap_BarricadeSpawner : public Trap
{
public:
    void Remember(std::vector<int> traits) { _learnt = std::move(traits); }

    std::string GetTopPanelStat1String() const override;
    std::string GetTopPanelStat2String() const override { return {}; }
    std::string GetTopPanelCooldownString() const override;
    float GetTopPanelCooldownProgress() const override;

protected:
    void Start() override { _timeLeft = Cooldown(); }
    void Update() override;
    void OnSkillAction(const AnimationClip::Frame&) override {}
    std::string ClipOf(std::string_view name) const override { return std::string(name); }

private:
    void Raise();

    std::vector<int> _learnt; // of the barricade, tier by tier
    float _timeLeft = 0;      // seconds
};
