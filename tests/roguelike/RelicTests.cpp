// Every relic must be worth choosing: each one is held in a run and in a busy battle, and fails if
// nothing comes out differently than without it.
#include "../battle/BattleFixture.h"
#include "../battle/traps/TrapScene.h"

#include "data/roguelike/RoguelikeDataManager.h"
#include "data/traps/TrapData.h"
#include "profile/UserProfile.h"
#include "roguelike/RoguelikeOffers.h"
#include "roguelike/RoguelikeRewards.h"

#include <map>

namespace
{
using Measures = std::map<std::string, double>;

RoguelikeRun& Run() { return UserProfile::Instance()->Stage.Run; }

void BeginRun(const std::string& relic)
{
    UserProfile::InitForTitle();
    Run().InitRoguelikeMode("warden", 0);
    Run().RoguelikeStartSeed = Run().RoguelikeSeed = 99;
    const RelicItemData* data = RoguelikeDataManager::GetRelicItemData(relic);
    if (!data)
        return;
    Run().AddRelicItem(relic);
    if (relic == "Uncommon_DazingPrism") // it adds to another one
        Run().AddRelicItem("Uncommon_ShatteredMonocle");
}

// What it means between battles.
Measures BetweenBattles(const std::string& relic)
{
    BeginRun(relic);
    UserProfile& player = *UserProfile::Instance();
    Measures sums;
    sums["lives"] = Run().RoguelikeLife;
    sums["fragments"] = player.Belongings().ShopGold;
    sums["belt"] = Run().RoguelikeDeckSize;
    sums["traps"] = static_cast<double>(Run().RoguelikeTrapLevels.Size());
    sums["consumable"] = static_cast<double>(player.Stage.CurrentConsumableDeck().front());
    for (UnitType hero : {UnitType::Heroic_Necromancer, UnitType::Heroic_Fisherman})
        sums[std::string(NameOf(hero))] = player.Stage.IsHeroUnlocked(hero);
    for (int stage = 0; stage < 3; ++stage)
    {
        while (auto question = RoguelikeOffers(player).Next())
        {
            sums["questions"] += 1;
            question->Answer(0);
        }
        Run().ProcessRoguelikeStageClear(100, Run().RoguelikeLife, 0);
        sums["choice"] += static_cast<double>(
            RoguelikeRewards(player).Options(RoguelikeRewards::CheckType::Relic).size());
    }
    sums["relics"] = Run().RelicCount() - !relic.empty();
    return sums;
}

// A short battle in which everything happens that relics wait for, with the trap that one is for.
Measures InBattle(const std::string& relic, TrapType bound)
{
    BeginRun(relic);
    Run().RoguelikeLife = 12;
    BattleFixture battle({"1111111111111111", "A000000000000009", "0000000000000000",
                          "0000000000000000", "1111111111111111"});
    GameManager& manager = battle.RuleWaves(
        {{{0, UnitType::Peasant, 0}}, {{0, UnitType::Peasant, 0}}, {{0, UnitType::Peasant, 0}}}, 4);
    manager.AddGold(5000, GoldChangeReason::Cheat);
    manager.StartBattle();

    Measures sums;
    for (int second = 0; second < 20; ++second)
    {
        if (second == 0)
        {
            manager.InstallTrap(battle.At({6, 0}), TrapType::Dart, Facing::Up);
            manager.InstallTrap(battle.At({4, 2}), TrapType::Spike);
            manager.InstallTrap(battle.At({5, 2}), TrapType::Spike);
            if (bound != TrapType::Count)
            {
                const bool isOnWall = DataManager::GetTrapData(bound)->InstallOnWall;
                for (int column : {8, 10})
                    battle.Build(bound, {column, isOnWall ? 4 : 2},
                                 isOnWall ? Facing::Down : Facing::Right);
            }
        }
        if (second == 6 || second == 9)
            manager.RushToWave();
        if (second == 12)
            battle.Spawn(UnitType::Skeleton, {11, 1}).Dead(UnitDeathReason::Damage);
        if (second == 4 || second == 14 || second == 17)
        {
            manager.SetLife(second == 17 ? 1 : manager.Life());
            battle.Spawn(UnitType::Peasant, {13, 1}).Dead(UnitDeathReason::EnterPortal);
        }
        if (second == 3)
            manager.UseConsumable(0, battle.At({9, 3}));
        for (int column : {4, 8, 9, 10})
            Stand(battle, {column, 2}, second % 2 ? UnitType::Knight : UnitType::Peasant, 40);
        for (int tenth = 0; tenth < 10; ++tenth)
        {
            battle.Wait(0.1f);
            for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
                if (unit && !unit->IsDead())
                {
                    sums["enemies"] += 1;
                    sums["health"] += unit->HP();
                    sums["place"] += unit->Position().X + 3 * unit->Position().Y;
                    sums["stunned"] += unit->IsStun();
                    sums["pace"] += unit->MoveSpeed();
                }
            Traps::ForEach([&](const Trap& trap) {
                sums["machines"] += 1;
                sums["damage"] += trap.ModifiedDamage();
                sums["force"] += trap.ModifiedForce();
                sums["speed"] += 1 / trap.AdjustedCooldown();
                if (trap.Data() && trap.Data()->GetTraitData(1, 0))
                    sums["prices"] += manager.PriceOfTrait(trap, 1, 0);
            });
            sums["gold"] += manager.Gold();
            sums["lives"] += manager.Life();
            sums["friends"] += static_cast<double>(Units::All(SideType::Player).size());
            sums["wrath"] += manager.WrathLevel();
            sums["rush"] += manager.WaveRushGold();
            sums["barricades"] += manager.FreeTrapCount(TrapType::Barricade);
            sums["price"] += manager.PriceOf(TrapType::Spike);
        }
    }
    sums["found"] = manager.Record.ShopGoldFound;
    return sums;
}

std::string Differences(const Measures& plain, const Measures& changed)
{
    std::string text;
    for (const auto& [name, value] : changed)
        if (const double before = plain.at(name);
            std::abs(value - before) > 0.005 * std::max({std::abs(value), std::abs(before), 0.1}))
            text += fmt::format(" {} {:.0f} -> {:.0f}", name, before, value);
    return text;
}
} // namespace

TEST(Relics, AreAllWorthChoosing)
{
    DataManager::Init();
    const Measures between = BetweenBattles("");
    for (const auto& [key, relic] : *RoguelikeDataManager::GetRelicItemDatas())
    {
        std::string differences = Differences(between, BetweenBattles(key));
        if (differences.empty())
        {
            const TrapType trap = relic.IsRelicForSpecificTrap();
            differences = Differences(InBattle("", trap), InBattle(key, trap));
        }
        EXPECT_FALSE(differences.empty()) << key << " changes nothing";
        std::printf("%-32s%s\n", key.c_str(), differences.c_str());
    }
    UserProfile::InitForTitle();
}
