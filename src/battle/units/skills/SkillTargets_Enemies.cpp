// Those who look for enemies around them.
#include "battle/units/Unit.h"
#include "battle/units/skills/SkillTargets.h"

// Everybody is wanted, so Nearest alone decides by distance and sight. Find wraps the answer of
// Check, so the two agree.
class SkillTargets_NearestEnemyInRange : public SkillTargets
{
public:
    Targets Find(const Search& search) const override { return Only(Check(search).First); }
    Found Check(const Search& search) const override
    {
        return Nearest(search, [](const Candidate&) { return true; });
    }
};
SKILL_TARGETS(NearestEnemyInRange);

// Not behind its back.
class SkillTargets_NearestEnemyInForwardRange : public SkillTargets
{
public:
    Targets Find(const Search& search) const override { return Only(Check(search).First); }
    Found Check(const Search& search) const override
    {
        // The product is above 0 for less than 90 degrees to either side; one exactly beside it
        // gives 0 and is left out.
        return Nearest(search, [front = search.Who.FrontVector()](const Candidate& one) {
            return Dot(front, one.Way) > 0;
        });
    }
};
SKILL_TARGETS(NearestEnemyInForwardRange);

// Find gathers all, while Check stops at the first that fits, in the order physics hands them
// over, which need not be the nearest. Both ask IsWanted, so a kind that narrows the choice
// overrides only that.
class SkillTargets_AllEnemiesInRange : public SkillTargets
{
public:
    Targets Find(const Search& search) const override
    {
        Targets all;
        for (const Candidate& one : Around(search))
            if (IsWanted(*one.Who) && IsInSight(search, one))
                all.emplace_back(one.Who);
        return all;
    }
    Found Check(const Search& search) const override
    {
        for (const Candidate& one : Around(search))
            if (IsWanted(*one.Who) && IsInSight(search, one))
                return one.Who;
        return {};
    }

protected:
    virtual bool IsWanted(const HittableObject&) const { return true; }
};
SKILL_TARGETS(AllEnemiesInRange);

// Turning the side round is enough, since Around takes both its layers and its side test from
// SideFor.
class SkillTargets_AllAllyInRange : public SkillTargets_AllEnemiesInRange
{
public:
    SideType SideFor(SideType own) const override { return AllyOf(own); }
};
SKILL_TARGETS(AllAllyInRange);

// Those who could use help.
class SkillTargets_DamagedAllyInRange : public SkillTargets_AllAllyInRange
{
protected:
    bool IsWanted(const HittableObject& object) const override
    {
        return object.IsUnit() && object.HP() < object.MaxHP();
    }
};
SKILL_TARGETS(DamagedAllyInRange);

// Keeps to the target that the creature already has and searches for no other. Sight isn't asked
// here, only life and distance.
class SkillTargets_CurrentTarget : public SkillTargets
{
public:
    Targets Find(const Search& search) const override { return Only(Check(search).First); }
    Found Check(const Search& search) const override
    {
        HittableObject* target = search.Who.Target();
        if (!target || target->IsDead())
            return {};
        const Vec2 place = search.Who.Position();
        const float distance = Distance(target->GetChasePoint(place), place);
        // Both ends of the range count as inside. A null pointer then becomes a Found whose IsAny
        // is false.
        const bool isInRange = distance >= search.MinimumRange && distance <= search.MaximumRange;
        return isInRange ? target : nullptr;
    }
};
SKILL_TARGETS(CurrentTarget);
