/*
 * Answers from the present state of a battle whether a condition holds, and whether it is about
 * to. Both methods switch on EventCondition and compare one figure of the battle with Value, or
 * look at the cell named by Col and Row. Nothing is remembered between calls, so an answer can
 * turn back to false, for instance when gold is spent.
 */
#include "data/levels/InGameEventData.h"

#include "engine/core/Fields.h"

bool InGameEventData::Check(const InGameEventSource& battle) const
{
    using Decoration = InGameEventSource::Decoration;
    switch (EventCondition)
    {
    case EventConditionType::DecorationDestroyed:
    {
        // A cell outside the field gives an empty optional, which equals neither value, so a
        // watched place that does not exist never counts as destroyed.
        const auto decoration = battle.DecorationAt({Col, Row});
        return decoration == Decoration::None || decoration == Decoration::Destroyed;
    }
    case EventConditionType::DecorationActivated:
        return battle.DecorationAt({Col, Row}) == Decoration::Activated;
    case EventConditionType::LifeLessOrEqual:
        return battle.Life() <= Value;
    case EventConditionType::GoldGreaterOrEqual:
        return battle.Gold() >= Value;
    case EventConditionType::AnimaEngineLevel:
        return battle.KillStreakLevel() && *battle.KillStreakLevel() >= Value;
    case EventConditionType::WrathLevel:
        return battle.WrathLevel() >= Value;
    case EventConditionType::Wave:
        return battle.CurrentWave() >= Value;
    case EventConditionType::GoldGained:
        // Net gain: with 100 at the start and a Value of 50 it holds from 150 on, and spending
        // counts against it.
        return battle.Gold() - battle.StartGold() >= Value;
    case EventConditionType::None:
        break;
    }
    return false;
}

// Life and the levels are compared for equality, so the warning lasts for exactly one step: with a
// Value of 5 for Life it shows at 6 and is gone at 5. The gold conditions have no such step and
// answer just as Check does.
bool InGameEventData::CheckForWarning(const InGameEventSource& battle) const
{
    switch (EventCondition)
    {
    case EventConditionType::LifeLessOrEqual:
        return battle.Life() - 1 == Value;
    case EventConditionType::GoldGreaterOrEqual:
        return battle.Gold() >= Value;
    case EventConditionType::AnimaEngineLevel:
        return battle.KillStreakLevel() && *battle.KillStreakLevel() + 1 == Value;
    case EventConditionType::WrathLevel:
        return battle.WrathLevel() + 1 == Value;
    case EventConditionType::Wave:
        return battle.CurrentWave() + 1 == Value;
    case EventConditionType::GoldGained:
        return Check(battle);
    default:
        return false;
    }
}

void InGameEventData::Describe(Fields& field)
{
    field("eventConditionType", &InGameEventData::EventCondition);
    field("row", &InGameEventData::Row);
    field("col", &InGameEventData::Col);
    field("value", &InGameEventData::Value);
}
