// Keeps a crowd apart, and knows where somebody stands and fights.
#pragma once

#include "battle/pathfinding/library/PathfindingField.h"
#include "engine/scene/Single.h"

#include <array>
#include <list>

class DynamicObstacleManager : public Component, public Single<DynamicObstacleManager>
{
public:
    static constexpr int MaxUnits = 1023; // in one step

    // In every step a unit reads what the last step found for its slot, moves, and then asks for a
    // slot anew. The answer is -1 when the crowd is too large: then it is pushed by nobody.
    int AddUnitPosition(float radius, Vec2 position);
    Vec2 GetSeparation(int slot) const;  // towards those nearby, at most 1 long
    Vec2 GetPenetration(int slot) const; // out of those it overlaps, at most its radius long

    // Who stops to fight becomes an obstacle. Obstacles that stand together form a group, and
    // others pass on the side where there is room.
    class Group
    {
    public:
        Vec2 Center() const { return _box.Centre(); }
        const Rect& Box() const { return _box; }

        // Whether there is room above the group at x, also when one keeps to the next column
        // (`shift` is -1, 0 or 1); and so on for the other sides.
        enum class Side { Up, Down, Left, Right };
        bool IsSpaceAvailable(const IPathfindingField& field, Side side, float along,
                              int shift) const;

    private:
        friend class DynamicObstacleManager;
        void Measure();

        std::vector<std::pair<int, Vec2>> _members;
        Rect _inner, _box;
    };
    int AddObstacle(Vec2 position);
    void RemoveObstacle(int obstacle);
    const Group* CheckCollide(Vec2 position) const; // the first group whose box holds the point

protected:
    void Awake() override { Claim(*this); }
    void LateStep() override { CalcSeparation(); }
    StepPhase PhaseOfStep() const override { return StepPhase::Crowd; }

private:
    struct Unit
    {
        Vec2 Position;
        float Radius;
    };
    struct Push
    {
        Vec2 Separation, Penetration;
    };

    void CalcSeparation();

    std::vector<Unit> _units;  // those of this step
    std::vector<Push> _pushes; // what the last step found
    std::list<Group> _groups;
    int _lastObstacle = 0;

    // Units by the cell they stand on, so that only neighbours are compared.
    std::vector<int> _firstInCell, _sorted;
};
