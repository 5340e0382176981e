// What runes and sigils say in numbers is what they do in a battle.
#include "../../battle/traps/TrapScene.h"

#include "battle/control/economy/BattleEconomy.h"
#include "battle/traps/consumables/ConsumableSkill.h"
#include "battle/traps/floor/Trap_Barricade.h"
#include "data/Creatures.h"
#include "data/progress/DifficultyData.h"
#include "data/progress/SigilData.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "data/world/WorldMapBuildingData.h"
#include "engine/physics/Body.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/tooltips/texts/StatTexts.h"

#include <regex>

namespace
{
using enum DifficultyType;

// Goes through the text from left to right, so a figure's place in the result is its place in the
// text, counted from zero. A hyphen right before a digit is taken for a minus sign, and a comma
// ends a number: "20,000" gives 20 and 0. A text without digits gives an empty list.
std::vector<float> NumbersIn(const std::string& text)
{
    const std::regex number("-?\\d+(\\.\\d+)?");
    std::vector<float> numbers;
    for (std::sregex_iterator found(text.begin(), text.end(), number), end; found != end; ++found)
        numbers.push_back(std::stof(found->str()));
    return numbers;
}

// What is looked at, in a battle of its own.
using Measurement = std::function<float(BattleFixture&)>;

Measurement OfEnemy(std::function<float(Unit&)> look, UnitType type = UnitType::Peasant)
{
    // Look and type are copied into the closure because it is kept in tables after this call has
    // returned. The unit gets a tenth of a second of battle before it is looked at.
    return [=](BattleFixture& battle) {
        Unit& unit = battle.Spawn(type, {2, 1});
        battle.Wait(0.1f);
        return look(unit);
    };
}
// Who rules a battle reckons anew what counts in it; here it is the rune alone.
GameManager& Rule(BattleFixture& battle, std::vector<SpawnData> wave = {})
{
    // Copied before the manager takes over and put back afterwards, otherwise the values given to
    // Promise::Try would be lost to the manager's own reckoning.
    GameStats stats = Battle::Stats();
    GameManager& manager = battle.Rule(std::move(wave));
    Battle::SetStats(std::move(stats));
    return manager;
}
Measurement OfTrap(TrapType type, std::function<float(Trap&)> look)
{
    // The trap's data is looked up inside the closure, not in OfTrap itself, because the tables
    // below are built before a test has called DataManager::Init. The fixed price of 1000 gives
    // measurements of money the same ground each time.
    return [=](BattleFixture& battle) {
        Rule(battle).StartBattle();
        const bool isOnWall = DataManager::GetTrapData(type)->InstallOnWall;
        return look(
            *Traps::Install(battle.At({3, isOnWall ? 2 : 1}), type, Facing::Down, {.Price = 1000}));
    };
}

// Turns a time into a rate, so that faster is more. If the reload falls from 2 seconds to 1.6, the
// pace goes from 0.5 to 0.625, which is 25 percent more although the time is 20 percent less.
float Pace(Trap& trap) { return 1 / trap.ReloadTime(); }
// Casting to a reference throws std::bad_cast for a trap of another kind, so this goes with
// TrapType::Barricade.
float Durability(Trap& trap) { return dynamic_cast<Trap_Barricade&>(trap).GetMaxHP(); }
float Health(Unit& unit) { return unit.MaxHP(); }
float Speed(Unit& unit) { return unit.MoveSpeed(); }
// Works on the statistics that Try has set; the unnamed parameter is there to fit Measurement.
float Lives(BattleFixture&)
{
    return static_cast<float>(BattleEconomy::Life(Battle::Stats(), nullptr));
}
// The blow is huge so that a limit to the loss by a single blow shows itself. A unit that goes
// from 100 to 70 gives 0.3, which Told::ExactShare turns into 30 percent.
float LossByOneBlow(Unit& unit)
{
    const float before = unit.HP();
    unit.Damage({.Damage = 1e6f, .Type = AttackType::Magic});
    return (before - unit.HP()) / before;
}
float RecoveryInASecond(BattleFixture& battle)
{
    Unit& unit = battle.Spawn(UnitType::Warrior, {2, 1});
    // Half the health is taken away first, since a unit at full health has no room to recover. The
    // gain is divided by the maximum, not by what was left: 4 points regained out of 200 are 0.02.
    unit.SetHP(unit.MaxHP() / 2);
    const float before = unit.HP();
    battle.Wait(1);
    return (unit.HP() - before) / unit.MaxHP();
}
float WavesPerSecond(BattleFixture& battle)
{
    // Ten units at an interval give the wave a length to measure. The reciprocal makes a shorter
    // wave the greater number.
    SpawnData one;
    one.Type = UnitType::Peasant;
    one.Count = 10;
    one.Interval = 1;
    Rule(battle, {one});
    return 1 / SpawnManager::Instance()->WaveLength(0);
}
float RechargeTime(BattleFixture&)
{
    // The skill is made after Try has set the statistics, and its time is read after one short
    // step. The plain and the changed measurement take the same steps, so what that step takes off
    // hardly counts in their ratio.
    ConsumableSkill skill(ConsumableTrapType::Frost, 0);
    skill.Refresh();
    skill.Use();
    skill.Update(0.01f);
    return skill.RemainingTime();
}

// How the told figure follows from the measurement without the values and the one with them. The
// shares are percentages: from 200 to 250 is MoreShare 25, from 200 to 150 is LessShare 25.
// Exactly and ExactShare leave the plain measurement out.
enum class Told { MoreShare, LessShare, More, Less, Exactly, ExactShare };

// Ties one figure of a text to one measurement. Number counts from zero in the order of NumbersIn,
// so {1, Told::LessShare, OfEnemy(Speed)} reads the second figure as the percentage of speed that
// enemies lose.
struct Promise
{
    std::size_t Number; // of those in the text
    Told How;
    Measurement Of;

    float Try(const StatMap& values) const
    {
        FieldData level = LevelOf({"11111111", "A0000009", "11111111"});
        level.EnemyBaseLevel = 1;
        BattleFixture battle(std::move(level));
        GameStats stats;
        stats.Add(values);
        // Set once the battle is there and before Of spawns or installs something, so that units
        // and traps come into being under these values. An empty map gives the plain measurement.
        Battle::SetStats(stats);
        return Of(battle);
    }

    void ExpectKept(const std::string& text, float plain, const StatMap& values) const
    {
        const std::vector<float> numbers = NumbersIn(text);
        // Leaves this function when the text has too few figures, before the index below could run
        // past the end. The calling test goes on with its next promise.
        ASSERT_LT(Number, numbers.size()) << text;
        const float told = numbers[Number], now = Try(values);
        const float is = How == Told::MoreShare    ? 100 * (now / plain - 1)
                         : How == Told::LessShare  ? 100 * (1 - now / plain)
                         : How == Told::More       ? now - plain
                         : How == Told::Less       ? plain - now
                         : How == Told::ExactShare ? 100 * now
                                                   : now;
        // Leaves room for rounding, 0.05 and 3 percent of the figure: a told 20 allows 19.35 to
        // 20.65. The text has to give its figure without a minus sign, as a told -2 would make the
        // tolerance negative.
        EXPECT_NEAR(is, told, 0.05f + 0.03f * told) << text;
    }
};

// A rune has a line for each of its figures that is measured. Stampede's line begins at 1, so its
// first figure is left unchecked, and a rune without a line is not measured at all.
const std::pair<DifficultyType, Promise> OfRunes[] = {
    {Breeze, {0, Told::LessShare, OfEnemy(Health)}},
    {Breeze, {1, Told::LessShare, OfEnemy(Speed)}},
    {Breeze, {2, Told::More, Lives}},
    {Blood, {0, Told::ExactShare, RecoveryInASecond}},
    {Scythe, {0, Told::MoreShare, OfEnemy([](Unit& unit) {
                  return unit.GetDamage(AttackType::Physical);
              })}},
    {Scythe, {1, Told::MoreShare, OfEnemy([](Unit& unit) {
                  // The reciprocal of the cooldown is the rate of attacks. The unit needs at least
                  // one basic skill, as front() of an empty list is undefined.
                  return 1 / unit.Skills().Basic.front().Cooldown;
              })}},
    {Fort, {0, Told::MoreShare, OfEnemy(Health)}},
    {Anchor, {0, Told::MoreShare, OfEnemy([](Unit& unit) { return unit.GetBody().Mass(); })}},
    {Nil, {0, Told::MoreShare, RechargeTime}},
    {Nil, {1, Told::LessShare, OfTrap(TrapType::Dart, Pace)}},
    {Shell, {0, Told::More, OfEnemy([](Unit& unit) { return static_cast<float>(unit.Shield()); })}},
    {Vine,
     {0, Told::MoreShare,
      OfTrap(TrapType::Dart,
             [](Trap& trap) {
                 return static_cast<float>(GameManager::Instance()->PriceOfTrait(trap, 1, 0));
             })}},
    {Chase, {0, Told::MoreShare, OfEnemy(Speed)}},
    {Helm, {0, Told::More, OfEnemy([](Unit& unit) { return unit.ModifiedArmor(); })}},
    {Veil, {0, Told::ExactShare, OfEnemy(LossByOneBlow)}},
    {Temper, {0, Told::More, OfEnemy([](Unit& unit) {
                  // The hit comes before the look, since this armour is measured on a unit that
                  // has been struck.
                  unit.Damage({.Damage = 1, .Type = AttackType::Magic});
                  return unit.ModifiedArmor();
              })}},
    {Enigma, {0, Told::More, OfEnemy([](Unit& unit) { return static_cast<float>(unit.Level()); })}},
    {Enigma, {1, Told::Exactly, Lives}},
    {Frenzy, {0, Told::MoreShare, OfEnemy([](Unit& unit) {
                  return 1 / unit.Skills().Basic.front().Cooldown;
              })}},
    {Tower, {0, Told::LessShare, OfTrap(TrapType::Barricade, Durability)}},
    {Rust,
     {0, Told::Less,
      OfTrap(TrapType::Dart, [](Trap& trap) { return static_cast<float>(trap.SellPrice()); })}},
    {Gale,
     {0, Told::LessShare, OfTrap(TrapType::Push, [](Trap& trap) { return trap.ModifiedForce(); })}},
    {Sacrifice, {0, Told::LessShare, Lives}},
    {Stampede, {1, Told::MoreShare, OfEnemy(Speed)}},
    {Pressure, {0, Told::MoreShare, WavesPerSecond}},
    {Berserk, {0, Told::MoreShare, OfEnemy([](Unit& unit) {
                   // Speed is read after a hit here, unlike for Chase and Stampede, which measure
                   // an enemy that nobody has touched.
                   unit.Damage({.Damage = 1, .Type = AttackType::Magic});
                   return unit.MoveSpeed();
               })}},
    {Death, {0, Told::MoreShare, OfEnemy(Health)}},
    {Death, {1, Told::LessShare, Lives}},
};

// Names are the keys for GetSigilData. Duo measures the reciprocal of the recharge time where Nil
// measures the time itself: going from 10 seconds to 8 is 25 percent faster but 20 percent
// shorter.
const std::pair<std::string_view, Promise> OfSigils[] = {
    {"Candle", {0, Told::More, Lives}},
    {"Mort",
     {1, Told::MoreShare,
      [](BattleFixture& battle) {
          return battle.Spawn(UnitType::Skeleton, {2, 1}).MaxHP();
      }}},
    {"Reach",
     {0, Told::MoreShare,
      OfTrap(TrapType::Arcane, [](Trap& trap) { return trap.Range().Hit.Max.X - TileSize / 2; })}},
    {"Brute",
     {0, Told::MoreShare, OfTrap(TrapType::Push, [](Trap& trap) { return trap.ModifiedForce(); })}},
    {"Grave", {1, Told::MoreShare, OfTrap(TrapType::Barricade, Durability)}},
    {"Surge", {0, Told::MoreShare, OfTrap(TrapType::Dart, Pace)}},
    {"Duo", {0, Told::MoreShare, [](BattleFixture& battle) { return 1 / RechargeTime(battle); }}},
    {"Mono", {0, Told::MoreShare, OfTrap(TrapType::Dart, Pace)}},
    {"Rage",
     {0, Told::MoreShare,
      OfTrap(TrapType::Dart, [](Trap& trap) { return trap.ModifiedDamage(); })}},
};
} // namespace

TEST(Runes, DoWhatTheySay)
{
    DataManager::Init();
    TextManager::Init();
    for (const auto& [type, promise] : OfRunes)
    {
        const DifficultyData& rune = *DataManager::GetDifficultyData(type);
        // Measured once for a promise, as the battle without values is the same whatever the
        // rune's level.
        const float plain = promise.Try({});
        // Levels count from one and LevelValues from zero, so the text of level 3 is held against
        // LevelValues[2].
        for (int level = 1; level <= rune.MaxLevel(); ++level)
            promise.ExpectKept(StatTexts::GetDifficultyRuneDesc(rune, level), plain,
                               rune.LevelValues[static_cast<std::size_t>(level - 1)]);
    }
}

// What hastens and delays consumables adds to the pace of their owner's level.
TEST(Consumables, ComeBackAsTheirTextsSayWhateverTheLevel)
{
    DataManager::Init();
    TextManager::Init();
    UserProfile::InitForTitle();
    const DifficultyData& nil = *DataManager::GetDifficultyData(Nil);
    for (const std::int64_t experience : {std::int64_t{0}, std::int64_t{1'000'000'000}})
    {
        UserProfile::GameProfile()->SetEXP(experience);
        const Promise longer = {0, Told::MoreShare, RechargeTime},
                      sooner = {0, Told::LessShare, RechargeTime};
        // The plain time is measured anew for each experience, since the owner's level has a part
        // in it as well.
        longer.ExpectKept(StatTexts::GetDifficultyRuneDesc(nil, nil.MaxLevel()), longer.Try({}),
                          nil.LevelValues.back());
        StatMap preparation;
        preparation["ConsumableCooldownMultiplier"] = -0.5f;
        // Colour codes are cut out before NumbersIn sees them, as their digits would be taken for
        // figures: ^C9FE56EFF alone would give 9 and 56.
        const std::string told = std::regex_replace(
            StatTexts::GameStatValueToString("GameStats", "ConsumableCooldownMultiplier", -0.5f),
            std::regex("\\^C[0-9A-F]{8}"), "");
        sooner.ExpectKept(told, sooner.Try({}), preparation);
    }
    // The profile is shared, so it begins anew here lest the experience set above reach tests that
    // run later.
    UserProfile::InitForTitle();
}

// Before a stage is won for the first time, one can't stay there for ever.
TEST(Runes, SayWhenInfinityHasToWait)
{
    TextManager::Init();
    const std::string ready = StatTexts::GetDifficultyRuneDesc(Infinity, 1, false),
                      later = StatTexts::GetDifficultyRuneDesc(Infinity, 1, true);
    // The warning is added at the end and leaves the usual text as it was.
    EXPECT_TRUE(later.starts_with(ready));
    EXPECT_GT(later.size(), ready.size());
    // An '@' begins a text key, so one that is left over means a key that found no text.
    EXPECT_EQ(later.find('@'), std::string::npos) << later;
}

TEST(Runes, LeaveOutWhatTheyDoNotDoYet)
{
    TextManager::Init();
    // The whole list is compared, so a figure too many fails as well as a wrong one. Temper gains
    // its second figure at level 2.
    EXPECT_EQ(NumbersIn(StatTexts::GetDifficultyRuneDesc(Temper, 1)), std::vector<float>{1});
    EXPECT_EQ(NumbersIn(StatTexts::GetDifficultyRuneDesc(Temper, 2)), (std::vector<float>{1, 2}));
    EXPECT_EQ(NumbersIn(StatTexts::GetDifficultyRuneDesc(Hoard, 1)), std::vector<float>{1});
}

TEST(Buildings, TellTheirNumbers)
{
    DataManager::Init();
    TextManager::Init();
    const auto numbers = [](WorldMapBuildingType type, bool isDetailed) {
        return NumbersIn(
            StatTexts::GetBuildingDesc(*DataManager::GetWorldMapBuildingData(type), isDetailed));
    };
    using enum WorldMapBuildingType;
    EXPECT_EQ(numbers(GoldMine, false), std::vector<float>{150});
    EXPECT_EQ(numbers(Treasury, false), std::vector<float>{1}); // with each wave
    EXPECT_EQ(numbers(Library, true), (std::vector<float>{3, 0.5f}));
    EXPECT_EQ(numbers(Armory, true), (std::vector<float>{2, 1, 2}));
}

TEST(Sigils, SellWithoutLossAfterAscensionsAsWell)
{
    DataManager::Init();
    // A copy, so that the penalty added below does not change the sigil's data for other tests.
    StatMap values = DataManager::GetSigilData("Shift")->Values;
    constexpr int DearerSales = 4; // an ascension
    values["RefundPenaltyMultiplier"] +=
        *BattleEconomy::AscensionStats(DearerSales).Find("RefundPenaltyMultiplier");
    const auto loss = [](Trap& trap) {
        return static_cast<float>(trap.SpentGold() - trap.SellPrice());
    };
    // Only Try is called on this promise, so its number and its way of telling play no part.
    const Promise promise = {0, Told::Exactly, OfTrap(TrapType::Dart, loss)};
    // There must be a loss without the sigil, or the zero below would prove nothing.
    EXPECT_GT(promise.Try({}), 0);
    EXPECT_EQ(promise.Try(values), 0);
}

TEST(Sigils, DoWhatTheySay)
{
    DataManager::Init();
    TextManager::Init();
    for (const auto& [name, promise] : OfSigils)
    {
        // A sigil has one set of values where a rune has one for each level, so a single
        // comparison with the plain battle is enough.
        const SigilData& sigil = *DataManager::GetSigilData(name);
        promise.ExpectKept(TextManager::GetText(sigil.Desc()), promise.Try({}), sigil.Values);
    }
}
