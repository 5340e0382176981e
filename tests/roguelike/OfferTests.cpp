/*
 * Plays runs in a stored slot and checks what the player is asked, what the parcels hold and how a
 * run ends. Many tests take a stage through the same steps: questions are answered until a stage
 * is chosen, the stage is won, and the parcels it brings are looked into. The objects that make
 * questions and rewards are built from the profile again and again, so what they show has to
 * follow from the run's seeds and saved state. Several tests close and reopen the slot between
 * steps to prove this.
 */
#include "../profile/PutRelicsAway.h"
#include "../profile/SlotsInUse.h"
#include "../profile/StoredSlots.h"

#include "battle/control/waves/RoguelikeWaveGenerator.h"
#include "data/progress/DifficultyData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/run/RoguelikeScore.h"
#include "roguelike/RoguelikeConstants.h"
#include "roguelike/RoguelikeEnding.h"
#include "roguelike/RoguelikeOffers.h"
#include "roguelike/RoguelikeRewards.h"

namespace
{
using Topic = RoguelikeOffers::Topic;
using Parcel = RoguelikeRewards::CheckType;

// A run that can be left and opened again at any moment.
class Offers : public Slots
{
protected:
    // Begin already saves, but the relics are put away after it, so the slot is saved once more;
    // otherwise Return would bring them back. A test that calls Begin again does not get this
    // step.
    void SetUp() override
    {
        Slots::SetUp();
        UserProfile::MakeEmpty(0);
        Begin("warden");
        PutRelicsAway(Run());
        Player().Save();
    }
    void Begin(const char* kit, int seed = 4711)
    {
        Run().Begin(kit, 0);
        // Set after the run has begun, so that the draws are the same each time the test runs.
        // Loops pass other seeds to look at many different runs.
        Run().StartSeed = Run().Seed = seed;
        Player().Save();
    }
    // Fetched anew on each call, because Return sets the profile up again; a reference kept across
    // it may be stale.
    static UserProfile& Player() { return *UserProfile::Instance(); }
    static RoguelikeRun& Run() { return Player().Stage.Run; }

    // The game is closed, and opened again.
    static void Return()
    {
        // The order matters: what still waits to be written is flushed before Init reads the slot
        // again, and only then can the run continue. A failed assertion here ends this helper, not
        // the test that called it.
        UserProfile::InitForTitle();
        SaveFile::Flush();
        UserProfile::SetRecentSlotIndex(0);
        ASSERT_TRUE(UserProfile::Init());
        ASSERT_TRUE(Run().Continue());
    }

    // Puts the title and the fields of each card that tell offers apart into one text, so two
    // questions can be compared with a plain string comparison.
    static std::string Describe(const std::optional<RoguelikeOffers::Question>& question)
    {
        if (!question)
            return "nothing";
        std::string text = question->Title;
        for (const WorldMapCard& card : question->Cards)
            text += Format(" {0}{1}{2}{3}{4}", card->StageUniqueID, card->StringValue,
                           card->IntValue, card->CardArtIndex, int(card->IsHardMode));
        return text;
    }
    static std::string Describe(const std::vector<RoguelikeRewards::Option>& options)
    {
        std::string text;
        for (const auto& option : options)
            text += Format("{0}{1}{2} ", option.Trap, option.Charm, option.Relic);
        return text;
    }
    // The RoguelikeOffers object is gone when this returns, so a question has to carry what its
    // Answer needs.
    static std::optional<RoguelikeOffers::Question> Next()
    {
        return RoguelikeOffers(Player()).Next();
    }
    // An answer can lead to another question, so the run is asked again after each one. What
    // remains is a chosen stage, or a run that is over.
    static void AnswerAll()
    {
        while (auto question = Next())
            question->Answer(0);
    }
    // Needs a chosen stage, so the questions have to be answered first. The 300 fragments are
    // added by hand and pay for exchanges in the tests: the first for a parcel costs 50, the
    // second 100.
    static void WinStage(bool isHard = false)
    {
        Run().CurrentStageInfo()->IsHardMode = isHard;
        Run().ProcessStageClear(1000, Run().Life, 300);
        Player().Belongings().ShopGold += 300;
        Player().Save();
    }
};
} // namespace

TEST_F(Offers, AreTheSameForWhoeverLeavesAndComesBack)
{
    // The two relics and the pending reward make the run ask about traps, relics and a gift, not
    // only about stages and runes.
    Run().AddRelicItem("Common_ArmoryKey");
    Run().AddRelicItem("Uncommon_TwinTrinkets");
    Run().PendingCommonRelicRewards = 1;
    Player().Save();
    std::vector<Topic> asked;
    for (int stage = 0; stage < 3; ++stage)
    {
        for (auto question = Next(); question; question = Next())
        {
            asked.push_back(question->About);
            const std::string before = Describe(question);
            Return();
            // The question from before the return belongs to the old profile, so the same one is
            // asked for again and then answered.
            question = Next();
            ASSERT_EQ(Describe(question), before);
            const std::string chosen = question->Cards.back()->StringValue;
            const int held = Run().GetRelicItemCount(chosen);
            question->Answer(static_cast<int>(question->Cards.size()) - 1);
            Return();
            EXPECT_NE(Describe(Next()), before) << "it is asked once";
            // Only these two topics hand out a relic at once; for the others the count of the
            // chosen name must stay as it was.
            EXPECT_EQ(Run().GetRelicItemCount(chosen) > held,
                      question->About == Topic::Relic || question->About == Topic::Gift);
        }
        WinStage();
        Return();
    }
    // Relics that he has chosen may ask for more.
    const auto times = [&](Topic topic) { return std::ranges::count(asked, topic); };
    EXPECT_GE(times(Topic::Trap), 1);
    EXPECT_GE(times(Topic::Relic), 2);
    EXPECT_EQ(times(Topic::Stage), 3);
    EXPECT_EQ(times(Topic::Gift), 1);
    EXPECT_EQ(times(Topic::Rune), 3) << "none, one and two";
}

// Offers are not saved: an older run has to find something to choose from wherever it was left.
TEST_F(Offers, LetEachStoredRunGoOn)
{
    // Indexed by the value of Topic, so the names have to stay in the order of that enum.
    constexpr const char* TopicNames[] = {"Stage", "Relic", "Trap", "Rune", "Gift"};
    const auto answer = [](const RoguelikeOffers::Question& question) {
        ASSERT_FALSE(question.Cards.empty());
        for (const WorldMapCard& card : question.Cards)
            EXPECT_FALSE(card->StageUniqueID.empty() && card->StringValue.empty());
        question.Answer(0);
    };
    for (const StoredText& stored : StoredQuestions)
    {
        SCOPED_TRACE(stored.Name);
        UserProfile::InitForTitle();
        WriteSlot(Parts(
            {{StoredCampaign[0].Name, StoredCampaign[0].Text}, {"stageProfile", stored.Text}}));
        Return();
        // The name of a stored run is also the expectation: it starts with Parcel when rewards
        // wait, is a topic's name when a question waits, and is Battle when there is nothing left
        // to ask.
        const std::string waitsFor = stored.Name;
        const bool hasParcels = waitsFor.starts_with("Parcel");
        EXPECT_EQ(RoguelikeRewards(Player()).HasPendingRewards(), hasParcels);
        if (!hasParcels)
        {
            const auto question = Next();
            EXPECT_EQ(question ? TopicNames[static_cast<int>(question->About)] : "Battle",
                      waitsFor);
        }
        // Starts at the stage where the run was left. Each round empties the parcels, then answers
        // the questions, then wins the stage, so the run can go on from any of these points.
        for (int stage = Run().StageCursor(); stage < RoguelikeRun::StageCount; ++stage)
        {
            for (Parcel parcel : RoguelikeRewards(Player()).Parcels())
                if (RoguelikeRewards rewards(Player()); rewards.IsOpen(parcel))
                {
                    ASSERT_FALSE(rewards.Options(parcel).empty());
                    rewards.Take(parcel, rewards.Options(parcel).front());
                }
            while (const auto question = Next())
                answer(*question);
            // With no question left, a stage that is already won means that no further one was
            // chosen, so the run is at its end.
            if (Run().CurrentStageInfo()->IsCleared())
                break;
            WinStage();
        }
        EXPECT_EQ(Run().StageInfos.size(), 5u);
        EXPECT_TRUE(RoguelikeEnding::IsOver());
    }
}

TEST_F(Offers, LeadThroughHarderAndHarderStages)
{
    std::set<std::string> offered;
    for (int seed = 1; seed <= 40; ++seed)
    {
        Begin("warden", seed);
        for (int stage = 0; stage < RoguelikeRun::StageCount; ++stage)
        {
            // Each round must open with the choice of a stage; the run's other questions come
            // after it.
            const auto question = Next();
            ASSERT_TRUE(question && question->About == Topic::Stage);
            ASSERT_EQ(question->Cards.size(), 3u);
            int hard = 0;
            std::set<std::string> known;
            for (const WorldMapCard& card : question->Cards)
            {
                hard += card->IsHardMode;
                EXPECT_TRUE(known.insert(card->StageUniqueID).second);
                offered.insert(card->StageUniqueID);
                EXPECT_EQ(card->IntValue, stage);
                // Stages outside the pool have no data here and so no base difficulty to check.
                const auto* pool =
                    RoguelikeDataManager::GetRoguelikeStagePoolData(card->StageUniqueID);
                const auto band = RoguelikeConstants::BaseDifficultyTable[stage];
                EXPECT_TRUE(!pool ||
                            (pool->BaseDifficulty >= band.Min && pool->BaseDifficulty <= band.Max));
            }
            EXPECT_EQ(hard, 1);
            question->Answer(stage % 3);
            AnswerAll();
            // One rune more with each stage: none in the first, four in the fifth.
            EXPECT_EQ(Run().CurrentStageInfo()->DifficultyRunes.Size(),
                      static_cast<std::size_t>(stage));
            WinStage();
        }
        EXPECT_EQ(Describe(Next()), "nothing") << "the run is over";
    }
    EXPECT_TRUE(offered.contains("DimensionalDepths") && offered.contains("Labyrinth"));
}

TEST_F(Offers, GiveEachParcelOnce)
{
    AnswerAll();
    WinStage(true);
    EXPECT_EQ(RoguelikeRewards(Player()).Parcels().size(), 4u);
    for (Parcel parcel : RoguelikeRewards(Player()).Parcels())
    {
        const auto options = RoguelikeRewards(Player()).Options(parcel);
        ASSERT_FALSE(options.empty()) << NameOf(parcel);
        Return();
        RoguelikeRewards rewards(Player());
        EXPECT_EQ(Describe(rewards.Options(parcel)), Describe(options));

        // Costs are counted for each parcel by itself: each of the four starts at 50 again, so 4 *
        // 50 = 200 of the 300 won fragments are spent.
        const int fragments = Player().Belongings().ShopGold;
        EXPECT_TRUE(rewards.Reroll(parcel));
        EXPECT_EQ(Player().Belongings().ShopGold, fragments - 50);
        EXPECT_EQ(rewards.RerollCost(parcel), 100);
        const auto others = rewards.Options(parcel);
        Return();
        EXPECT_EQ(Describe(RoguelikeRewards(Player()).Options(parcel)), Describe(others));

        RoguelikeRewards(Player()).Take(parcel, others.back());
        Return();
        EXPECT_TRUE(RoguelikeRewards(Player()).Taken(parcel).Face());
        EXPECT_FALSE(RoguelikeRewards(Player()).IsOpen(parcel));
    }
    EXPECT_FALSE(RoguelikeRewards(Player()).HasPendingRewards());
    EXPECT_EQ(Run().TrapLevels.Size(), 4u);
    EXPECT_EQ(Run().RelicCount(), 2);
}

// He looks into all of them before he takes anything.
TEST_F(Offers, LeaveWhatWasSeenInTheOtherParcels)
{
    for (int seed = 1; seed <= 60; ++seed)
    {
        Begin(seed % 2 ? "warden" : "hermit", seed);
        if (seed % 2)
            Run().AddRelicItem("Common_ArmoryKey"); // it breaks at once, and nobody exchanges it
        AnswerAll();
        WinStage(true);
        for (int reroll = 0; reroll < 2; ++reroll)
            EXPECT_TRUE(RoguelikeRewards(Player()).Reroll(Parcel::Charm));
        auto parcels = RoguelikeRewards(Player()).Parcels();
        // The order is mixed so that the kinds of parcel take turns at being opened after others,
        // and seeded so that a failure can be repeated.
        Random(seed).Shuffle(parcels);
        std::map<Parcel, std::vector<RoguelikeRewards::Option>> seen;
        for (Parcel parcel : parcels)
            seen[parcel] = RoguelikeRewards(Player()).Options(parcel);
        for (Parcel parcel : parcels)
        {
            RoguelikeRewards rewards(Player());
            const auto options = rewards.Options(parcel);
            // Taking one parcel changes the run, so the later ones may differ. An option seen
            // earlier may vanish only if it is a relic that is held by now or can no longer be
            // obtained; traps and charms give no relic data and have to stay.
            for (const auto& option : seen[parcel])
            {
                const RelicItemData* relic = RoguelikeDataManager::GetRelicItemData(option.Relic);
                const bool isUseless = relic && (Run().GetRelicItemCount(option.Relic) > 0 ||
                                                 !Run().IsRelicObtainable(*relic));
                EXPECT_TRUE(isUseless || Contains(options, option))
                    << seed << " " << NameOf(parcel) << " " << Describe({option});
            }
            rewards.Take(parcel, options.front());
        }
    }
}

// Who has it has no harvesters any more, and the other machines wait as before.
TEST_F(Offers, LeaveTheOtherMachinesToWhoeverTakesTheBlessingOfMidas)
{
    for (int seed = 1; seed <= 60; ++seed)
    {
        Begin("warden", seed);
        AnswerAll();
        WinStage();
        // Drawn before the relic is added, then compared with the same parcel afterwards: only
        // harvesters may be missing.
        const auto seen = RoguelikeRewards(Player()).Options(Parcel::Trap);
        Run().AddRelicItem("Rare_BlessingofMidas");
        const auto options = RoguelikeRewards(Player()).Options(Parcel::Trap);
        for (const auto& option : seen)
            EXPECT_TRUE(option.Trap == TrapType::Harvester || Contains(options, option))
                << seed << " " << Describe({option});
    }
}

// Fragments are hard to come by. Whoever spends them on others sees others.
TEST_F(Offers, BringSomethingElseForWhoeverPaysForIt)
{
    for (int seed = 1; seed <= 60; ++seed)
    {
        Begin("warden", seed);
        AnswerAll();
        WinStage(true);
        Player().Belongings().ShopGold = 10'000;
        for (Parcel parcel : RoguelikeRewards(Player()).Parcels())
            for (int reroll = 0; reroll < 4; ++reroll)
            {
                RoguelikeRewards rewards(Player());
                const auto before = rewards.Options(parcel);
                // Read before the exchange, since afterwards it would speak of the next one. It
                // has to equal the number of options that were not in the parcel before.
                const int promised = rewards.OthersFor(parcel);
                ASSERT_TRUE(rewards.Reroll(parcel)) << seed << " " << NameOf(parcel);
                int others = 0;
                for (const auto& option : rewards.Options(parcel))
                    others += !Contains(before, option);
                EXPECT_GT(others, 0) << seed << " " << NameOf(parcel);
                EXPECT_EQ(others, promised) << seed << " " << NameOf(parcel);
            }
    }
    // With one charm left there are no others, and nothing is paid.
    for (TrapType type : Run().TrapLevels.Keys())
        if (type != TrapType::Dart)
            Run().UnlockCharm(type, 0);
    // Starts at 1 and ends where the table has no further charm, so number 0 of the dart trap is
    // the single one left. The other traps are shut out above by having a charm already.
    for (int i = 1; DataManager::GetTrapCharmData(TrapType::Dart, i); ++i)
        Run().UnlockedItems.Add(Format("Dart_{0}", i));
    const int fragments = Player().Belongings().ShopGold;
    EXPECT_EQ(RoguelikeRewards(Player()).Options(Parcel::Charm).size(), 1u);
    EXPECT_EQ(RoguelikeRewards(Player()).OthersFor(Parcel::Charm), 0);
    EXPECT_FALSE(RoguelikeRewards(Player()).Reroll(Parcel::Charm));
    EXPECT_EQ(Player().Belongings().ShopGold, fragments);
}

// There are 540 sets of four traps to begin with, and more than a thousand of three relics.
TEST_F(Offers, FillTheParcelsOfEachRunInAnotherWay)
{
    constexpr int Runs = 540;
    AnswerAll();
    WinStage();
    Random seeds(1);
    for (Parcel parcel : {Parcel::Trap, Parcel::Relic})
    {
        std::set<std::set<std::string>> contents;
        for (int run = 0; run < Runs; ++run)
        {
            Run().CurrentStageInfo()->StageSeed = seeds.Next();
            std::set<std::string> content;
            for (const auto& option : RoguelikeRewards(Player()).Options(parcel))
                content.insert(Describe({option}));
            contents.insert(std::move(content));
        }
        // A fair draw repeats itself: 540 draws from 540 equally likely sets show about 540 * (1 -
        // 1/e) = 341 of them, so 300 leaves some room for chance.
        EXPECT_GT(contents.size(), 300u) << NameOf(parcel);
    }
}

TEST_F(Offers, LetADieWaitForARelicWhosePriceIsNotPaidYet)
{
    const auto isDieOffered = [] {
        return Run().IsRelicObtainable(*RoguelikeDataManager::GetRelicItemData("Common_RerollDie"));
    };
    EXPECT_FALSE(isDieOffered()) << "there is nothing to exchange";
    Run().AddRelicItem("Rare_HeartofGold");
    EXPECT_FALSE(isDieOffered()) << "the one life would stay";
    Run().AddRelicItem("Common_RerollDie");
    // The die is held now, but there is still nothing to exchange, so it stays silent and the
    // choice of a stage comes first.
    EXPECT_EQ(Next()->About, Topic::Stage);

    // This relic can be given away. The waiting die now asks its question, ahead of the stage, and
    // names what will leave.
    Run().AddRelicItem("Common_SecondChance");
    EXPECT_TRUE(isDieOffered());
    const auto question = Next();
    ASSERT_EQ(question->About, Topic::Relic);
    const std::string leaving = ItemFace::OfRelic("Common_SecondChance").Name;
    EXPECT_NE(question->Title.find(leaving), std::string::npos) << question->Title;
    question->Answer(0);
    EXPECT_EQ(Run().GetRelicItemCount("Common_SecondChance"), 0);
    EXPECT_EQ(Run().GetRelicItemCount("Rare_HeartofGold"), 1);
    EXPECT_FALSE(Run().PickSingleRelicItem("Common_RerollDie")) << "it is spent";
}

TEST_F(Offers, HaveEnoughStagesForEachChoice)
{
    // Three different stages are offered at a time, so each band needs at least that many; four or
    // more leave a choice between draws.
    for (const auto& band : RoguelikeConstants::BaseDifficultyTable)
        EXPECT_GT(std::ranges::count_if(RoguelikeDataManager::GetAllRoguelikeStagePoolData(),
                                        [&](const RoguelikeStagePoolData* stage) {
                                            return stage->BaseDifficulty >= band.Min &&
                                                   stage->BaseDifficulty <= band.Max;
                                        }),
                  3)
            << band.Min;
}

// Lives and belts are the run's own.
TEST_F(Offers, ContainNoRuneThatDoesNothing)
{
    for (DifficultyType rune : {DifficultyType::Sacrifice, DifficultyType::Trinity})
        EXPECT_TRUE(DataManager::GetDifficultyData(rune)->SoulFragmentRewards.empty());
    for (DifficultyType rune : {DifficultyType::Death, DifficultyType::Enigma})
        EXPECT_EQ(ItemFace::OfRune(rune, 1).Text.find("lives"), std::string::npos);
    // The text of a rune depends on whether a run is on: the same rune speaks of lives as soon as
    // the run is off.
    Run().IsOn = false;
    EXPECT_NE(ItemFace::OfRune(DifficultyType::Death, 1).Text.find("lives"), std::string::npos);
}

TEST_F(Offers, ContainNoCharmThatARelicOutdoes)
{
    for (const bool hasRelic : {false, true})
    {
        int offered = 0;
        for (int seed = 1; seed <= 60; ++seed)
        {
            Begin("warden", seed);
            AnswerAll();
            WinStage();
            if (hasRelic)
                Run().AddRelicItem("Common_PoisonersBarb");
            // Counts the seeds whose charm parcel holds this charm. Over 60 seeds it must turn up
            // at least once without the relic, or the test would prove nothing, and not once with
            // it.
            offered += Contains(RoguelikeRewards(Player()).Options(Parcel::Charm),
                                RoguelikeRewards::Option{.Trap = TrapType::Dart, .Charm = 0});
        }
        EXPECT_EQ(offered > 0, !hasRelic);
    }
}

TEST_F(Offers, ContainNoRelicThatAnotherOneSpoils)
{
    const auto isObtainable = [](const char* relic) {
        return Run().IsRelicObtainable(*RoguelikeDataManager::GetRelicItemData(relic));
    };
    EXPECT_TRUE(isObtainable("Common_AbyssalHook"));
    Run().AddRelicItem("Common_WhisperingSkull");
    EXPECT_FALSE(isObtainable("Common_AbyssalHook")) << "one hero comes along";
}

TEST_F(Offers, NeverTurnASackIntoWhatOneHoldsAlready)
{
    Random seeds(1);
    for (int i = 0; i < 20; ++i)
    {
        Begin("warden", seeds.Next());
        AnswerAll();
        Run().AddRelicItem("Rare_FuryRatchet");
        Run().AddRelicItem("Common_UnidentifiedRelic");
        // The sack was added last, so it is the one at the back. With 1 left, the next won stage
        // opens it.
        Run().RelicItems.back().StatusValue = 1;
        const auto rareOnes = [] {
            return std::ranges::count(Run().RelicItems, RuneRarityType::Rare,
                                      &RelicItem::RarityType);
        };
        const auto before = rareOnes();
        WinStage();
        EXPECT_EQ(rareOnes(), before + 1);
        EXPECT_EQ(Run().GetRelicItemCount("Rare_FuryRatchet"), 1);
    }
}

// Whoever has won little meets few rare ones.
TEST_F(Offers, TurnASackIntoASecondRelicRatherThanIntoNothing)
{
    Begin("smith");
    for (const char* relic : {"Rare_FuryRatchet", "Rare_OverkillShard", "Rare_CommonersCrate",
                              "Common_UnidentifiedRelic"})
        Run().AddRelicItem(relic);
    Run().RelicItems.back().StatusValue = 1;
    AnswerAll();
    WinStage();
    // The three rare ones from above and one out of the sack, even if that is a second copy.
    EXPECT_EQ(std::ranges::count(Run().RelicItems, RuneRarityType::Rare, &RelicItem::RarityType),
              4);
}

// Socks, dice and gifts bring second ones, too.
TEST_F(Offers, ContainNoSecondRelicThatDoesNothingMore)
{
    const auto isOffered = [](const char* relic) {
        return Run().IsRelicObtainable(*RoguelikeDataManager::GetRelicItemData(relic));
    };
    Player().Stat.RoguelikeRunsCompleted = 2;
    EXPECT_FALSE(isOffered("Uncommon_MimickingMirror")) << "there is nothing to copy";
    Run().AddRelicItem("Common_AnimaDynamo");
    EXPECT_TRUE(isOffered("Uncommon_MimickingMirror"));
    EXPECT_TRUE(isOffered("Common_AnimaDynamo")) << "two are twice as strong";
    Run().AddRelicItem("Common_ThreeWaveWard");
    EXPECT_FALSE(isOffered("Common_ThreeWaveWard"));
    // The dynamo, which is worth doubling, is still held, yet the mirror is no longer offered: the
    // relic added last is what decides here.
    EXPECT_FALSE(isOffered("Uncommon_MimickingMirror"));

    Random seeds(1);
    for (int i = 0; i < 300; ++i)
    {
        Begin("necromancer", seeds.Next());
        Run().PendingCommonRelicRewards = 1;
        while (auto question = Next())
        {
            EXPECT_FALSE(question->About == Topic::Gift &&
                         question->Cards.front()->StringValue == "Common_WhisperingSkull");
            question->Answer(0);
        }
    }
}

TEST_F(Offers, ContainNoRelicThatHasNothingToWorkWith)
{
    Player().Stat.RoguelikeRunsCompleted = 2;
    const auto isOffered = [](const char* relic) {
        return Run().IsRelicObtainable(*RoguelikeDataManager::GetRelicItemData(relic));
    };
    EXPECT_TRUE(isOffered("Uncommon_Replicator") && isOffered("Uncommon_HoardersHandbook"));
    // Each Begin starts a new run with another kit, and the same relics are judged by what that
    // kit holds.
    Begin("alchemist");
    EXPECT_TRUE(isOffered("Uncommon_Replicator"));
    EXPECT_FALSE(isOffered("Uncommon_HoardersHandbook")) << "frost kills nobody";
    Begin("smith");
    EXPECT_FALSE(isOffered("Uncommon_Replicator")) << "he has no consumable";
    EXPECT_FALSE(isOffered("Uncommon_WarlordsCompass")) << "nor anything that summons";
    EXPECT_TRUE(isOffered("Uncommon_ChargedBrick"));
    EXPECT_FALSE(isOffered("Uncommon_PurpleWhip")) << "nor anything that pushes";
    Begin("trapper");
    EXPECT_TRUE(isOffered("Uncommon_PurpleWhip") && isOffered("Uncommon_HoardersHandbook"));
    Run().AddRelicItem("Rare_WarriorsUrn");
    EXPECT_FALSE(isOffered("Uncommon_HoardersHandbook")) << "he has no bear traps any more";
    Begin("hermit");
    EXPECT_FALSE(isOffered("Uncommon_ChargedBrick")) << "he has nothing on walls";

    Begin("smith");
    // Fills the shelf one by one from whatever the kit brings: with eight relics the handbook is
    // still offered, with nine no more.
    for (int relic = Run().RelicCount(); relic < 9; ++relic)
    {
        EXPECT_TRUE(isOffered("Uncommon_MinimalistsHandbook"));
        Run().AddRelicItem("Common_SecondChance");
    }
    EXPECT_FALSE(isOffered("Uncommon_MinimalistsHandbook")) << "his shelf is full";
}

TEST_F(Offers, ContainNoRelicThatComesTooLate)
{
    Player().Stat.RoguelikeRunsCompleted = 1;
    std::map<std::string, int> lastOffered; // after so many won stages
    // The entry is overwritten as long as the relic can still be had, so the last such number of
    // won stages stays.
    for (int won = 0; won < RoguelikeRun::StageCount; ++won)
    {
        for (const char* relic : {"Common_UnidentifiedRelic", "Common_CrystalBall",
                                  "Rare_CommonersCrate", "Common_SecondChance"})
            if (Run().IsRelicObtainable(*RoguelikeDataManager::GetRelicItemData(relic)))
                lastOffered[relic] = won;
        AnswerAll();
        WinStage();
    }
    // Of five stages, a sack found after one win opens with the fourth, and its relic still serves
    // in the fifth. Found after two wins it would open with the last, when nothing follows.
    EXPECT_EQ(lastOffered["Common_UnidentifiedRelic"], 1) << "it takes three more";
    EXPECT_EQ(lastOffered["Common_CrystalBall"], 3);
    EXPECT_EQ(lastOffered["Rare_CommonersCrate"], 3);
    EXPECT_EQ(lastOffered["Common_SecondChance"], 4);
}

// Other tables, other waves: but not for a stage that was chosen.
TEST_F(Offers, KeepTheWavesOfAChosenStage)
{
    AnswerAll();
    const auto namesOf = [](const StageWaveData& waves) {
        std::string names;
        for (const auto& wave : *waves.Waves)
            names += wave->Name + " ";
        return names;
    };
    const std::string drawn = namesOf(Run().CurrentStageInfo()->Waves);
    Return();
    EXPECT_EQ(namesOf(Run().CurrentStageInfo()->Waves), drawn);
    RoguelikeStageInfo stage = *Run().CurrentStageInfo();
    // Waves that are already drawn outrank the seed: with another seed the same names come back.
    // Only when the waves are taken away below does the new seed have its effect.
    stage.StageSeed += 1;
    EXPECT_EQ(namesOf(RoguelikeWaveGenerator::Create(stage)), drawn);
    stage.Waves = {};
    EXPECT_NE(namesOf(RoguelikeWaveGenerator::Create(stage)), drawn);
}

TEST_F(Offers, DrawWavesAnewThatNoBattleCouldHold)
{
    AnswerAll();
    RoguelikeStageInfo stage = *Run().CurrentStageInfo();
    const auto crowd = std::make_shared<WaveData>(*stage.Waves.Waves->front());
    crowd->Spawns.front().Count = 20'000;
    crowd->Spawns.front().Interval = 0;
    stage.Waves.Waves->front() = crowd;
    const StageWaveData waves = RoguelikeWaveGenerator::Create(stage);
    EXPECT_EQ(waves.Waves->size(), stage.Waves.Waves->size());
    // The number of waves is kept, but the overfull one is drawn anew within bounds.
    for (const auto& wave : *waves.Waves)
        EXPECT_LT(wave->TotalSpawnCount(), 1000);
    EXPECT_TRUE(HasLogged("creatures, but no more than"));
}

TEST_F(Offers, LeaveOutWhatNobodyCouldTake)
{
    AnswerAll();
    WinStage();
    // Once the run has each trap that can be built, no new one is left to offer and the parcel
    // stays shut.
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        if (DataManager::IsBuildable(type))
            Run().TrapLevels[type] = 1;
    EXPECT_FALSE(RoguelikeRewards(Player()).IsOpen(Parcel::Trap));
    EXPECT_TRUE(RoguelikeRewards(Player()).IsOpen(Parcel::Charm));
    // One charm for a trap is enough: unlocking charm 0 also takes that trap's other charms out of
    // the offer, so the parcel is shut.
    for (TrapType type : Run().TrapLevels.Keys())
        Run().UnlockCharm(type, 0);
    EXPECT_FALSE(RoguelikeRewards(Player()).IsOpen(Parcel::Charm));

    // A relic for a trap is of use to who has it on his belt.
    Run().AddRelicItem("Common_CrystalBall");
    const auto relics = RoguelikeRewards(Player()).Options(Parcel::Relic);
    EXPECT_EQ(relics.size(), 4u);
    for (const auto& option : relics)
    {
        // TrapType::Count stands for a relic that is tied to no trap. The run owns each buildable
        // trap by now, yet for the others only those on the belt count.
        const TrapType trap =
            RoguelikeDataManager::GetRelicItemData(option.Relic)->IsRelicForSpecificTrap();
        EXPECT_TRUE(trap == TrapType::Count || Contains(Player().Stage.Deck(), trap))
            << option.Relic;
    }
}

TEST_F(Offers, BringWonTrapsOntoTheBelt)
{
    // Count marks an empty place, which lies between two traps here: the new trap fills the gap
    // rather than being added at the end.
    Player().Stage.SetDeck({TrapType::Spike, TrapType::Count, TrapType::Dart});
    Run().GainTrap(TrapType::Axe);
    EXPECT_EQ(Player().Stage.Deck()[1], TrapType::Axe);
    EXPECT_EQ(Run().GetTrapLevel(TrapType::Axe), 1);
}

TEST_F(Offers, EndWithTheSameScoreInWindowAndHistory)
{
    const std::int64_t before = Player().Game.RoguelikeConquerorEXP;
    for (int stage = 0; stage < RoguelikeRun::StageCount; ++stage)
    {
        AnswerAll();
        EXPECT_FALSE(RoguelikeEnding::IsOver());
        WinStage();
    }
    EXPECT_TRUE(RoguelikeEnding::IsOver());
    // Winning is reported twice, as if the window were opened again. The second visit must add
    // neither experience nor another entry to the history.
    for (int visit = 0; visit < 2; ++visit)
        RoguelikeEnding::Win(Player());
    EXPECT_EQ(Player().Game.RoguelikeConquerorEXP, before + 5000) << "the bonus comes once";
    const auto logs = UserStageProfile::LoadRunLogsFromFileStatic(0);
    ASSERT_EQ(logs.size(), 1u);
    EXPECT_EQ(logs.front().TotalScore, RoguelikeScore(Player(), true).Total);
    EXPECT_EQ(Player().Stat.RoguelikeMaxScore, logs.front().TotalScore);
    EXPECT_EQ(Player().Game.RoguelikeRunsCompleted, 1);
}

// At "Your share" and "Where next?" the last stage is won, or there is none yet.
TEST_F(Offers, LetGiveUpWhileTheyAreMade)
{
    for (int won = 0; won < 2; ++won)
    {
        Begin("warden");
        if (won > 0)
        {
            AnswerAll();
            WinStage();
        }
        EXPECT_FALSE(RoguelikeEnding::IsOver());
        Run().GiveUp();
        EXPECT_TRUE(RoguelikeEnding::IsOver());
        if (won > 0)
        {
            Return();
            EXPECT_TRUE(RoguelikeEnding::IsOver());
            EXPECT_TRUE(Run().CurrentStageInfo()->IsCleared()) << "it stays won";
        }
        // The history keeps runs across Begin: one entry after the first round, two after the
        // second, the latest at the back.
        const auto logs = UserStageProfile::LoadRunLogsFromFileStatic(0);
        ASSERT_EQ(int(logs.size()), won + 1);
        EXPECT_EQ(logs.back().ClearedStages, won);
    }
}

TEST_F(Offers, EndForWhoeverGivesUp)
{
    for (int stage = 0; stage < 2; ++stage)
    {
        AnswerAll();
        WinStage();
    }
    // The third stage is chosen but not fought, so two stages count as cleared when the run ends.
    AnswerAll();
    Run().GiveUp();
    Return();
    EXPECT_TRUE(RoguelikeEnding::IsOver());
    EXPECT_EQ(Describe(Next()), "nothing");
    EXPECT_EQ(Run().PendingCommonRelicRewards, 1) << "as after a lost battle";
    const auto logs = UserStageProfile::LoadRunLogsFromFileStatic(0);
    ASSERT_EQ(logs.size(), 1u);
    EXPECT_EQ(logs.front().ClearedStages, 2);
    EXPECT_FALSE(logs.front().Victory);
}
