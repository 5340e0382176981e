/*
 * Tries what gems buy for traps: levels, the traps themselves, and the figures told before one
 * pays. TrapMastery moves gems between the purse and the levels of the current profile,
 * MasteryLevels remembers levels to go back to, and MasteryTexts tells figures that are compared
 * with traps built in a battle. A trap starts at level 1 and the step up from level n costs n
 * gems, which is where the sums below come from. The fixture begins each test with a fresh profile
 * that has Spike and Dart unlocked.
 */
#include "../../battle/BattleFixture.h"
#include "../../profile/SlotsInUse.h"

#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "meta/upgrades/MasteryLevels.h"
#include "meta/upgrades/TrapMastery.h"
#include "ui/tooltips/texts/MasteryTexts.h"

namespace
{
const std::vector<std::string> Corridor = {"111111111111", "A00000000009", "111111111111"};
} // namespace

class Mastery : public Slots
{
protected:
    void SetUp() override
    {
        Slots::SetUp();
        UserProfile::InitForTitle();
        Game().UnlockTrap(TrapType::Spike);
        Game().UnlockTrap(TrapType::Dart);
    }

    static UserGameProfile& Game() { return *UserProfile::GameProfile(); }
    static int& Gems() { return UserProfile::Instance()->Campaign.Gems; }
    static int Level(TrapType type = TrapType::Spike)
    {
        return UserProfile::UpgradeProfile()->GetRealUpgradeLevel(type);
    }
};

TEST_F(Mastery, BuysAsFarAsTheGemsReachAndGivesThemAllBack)
{
    // The gems pay for 1 + 2 + 3 = 6, and the 3 left are too few for the fourth step. Getting a
    // part of what was asked still counts as success; false means that no level was bought.
    Gems() = 9;
    EXPECT_TRUE(TrapMastery::ProcessTrapUpgrade(TrapType::Spike, 4));
    EXPECT_EQ(Level(), 4);
    EXPECT_EQ(Gems(), 3);
    EXPECT_FALSE(TrapMastery::ProcessTrapUpgrade(TrapType::Spike, 1));
    // Giving back stops at level 1 however many levels are asked for, and returns the 6 gems in
    // full.
    EXPECT_TRUE(TrapMastery::ProcessTrapDelevel(TrapType::Spike, 50));
    EXPECT_FALSE(TrapMastery::ProcessTrapDelevel(TrapType::Spike, 1));
    EXPECT_EQ(Level(), 1);
    EXPECT_EQ(Gems(), 9);

    Gems() = 5000;
    // The top level is 50, and the 49 steps up to it cost 49 * 50 / 2 = 1225.
    EXPECT_TRUE(TrapMastery::ProcessTrapUpgrade(TrapType::Spike, 1000));
    EXPECT_EQ(Level(), 50);
    EXPECT_EQ(Gems(), 5000 - 1225);
}

TEST_F(Mastery, TakesFiveLevelsAtAStepButEndsTheFirstOnTheFifth)
{
    // Four steps from level 1 end on level 5. With the first flag off the step is 5 even there,
    // and from level 2 it is 5 again.
    EXPECT_EQ(TrapMastery::GetRepeatCount(TrapType::Spike, true, true, false), 4);
    EXPECT_EQ(TrapMastery::GetRepeatCount(TrapType::Spike, false, true, false), 5);
    EXPECT_EQ(TrapMastery::GetRepeatCount(TrapType::Spike, true, true, true), 50);
    UserProfile::UpgradeProfile()->SetUpgradeLevel(TrapType::Spike, 2);
    EXPECT_EQ(TrapMastery::GetRepeatCount(TrapType::Spike, true, true, false), 5);
}

// On the map no trap stands anywhere, whatever its charm asks of its place.
TEST_F(Mastery, IsToldWithEveryCharm)
{
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        for (const CharmData& charm : trap.CharmDatas)
        {
            SCOPED_TRACE(charm.Name());
            UserProfile::UpgradeProfile()->UnlockCharm(type, charm.Index);
            UserProfile::UpgradeProfile()->SetActiveCharm(type, charm.Index);
            if (DataManager::IsBuildable(type))
            {
                EXPECT_FALSE(MasteryTexts::Of(type, 10).empty());
            }
        }
}

TEST_F(Mastery, UnlocksATrapWithoutTeachingIt)
{
    // Count stands for nothing found yet, so the first trap that fits is kept. It must have a
    // price and levels to learn, or the refusals below could have another reason than the lock.
    TrapType locked = TrapType::Count;
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        if (locked == TrapType::Count && trap.UnlockCost > 0 && TrapMastery::MaxLevel(type) > 0 &&
            !Game().IsTrapUnlocked(type))
            locked = type;
    ASSERT_NE(locked, TrapType::Count);
    const int cost = DataManager::GetTrapData(locked)->UnlockCost;

    Gems() = cost - 1;
    EXPECT_FALSE(TrapMastery::UnlockTrap(locked));
    EXPECT_FALSE(TrapMastery::ProcessTrapUpgrade(locked, 1)); // nobody has it yet
    // The purse is filled from the profile's own count instead of by hand, so that it can be
    // compared with what ResetUpgrades leaves at the end.
    Game().PermanentBonusGem = cost + 3;
    Gems() = Game().CalcRemainGemCount();
    const int before = Gems();
    EXPECT_TRUE(TrapMastery::UnlockTrap(locked));
    EXPECT_FALSE(TrapMastery::UnlockTrap(locked)); // not paid for twice
    EXPECT_EQ(Gems(), before - cost);
    EXPECT_EQ(Level(locked), 1);
    TrapMastery::ResetUpgrades();
    EXPECT_EQ(Gems(), before - cost) << "it stays open, and paid for";
}

TEST_F(Mastery, ABoughtTrapTakesNobodysPlace)
{
    UserProfile& player = *UserProfile::Instance();
    Gems() = 100;
    Game().UnlockTrap(TrapType::Harvester); // which is at hand until the next victory
    // Two of three places are taken: Tar gets the last one, and Grind is unlocked without a place.
    player.Stage.SetDeckSize(3);
    player.Stage.SetDeck({TrapType::Spike, TrapType::Dart});
    ASSERT_TRUE(TrapMastery::UnlockTrap(TrapType::Tar));
    ASSERT_TRUE(TrapMastery::UnlockTrap(TrapType::Grind)); // has to wait
    EXPECT_EQ(player.Stage.Deck(), (std::vector{TrapType::Spike, TrapType::Dart, TrapType::Tar}));
    EXPECT_EQ(player.Campaign.LastUnlockedTrap, TrapType::Harvester);
}

TEST_F(Mastery, ABoughtTrapThatWasLentBeforeKeepsItsOnePlace)
{
    UserProfile& player = *UserProfile::Instance();
    Gems() = 100;
    Game().UnlockTrap(TrapType::Harvester);
    // Tar is in the deck before it is bought. The size of 4 leaves room, so a second Tar would
    // show.
    player.Stage.SetDeckSize(4);
    player.Stage.SetDeck({TrapType::Spike, TrapType::Tar});
    const std::vector<TrapType> before = player.Stage.Deck();
    ASSERT_TRUE(TrapMastery::UnlockTrap(TrapType::Tar));
    EXPECT_EQ(player.Stage.Deck(), before);
}

// Else the gems for its first levels would change nothing in the battle that waits.
TEST_F(Mastery, ABoughtTrapIsNoLongerLent)
{
    UserProfile& player = *UserProfile::Instance();
    Gems() = 100;
    player.Bonuses.IsBattle = true;
    // A lent level of 10 would hide the bought ones. Once Tar is bought the loan no longer counts:
    // level 1 from unlocking and two more make 3.
    player.Bonuses.NewTrapLevels[TrapType::Tar] = 10;
    ASSERT_TRUE(TrapMastery::UnlockTrap(TrapType::Tar));
    ASSERT_TRUE(TrapMastery::ProcessTrapUpgrade(TrapType::Tar, 2));
    EXPECT_EQ(player.Upgrade.GetUpgradeLevel(TrapType::Tar), 3);
}

TEST_F(Mastery, ThinksBetterOfItWithoutMakingGems)
{
    Gems() = 13;
    TrapMastery::ProcessTrapUpgrade(TrapType::Dart, 2); // 3 gems
    MasteryLevels levels;
    levels.SaveLevels();
    // Dart's two levels bring back 3 gems, making 13, and Spike's four cost 1 + 2 + 3 + 4 = 10.
    // Restoring undoes both, which leads back to the 10 gems there were at SaveLevels.
    TrapMastery::ProcessTrapDelevel(TrapType::Dart, 2);
    TrapMastery::ProcessTrapUpgrade(TrapType::Spike, 4);
    EXPECT_EQ(levels.Changes().size(), 2u);
    levels.RestoreLevels();
    EXPECT_TRUE(levels.Changes().empty());
    EXPECT_EQ(Gems(), 10);

    // The gems of a level that was given away are spent for good.
    TrapMastery::ProcessTrapDelevel(TrapType::Dart, 2);
    // One gem pays for Dart's step to level 2 but not for the next, which costs 2, so the saved
    // level 3 isn't reached.
    Gems() = 1;
    levels.RestoreLevels();
    EXPECT_EQ(Level(TrapType::Dart), 2);
    EXPECT_EQ(Gems(), 0);
}

TEST_F(Mastery, ReachesTheTrapInTheNextBattleAlsoAfterTheGameWasClosed)
{
    float plain = 0;
    {
        // The block ends this battle before the profile is exchanged below.
        BattleFixture battle(Corridor);
        plain = battle.Build(TrapType::Spike, {3, 1}).ModifiedDamage();
    }

    UserProfile::SetRecentSlotIndex(0);
    UserProfile::Init();
    Game().UnlockTrap(TrapType::Spike);
    // 55 is the sum of 1 to 10, so ten steps lead to level 11 and leave nothing.
    Gems() = 55;
    ASSERT_TRUE(TrapMastery::ProcessTrapUpgrade(TrapType::Spike, 10));
    UserProfile::Instance()->Save();
    // The save has to be written before Init reads it again. The title's profile in between, with
    // Spike at level 1, shows that the 11 comes from the file.
    ASSERT_TRUE(SaveFile::Flush());

    UserProfile::InitForTitle();
    EXPECT_EQ(Level(), 1);
    UserProfile::Init();
    EXPECT_EQ(Level(), 11);
    EXPECT_EQ(Gems(), 0);
    BattleFixture battle(Corridor);
    EXPECT_NEAR(battle.Build(TrapType::Spike, {3, 1}).ModifiedDamage(), plain * 1.5f, 1e-3f);
}

// What is promised before one pays is what the trap has afterwards.
TEST_F(Mastery, TellsBeforehandWhatALevelBrings)
{
    BattleFixture battle(Corridor);
    Gems() = 100;
    ASSERT_TRUE(TrapMastery::ProcessTrapUpgrade(TrapType::Dart, 6));
    // Asked at level 7, Next tells of level 8, the one bought right after.
    const std::vector<MasteryNumber> before = MasteryTexts::Of(TrapType::Dart, 7);
    ASSERT_TRUE(TrapMastery::ProcessTrapUpgrade(TrapType::Dart, 1));
    const Trap& dart = battle.Build(TrapType::Dart, {3, 0});
    ASSERT_GE(before.size(), 2u);
    EXPECT_EQ(before[0].Next, Format("{0:F1}", dart.ModifiedDamage()));
    EXPECT_EQ(before[1].Next, Format("{0:F3}\u00A0s", dart.ReloadTime()));
    EXPECT_TRUE(MasteryTexts::Of(TrapType::Dart, 50)[0].Next.empty());
}

TEST_F(Mastery, CountsTheCharmThatIsWorn)
{
    constexpr int WhaleBone = 2; // 300% more damage
    const auto damage = [] { return std::stof(MasteryTexts::Of(TrapType::Harpoon, 1)[0].Now); };
    const float bare = damage();
    UserProfile::Instance()->Upgrade.SetActiveCharm(TrapType::Harpoon, WhaleBone);
    // 300% more comes on top of the damage itself, so the factor is 4 and not 3.
    EXPECT_FLOAT_EQ(damage(), 4 * bare);
}

TEST_F(Mastery, TellsOfEveryTrapBetweenBattles)
{
    for (int type = 0; type < static_cast<int>(TrapType::Count); ++type)
        EXPECT_TRUE(!DataManager::GetUpgradeGroupData(TrapType(type)) ||
                    !MasteryTexts::Of(TrapType(type), 1).empty())
            << NameOf(TrapType(type));
}

TEST_F(Mastery, SellsNoDamageToWhatDoesNone)
{
    const std::string damage = TextManager::GetLocalizedText("@UI_Damage");
    for (const TrapType type : GameConstants::OrderedTrapList)
        for (const MasteryNumber& number : MasteryTexts::Of(type, 14))
            EXPECT_FALSE(number.Label == damage && number.Now.starts_with('+'))
                << NameOf(type) << " " << number.Now;
}

// How long a trap holds and how strong its creatures are stands there as the battle has it.
TEST_F(Mastery, TellsWhatComesOfDurationsAndOfCreatures)
{
    constexpr int Level = 41;
    // Asks at level 40 for what comes next, so the promise is about level 41, with which the traps
    // are built. A label that isn't found gives 0.
    const auto promised = [](TrapType type, std::string_view key) {
        for (const MasteryNumber& number : MasteryTexts::Of(type, Level - 1))
            if (number.Label == TextManager::GetLocalizedText(key))
                return std::stof(number.Next);
        return 0.0f;
    };
    BattleFixture battle(Corridor);
    const auto build = [&](TrapType type, int column) -> Trap& {
        Game().UnlockTrap(type);
        UserProfile::UpgradeProfile()->SetUpgradeLevel(type, Level);
        // In Corridor row 0 is wall and row 1 is floor.
        return battle.Build(type, {column, DataManager::GetTrapData(type)->InstallOnWall ? 0 : 1});
    };

    int column = 1;
    for (const TrapType type : {TrapType::Spin, TrapType::Chain, TrapType::Wind, TrapType::Lure})
    {
        const float seconds = promised(type, "@UI_Duration");
        const Trap& trap = build(type, column++);
        const std::string panel = trap.GetTopPanelStat1String() + trap.GetTopPanelStat2String();
        const std::string line =
            Format("{0}: {1:F1}", TextManager::GetLocalizedText("@UI_Duration"), seconds);
        EXPECT_NE(panel.find(line), std::string::npos) << line << " isn't in " << panel;
    }

    // The stats change before the promise is read, so that the text and the demon both have to
    // take them in.
    Battle::ChangeStat(StatType::PlayerHP, {0.2f, 0});
    Battle::ChangeStat(StatType::PlayerDamage, {0.3f, 0});
    const float health = promised(TrapType::Spawner_Demon, "@UI_SummonHealth");
    const float damage = promised(TrapType::Spawner_Demon, "@UI_SummonDamage");
    build(TrapType::Spawner_Demon, 8).OnClickAction(battle.At({9, 1}).Position());
    battle.Wait(8);
    ASSERT_FALSE(Units::All(SideType::Player).empty());
    const Unit& demon = *Units::All(SideType::Player).front();
    // The text is rounded, so health may be off by half a point and damage by half a tenth.
    EXPECT_NEAR(demon.MaxHP(), health, 0.51f);
    EXPECT_NEAR(demon.GetDamage(AttackType::Physical), damage, 0.051f);
}
