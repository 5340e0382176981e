#include "battle/units/skills/SkillTargets.h"

// Whoever fights for the other side.
class SkillTargets_Enemy : public SkillTargets
{};
SKILL_TARGETS(Enemy);
