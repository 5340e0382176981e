/*
 * Counts down the recharge of one belt slot and hands back a use when it ends. Refresh works out
 * the length of a recharge from data, upgrade level and battle stats; Update spends time against
 * it, adds the use and tells the battle screen. A slot starts with one use ready, and holds at
 * most one if its type has no data.
 */
#include "battle/traps/consumables/ConsumableSkill.h"

#include "battle/control/Battle.h"
#include "data/DataManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "engine/audio/Sound.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

ConsumableSkill::ConsumableSkill(ConsumableTrapType type, int slot) : _type(type), _slot(slot)
{
    if (const ConsumableTrapData* data = DataManager::GetConsumableTrapData(type))
        _mostStack = data->MaxStack;
    Refresh();
}

float ConsumableSkill::TimeShare(ConsumableTrapType type, float longer)
{
    const auto* group = DataManager::GetConsumableUpgradeGroupData(type);
    const float* perLevel = group ? group->Values.Find("cooldownBonusPerLevel") : nullptr;
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    const int level = profile ? profile->GetUpgradeLevel(type) : 1;
    const float speed = 1 + (perLevel ? static_cast<float>(level - 1) * *perLevel : 0) - longer;
    return speed < 1 ? 2 - speed : 1 / speed;
}

void ConsumableSkill::Refresh()
{
    const ConsumableTrapData* data = DataManager::GetConsumableTrapData(_type);
    const StatModifier stat = Battle::Stats().Of(StatType::ConsumableCooldown);
    _fullTime = (data ? data->Cooldown : 0) * TimeShare(_type, stat.Multiplier - 1) + stat.Absolute;
}

void ConsumableSkill::Update(float seconds)
{
    if (_stack >= _mostStack)
    {
        _timeLeft = 0;
        return;
    }
    if (_timeLeft <= 0)
        _timeLeft = _fullTime;
    // Also fits a running recharge to a full time that Refresh has shortened. Time left over at
    // zero is dropped, not carried into the next recharge.
    _timeLeft = std::clamp(_timeLeft - seconds, 0.0f, std::max(_fullTime, 0.0f));
    if (_timeLeft > 0)
        return;
    ++_stack;
    Sound::Play("metal_lock");
    Battle::Tell(&BattleScreen::OnConsumableReady, _slot);
}
