#include "data/units/EnemyData.h"

#include "data/TextKeys.h"
#include "engine/core/Fields.h"

#include <algorithm>

void StatBonusPerLevel::Describe(Fields& field)
{
    field("Health", &StatBonusPerLevel::Health);
    field("Damage", &StatBonusPerLevel::Damage);
    field("Armor", &StatBonusPerLevel::Armor);
    field("MoveSpeed", &StatBonusPerLevel::MoveSpeed);
    field("AttackSpeed", &StatBonusPerLevel::AttackSpeed);
    field("Weight", &StatBonusPerLevel::Weight);
    field("SpecialStat_Int", &StatBonusPerLevel::SpecialStat_Int);
    field("SpecialStat_Float", &StatBonusPerLevel::SpecialStat_Float);
}

void EnemyData::Describe(Fields& field)
{
    field("index", &EnemyData::Index);
    field("name", &EnemyData::Name);
    field("gold", &EnemyData::Gold);
    field("exp", &EnemyData::Exp);
    field("desc", &EnemyData::Desc);
    field("desc2", &EnemyData::DescSpecial);
    field("dropRate", &EnemyData::DropRate);
    field("minimumDF", &EnemyData::MinimumDF);
    field("tier", &EnemyData::Tier);
    field("sortingOrderOffset", &EnemyData::SortingOrderOffset);
    field("statBonusPerLevel", &EnemyData::StatBonusPerLevel);
}

void EnemyData::NameAfter(UnitType type)
{
    const bool isUnnamed = Name == EnemyData().Name;
    if (isUnnamed && type == UnitType::Boss_Frog) // has a name for each of its sizes
        Name.resize(4);
    for (int look = 1; std::string & name : Name)
        FillIn(name, "@{0}_Name_{1}", type, look++);
    FillIn(Desc, "@{0}_Desc", type);
    FillIn(DescSpecial, "@{0}_Desc_Special", type);
}
