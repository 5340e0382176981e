// The skills that are bought with points: those of the three trees, of conquerors and of heroes.
#pragma once

#include "data/types/ProgressTypes.h"
#include "data/types/StatTypes.h"

#include <vector>

class Fields;

constexpr int SkillPointsPerTier = 5; // spent in the same tree before the next tier opens

struct SkillData
{
    SkillTreeType TreeType = SkillTreeType::Brute;
    std::string Name, Description;
    SkillType PrerequisiteSkillType1 = SkillType::None, PrerequisiteSkillType2 = SkillType::None;
    int MaxLevel = 0;
    int Value1 = 0, Value1IncrementPerLevel = 0;
    int Value2 = 0, Value2IncrementPerLevel = 0;
    int Tier = 0;

    static int GetPrice(int /*level*/) { return 1; }
    int GetRequiredTreeSkillPoints() const { return Tier * SkillPointsPerTier; }

    static void Describe(Fields& field);
};

struct ConquerorSkillData
{
    std::string SkillType;
    std::string Icon;
    int MaxLevel = 0; // 0: there is no last one
    StatMap Values;   // at level 1
    StatMap ValueIncrementPerLevel;
    bool IsForRuns = true; // it does something there

    bool HasLevelLimit() const { return MaxLevel > 0; }
    std::string Name() const;
    std::string Desc() const;
    StatMap GetValuesForLevel(int level) const;

    // Swiftness grows by less the further it goes.
    static float CalcSwiftnessTrapRearmSpeedMultiplier(int level);

    static void Describe(Fields& field);
};

struct HeroSkillData
{
    std::string SkillId, SkillKey; // "Familiar_Chain", "Chain"
    HeroSkillOwnerType OwnerType = HeroSkillOwnerType::Count;
    std::string Name, Description, Icon;
    int Tier = 0, Order = 0;
    std::string Prerequisite1, Prerequisite2;
    int MaxLevel = 0;
    int BaseCost = 0;
    float CostIncrement = 0; // a factor for each level
    int Value1 = 0, Value1IncrementPerLevel = 0;
    int Value2 = 0, Value2IncrementPerLevel = 0;

    int GetPrice(int level) const; // steps of 5
    int GetRequiredTreeSkillPoints() const { return Tier * SkillPointsPerTier; }
    int GetValue1(int level) const;
    int GetValue2(int level) const;
    std::vector<std::string> Prerequisites() const;

    void NameAfter(const std::string& skillId);
    static std::string ParseHeroSkillKey(std::string_view skillId, HeroSkillOwnerType ownerType);
    static void Describe(Fields& field);
};

// What a hero's skill does at the level that the player has learnt; 0 for one that is not learnt.
namespace HeroSkillEffectResolver
{
int GetValue1(std::string_view skillId, int learntLevel);
int GetValue2(std::string_view skillId, int learntLevel);
} // namespace HeroSkillEffectResolver
