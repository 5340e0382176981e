// The skills that the player has learnt: the conqueror's, and those of heroes, which cost what the
// shop takes. In a run heroes learn anew.
#pragma once

#include "data/types/ProgressTypes.h"
#include "engine/core/OrderedMap.h"
#include "profile/attic/SkillTrees.h"

#include <string>
#include <vector>

struct HeroSkillData;

class SkillLevels : public SkillTrees
{
public:
    OrderedMap<std::string, int> ConquerorSkillLevel, RoguelikeConquerorSkillLevel;

    // --------------------------------------------------------------------- conquerors
    // Those of runs outlive each run.
    OrderedMap<std::string, int>& ConquerorSkills()
    {
        return IsInRun() ? RoguelikeConquerorSkillLevel : ConquerorSkillLevel;
    }
    int GetConquerorSkillLevel(std::string_view type) const;
    void SetConquerorSkillLevel(std::string_view type, int value);

    // ------------------------------------------------------------------------- heroes
    OrderedMap<std::string, int>& GetCurrentHeroSkillLevels() const;
    int GetHeroSkillLevel(std::string_view skillId) const;
    int GetHeroSkillLevel(HeroSkillOwnerType ownerType, std::string_view skillKey) const;
    void SetHeroSkillLevel(std::string_view skillId, int value);
    int GetTotalHeroSkillLevel(HeroSkillOwnerType ownerType) const;
    int GetCurrentHeroSkillCurrency() const;
    void SpendCurrentHeroSkillCurrency(int amount);
    bool CanLearnHeroSkill(const HeroSkillData* data) const;
    bool CanLearnHeroSkill(std::string_view skillId) const;
    bool TryAddHeroSkillLevel(std::string_view skillId, int amount = 1); // one level a call
    // Learns or forgets as far as this level, for the price of what lies between.
    void ExchangeHeroSkill(std::string_view skillId, int level);
};
