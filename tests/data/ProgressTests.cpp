/*
 * Checks what a player has earned: relics on offer, runes, skills, unlock conditions, and the stat
 * keys and formulas behind them. Conditions ask a PlayerProgress, for which Somebody answers from
 * plain fields that a test sets. Saved items are read in tolerant mode and matched with their
 * records in the catalog, so those tests use the Catalog fixture. The others build their tables by
 * hand, and the last one reads the kill streak tables themselves.
 */
#include "TablesInUse.h"
#include "data/GameConstants.h"
#include "data/SavedValues.h"
#include "data/Tables.h"
#include "data/progress/KillStreakData.h"
#include "data/progress/RuneItem.h"
#include "data/progress/SkillData.h"
#include "data/roguelike/RelicItem.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "engine/core/Contains.h"
#include "engine/core/Fields.h"

namespace
{
// A player of whom only what a test names is known.
struct Somebody : PlayerProgress
{
    std::vector<TrapType> Deck;
    // Runs answers for both completed runs and runs won with a trap, and Kills for every unit, so
    // one field can meet several conditions at once.
    int Runs = 0, Kills = 0, Level_ = 1;
    std::string Kit, Stage;
    OrderedMap<DifficultyType, int> Runes;

    int Level() const override { return Level_; }
    bool IsInDeck(TrapType trap) const override { return Contains(Deck, trap); }
    int RunsWonWith(TrapType) const override { return Runs; }
    int RunsCompleted() const override { return Runs; }
    // The comparison turns into 1 or 0 runs; more than one can't be told.
    int RunsWonWithKit(std::string_view kit) const override { return kit == Kit; }
    std::int64_t KillsOf(UnitType) const override { return Kills; }
    bool HasClearedStage(std::string_view stage) const override { return stage == Stage; }
    std::optional<int> RuneMaxLevel(DifficultyType rune) const override
    {
        // Find gives null for a rune the player doesn't have. That is passed on as no value, which
        // is not the same as level 0.
        const int* level = Runes.Find(rune);
        return level ? std::optional(*level) : std::nullopt;
    }
    std::optional<std::int64_t> Statistic(std::string_view owner,
                                          std::string_view key) const override
    {
        // Only the kills of Spike are known. For anything else there is no value, so a condition
        // can tell an unknown statistic from one that is zero.
        return owner == "Spike" && key == "Kill" ? std::optional(Kills) : std::nullopt;
    }
};
} // namespace

TEST(Relics, AreOfferedToThoseWhoMeetTheirConditions)
{
    const auto spikes = [](std::string requirement) {
        RelicItemData relic;
        relic.Requirements = {std::move(requirement)};
        return relic;
    };
    Somebody beginner, master;
    master.Deck = {TrapType::Spike};
    master.Runs = 3;
    master.Kit = "K";
    master.Kills = 10;

    const struct
    {
        const char* Requirement;
        bool IsObtainable, IsShown; // to the beginner
        // Rows that leave this out expect Count, meaning that the relic is bound to no trap. Only
        // "Spike:3" and "Spike:0" bind it, since both have a number after the colon. The beginner
        // lacks Spike in the deck and so can't get either, but "Spike:0" is shown, as no won runs
        // are asked for. A requirement of an unknown kind, such as "cheese:4", holds nobody back.
        TrapType For = TrapType::Count;
    } Cases[] = {{"Spike:3", false, false, TrapType::Spike},
                 {"Spike:0", false, true, TrapType::Spike},
                 {"Spike", false, true},
                 {"Spike:x", false, true},
                 {"Golem:10", false, false},
                 {"roguelikeRunsCompleted:3", false, false},
                 {"clearWithKit:K:1", false, false},
                 {"cheese:4", true, true}};
    for (const auto& [requirement, isObtainable, isShown, trap] : Cases)
    {
        const RelicItemData relic = spikes(requirement);
        EXPECT_EQ(relic.IsObtainable(beginner), isObtainable) << requirement;
        EXPECT_EQ(relic.IsCollectionShow(beginner), isShown) << requirement;
        EXPECT_EQ(relic.IsRelicForSpecificTrap(), trap) << requirement;
        // The master has exactly what the rows ask for, 3 runs, 10 kills and one run with the kit,
        // so reaching a number is enough.
        EXPECT_TRUE(relic.IsObtainable(master)) << requirement;
    }
}

TEST_F(Catalog, ReadsHeldRelicsThatNoLongerExist)
{
    // The first relic is in the catalog, the second brings its own data and the third has neither.
    // Only the third is dropped, which leaves two in their saved order.
    const JsonDocument saved(R"([
        {"Index": "Rare_QuietHorn", "Level": 9, "StatusValue": 2, "Disabled": true},
        {"Index": "Old_Boot", "Data": {"index": "Old_Boot", "values": [{}, {"HP": 1}]}, "Level": 1},
        {"Index": "Old_Sock"}])");
    Reading reading("save", Reading::Mode::Tolerant);
    std::vector<RelicItem> relics;
    Read(saved.Root(), relics, reading);

    // ASSERT, because the lines below index into the list.
    ASSERT_EQ(relics.size(), 2u);
    EXPECT_EQ(relics[0].Level, 0); // it has one level
    EXPECT_TRUE(relics[0].Disabled);
    // Level counts from 0, so level 1 picks the second entry of "values", the one with HP.
    EXPECT_EQ(*relics[1].Values()->Find("HP"), 1);

    JsonWriter json;
    Write(relics[0], json);
    // The save had no icon; it is added from the relic's record when the relic is written.
    EXPECT_NE(json.Written().find(R"("Icon":"relic_Rare_QuietHorn")"), std::string::npos);
}

TEST_F(Catalog, TellsForWhichTrapARelicIs)
{
    EXPECT_EQ(RoguelikeDataManager::GetRelicItemData("Rare_QuietHorn")->DescDetailed(),
              "@Relic_Rare_QuietHorn_Desc");
    const auto bound =
        RoguelikeDataManager::GetRelicItemData("Common_PerforatingTip")->DescDetailed();
    // A relic bound to a trap has more in front of its description: the text opens with one colour
    // mark, and a second one follows after a line break. Otherwise the bare text key comes back.
    EXPECT_TRUE(bound.starts_with("^C22B14CFF")) << bound;
    EXPECT_NE(bound.find("\n^CFFFFFFFF"), bound.npos) << bound;
}

TEST(Runes, RiseByTheExperienceOfTheirTable)
{
    DifficultyData table;
    // Each entry holds the cost of leaving its level, so levels 1, 2 and 3 cost 100, 200 and 300.
    for (float cost : {100.f, 200.f, 300.f})
        table.LevelValues.emplace_back()["EXPToNextLevel"] = cost;
    // Levels count from 1 but the list from 0: this entry belongs to level 2.
    table.LevelValues[1]["HP"] = 2;
    RuneItem rune;
    EXPECT_EQ(rune.MaxLevel(), 0);
    // The rune only points to the table, so the table must outlive it. Without one, MaxLevel is 0.
    rune.DifficultyData = &table;

    // Level 3 is reached at 100 + 200 = 300. The cost of the last level opens no fourth, so 600
    // still gives 3. The first pair is spelled out to fix the type of the whole list.
    for (auto [exp, level] : {std::pair{0, 1}, {99, 1}, {100, 2}, {299, 2}, {300, 3}, {600, 3}})
        EXPECT_EQ(rune.GetMaxLevel(exp), level) << exp;
    // The answer is a total, not what is left: with 150 the next level comes at 300, not after 150
    // more. Once every cost is paid there is no next level.
    EXPECT_EQ(rune.GetNeedExpForNextLevel(150), 300);
    EXPECT_EQ(rune.GetNeedExpForNextLevel(600), RuneItem::NoNextLevel);
    EXPECT_EQ(rune.GetNeedExp(2), 300);
    // Levels past the end give the sum of all costs, 100 + 200 + 300.
    EXPECT_EQ(rune.GetNeedExp(9), 600);
    EXPECT_TRUE(rune.GetValuesForLevel(2)->Contains("HP"));
    // A level that the table lacks falls back to the values of level 1, not to those of the last
    // level.
    EXPECT_EQ(rune.GetValuesForLevel(99), rune.GetValuesForLevel(1));
}

TEST_F(Catalog, ShowsCharmsAndRunesAsItems)
{
    const auto charm = RuneItem::GenerateCharmRune(TrapType::Spike, 0);
    EXPECT_EQ(charm->Index, "Charm_Spike_0");
    EXPECT_EQ(charm->ActionType(), RuneItemActionType::Charm);
    // An index without a charm gives an empty result, and so does Count below, which names no
    // rune.
    EXPECT_FALSE(RuneItem::GenerateCharmRune(TrapType::Spike, 9));
    EXPECT_EQ(RuneItem::GenerateRelicRune("Common_HotCoal")->ActionType(),
              RuneItemActionType::Relic);
    EXPECT_EQ(RuneItem::GenerateSigilRune("Frost")->ActionType(), RuneItemActionType::Sigil);
    EXPECT_FALSE(RuneItem::GenerateDifficultyRune(DifficultyType::Count));

    // A saved rune finds its record again.
    auto fort = *RuneItem::GenerateDifficultyRune(DifficultyType::Fort);
    fort.EXP = 600;
    JsonWriter json;
    Write(fort, json);
    const JsonDocument saved(std::string(json.Written()));
    Reading reading("save", Reading::Mode::Tolerant);
    RuneItem read;
    Read(saved.Root(), read, reading);
    EXPECT_EQ(read.ActionType(), RuneItemActionType::Difficulty);
    // A rune without a record would have a MaxLevel of 0, so the 2 can only come from the record
    // found again.
    EXPECT_EQ(read.MaxLevel(), 2);

    RuneItem unknown;
    unknown.CustomValues.emplace()["EXPMultiplier"] = 1.5f;
    // While a rune is unidentified its multiplier is raised by a tenth: 1.5 * 1.1 = 1.65.
    // Identifying it takes that away.
    EXPECT_FLOAT_EQ(unknown.EXPMultiplier(), 1.65f);
    unknown.IsIdentified = true;
    EXPECT_FLOAT_EQ(unknown.EXPMultiplier(), 1.5f);
}

TEST(Skills, GrowAndCostByTheirLevel)
{
    HeroSkillData skill;
    skill.BaseCost = 100;
    skill.CostIncrement = 1.5f;
    // Each level costs 1.5 times the one before. For level 4 that makes 337.5, which is rounded to
    // 340.
    for (auto [level, price] : {std::pair{1, 100}, {2, 150}, {3, 225}, {4, 340}})
        EXPECT_EQ(skill.GetPrice(level), price);

    ConquerorSkillData swiftness;
    swiftness.SkillType = "Swiftness";
    // This stat follows a curve of its own: the 1 given here is not what level 15 yields. Life
    // grows evenly, 2 + 14 * 1 = 16 at level 15, but level 0 gives 0 and not 2 - 1.
    swiftness.Values["TrapRearmSpeedMultiplier"] = 1;
    swiftness.Values["Life"] = 2;
    swiftness.ValueIncrementPerLevel["Life"] = 1;
    EXPECT_NEAR(*swiftness.GetValuesForLevel(15).Find("TrapRearmSpeedMultiplier"), 0.145f, 1e-5);
    EXPECT_EQ(*swiftness.GetValuesForLevel(15).Find("Life"), 16);
    EXPECT_EQ(*swiftness.GetValuesForLevel(0).Find("Life"), 0);
    EXPECT_NEAR(ConquerorSkillData::CalcSwiftnessTrapRearmSpeedMultiplier(100), 0.55f, 1e-5);

    // The owner is cut off only where it stands in front with an underscore; other keys come back
    // whole, even one that ends in an underscore.
    EXPECT_EQ(HeroSkillData::ParseHeroSkillKey("Familiar_Chain", HeroSkillOwnerType::Familiar),
              "Chain");
    EXPECT_EQ(HeroSkillData::ParseHeroSkillKey("Odd", HeroSkillOwnerType::Familiar), "Odd");
    EXPECT_EQ(HeroSkillData::ParseHeroSkillKey("Odd_", HeroSkillOwnerType::Familiar), "Odd_");
}

TEST_F(Catalog, UnlocksByAnyOneOfTheWays)
{
    Somebody player;
    UnlockCondition condition;
    // One way that is met is enough, so a condition that names no way can't be met.
    EXPECT_FALSE(condition.IsUnlocked(player));
    condition.StatName = "Spike.Kill";
    // The statistic must be greater than this number: 100 kills are too few, 101 will do.
    condition.StatValue = 100;
    player.Kills = 100;
    EXPECT_FALSE(condition.IsUnlocked(player));
    player.Kills = 101;
    EXPECT_TRUE(condition.IsUnlocked(player));
    // Without a dot there is no key to look up, and the condition counts as not met.
    condition.StatName = "Spike";
    EXPECT_FALSE(condition.IsUnlocked(player));
    // Somebody starts at level 1, so this way is met although the statistic still fails.
    condition.Level = 1;
    EXPECT_TRUE(condition.IsUnlocked(player));
}

TEST_F(Catalog, UnlocksTrapsWhenAllIsMet)
{
    Somebody player;
    TrapUnlockCondition condition;
    // The opposite of UnlockCondition: everything named must be met, so an empty condition is.
    EXPECT_TRUE(condition.IsUnlocked(player));
    condition.Stage = "OriginDepths";
    condition.RuneMaxLevel["Fort"] = 2;
    EXPECT_FALSE(condition.IsUnlocked(player));
    player.Stage = "OriginDepths";
    player.Runes[DifficultyType::Fort] = 2;
    EXPECT_TRUE(condition.IsUnlocked(player));
    // Besides the condition being met, one of the runes handed in must be named by it. Blood is
    // not, so raising it unlocks nothing.
    EXPECT_TRUE(condition.CheckRuneLevelUpUnlock(player, std::array{DifficultyType::Fort}));
    EXPECT_FALSE(condition.CheckRuneLevelUpUnlock(player, std::array{DifficultyType::Blood}));
    // A name that is no rune can't be met by any player and keeps the trap locked.
    condition.RuneMaxLevel["Cheese"] = 1;
    EXPECT_FALSE(condition.IsUnlocked(player));
}

// ------------------------------------------------------------------------------------- formulas

TEST(Stats, AreNamedByTheirKeys)
{
    EXPECT_TRUE(StatKey::Parse("DamageMultiplier")->IsMultiplier);
    EXPECT_EQ(StatKey::Parse("Armor")->Stat, StatType::Armor);
    EXPECT_EQ(StatKey::Parse("InstallCost:Spike")->Trap, TrapType::Spike);
    // A trap follows a colon and a unit a semicolon. Count as the unit stands for no unit in
    // particular.
    EXPECT_EQ(StatKey::Parse("ReceiveDamageMultiplier;Count")->Unit, NoUnit);
    // A key is refused as a whole: for an unknown stat or trap, for a trap on a stat that takes
    // none, for an empty unit, and for one part too many.
    for (const char* wrong :
         {"Armour", "Armor:Spike", "InstallCost:Cheese", "HP;", "Damage:A:B", ""})
        EXPECT_FALSE(StatKey::Parse(wrong)) << wrong;
    // The fraction is cut off towards zero unless the next whole number is within about 0.05: 2.94
    // becomes 2 but 2.96 becomes 3. Negative values mirror this.
    for (auto [value, whole] : {std::pair{2.96f, 3}, {2.94f, 2}, {-2.97f, -3}, {-0.04f, 0}})
        EXPECT_EQ(StatModifier::RoundStat(value), whole);
}

TEST(Formulas, CountTheStarsOfAVictory)
{
    // Three stars need more than nine tenths of the life: 19 of 20 is enough, 18 of 20 and 9 of 10
    // are not. Exactly half still gives two, anything less one, and no life left none.
    for (auto [left, life, stars] : {std::array{19, 20, 3},
                                     {18, 20, 2},
                                     {10, 20, 2},
                                     {9, 20, 1},
                                     {0, 20, 0},
                                     {10, 10, 3},
                                     {9, 10, 2},
                                     {5, 10, 2}})
        EXPECT_EQ(GameConstants::CalcGemCount(left, life), stars) << left;
}

TEST(Formulas, FitWallsToTheirNeighbours)
{
    using Piece = GameConstants::WallState::Piece;
    // The flags say on which sides a neighbour stands. At 0 degrees a straight piece runs from
    // left to right, a corner joins down and left, and a junction is open everywhere but up; the
    // other rows turn these.
    const struct
    {
        bool Down, Right, Up, Left;
        GameConstants::WallState Expected;
    } Cases[] = {{1, 0, 1, 0, {Piece::Straight, 90}},  {0, 1, 0, 1, {Piece::Straight, 0}},
                 {1, 0, 0, 1, {Piece::Corner, 0}},     {0, 0, 1, 1, {Piece::Corner, 270}},
                 {1, 1, 0, 1, {Piece::Junction, 0}},   {1, 1, 1, 0, {Piece::Junction, 90}},
                 {0, 1, 1, 1, {Piece::Junction, 180}}, {1, 0, 1, 1, {Piece::Junction, 270}},
                 {0, 0, 0, 1, {Piece::End, 270}},      {1, 1, 1, 1, {Piece::Cross, 0}}};
    for (const auto& c : Cases)
        EXPECT_EQ(GameConstants::CalcWallState(c.Down, c.Right, c.Up, c.Left), c.Expected);
}

TEST(Creatures, HaveClipsForEachOfTheirLooks)
{
    EXPECT_EQ(GameConstants::AnimationName(0, UnitAnimation::Cast0).size(), 2u);
    // Looks above 0 carry their number in the clip's name.
    EXPECT_EQ(GameConstants::AnimationName(2, UnitAnimation::Walk).front(), "Walk_2");
}

TEST(SavedValues, KeepEachTextOnce)
{
    const auto read = [](const char* text) {
        const JsonDocument document(text);
        Reading reading("save", Reading::Mode::Tolerant);
        StringSet set;
        // Put in beforehand to show that reading replaces what the set held: even null and a value
        // of the wrong kind leave it empty.
        set.Add("old");
        Read(document.Root(), set, reading);
        // Only the 5, which is no list at all, is reported. Null and the odd entries inside a list
        // are passed over without an error.
        EXPECT_EQ(reading.Errors().empty(), std::string_view(text) != "5");
        return set.All();
    };
    EXPECT_EQ(read(R"(["A", 3, null, "B", "A"])"), (std::vector<std::string>{"A", "B"}));
    EXPECT_TRUE(read("null").empty());
    EXPECT_TRUE(read("5").empty());
}

// A table that gives a stat in the way in which nobody reads it would do nothing, and not tell.
TEST(Stats, AreGivenAsTheyAreRead)
{
    // Each stat has the ways in which it is read: Armor both as an amount and as a multiplier,
    // SlotLimit only as an amount, Interest only as a multiplier.
    for (const char* read : {"InterestMultiplier", "Armor", "ArmorMultiplier", "SlotLimit",
                             "InstallCostMultiplier:Count", "BountyBonus;Knight"})
        EXPECT_TRUE(StatKey::Parse(read)->IsRead()) << read;
    for (const char* lost : {"Interest", "SlotLimitMultiplier", "GemLimit", "Rearm:Spike",
                             "BountyBonusMultiplier;Knight"})
        EXPECT_FALSE(StatKey::Parse(lost)->IsRead()) << lost;

    // Here the kind of bonus is given by a number beside the stat instead of in the key: 0 is a
    // share, anything else an amount. A new kill streak table has to be added to this list to be
    // checked.
    for (const char* table :
         {"KillStreakData", "KillStreakData_Brute", "KillStreakData_Elite", "KillStreakData_Greed"})
        for (const auto& level : Tables::Read<KillStreakData>(table).LevelDatas)
            for (const auto& bonus : level.StatBonuses)
                EXPECT_TRUE(Includes(UseOf(bonus.StatType),
                                     bonus.ValueType == 0 ? StatUse::Share : StatUse::Amount))
                    << table << ": " << NameOf(bonus.StatType);
}
