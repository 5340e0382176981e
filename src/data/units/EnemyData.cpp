/*
 * Fills in what is known about a kind of creature and works out how its worth and strength grow
 * with its level. EnemyData::Of finds the record of a kind through DataManager, and ExpAt and
 * StatBonusPerLevel::At then compute from it without changing it. The two Describe methods pair
 * each authored name with its member, and NameAfter derives text keys from the kind.
 */
#include "data/units/EnemyData.h"

#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/TextKeys.h"
#include "engine/core/Fields.h"

#include <algorithm>
#include <cmath>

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

// Level 3 with a Health bonus of 10 yields 20, as two levels lie above the first.
StatBonusPerLevel StatBonusPerLevel::At(int level) const
{
    const int levels = std::max(level - 1, 0);
    // A negative bonus counts as zero, so growth never weakens anybody. The generic lambda keeps
    // int and float members in their own types.
    const auto grown = [levels](auto bonus) {
        return std::max(bonus, decltype(bonus){}) * static_cast<decltype(bonus)>(levels);
    };
    return {grown(Health),      grown(Damage), grown(Armor),           grown(MoveSpeed),
            grown(AttackSpeed), grown(Weight), grown(SpecialStat_Int), grown(SpecialStat_Float)};
}

const EnemyData& EnemyData::Of(UnitType type)
{
    // One shared record stands in for every kind without data, so callers get a valid reference
    // and need no null check.
    static const EnemyData Unknown;
    const EnemyData* data = DataManager::GetEnemyData(type);
    return data ? *data : Unknown;
}

float EnemyData::ExpAt(int level) const
{
    // Level 1 and anything below it give the plain Exp.
    const auto levels = static_cast<float>(std::max(level - 1, 0));
    return std::nearbyint(static_cast<float>(Exp) *
                          (1 + GameConstants::EnemyXPMultiplierPerLevel * levels));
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
    field("isLarge", &EnemyData::IsLarge);
    field("isFlying", &EnemyData::IsFlying);
    field("isHarmless", &EnemyData::IsHarmless);
    field("isPlayersOwn", &EnemyData::IsPlayersOwn);
    field("comesInNumbers", &EnemyData::ComesInNumbers);
    field("hasOwnWaveRule", &EnemyData::HasOwnWaveRule);
    field("seeksBarricades", &EnemyData::SeeksBarricades);
    field("fallSound", &EnemyData::FallSound);
    field("mark", &EnemyData::Mark);
}

void EnemyData::NameAfter(UnitType type)
{
    // Must be asked before the loop below writes into the names. Authored names, however many,
    // keep their count.
    const bool isUnnamed = Name == EnemyData().Name;
    if (isUnnamed && type == UnitType::Boss_Frog) // has a name for each of its sizes
        Name.resize(4);
    // Looks are numbered from 1 by their place in the list, so reordering names changes their
    // keys.
    for (int look = 1; std::string & name : Name)
        FillIn(name, "@{0}_Name_{1}", type, look++);
    FillIn(Desc, "@{0}_Desc", type);
    FillIn(DescSpecial, "@{0}_Desc_Special", type);
}
