// What a skill does, at its clip's event. The kinds stand in SkillEffect_*.cpp; templates name them
// without their family.
#pragma once

#include "battle/units/skills/SkillTargets.h"
#include "battle/units/skills/UnitSkillInfo.h"

// One shared object of each kind serves all units, which is why Apply is const: whatever belongs
// to a single use must come from its arguments.
class SkillEffect
{
public:
    using Targets = SkillTargets::Targets;

    virtual ~SkillEffect() = default;
    virtual void Apply(Unit& who, const UnitSkillInfo& skill, const Targets& targets) const = 0;

    static const SkillEffect& Of(std::string_view name);
    static bool Register(std::string_view name, const SkillEffect& effect);

protected:
    static std::vector<Tile*> TilesAround(const Unit& who, float range)
    {
        return SkillTargets::TilesAround(who, range);
    }
};

// Put this after the class in its source file. The object is defined before the flag whose
// initialiser registers it, and the name is given without its prefix, so SkillEffect_Kick is found
// as "Kick".
#define SKILL_EFFECT(Name)                                                                         \
    static const SkillEffect_##Name Name##Effect;                                                  \
    [[maybe_unused]] static const bool Is##Name##EffectKnown =                                     \
        SkillEffect::Register(#Name, Name##Effect)
