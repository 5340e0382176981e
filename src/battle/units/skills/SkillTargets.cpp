#include "battle/units/skills/SkillTargets.h"

#include "battle/control/Hits.h"
#include "battle/units/Units.h"

SideType SkillTargets::SideFor(SideType own) const
{
    return own == SideType::Enemy ? SideType::Player : SideType::Enemy;
}

std::vector<Ref<HittableObject>> SkillTargets::Find(const Search& search) const
{
    std::vector<Ref<HittableObject>> found;
    const Vec2 place = search.Who.Position();
    const SideType side = SideFor(search.Who.Side());
    const LayerMask layers = Units::LayersOf(side, search.Layers);
    for (HittableObject& object :
         Hits<HittableObject>(Physics::InCircle(place, search.MaximumRange, layers)))
        if (&object != &search.Who && object.Side() == side && object.IsTargettable() &&
            Distance(place, object.Position()) >= search.MinimumRange &&
            IsWanted(search.Who, object))
            found.emplace_back(&object);
    std::stable_sort(found.begin(), found.end(), [&](const auto& one, const auto& other) {
        return (one->Position() - place).SquaredLength() <
               (other->Position() - place).SquaredLength();
    });
    return found;
}
