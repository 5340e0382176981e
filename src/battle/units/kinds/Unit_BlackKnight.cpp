/*
 * Turns a shielded fighter into a runner that ignores units when the shield is used up. Look 0
 * stands for armoured: OnShieldChanged leaves it for look 1 once, and the top panel shows the
 * shield until then and the ordinary cooldown afterwards.
 */
#include "battle/effects/EffectManager.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "data/units/EnemyData.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

// His armour falls with his shield. What is left of him flees forward and fights nobody.
class Unit_BlackKnight : public Unit
{
public:
    void Init(int route, int wave) override
    {
        Unit::Init(route, wave);
        // Level 1 adds nothing; at 10 per level, level 4 adds 30.
        if (const int perLevel = Data().StatBonusPerLevel.SpecialStat_Int; perLevel > 0)
            SetShield(Shield() + perLevel * (Level() - 1));
        // At least 1, because the panel divides by it: 30 left of 40 shows as 0.75.
        _startingShield = std::max(Shield(), 1);
        // Set last, so that no change of the shield during set-up passes for a blow or a break.
        _isReady = true;
    }

    void OnShieldChanged() override
    {
        constexpr float LeastSpeed = 0.5f;
        if (!_isReady || IsDead() || Visual().Look() != 0)
            return;
        if (Shield() > 0)
        {
            if (Looks::Random().OneIn(2))
                Sound::Play("blackknight_hit", Position(), 1, Looks::Random().Range(1, 2));
            return;
        }
        EffectManager::SpawnImpact(Position());
        EffectManager::SpawnWarriorShield(Position());
        Sound::Play("armorbreak", Position());
        IgnoresUnits = true;
        ChangeLook(1);
        // Raises a slow knight to 0.5 and leaves a faster one as he is.
        SetPlainMoveSpeed(std::max(PlainMoveSpeed(), LeastSpeed));
    }

    std::string GetTopPanelCooldownString() const override
    {
        return IsArmoured() ? std::to_string(Shield()) : Unit::GetTopPanelCooldownString();
    }
    float GetTopPanelCooldownProgress() const override
    {
        return IsArmoured() ? static_cast<float>(Shield()) / static_cast<float>(_startingShield)
                            : Unit::GetTopPanelCooldownProgress();
    }

private:
    bool IsArmoured() const { return Visual().Look() == 0; }

    int _startingShield = 1;
    bool _isReady = false;
};
COMPONENT(Unit_BlackKnight);
