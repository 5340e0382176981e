// Something that may happen in a battle, for which a part of the map waits.
#pragma once

#include "engine/core/Enum.h"
#include "engine/math/Vector.h"

#include <optional>

class Fields;

// What the conditions ask of the battle.
class InGameEventSource
{
public:
    enum class Decoration { None, Standing, Activated, Destroyed };

    virtual ~InGameEventSource() = default;
    virtual int Life() const = 0;
    virtual int Gold() const = 0;
    virtual int StartGold() const = 0; // with which the battle began
    virtual int WrathLevel() const = 0;
    virtual int CurrentWave() const = 0;
    virtual std::optional<int> KillStreakLevel() const = 0;              // none: there is no meter
    virtual std::optional<Decoration> DecorationAt(Cell cell) const = 0; // none: there is no cell
};

struct InGameEventData
{
    MEMBER_ENUM(EventConditionType, None, DecorationDestroyed, DecorationActivated, LifeLessOrEqual,
                GoldGreaterOrEqual, AnimaEngineLevel, WrathLevel, Wave, GoldGained);

    EventConditionType EventCondition = EventConditionType::None;
    int Row = -1, Col = -1; // of the decoration that is watched
    int Value = -1;

    bool Check(const InGameEventSource& battle) const;           // it holds now
    bool CheckForWarning(const InGameEventSource& battle) const; // one step more, and it holds

    static void Describe(Fields& field);
};
