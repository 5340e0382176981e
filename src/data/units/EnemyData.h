// What is authored about a kind of creature, beside its template: what it is worth, how it grows,
// and what the rules of battles and waves ask of its kind.
#pragma once

#include "data/types/UnitTypes.h"

#include <string>
#include <vector>

class Fields;

struct StatBonusPerLevel
{
    float Health = 0, Damage = 0, Armor = 0, MoveSpeed = 0, AttackSpeed = 0, Weight = 0;
    int SpecialStat_Int = 0; // what these two mean, the kind decides
    float SpecialStat_Float = 0;

    // What somebody of this level has in addition to the template's numbers. The first has nothing.
    StatBonusPerLevel At(int level) const;

    static void Describe(Fields& field);
};

// The pins by which one finds a creature in a throng; Count: none. The last one lies on top.
ENUM(CrowdMark, Bomb, Drummer, Healer, Leader, Count);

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

    bool IsBoss() const { return Tier == 5; }
    bool IsLarge = false;           // a crowd parts for it
    bool IsFlying = false;          // its waves show their way over walls and pits
    bool IsHarmless = false;        // no battle waits for its end
    bool IsPlayersOwn = false;      // what is laid upon all kinds spares it
    bool ComesInNumbers = true;     // so there are more of it when more of all come
    bool HasOwnWaveRule = false;    // by which it joins waves that are made up
    bool SeeksBarricades = false;   // where no way is left, though it has no blow
    std::string FallSound = "fall"; // empty: it falls in silence
    CrowdMark Mark = CrowdMark::Count;

    static const EnemyData& Of(UnitType type); // one without any facts if nothing is known
    float ExpAt(int level) const;

    void NameAfter(UnitType type);
    static void Describe(Fields& field);
};
