/*
 * Plays short battles with a collector in the field and checks what is recorded of them, how long
 * it is kept and when it may be sent. A record waits in the TelemetryManager until
 * ProcessPendingUploads hands it to the current TelemetryBackend, for which a Listener stands in.
 * The waiting records, the backend and the player's consent are shared by the process, so the
 * fixture empties and resets them after each test. The last test looks at the JSON of single
 * records and at the grading of hints without any battle.
 */
#include "../battle/BattleFixture.h"
#include "../engine/storage/OwnFolder.h"

#include "engine/core/Fields.h"
#include "engine/storage/Preferences.h"
#include "online/attic/LeaderboardManager.h"
#include "online/attic/TelemetryBackend.h"
#include "online/attic/TelemetryManager.h"
#include "online/attic/TelemetryStatisticsCollector.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

#include <numeric>

namespace
{
template <class T> std::string TextOf(const T& value)
{
    JsonWriter json;
    Write(value, json);
    return std::string(json.Written());
}

// What the preferences hold is all that a service would ever get.
std::vector<TelemetryBattleSession> Stored()
{
    // The records wait in memory and have to be saved first, or the preferences would show an
    // older state.
    TelemetryManager::SavePendingData();
    // With nothing stored the text is an empty object, which has no list, and the result is empty.
    const JsonDocument document(Preferences::Text("Telemetry_PendingData", "{}"));
    std::vector<TelemetryBattleSession> sessions;
    Reading reading("Telemetry_PendingData");
    if (const Json* list = document.Root().Find("battleSessions"))
        Read(*list, sessions, reading);
    // Errors are gathered while reading and thrown here, so a record that cannot be read back
    // fails the test instead of coming out half empty.
    reading.ThrowErrors();
    return sessions;
}

// Somebody who takes whatever he is sent.
class Listener : public TelemetryBackend
{
public:
    // Static, because the backend is given away to Use and the test keeps no pointer to it. Each
    // new Listener empties it, so a test sees only what was sent since its own began.
    static inline std::vector<std::string> Sent;
    Listener() { Sent.clear(); }
    bool IsAuthenticated() const override { return true; }
    void Send(Kind, const std::string& json) override { Sent.push_back(json); }
};

class Telemetry : public testing::Test
{
protected:
    void SetUp() override
    {
        SamplePlayer::OpenCampaign();
        // The recorded sessions take their StageId from here.
        UserProfile::SelectedStageData = *DataManager::GetStageData(GameConstants::Stage_L1);
    }
    void TearDown() override
    {
        TelemetryBackend::Use(std::make_unique<Listener>()); // nothing is left for the next test
        // A test may have ended with a no, and then nothing would be sent and the records would
        // stay. The consent therefore has to come before the uploads, and the plain backend after
        // them.
        TelemetryManager::SetDataCollectionEnabled(true);
        TelemetryManager::ProcessPendingUploads();
        TelemetryBackend::Use(std::make_unique<TelemetryBackend>());
        UserProfile::SelectedStageData.reset();
        UserProfile::InitForTitle();
    }

    // As a member it exists before SetUp and until after TearDown, so both work with it in place.
    OwnFolder Own;
};

TelemetryBattleSession Named(std::string id)
{
    TelemetryBattleSession session;
    session.SessionId = std::move(id);
    return session;
}

// A battle in a small corridor with the collector added. The base is built first, then the rules,
// then the collector, so it is there before a test builds anything.
struct RecordedBattle : BattleFixture
{
    RecordedBattle() : BattleFixture({"111111", "A00009", "111111"}), Rules(Rule({SpawnData()}))
    {
        Place->Add<TelemetryStatisticsCollector>();
        // Lets a little time pass before the first building, which must not show in the times
        // measured from the start of the wave.
        Wait(0.04f);
    }
    GameManager& Rules;
};
} // namespace

TEST_F(Telemetry, RecordsABattleInOrderAndTheBuildingBeforeTheFirstWaveFirst)
{
    using enum BuildActionType;
    {
        // The battle ends with this block, before the records are read.
        RecordedBattle battle;
        ASSERT_TRUE(battle.Rules.InstallTrap(battle.At({2, 1}), TrapType::Spike));
        ASSERT_TRUE(battle.Rules.InstallTrap(battle.At({3, 2}), TrapType::Dart, Facing::Down));
        battle.Rules.StartBattle();
        battle.Wait(0.5f);
        Traps::Sell(battle.At({2, 1}));
        battle.Rules.FinishGame(false);
    }
    const auto sessions = Stored();
    ASSERT_FALSE(sessions.empty());
    const TelemetryBattleSession& session = sessions.back();
    std::vector<BuildActionType> actions;
    for (const BuildAction& action : session.PlayerActions)
        actions.push_back(action.ActionType);
    EXPECT_EQ(actions, (std::vector{BuildTrap, BuildTrap, WaveStart, SellTrap}));
    EXPECT_EQ(session.PlayerActions[1].TrapType, TrapType::Dart);
    EXPECT_EQ(session.PlayerActions[1].Row, 2);
    // Counted from the start of the wave: the 0.04 seconds waited before it would give 0.54, which
    // is outside the tolerance.
    EXPECT_NEAR(session.PlayerActions[3].Timestamp, 0.5f, 0.021f);
    EXPECT_EQ(session.StageId, std::string(GameConstants::Stage_L1));
    // The lines below look into all three, so the test has to stop here if one is missing.
    ASSERT_TRUE(session.Outcome && session.FinalStats && session.StartingGoldBreakdown);
    // A battle that is given up has this mark in place of a number of gems.
    EXPECT_EQ(session.Outcome->GemsEarned, BattleOutcome::Abandoned);
    EXPECT_GT(session.FinalStats->GoldSpent, 0);
    const auto& gold = session.StartingGoldBreakdown->GoldValues;
    // The first value is the total: the sum of the others times the bonus, cut to a whole number.
    // With 100 and 15 and a bonus of 1.5 it would be 172.
    EXPECT_EQ(gold[0], static_cast<int>(session.StartingGoldBreakdown->PermanentBonusMultiplier *
                                        std::accumulate(gold.begin() + 1, gold.end(), 0.f)));
}

TEST_F(Telemetry, KeepsNoRecordWithoutAnEndOrAgainstThePlayersWill)
{
    // Counts only what one battle adds, so records that were waiting before do not matter.
    const auto countAfter = [](bool isEndless) {
        UserProfile::Instance()->Stage.IsEndless = isEndless;
        const auto before = TelemetryManager::PendingBattleSessions().size();
        RecordedBattle battle;
        battle.Rules.StartBattle();
        battle.Rules.FinishGame(false);
        return TelemetryManager::PendingBattleSessions().size() - before;
    };
    EXPECT_EQ(countAfter(false), 1u);
    EXPECT_EQ(countAfter(true), 0u);
    TelemetryManager::SetDataCollectionEnabled(false);
    EXPECT_EQ(countAfter(false), 0u);
}

TEST_F(Telemetry, KeepsTheNewestRecordsOnly)
{
    // Uploading merely queues the record. Of the numbers 0 to 49 the last 20 remain, 30 to 49,
    // with the oldest in front.
    for (int i = 0; i < 50; ++i)
        TelemetryManager::UploadBattleSession(Named(std::to_string(i)));
    const auto& kept = TelemetryManager::PendingBattleSessions();
    ASSERT_EQ(kept.size(), 20u);
    EXPECT_EQ(kept.front().SessionId, "30");
    EXPECT_EQ(kept.back().SessionId, "49");
}

TEST_F(Telemetry, LeavesTheComputerOnlyAfterAYes)
{
    // This backend would take anything, so what holds the records back is the missing consent
    // alone. No answer and a no have to act alike.
    TelemetryBackend::Use(std::make_unique<Listener>());
    TelemetryManager::UploadBattleSession(Named("first"));
    TelemetryManager::ProcessPendingUploads();
    TelemetryManager::UploadRoguelikeRunLog(nullptr);
    EXPECT_TRUE(Listener::Sent.empty());
    TelemetryManager::SetDataCollectionEnabled(false);
    TelemetryManager::ProcessPendingUploads();
    EXPECT_TRUE(Listener::Sent.empty());

    TelemetryManager::SetDataCollectionEnabled(true);
    TelemetryManager::ProcessPendingUploads();
    TelemetryManager::UploadRoguelikeRunLog(nullptr);
    // At least the waiting record and the log of the run, which comes last.
    ASSERT_GE(Listener::Sent.size(), 2u);
    EXPECT_TRUE(TelemetryManager::PendingBattleSessions().empty());
    EXPECT_NE(Listener::Sent.back().find("\"scoreDetails\":null"), std::string::npos);
}

TEST_F(Telemetry, AnswersAtOnceWhereThereIsNobodyToAsk)
{
    std::string failure;
    // The answer has to come before the call returns, as the text is compared right after it. A
    // hint would be a failure here.
    TelemetryManager::GetTrapPlacementHints(
        "OriginDepths", [](const auto&) { FAIL(); }, [&](const auto& text) { failure = text; });
    EXPECT_EQ(failure, "Not authenticated or data collection disabled");
    EXPECT_EQ(LeaderboardManager::GetRank("OriginDepths"), LeaderboardManager::ServiceDisabled);
    EXPECT_EQ(LeaderboardManager::GetTotalEntryCount("OriginDepths"), 0);

    const std::string id = TelemetryManager::GetOrCreateCustomId();
    EXPECT_TRUE(id.starts_with("TRN_A_"));
    // Made at the first call and kept: a new one each time would make one player look like many.
    EXPECT_EQ(TelemetryManager::GetOrCreateCustomId(), id);
}

TEST(TelemetryRecords, LeaveOutWhatIsNothing)
{
    // Action and time are written even when they are 0; other fields only when they hold
    // something, as the column does below.
    EXPECT_EQ(TextOf(BuildAction{}), R"({"a":0,"t":0})");
    EXPECT_EQ(TextOf(BuildAction{.ActionType = BuildActionType::SellTrap, .Col = 3}),
              R"({"a":2,"t":0,"c":3})");
    EXPECT_EQ(TextOf(BattleFinalStats::TrapStat{.Row = 1, .Damage = 50}), R"({"r":1,"dd":50})");

    using enum TrapPlacementHint::HintStrength;
    // The number of samples can outweigh the rate: 0.8 is strong with 50 samples but medium with
    // 49, and even 0.95 counts for nothing with 9.
    for (const auto& [rate, samples, strength] :
         {std::tuple{0.8f, 50, Strong}, {0.8f, 49, Medium}, {0.5f, 10, Weak}, {0.95f, 9, None}})
        EXPECT_EQ(TrapPlacementHint({}, {}, rate, 0, samples).RecommendationStrength, strength);
}
