// Whom a skill finds. A kind stands in SkillTargets_Name.cpp; templates name it without its family.
#pragma once

#include "battle/grid/HittableObject.h"
#include "engine/physics/Layers.h"

#include <string_view>
#include <vector>

class SkillTargets
{
public:
    struct Search
    {
        Unit& Who;
        float MinimumRange, MaximumRange;
        LayerMask Layers;
    };

    virtual ~SkillTargets() = default;
    virtual std::vector<Ref<HittableObject>> Find(const Search& search) const; // the nearest first
    virtual bool Check(const Search& search) const { return !Find(search).empty(); } // asked often
    virtual SideType SideFor(SideType own) const; // whom it looks for
    virtual bool IsWanted(const Unit& /*who*/, const HittableObject& /*object*/) const
    {
        return true;
    }

    static const SkillTargets& Of(std::string_view name);
    static bool Register(std::string_view name, const SkillTargets& targets);
};

#define SKILL_TARGETS(Name)                                                                        \
    static const SkillTargets_##Name Name##Targets;                                                \
    [[maybe_unused]] static const bool Is##Name##Known =                                           \
        SkillTargets::Register(#Name, Name##Targets)
