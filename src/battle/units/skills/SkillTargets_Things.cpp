// Those who look for the dead, for things and for places.
#include "battle/control/hits/Hits.h"
#include "battle/grid/Field.h"
#include "battle/grid/ProxyHittableObject.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitCorpse.h"
#include "battle/units/skills/SkillTargets.h"

// Leaves out corpses at MinimumRange or nearer, so even with a minimum of 0 one lying exactly on
// the creature's place doesn't count. They come in the order physics gives them, and Check runs
// the whole search to name the first.
class SkillTargets_Corpse : public SkillTargets
{
public:
    Targets Find(const Search& search) const override
    {
        Targets all;
        const Vec2 place = search.Who.Position();
        for (UnitCorpse& corpse :
             Hits<UnitCorpse>(Physics::InCircle(place, search.MaximumRange, MaskOf(Layer::Corpse))))
            if (Distance(corpse.Position(), place) > search.MinimumRange)
                all.emplace_back(&corpse);
        return all;
    }
    Found Check(const Search& search) const override
    {
        const Targets all = Find(search);
        return all.empty() ? Found() : Found(all.front().Get());
    }
};
SKILL_TARGETS(Corpse);

// What it does needs nobody.
class SkillTargets_NoTarget : public SkillTargets
{
public:
    // One empty Ref, not an empty list: an empty list means that nothing was found, while this one
    // still gives the effect an entry to work on.
    Targets Find(const Search&) const override { return {nullptr}; }
    Found Check(const Search&) const override { return Found(true); }
};
SKILL_TARGETS(NoTarget);

// Worth its while only where there are several.
class SkillTargets_AllTrapsInRange : public SkillTargets
{
public:
    Targets Find(const Search& search) const override
    {
        // With 3 traps Find gives an empty list and Check says no; with 4 it gives 4 empty
        // entries.
        constexpr int Least = 4;
        int count = 0;
        // Each comparison adds 0 or 1; barricades don't count.
        for (const Tile* tile : TilesAround(search.Who, search.MaximumRange))
            count +=
                tile->InstalledTrap() && tile->InstalledTrap()->GetType() != TrapType::Barricade;
        // The parentheses choose the constructor that makes that many empty Refs. Which tiles they
        // were isn't handed on, only how many.
        return Targets(count >= Least ? static_cast<std::size_t>(count) : 0);
    }
    Found Check(const Search& search) const override { return Found(!Find(search).empty()); }
};
SKILL_TARGETS(AllTrapsInRange);

// Gives one empty entry for each hole in range, so the length of the list is the number of holes
// and none gives an empty list.
class SkillTargets_EmptyTile : public SkillTargets
{
public:
    Targets Find(const Search& search) const override
    {
        const auto tiles = TilesAround(search.Who, search.MaximumRange);
        return Targets(static_cast<std::size_t>(std::count_if(
            tiles.begin(), tiles.end(), [](const Tile* tile) { return tile->IsHole; })));
    }
    Found Check(const Search& search) const override { return Found(!Find(search).empty()); }
};
SKILL_TARGETS(EmptyTile);

// The nearest wall or door in front of it that can be broken; a barricade only if there is no way
// round it.
class SkillTargets_DestroyableWall : public SkillTargets
{
public:
    Targets Find(const Search& search) const override { return Only(Check(search).First); }
    Found Check(const Search& search) const override
    {
        const Unit& who = search.Who;
        const LayerMask layers = MaskOf(Layer::Wall, Layer::BreakableWall, Layer::Object);
        HittableObject* nearest = nullptr;
        float best = 0;
        for (HittableObject& object : Hits<HittableObject>(
                 Physics::InCircle(who.Position(), search.MaximumRange + TileHalfSize, layers)))
        {
            // Range is measured to the place from which the thing is attacked, but the nearest is
            // chosen by its middle. The circle is half a tile wider so that a thing whose middle
            // lies beyond the range is still looked at.
            if (Distance(object.GetChasePoint(who.Position()), who.Position()) >
                search.MaximumRange)
                continue;
            const Vec2 way = object.Position() - who.Position();
            // Squared lengths sort as the lengths do, so no root is needed. Of two equally near
            // the first stays.
            if (!IsWanted(who, object) || Dot(who.FrontVector(), way) <= 0 ||
                (nearest && way.SquaredLength() >= best))
                continue;
            nearest = &object;
            best = way.SquaredLength();
        }
        return nearest;
    }

private:
    static bool IsWanted(const Unit& who, const HittableObject& object)
    {
        // A tile answers for itself. What stands upon a tile is met through its proxy, and the
        // proxy's Owner tells whether it is a door or a trap.
        if (const auto* wall = dynamic_cast<const TileBase*>(&object))
            return wall->IsDestroyableWall();
        const auto* proxy = dynamic_cast<const ProxyHittableObject*>(&object);
        if (!proxy || proxy->IsDead())
            return false;
        if (const auto* thing = dynamic_cast<const ITileDecoration*>(proxy->Owner()))
            return thing->IsDoor();
        const auto* trap = dynamic_cast<const ITileTrap*>(proxy->Owner());
        return trap && trap->GetType() == TrapType::Barricade &&
               (who.IsUnableToReachGoal() || proxy == who.Taunter());
    }
};
SKILL_TARGETS(DestroyableWall);

// A wall at whose foot the way is much shorter, and to which a rope can be thrown.
class SkillTargets_EmptyTile_LeapOver : public SkillTargets
{
public:
    Targets Find(const Search& search) const override { return Only(Check(search).First); }
    Found Check(const Search& search) const override
    {
        constexpr int Reach = 4, LeastGain = 2;           // tiles; of the way
        constexpr float Nearest = 0.72f, Farthest = 1.2f; // units
        constexpr float Straight = 0.9238795f;            // within 22.5 degrees
        constexpr float RopeRadius = 0.07f;

        const Unit& who = search.Who;
        // The flow field is what tells how long the way still is, so without it, or off the tiles,
        // no wall can be judged.
        const FlowField* flow = who.GetFlowField();
        if (!flow || !who.CurrentTile())
            return {};
        const Field& field = *Field::Instance();
        const Cell middle = who.CurrentTile()->GetCell();
        const int here = flow->GetIntegrationValue(false, middle);

        Tile* best = nullptr;
        int bestGain = std::numeric_limits<int>::min();
        float bestDistance = 0;
        for (int row = -Reach; row <= Reach; ++row)
            for (int column = -Reach; column <= Reach; ++column)
            {
                Tile* wall = field.GetTile(middle + Cell{column, row});
                // The tile it stands on and the eight around it are too close; of the others only
                // blocked ones can hold the rope.
                if (!wall || (std::abs(row) <= 1 && std::abs(column) <= 1) || !wall->IsBlocked())
                    continue;
                const Vec2 way = wall->Position() - who.Position();
                const float distance = way.Length();
                if (distance < Nearest || distance > Farthest)
                    continue;
                // Steps from the wall back towards the creature along the longer axis. For a wall
                // 3 columns right and 1 row up this is one column left, so the landing is 2 right
                // and 1 up.
                const Cell step = std::abs(way.X) > std::abs(way.Y) ? Cell{way.X > 0 ? -1 : 1, 0}
                                                                    : Cell{0, way.Y > 0 ? -1 : 1};
                const Vec2 back = {static_cast<float>(step.Column), static_cast<float>(step.Row)};
                const Tile* landing = field.GetTile(wall->GetCell() + step);
                // The product is the cosine between the way and that axis. Seen from a tile's
                // middle, 3 right and 1 up gives 0.949 and passes; 2 right and 1 up gives 0.894
                // and is too slanted.
                if (-Dot(way / distance, back) < Straight || !landing ||
                    !landing->IsUnitPassable(false))
                    continue;
                // The integration value falls towards the goal. From 12 here to 7 at the landing
                // is a gain of 5; a gain of 2 isn't enough, 3 is.
                const int gain = here - flow->GetIntegrationValue(false, landing->GetCell());
                if (gain <= LeastGain || (gain <= bestGain && distance <= bestDistance))
                    continue;
                const Contact hit = Physics::FirstAlong(
                    who.Position() + way / distance * RopeRadius, way,
                    MaskOf(Layer::Wall, Layer::BreakableWall, Layer::Object), RopeRadius);
                // The rope may strike something on its way. Only if the tile it struck is the wall
                // itself does the wall still count; a cast that meets nothing counts too.
                if (hit && field.GetTile(hit.PointInside()) != wall)
                    continue;
                best = wall;
                bestGain = gain;
                bestDistance = distance;
            }
        return best;
    }
};
SKILL_TARGETS(EmptyTile_LeapOver);

// Its kind looks for itself.
class SkillTargets_Custom : public SkillTargets
{
public:
    // Only the two ranges are handed over; the layers of the search play no part.
    Targets Find(const Search& search) const override
    {
        return search.Who.CustomFindSkillTarget(search.MinimumRange, search.MaximumRange);
    }
    Found Check(const Search& search) const override
    {
        const Targets all = Find(search);
        // Goes by the first entry: if that is an empty Ref, the null pointer makes IsAny false
        // although the list isn't empty.
        return all.empty() ? Found() : Found(all.front().Get());
    }
};
SKILL_TARGETS(Custom);
