/*
 * Loses battles on purpose and checks which cause the verdict names. The table test fights each
 * entry twice, first without the mistake, which has to be held, then with it, which has to be
 * lost. The other tests set up one situation each, some of them beside a twin that must get
 * another verdict. The battles advance in steps of game time, and DefeatCauses is asked once they
 * are over.
 */
#include "../../battle/BattleFixture.h"

#include "data/Creatures.h"
#include "engine/core/Format.h"
#include "ui/battle/panels/results/DefeatCauses.h"

using Cause = DefeatCauses::Cause;
using enum UnitType;

namespace
{
// One mistake, or one kind that couldn't be stopped. The same battle without it is held, so nothing
// else has lost it.
struct Known
{
    Cause Why;
    UnitType Who;
    // The table leaves these out where the defaults serve: {Cause::Gap, Peasant} means 11 spikes
    // against 30 peasants in each wave.
    int Guards = 11;
    int Count = 30; // in each wave
};

// The long way leads up and over the guards; the short one is closed.
class Defeat
{
public:
    // Row 0 is the last string, closed by the wall at column 4, so they climb column 0, cross row
    // 3 and come down column 12. The usual guards fill row 3 from column 1 on, 11 of them up to
    // column 11. For Untouched 7 stand in row 0 instead, at columns 5 to 11 behind the wall.
    // Making _rules calls Waves(), which reads _known and _isMade, so those two must stay declared
    // before it.
    Defeat(const Known& known, bool isMade)
        : _known(known), _isMade(isMade),
          _fight({"0000000000000", "0111111111110", "0111111111110", "A000100000009"}),
          _rules(_fight.RuleWaves(Waves(), known.Why == Cause::Wrath ? 20 : 1)),
          _causes(_fight.Place->Add<DefeatCauses>())
    {
        // The purse is emptied so that gold left from the start can't pass for the mistake. For
        // Gold 3000 are put in and no guard is built.
        _rules.AddGold(-_rules.Gold(), GoldChangeReason::Cheat);
        if (Has(Cause::Gold))
            _rules.AddGold(3000, GoldChangeReason::Cheat);
        const Cell first = Has(Cause::Untouched) ? Cell{5, 0} : Cell{1, 3}; // where nobody walks
        for (int i = 0; i < known.Guards && !Has(Cause::Gold); ++i)
            _fight.Build(TrapType::Spike, first + Cell{i, 0});
    }

    // A battle still undecided after 240 seconds isn't Lost, so it counts as held. Gap opens the
    // short way once the battle has begun, which leads past the guards; Wrath rushes the waves at
    // each step of half a second.
    bool IsLost()
    {
        constexpr float Longest = 240; // seconds
        _fight.Wait(0.1f);
        _rules.StartBattle();
        if (Has(Cause::Gap))
            Field::Instance()->RemoveWall(_fight.At({4, 0}));
        while (!_rules.IsOver() && Battle::Now() < Longest)
        {
            if (Has(Cause::Wrath))
                _rules.RushToWave();
            _fight.Wait(0.5f);
        }
        return _rules.State() == BattleState::Lost;
    }

    // By the first line that the player reads: the mistake, or else who came through.
    bool IsNamed() const
    {
        // Kinds are compared by who came through, whatever cause is given; mistakes by the cause,
        // whoever came.
        const DefeatCauses::Verdict told = _causes.Find();
        return IsOfKind() ? told.Who == _known.Who : told.Why == _known.Why;
    }

private:
    bool Has(Cause mistake) const { return _isMade && _known.Why == mistake; }
    bool IsOfKind() const
    {
        return _known.Why == Cause::Boss || _known.Why == Cause::Fliers ||
               _known.Why == Cause::Shields || _known.Why == Cause::Kind;
    }
    std::vector<std::vector<SpawnData>> Waves() const
    {
        // For a kind that can't be stopped the player does nothing differently; the twin is fought
        // against as many peasants instead.
        SpawnData group(-1, IsOfKind() && !_isMade ? Peasant : _known.Who, 0);
        group.Count = _known.Count;
        group.Interval = 0.4f; // seconds
        return std::vector(_known.Why == Cause::Wrath ? 8 : 2, std::vector{group});
    }

    Known _known;
    bool _isMade;
    BattleFixture _fight;
    GameManager& _rules;
    DefeatCauses& _causes;
};

// Against thirty in each of three waves, and what he is told then.
DefeatCauses::Verdict LoseToPeasants(FieldData level, const auto& prepare)
{
    // prepare gets a field that has already run for a moment and a battle not yet begun. The
    // EXPECT doesn't stop the function, so a verdict is returned even if the battle wasn't lost.
    BattleFixture fight(std::move(level));
    SpawnData group(-1, Peasant, 0);
    group.Count = 30;
    GameManager& rules = fight.RuleWaves(std::vector(3, std::vector{group}), 1);
    auto& causes = fight.Place->Add<DefeatCauses>();
    fight.Wait(0.1f);
    prepare(fight);
    rules.StartBattle();
    while (!rules.IsOver() && Battle::Now() < 200)
        fight.Wait(0.5f);
    EXPECT_EQ(rules.State(), BattleState::Lost);
    return causes.Find();
}
} // namespace

TEST(Defeat, IsNamedByWhatHappened)
{
    const std::vector<Known> table = {
        {Cause::Gap, Peasant},
        {Cause::Gap, Adventurer},
        {Cause::Gap, Thief},
        {Cause::Gap, Warrior},
        {Cause::Gap, Knight},
        {Cause::Gap, Marksman},
        {Cause::Wrath, Thief, 4, 12},
        {Cause::Wrath, Warrior, 5, 12},
        {Cause::Wrath, Knight, 8, 12},
        {Cause::Wrath, Journeyman, 8, 12},
        {Cause::Gold, Peasant},
        {Cause::Gold, Adventurer},
        {Cause::Gold, Thief},
        {Cause::Gold, Warrior},
        {Cause::Gold, Knight},
        {Cause::Fliers, Copter},
        {Cause::Fliers, Bloon},
        {Cause::Fliers, Ballooneer, 2},
        {Cause::Shields, Warrior, 2},
        {Cause::Shields, Warrior_Veteran, 4},
        {Cause::Shields, Vanguard, 4},
        {Cause::Boss, Boss_Knight, 6, 1},
        {Cause::Boss, Boss_Robot, 6, 1},
        {Cause::Boss, Boss_Frog, 6, 1},
        {Cause::Boss, Boss_ShieldMaster, 6, 1},
        {Cause::Untouched, Peasant, 7},
        {Cause::Untouched, Knight, 7},
        {Cause::Kind, Golem, 6},
        {Cause::Kind, HeavyArmor, 6},
        {Cause::Kind, Brute, 6},
    };
    std::string unnamed;
    int named = 0;
    for (const Known& known : table)
    {
        const std::string what = Format("{0} {1}", known.Why, known.Who);
        // This first battle is a temporary, gone at the end of the statement, before the second
        // one sets up its own field.
        EXPECT_FALSE(Defeat(known, false).IsLost()) << what;
        Defeat defeat(known, true);
        EXPECT_TRUE(defeat.IsLost()) << what;
        defeat.IsNamed() ? void(++named) : void(unnamed += what + "\n");
    }
    // How the battles end allows no exception, but of the 30 verdicts three may miss; those are
    // printed.
    EXPECT_GE(named, 27) << unnamed;
}

// Who has called them all at once has let them tear down what closed the way.
TEST(Defeat, IsOfWrathBeforeTheGapThatCameOfIt)
{
    for (const bool isCalled : {true, false})
    {
        BattleFixture fight({"0000000000000", "0111111111110", "0111111111110", "A000100000009"});
        SpawnData group(-1, Thief, 0);
        group.Count = 4;
        GameManager& rules = fight.RuleWaves(std::vector(8, std::vector{group}), 20);
        auto& causes = fight.Place->Add<DefeatCauses>();
        rules.AddGold(-rules.Gold(), GoldChangeReason::Cheat);
        fight.Wait(0.1f);
        rules.StartBattle();
        Field::Instance()->RemoveWall(fight.At({4, 0}));
        while (!rules.IsOver() && Battle::Now() < 200)
        {
            // The wall is opened in both battles; calling the waves is the one difference and has
            // to outweigh the gap.
            if (isCalled)
                rules.RushToWave();
            fight.Wait(0.5f);
        }
        EXPECT_EQ(causes.Find().Why, isCalled ? Cause::Wrath : Cause::Gap);
    }
}

// A tomb opens in the middle of the way; who lay in it has passed no gap.
TEST(Defeat, BlamesNoGapForWhomAThingLetOut)
{
    BattleFixture fight({"0000000000000", "0111111111110", "0111111111110", "A000100000009"});
    GameManager& rules = fight.Rule();
    auto& causes = fight.Place->Add<DefeatCauses>();
    fight.Wait(0.1f);
    rules.StartBattle();
    Tile& opened = fight.At({4, 0});
    Field::Instance()->RemoveWall(opened); // which makes the way shorter as well
    fight.Wait(0.1f);
    // Put on the opened tile itself, it hasn't walked there from the entrance. Later the enemies
    // are set down at the end of the way, with one life left to lose.
    fight.Spawn(Golem, opened.GetCell());
    fight.Wait(0.5f);
    rules.SetLife(1);
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        unit->SetPosition(fight.At({12, 0}).Position());
    fight.Wait(3);
    ASSERT_EQ(rules.State(), BattleState::Lost);
    EXPECT_NE(causes.Find().Why, Cause::Gap);
}

// It slides into the way in the second wave, or beside it.
TEST(Defeat, IsOfTheWallThatClosedTheWay)
{
    // The direct way is row 3, the detour row 1, and the wall waits between them in row 2. One
    // step up it blocks column 6 and sends them round by the detour, away from the spikes at
    // columns 4 to 8. One step down it leaves row 3 open; no spikes are built then, so that battle
    // is lost too.
    for (const bool isClosed : {true, false})
    {
        FieldData level = LevelOf(
            {"1111111111111", "A000000000009", "1101111111011", "1100000000011", "1111111111111"});
        MovingPlatformData wall;
        wall.Terrain = {"1"};
        wall.Col = 6;
        wall.Row = 2;
        wall.RouteH = {0};
        wall.RouteV = {isClosed ? 1 : -1};
        wall.MoveSpeed = 1;
        wall.IsManuallyActivated = wall.StopAtFinalCheckpoint = true;
        // Waves count from 0 here, so Value 1 is the second one, which the verdict gives as Number
        // 2.
        wall.UncoverConditions = {
            {.EventCondition = InGameEventData::EventConditionType::Wave, .Value = 1}};
        level.MovingPlatformDatas = {wall};
        const auto told = LoseToPeasants(std::move(level), [&](BattleFixture& fight) {
            for (int column = 4; isClosed && column < 9; ++column)
                fight.Build(TrapType::Spike, {column, 3});
        });
        EXPECT_EQ(told.Why == Cause::Wall, isClosed);
        EXPECT_EQ(told.Number == 2, isClosed);
    }
}

// He saved it for a wall that opens to the rich.
TEST(Defeat, IsNotOfGoldThatTheLevelAsksFor)
{
    // 5000 gold lie unspent both times. That is far from the 90000 the wall asks for, but a wall
    // that asks is reason enough to save.
    for (const bool isAsked : {true, false})
    {
        FieldData level = LevelOf({"1111111111111", "A000000000009", "1111111111111"});
        MovingPlatformData wall;
        wall.Terrain = {"1"};
        wall.Col = 6;
        wall.CoverObjectsBelow = true;
        wall.UncoverConditions = {
            {.EventCondition = InGameEventData::EventConditionType::GoldGained, .Value = 90000}};
        if (isAsked)
            level.MovingPlatformDatas = {wall};
        const auto told = LoseToPeasants(std::move(level), [](BattleFixture&) {
            GameManager::Instance()->AddGold(5000, GoldChangeReason::Cheat);
        });
        EXPECT_EQ(told.Why == Cause::Gold, !isAsked);
    }
}

TEST(Defeat, IsOfTheGoalWhileLivesAreLeft)
{
    // One second can't bring 99999 gold, and the test takes no life, so the goal alone can explain
    // the loss.
    FieldData level = LevelOf({"A000 9"});
    level.VictoryCondition = VictoryCondition::CollectGold;
    level.VictoryParameters["gold"] = 99999;
    level.VictoryParameters["time"] = 1; // seconds
    BattleFixture fight(std::move(level));
    GameManager& rules = fight.Rule();
    auto& causes = fight.Place->Add<DefeatCauses>();
    rules.StartBattle();
    fight.Wait(2);
    EXPECT_EQ(rules.State(), BattleState::Lost);
    EXPECT_EQ(causes.Find().Why, Cause::Goal);
}
