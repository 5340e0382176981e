// What is authored about a kind of creature, beside its template: what it is worth, and how it
// grows.
#pragma once

#include "data/UnitTypes.h"

#include <string>
#include <vector>

class Fields;

struct StatBonusPerLevel
{
    float Health = 0, Damage = 0, Armor = 0, MoveSpeed = 0, AttackSpeed = 0, Weight = 0;
    int SpecialStat_Int = 0; // what these two mean, the kind decides
    float SpecialStat_Float = 0;

    static void Describe(Fields& field);
};

struct EnemyData
{
    int Index = 0;
    std::vector<std::string> Name = {"", ""}; // a key for each look
    int Gold = 0, Exp = 0;
    std::string Desc, DescSpecial;
    float DropRate = 1;
    float MinimumDF = 1; // the difficulty factor from which it comes
    int Tier = 0;
    int SortingOrderOffset = 0;
    ::StatBonusPerLevel StatBonusPerLevel;

    void NameAfter(UnitType type);
    static void Describe(Fields& field);
};
