// The skills that the player has learnt: three trees bought with skill points, the conqueror's, and
// those of heroes, which cost what the shop takes. In a run heroes learn anew.
#pragma once

#include "data/ProgressTypes.h"
#include "engine/core/OrderedMap.h"
#include "profile/parts/ProfilePart.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

struct HeroSkillData;

class SkillLevels : public ProfilePart
{
public:
    OrderedMap<SkillTreeType, std::vector<int>> SkillMasteryLevel; // by skill, from 1
    OrderedMap<std::string, int> ConquerorSkillLevel, RoguelikeConquerorSkillLevel;

    SkillLevels() { ResetSkillTrees(); }

    // -------------------------------------------------------------------------- trees
    // A skill is named by its tree and number, or as a SkillType; what is no skill has no level.
    int GetRealSkillLevel(SkillTreeType type, int index) const; // as it was bought
    int GetRealSkillLevel(SkillType type) const;
    int GetSkillLevel(SkillTreeType type, int index) const; // as battles take it
    int GetSkillLevel(SkillType type) const;
    void SetSkillLevel(SkillTreeType type, int index, int value);
    void SetSkillLevel(SkillType type, int value);
    int GetTotalSkillLevelInSkillTree(SkillTreeType type) const;
    int CalcSpentSkillPoint() const;
    void ResetSkillTree(SkillTreeType type);
    bool CheckSkillPrerequisites(SkillTreeType type, int index) const;

    // Which skills the window shows. Until it opens for the first time, all are.
    void InitSkillMasteryRevealState();
    bool IsSkillMasteryRevealed(SkillType type) const;
    void SetSkillMasteryRevealed(SkillType type);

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
    void ForgetHeroSkill(std::string_view skillId, int level); // down to it, for what was paid

protected:
    static constexpr std::size_t LevelsPerTree = 12; // the first place stays free
    void ResetSkillTrees();

private:
    int* RevealStorage(SkillTreeType type) const; // none: there is no room for it

    // By tree, a bit for each skill; skill 1 has the lowest. None: the window was never open.
    std::optional<std::array<int, static_cast<int>(SkillTreeType::Count)>> _revealed;
};
