// Every relic must be worth choosing: each one is held in a run and in busy battles, and fails if
// nothing comes out differently than without it.
#include "../battle/BattleFixture.h"
#include "../battle/traps/TrapScene.h"

#include "battle/units/PortalGuards.h"
#include "data/Creatures.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/traps/TrapData.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "roguelike/RoguelikeOffers.h"
#include "roguelike/RoguelikeRewards.h"

#include <map>

namespace
{
using Measures = std::map<std::string, double>;

// Looked up anew on each call rather than kept, since BeginRun sets up the profile again for each
// measurement.
RoguelikeRun& Run() { return UserProfile::Instance()->Stage.Run; }

// Both sides of a comparison start here; an empty name gives the plain side. Whatever is set for
// both, such as the level or the second chance, cancels out in Differences.
void BeginRun(const std::string& relic)
{
    UserProfile::InitForTitle();
    UserProfile::Instance()->Game.SetEXP(DataManager::CalcLevelRequiredEXP(10, 0));
    Run().Begin("warden", 0);
    // With the same seeds both sides draw the same, so a difference comes from the relic and not
    // from luck.
    Run().StartSeed = Run().Seed = 99;
    Run().AddRelicItem("Common_SecondChance"); // some do something to the one before
    if (relic == "Uncommon_DazingPrism")       // it adds to another one
        Run().AddRelicItem("Uncommon_ShatteredMonocle");
    if (!relic.empty())
        Run().AddRelicItem(relic);
}

// What it means between battles.
Measures BetweenBattles(const std::string& relic)
{
    BeginRun(relic);
    UserProfile& player = *UserProfile::Instance();
    Measures sums;
    sums["lives"] = Run().Life;
    sums["fragments"] = player.Belongings().ShopGold;
    sums["belt"] = Run().DeckSize;
    sums["consumable"] = static_cast<double>(player.Stage.CurrentConsumableDeck().front());
    for (UnitType hero : {UnitType::Heroic_Necromancer, UnitType::Heroic_Fisherman})
        sums[std::string(NameOf(hero))] = player.Stage.IsHeroUnlocked(hero);
    const GameStats stats = GameStats::Compute(&player, DataManager::GetStageData("MillCrossing"));
    for (const auto& [type, more] : stats.AdditionalUnits)
        sums["visitors"] += more.Count;
    // Each round answers what is pending, clears a stage and then counts the relics offered as a
    // reward, so relics that work on a later stage get their turn too.
    for (int stage = 0; stage < 3; ++stage)
    {
        // A new RoguelikeOffers is made for each question, so it sees what the answer before has
        // changed. The first answer is always taken, and the loop ends once nothing more is asked.
        while (auto question = RoguelikeOffers(player).Next())
        {
            sums["questions"] += 1;
            question->Answer(0);
        }
        Run().ProcessStageClear(100, Run().Life, 0);
        sums["choice"] += static_cast<double>(
            RoguelikeRewards(player).Options(RoguelikeRewards::CheckType::Relic).size());
    }
    // The relic itself is taken off, so that merely holding it makes no difference: with nothing
    // else gained, 2 - 1 = 1 with it and 1 - 0 = 1 without. The count of rare ones below leaves it
    // out likewise.
    sums["relics"] = Run().RelicCount() - !relic.empty();
    for (const RelicItem& item : Run().RelicItems)
        sums["rare"] += item.RarityType() == RuneRarityType::Rare && item.Index() != relic;
    return sums;
}

// Who comes to the trap: a crowd, one at a time, or walkers who don't bear much.
enum class Visitors { Crowd, Single, Weak };

// Called at the start of each second, from 0 to 25, before the battle moves on.
void SendVisitors(BattleFixture& battle, Visitors who, int second)
{
    const auto standOn = [&](std::initializer_list<int> columns, UnitType type, float health) {
        for (int column : columns)
            Stand(battle, {column, 1}, type, health);
    };
    switch (who)
    {
    case Visitors::Crowd:
        // In seconds 4, 9, 14, 19 and 24 everybody dies before the next five take their places, so
        // relics that wait for deaths see many at once.
        for (const Ref<Unit>& unit : Units::All(SideType::Enemy)) // there is a coming and going
            if (unit && second % 5 == 4)
                unit->Dead(UnitDeathReason::Damage);
        return standOn({4, 6, 8, 9, 10}, second % 2 ? UnitType::Knight : UnitType::Peasant, 80);
    case Visitors::Single:
        // These two are the only ones sent, so what lasts long on one enemy can be seen without
        // others pushing in.
        if (second == 0)
            standOn({4, 9}, UnitType::Warrior_Veteran, 400);
        if (second == 2) // somebody has set fire to them
            for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
                unit->AddBuff({.Type = BuffType::Flame, .Duration = 20}, {});
        if (second == 13) // on their way again
            for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
                unit->SetPlace(unit->Position() + Vec2{0.64f, 0});
        return;
    case Visitors::Weak:
        // With 2 health even slight damage kills these, which lets small changes show as deaths.
        // They come every third second, and a knight walks in every second.
        if (second % 3 == 0)
            standOn({7, 8, 9, 10}, UnitType::Peasant, 2);
        battle.Spawn(UnitType::Knight, {7, 1});
    }
}

// All that relics wait for.
void LetThingsHappen(BattleFixture& battle, GameManager& manager, int second)
{
    // The death is declared with the portal as its reason, so what follows an arrival happens at a
    // known second and needs no walk to the end.
    const auto enterPortal = [&] {
        battle.Spawn(UnitType::Peasant, {13, 1}).Dead(UnitDeathReason::EnterPortal);
    };
    switch (second)
    {
    // Three times over, so that effects that build up with use can show as well as those of a
    // single use.
    case 3:
    case 7:
    case 11:
        for (int column : {2, 3, 12, 13})
            Traps::InstallConsumable(battle.At({column, 1}), ConsumableTrapType::Recall);
        manager.UseConsumable(0, battle.At({7, 1}));
        break;
    case 4:
    case 14:
        enterPortal();
        break;
    case 5: // among enemies
        manager.InstallTrap(battle.At({5, 1}), TrapType::Tar);
        for (int column : {1, 2, 3, 4})
            manager.InstallTrap(battle.At({column, 0}), TrapType::Dart, Facing::Up);
        break;
    // The streak is told of 60 deaths in a row though no unit dies, then the next wave is rushed.
    // The sums for enemies are not disturbed by the kills.
    case 6:
    case 9:
        for (int i = 0; i < 60; ++i)
            manager.KillStreak().OnUnitDead(UnitType::Peasant);
        manager.RushToWave();
        break;
    case 12:
        battle.Spawn(UnitType::Demon, {11, 1}).Dead(UnitDeathReason::Damage);
        break;
    case 15: // into the portal, by himself
        battle.Spawn(UnitType::Warrior, {11, 1});
        break;
    // Comes after all other events, because from here on the battle is measured with its life cut
    // to 1 and one more arrival at the portal.
    case 21:
        manager.SetLife(1);
        enterPortal();
        break;
    default:
        break;
    }
}

// Adds one snapshot to the running sums. InBattle calls it 26 * 10 = 260 times, so a lasting gain
// of 1 gold shows as 260, and even a brief effect leaves a trace in the total.
void Measure(const GameManager& manager, Measures& sums)
{
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        if (unit && !unit->IsDead())
        {
            sums["enemies"] += 1;
            sums["health"] += unit->HP();
            // Both coordinates go into one number: a shove of 1 along the lane adds 1, one across
            // it adds 3.
            sums["place"] += unit->Position().X + 3 * unit->Position().Y;
            sums["stunned"] += unit->IsStun();
            sums["pace"] += unit->MoveSpeed();
            sums["shields"] += unit->Shield();
            // Each state weighs its number plus one, so type 0 counts as well, and trading one
            // state for another changes the sum: type 0 adds 1, type 4 adds 5.
            for (int type = 0; type < static_cast<int>(BuffType::Count); ++type)
                sums["states"] += unit->HasBuff(static_cast<BuffType>(type)) * (type + 1);
        }
    Traps::ForEach([&](const Trap& trap) {
        sums["machines"] += 1;
        sums["damage"] += trap.ModifiedDamage();
        sums["force"] += trap.ModifiedForce();
        // The inverse, so that faster means more: a cooldown of 2 adds 0.5, one of 1 adds 1.
        sums["speed"] += 1 / trap.AdjustedCooldown();
        sums["souls"] += trap.EarnedShopGold();
        sums["shown"] += trap.GetTopPanelCooldownProgress(); // the health of a barricade
        if (trap.Data() && trap.Data()->GetTraitData(1, 0))
            sums["prices"] += manager.PriceOfTrait(trap, 1, 0);
    });
    // A status that is still to come counts in place of the present one.
    for (const RelicItem& item : Run().RelicItems)
        sums["kept"] += item.NextStatus.value_or(item.StatusValue);
    // Counts the moments in which the tile that InBattle marks as occupied by a spawner has become
    // free.
    sums["gathering"] += !Field::Instance()->GetTile(Cell{14, 1})->IsOccupiedBySpawner();
    sums["gold"] += manager.Gold();
    sums["lives"] += manager.Life();
    sums["friends"] += static_cast<double>(Units::All(SideType::Player).size());
    if (const auto* guards = PortalGuards::Instance())
        sums["guards"] += guards->Count();
    sums["wrath"] += manager.WrathLevel();
    sums["rush"] += manager.WaveRushGold();
    sums["barricades"] += manager.FreeTrapCount(TrapType::Barricade);
    sums["price of many"] += manager.PriceOf(TrapType::Spike, 30);
}

// Plays the same 26 seconds with or without the relic and returns the sums of all snapshots. Only
// the relic may differ between two calls that are compared; trap and visitors must be the same.
Measures InBattle(const std::string& relic, TrapType bound, Visitors who)
{
    BeginRun(relic);
    Run().Life = 12;
    // Row 1 is the lane where everybody stands and walks; rows 0 and 2 are the walls that hold the
    // darts and other wall traps.
    BattleFixture battle({"1111111111111111", "A000000000000009", "1111111111111111"});
    GameManager& manager = battle.RuleWaves(
        {{{0, UnitType::Peasant, 0}}, {{0, UnitType::Peasant, 0}}, {{0, UnitType::Peasant, 0}}},
        20);
    // Comes before the first trap is installed, so that money does not decide what gets built.
    manager.AddGold(5000, GoldChangeReason::Cheat);
    manager.StartBattle();
    manager.InstallTrap(battle.At({6, 0}), TrapType::Dart, Facing::Up);
    manager.InstallTrap(battle.At({4, 1}), TrapType::Spike);
    battle.Build(TrapType::Push, {10, 0}, Facing::Up);
    // A relic made for one trap needs that trap on the field, in column 9 where all kinds of
    // visitors pass or stand. A type without data builds nothing.
    if (const TrapData* trap = DataManager::GetTrapData(bound))
        battle
            .Build(bound, {9, trap->InstallOnWall ? 2 : 1},
                   trap->InstallOnWall ? Facing::Down : Facing::Right)
            .OnClickAction(battle.At({8, 1}).Position()); // where those whom it sends gather
    battle.At({14, 1}).OccupySpawnerCount = 1;
    battle.At({14, 1}).SetNearFinishPoint(true);

    Measures sums;
    // Visitors come first, so that the events of the same second already find them there; then ten
    // steps of 0.1 seconds are measured one by one.
    for (int second = 0; second < 26; ++second)
    {
        SendVisitors(battle, who, second);
        LetThingsHappen(battle, manager, second);
        for (int tenth = 0; tenth < 10; ++tenth)
        {
            battle.Wait(0.1f);
            Measure(manager, sums);
        }
    }
    return sums;
}

// Lists each changed value as "name before -> after"; an empty text means no difference. A name
// the plain side never noted counts as 0 there.
std::string Differences(const Measures& plain, const Measures& changed)
{
    std::string text;
    for (const auto& [name, value] : changed)
    {
        const auto found = plain.find(name);
        const double before = found == plain.end() ? 0 : found->second;
        // The tolerance grows with the values, which absorbs rounding in long sums: around 1000 it
        // is 0.01, so 1000.005 passes as equal and 1001 is told. Two zeros are equal.
        if (std::abs(value - before) > 0.00001 * std::max(std::abs(value), std::abs(before)))
            text += fmt::format(" {} {:.1f} -> {:.1f}", name, before, value);
    }
    return text;
}
} // namespace

TEST(Relics, AreAllWorthChoosing)
{
    DataManager::Init();
    const Measures between = BetweenBattles("");
    // Two runs without any relic must agree first, here and in battle; otherwise chance could pass
    // for the effect of a relic.
    EXPECT_EQ(Differences(between, BetweenBattles("")), "") << "chance alone makes no difference";
    EXPECT_EQ(Differences(InBattle("", TrapType::Axe, Visitors::Weak),
                          InBattle("", TrapType::Axe, Visitors::Weak)),
              "");
    for (const auto& [key, relic] : *RoguelikeDataManager::GetRelicItemDatas())
    {
        std::string differences = Differences(between, BetweenBattles(key));
        const TrapType trap = relic.IsRelicForSpecificTrap();
        // Battles are played only until something differs. The plain battle is played again each
        // time, because its trap depends on the relic in question.
        for (Visitors who : {Visitors::Crowd, Visitors::Single, Visitors::Weak})
            if (differences.empty())
                differences = Differences(InBattle("", trap, who), InBattle(key, trap, who));
        EXPECT_FALSE(differences.empty()) << key << " changes nothing";
        std::printf("%-32s%s\n", key.c_str(), differences.c_str());
    }
    UserProfile::InitForTitle();
}
