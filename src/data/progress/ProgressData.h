// The smaller records of progress: upgrades without end, achievements and tips.
#pragma once

#include "data/types/ProgressTypes.h"

#include <string>

class Fields;

struct ScalableUpgradeData
{
    std::string Name, Icon, Desc;
    int IntValue = 0; // a level
    float FloatValue = 0;

    static int GetPrice(int level) { return level; } // gems

    void NameAfter(ScalableUpgradeType type);
    static void Describe(Fields& field);
};

struct AchievementData
{
    std::string Name, Desc, IconName, CodeName;
    bool IsIngameAchievement = false; // can be earned in a battle
    bool IsHidden = false;
    bool BreezeRuneIncompatible = false;
    bool Valid = false; // listed

    void NameAfter(AchievementType type);
    static void Describe(Fields& field);
};

struct TipData
{
    std::string Text;
    bool VisibleOnMobile = false, VisibleOnPC = false;

    static void Describe(Fields& field);
};
