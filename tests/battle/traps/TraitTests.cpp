// Every trait and every charm changes something that one can measure: the same fight is fought
// without and with it, and its records must differ.
#include "../BattleFixture.h"

#include "battle/control/PrefabManager.h"
#include "data/Creatures.h"
#include "data/traps/TrapData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <gtest/gtest.h>

namespace
{
using Record = std::vector<std::pair<std::string, double>>;

// What one fight is played with. Without traits and charm it is the plain trap; Traits[0] belongs
// to tier 1.
struct FoughtWith
{
    TrapType Trap;
    std::vector<int> Traits; // the index taken in each tier
    int Charm = -1;
};

// Two of them stand beside a way that all sorts of enemies take: first one after the other, some of
// them weak and some wounded, then a crowd. Two sturdy ones stop right before the traps.
Record Play(const FoughtWith& fight)
{
    // The profile is reset and the charm set before the traps are built. Then single enemies come
    // at even seconds up to 22, two standing ones at 20 and a crowd at 28. At 33 some die at once,
    // and the time up to 40 shows what follows from it.
    UserProfile::InitForTitle();
    UserProfile::UpgradeProfile()->SetActiveCharm(fight.Trap, fight.Charm);
    BattleFixture battle({"11111111111111", //
                          "A0000000000009", //
                          "10000000000001", //
                          "11111111111111"});
    const TrapData& data = *DataManager::GetTrapData(fight.Trap);
    GameManager& manager = battle.Rule();
    std::vector<Ref<Trap>> traps;
    for (int column : {6, 7})
    {
        // Kinds for walls go into the wall row below the way, the others onto the floor in row 2.
        const Cell cell = {column, data.InstallOnWall ? 3 : 2};
        Trap& trap = battle.Build(fight.Trap, cell, Facing::Down);
        // Tiers count from 1, the vector from 0. A refused trait is reported here, where its cause
        // can be seen, and not just as a missing change later.
        for (int tier = 1; tier <= static_cast<int>(fight.Traits.size()); ++tier)
            EXPECT_TRUE(trap.AddTrait(tier, fight.Traits[static_cast<std::size_t>(tier - 1)], 0));
        traps.emplace_back(&trap);
    }
    manager.StartBattle();

    constexpr UnitType Kinds[] = {UnitType::Peasant, UnitType::Warrior, UnitType::Priest};
    constexpr float LightBlow = 5;
    // The enemies grow with the trap, or one blow of a strong kind could kill them all and hide
    // what a trait adds. A BaseDamage of 50 gives 10; one of 5 or less gives 1.
    const float sturdiness = std::max(traps[0]->BaseDamage() / LightBlow, 1.0f);
    Record record;
    double distance = 0, health = 0, gold = manager.Gold();
    std::vector<Ref<Unit>> enemies;
    const auto spawn = [&](UnitType type, Cell cell, float strength) -> Unit& {
        Unit& unit = battle.Spawn(type, cell);
        unit.IncreaseMaxHP(strength * sturdiness);
        enemies.emplace_back(&unit);
        return unit;
    };
    for (int second = 0; second < 40; ++second)
    {
        if (second % 2 == 0 && second < 24)
        {
            // Second 6 gives 6 / 2 % 3 = 0, a peasant of strength 3 who starts with 0.4 of his
            // health. Second 8 gives 1, a warrior of strength 0.3 who is unhurt.
            Unit& unit = spawn(Kinds[second / 2 % 3], {2, 2}, second % 4 == 0 ? 0.3f : 3);
            if (second % 4 == 2)
                unit.SetHP(unit.MaxHP() * 0.4f);
        }
        if (second == 20)
            for (int column : {6, 7})
                spawn(UnitType::Peasant, {column, 2}, 4).SetState(Unit::UnitState::Idle);
        // Runs at 33 alone, after the crowd of 28 although it stands before it. By then 12 + 2 + 9
        // = 23 have come, and those with an even index die if they are still there, whatever the
        // traps have done.
        for (std::size_t i = 0; second == 33 && i < enemies.size(); i += 2)
            if (enemies[i]) // whoever holds him notices
                enemies[i]->Dead(UnitDeathReason::Skill);
        // Nine at once over columns 4 to 6 and rows 1 and 2: i = 5, for example, is a priest at
        // {6, 2}.
        if (second == 28)
            for (int i = 0; i < 9; ++i)
                spawn(Kinds[i % 3], {4 + i % 3, 1 + i % 2}, 2);
        battle.Wait(1);
        // Place and health are summed after each second, so whatever slows or wounds for a while
        // leaves a trace even if the fight ends alike.
        for (const Ref<Unit>& unit : enemies)
            if (unit)
            {
                distance += static_cast<double>(unit->Position().X + unit->Position().Y);
                health += static_cast<double>(unit->HP());
            }
    }
    for (TrapCommonStatKey key :
         {TrapCommonStatKey::Activation, TrapCommonStatKey::Kill, TrapCommonStatKey::Damage,
          TrapCommonStatKey::Summon, TrapCommonStatKey::Gold})
    {
        // Statistics are tenths, so the division brings back the real amounts. A trap that has
        // gone adds nothing.
        double sum = 0;
        for (const Ref<Trap>& trap : traps)
            if (trap)
                sum += static_cast<double>(trap->GetStat(key)) / 10;
        record.emplace_back(NameOf(key), sum);
    }
    record.emplace_back("Earned", static_cast<double>(manager.Gold()) - gold);
    record.emplace_back("Health", health);
    record.emplace_back("Way", distance);
    UserProfile::InitForTitle();
    return record;
}

void ExpectChange(const std::string& what, const Record& without, const Record& with)
{
    std::string changes;
    // Both records come from Play(), which writes its entries in a fixed order, so they are
    // compared by position. The limit of 0.01 is absolute, however large the value.
    for (std::size_t i = 0; i < with.size(); ++i)
        if (std::abs(with[i].second - without[i].second) > 0.01)
            changes += fmt::format("  {} {:.0f} > {:.0f}", with[i].first, without[i].second,
                                   with[i].second);
    std::cout << what << ":" << changes << "\n";
    EXPECT_NE(changes, "") << what << " changes nothing";
}
} // namespace

class Traits : public testing::TestWithParam<TrapType>
{};

TEST_P(Traits, ChangeSomethingThatCanBeMeasured)
{
    const TrapType type = GetParam();
    // The data and the template folder are needed here already, since the kind is looked up before
    // Play() makes the first battle.
    DataManager::Init();
    Template::SetFolders({Resources::Root() / "templates"});
    const TrapData* data = DataManager::GetTrapData(type);
    ASSERT_TRUE(data && PrefabManager::GetTrapPrefab(type));
    const Record plain = Play({type, {}});
    std::vector<int> before; // the first one of each lower tier
    Record without = plain;
    // For trait 2.1, before is {0} and taken is {0, 1}, and its record is compared with that of
    // {0}. The record of a tier's first trait becomes the base of the next tier without another
    // fight.
    for (const auto& [tier, traits] : data->Traits)
    {
        Record first;
        for (int index = 0; index < static_cast<int>(traits.size()); ++index)
        {
            std::vector<int> taken = before;
            taken.push_back(index);
            const Record with = Play({type, taken});
            ExpectChange(fmt::format("{} {}.{}", NameOf(type), tier, index), without, with);
            if (index == 0)
                first = with;
        }
        before.push_back(0);
        without = first;
    }
    for (int charm = 0; charm < static_cast<int>(data->CharmDatas.size()); ++charm)
    {
        // Some charms only help who has learnt something.
        const Record with = Play({type, {0}, charm}), bare = Play({type, {0}});
        // Both sides have learnt 1.0, so the charm is all that differs between them.
        ExpectChange(fmt::format("{} charm {}", NameOf(type), charm), bare, with);
    }
}

// Whose tricks need walls, crowds or time of their own: they are tried beside the kind, with a
// TraitTable or one by one. The last four learn nothing.
constexpr TrapType TriedElsewhere[] = {TrapType::Bolt,          TrapType::Push,
                                       TrapType::Barricade,     TrapType::Grind,
                                       TrapType::Spring,        TrapType::Tar,
                                       TrapType::Spin,          TrapType::Harvester,
                                       TrapType::Lightning,     TrapType::Axe,
                                       TrapType::Wind,          TrapType::Beam,
                                       TrapType::Arcane,        TrapType::Chakram,
                                       TrapType::Blackhole,     TrapType::Lure,
                                       TrapType::Spawner_Demon, TrapType::Spawner_Necromancer,
                                       TrapType::Teleporter,    TrapType::Shockwave,
                                       TrapType::Rocket,        TrapType::Bola,
                                       TrapType::Circuit_Wire,  TrapType::Circuit_Button,
                                       TrapType::Circuit_Delay, TrapType::DecorationBoulder};

// Each kind below Count that is not in the list becomes a test, so a new kind is tried without
// being named here. The last lambda makes the test names, for which gtest takes letters, digits
// and underscores.
INSTANTIATE_TEST_SUITE_P(AllTraps, Traits, testing::ValuesIn([] {
                             std::vector<TrapType> all;
                             for (int type = 0; type < static_cast<int>(TrapType::Count); ++type)
                                 if (std::find(std::begin(TriedElsewhere), std::end(TriedElsewhere),
                                               static_cast<TrapType>(type)) ==
                                     std::end(TriedElsewhere))
                                     all.push_back(static_cast<TrapType>(type));
                             return all;
                         }()),
                         [](const auto& info) { return std::string(NameOf(info.param)); });
