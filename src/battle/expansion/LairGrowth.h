// Lets the lair grow in the middle of a battle: its entrance goes, the player chooses a room, and a
// new entrance is built behind that. It alone knows both the drawing of the lair and the field.
#pragma once

#include "battle/level/RoguelikeMapBuilder.h"
#include "engine/scene/Single.h"

class LairGrowth : public Component, public Single<LairGrowth>
{
public:
    using Candidate = RoguelikeExpansionOption::Candidate;

    void Init(RoguelikeMapBuilder lair, std::int32_t seed);

    static constexpr int NoLimit = -1;
    int RemainingGrowths() const; // a battle without end grows only so many times
    bool HasRoom() const { return _hasRoom; }
    bool CanGrow() const { return RemainingGrowths() != 0 && HasRoom(); }
    Rect Area() const; // of the rooms, in the world

    // ---------------------------------------------------------------------------- one growth

    bool Open(); // takes the entrance away; false: there is nothing to choose, and all stays
    bool IsOpen() const { return _bare.has_value(); }
    const std::vector<RoguelikeExpansionOption>& Options() const { return _options; }
    FieldData Draw(const Candidate& room) const; // the field just as it would be built

    struct Prospect
    {
        int StepsNow, StepsThen; // from the entrance to the portal
        int IdleTraps;           // that must go, or reach no way any more
    };
    Prospect Foresee(const Candidate& room) const;

    // One of those that are offered. False: it is none, or nothing is open, and nothing changes.
    bool Choose(const Candidate& room);
    void Cancel(); // the entrance comes back; what stood there stays sold

protected:
    void Awake() override { Claim(*this); }

private:
    void Redraw(const RoguelikeMapBuilder& lair, const std::vector<RoguelikeRoomPlacement>& anew);
    void Close();
    void LookForRoom();

    std::optional<RoguelikeMapBuilder> _lair, _bare; // the latter without its entrance, while open
    std::vector<RoguelikeExpansionOption> _options;
    Random _random{0};
    int _growths = 0;
    bool _hasRoom = false;  // for one more
    std::vector<Cell> _way; // that enemies took before
};
