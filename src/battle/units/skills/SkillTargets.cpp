/*
 * Finds what stands around a creature for the kinds of targets that build on it. Around asks
 * physics for what lies on the layers of the wanted side, then drops what fails by side,
 * targetability or distance. It doesn't look at walls, so whoever needs plain sight passes each
 * candidate on to IsInSight, which casts along the Way and Distance that Around worked out.
 */
#include "battle/units/skills/SkillTargets.h"

#include "battle/control/hits/Hits.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"

SideType SkillTargets::OpponentOf(SideType side)
{
    return side == SideType::Enemy || side == SideType::Ally ? SideType::Player : SideType::Enemy;
}

SideType SkillTargets::AllyOf(SideType side)
{
    return side == SideType::Player || side == SideType::Ally ? SideType::Player : SideType::Enemy;
}

std::vector<SkillTargets::Candidate> SkillTargets::Around(const Search& search) const
{
    std::vector<Candidate> found;
    const Unit& who = search.Who;
    const Vec2 place = who.Position();
    const SideType side = SideFor(who.Side());
    const LayerMask layers = Units::LayersOf(side, search.Layers);
    if (layers == 0)
        return found;
    // Things are attacked from a place before them, which may be nearer than they are.
    const float reach = search.MaximumRange + (layers & MaskOf(Layer::Object) ? TileHalfSize : 0);
    for (HittableObject& object : Hits<HittableObject>(Physics::InCircle(place, reach, layers)))
    {
        // Being the taunter outweighs all three reasons to spare a thing, but not the wrong side.
        const bool isSpared = !object.IsTargettable() || (object.IsUnit() && who.IgnoresUnits) ||
                              (object.IsLowPriorityTarget && !who.IsUnableToReachGoal());
        if (object.Side() != side || (isSpared && &object != who.Taunter()))
            continue;
        const Vec2 front = object.GetChasePoint(place), middle = object.Position();
        const float distance = Distance(front, place);
        // Whoever was pushed on past that place still looks at the thing.
        const Vec2 way =
            Distance(place, middle) < Distance(front, middle) ? middle - place : front - place;
        const float body = object.IsUnit() ? static_cast<Unit&>(object).BodyRadius() : 0;
        // A unit may stand farther off by its own radius: at range 0.5 and radius 0.1, one whose
        // near place is 0.55 away still counts.
        if (distance > search.MaximumRange + body)
            continue;
        found.push_back({&object, way, distance});
    }
    return found;
}

// Walls hide everybody. Who fights hand to hand can't reach past others either, and a shot must
// come to the thing itself, not just to the place before it.
bool SkillTargets::IsInSight(const Search& search, const Candidate& candidate)
{
    constexpr float Clearance = 1.03f; // of its own body
    constexpr float ShotRadius = 0.05f;
    const Unit& who = search.Who;
    LayerMask layers = who.HidingLayers;
    Vec2 way = candidate.Way;
    float distance = candidate.Distance, width = 0;
    if (candidate.Who->Side() != SideType::Enemy)
    {
        if (!who.IsRangeUnit())
            layers |= MaskOf(Layer::GroundUnit);
        else if (!candidate.Who->IsUnit())
        {
            // Way and distance change together, because the contact is compared with the distance
            // along the very line that is cast.
            way = candidate.Who->Position() - who.Position();
            distance = way.Length();
            width = ShotRadius;
        }
    }
    way = way.Normalized();
    const Contact hit = Physics::FirstAlong(who.Position() + way * (who.BodyRadius() * Clearance),
                                            way * search.MaximumRange, layers, width);
    if (!hit || hit.Distance >= distance)
        return true;
    const auto* hidden = hit.Owner<HittableObject>();
    // The first contact may be the candidate itself or the seeker's own body, and neither of them
    // hides it.
    return hidden == candidate.Who || hidden == &who;
}

std::vector<Tile*> SkillTargets::TilesAround(const Unit& who, float range)
{
    std::vector<Tile*> tiles;
    // The fraction is cut off: a range of 2.5 tiles gives 2, so 25 cells are looked at, and the
    // distance test makes a circle of the square.
    const int reach = static_cast<int>(range / TileSize);
    if (!who.CurrentTile())
        return tiles;
    const Cell middle = who.CurrentTile()->GetCell();
    for (int row = -reach; row <= reach; ++row)
        for (int column = -reach; column <= reach; ++column)
            if (Tile* tile = Field::Instance()->GetTile(middle + Cell{column, row});
                tile && Distance(tile->Position(), who.Position()) <= range)
                tiles.push_back(tile);
    return tiles;
}
