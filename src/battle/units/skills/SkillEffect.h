// What a skill does, at its clip's event. A kind stands in SkillEffect_Name.cpp; templates name it
// without its family.
#pragma once

#include "battle/grid/HittableObject.h"

#include <string_view>
#include <vector>

struct UnitSkillInfo;

class SkillEffect
{
public:
    virtual ~SkillEffect() = default;
    virtual void Apply(Unit& who, const UnitSkillInfo& skill,
                       const std::vector<Ref<HittableObject>>& targets) const = 0;
    virtual bool IsShot() const { return false; } // walls stop it

    static const SkillEffect& Of(std::string_view name);
    static bool Register(std::string_view name, const SkillEffect& effect);
};

#define SKILL_EFFECT(Name)                                                                         \
    static const SkillEffect_##Name Name##Effect;                                                  \
    [[maybe_unused]] static const bool Is##Name##Known = SkillEffect::Register(#Name, Name##Effect)
