// Three trees of skills, bought with skill points. Stored slots have them, and battles count them.
#pragma once

#include "data/types/ProgressTypes.h"
#include "engine/core/OrderedMap.h"
#include "profile/parts/ProfilePart.h"

#include <array>
#include <optional>
#include <vector>

class SkillTrees : public ProfilePart
{
public:
    OrderedMap<SkillTreeType, std::vector<int>> SkillMasteryLevel; // by skill, from 1

    SkillTrees() { ResetSkillTrees(); }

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

protected:
    static constexpr std::size_t LevelsPerTree = 12; // the first place stays free
    void ResetSkillTrees();

private:
    int* RevealStorage(SkillTreeType type) const; // none: there is no room for it

    // By tree, a bit for each skill; skill 1 has the lowest. None: the window was never open.
    std::optional<std::array<int, static_cast<int>(SkillTreeType::Count)>> _revealed;
};
