/*
 * Checks how achievements are earned, kept and told, with a battle and a newly set up profile for
 * each test. Two tables pair an achievement with a deed: in the first the deed changes the profile
 * and AchievementManager::Check finds it, in the second the game itself notices what happens. What
 * is earned waits in the static queue AchievementManager::News, from which the BattleNews screen
 * part shows one toast at a time. The later tests fill that queue and move the battle's clock to
 * see when a toast appears, waits, returns or stays away. The last one does the same for the
 * warning about a failed save.
 */
#include "../battle/BattleFixture.h"
#include "../engine/storage/FullDisk.h"
#include "../profile/SlotsInUse.h"

#include "battle/decorations/Decoration.h"
#include "battle/traps/summoners/Trap_Lure.h"
#include "battle/units/bosses/Unit_BossShaper.h"
#include "battle/units/bosses/Unit_BossShaper_Leg.h"
#include "data/Creatures.h"
#include "data/progress/ProgressData.h"
#include "data/progress/SigilData.h"
#include "data/traps/TrapData.h"
#include "engine/services/GameService.h"
#include "engine/storage/FileWriter.h"
#include "engine/storage/Preferences.h"
#include "engine/ui/HitArea.h"
#include "meta/achievements/AchievementManager.h"
#include "profile/ProfileLinks.h"
#include "profile/UtcTime.h"
#include "profile/world/WorldMapSession.h"
#include "ui/battle/GameUIManager.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/widgets/UIRow.h"
#include "ui/tutorial/TutorialManager.h"

using enum AchievementType;

// Nobody has achieved anything yet, and a battle is on, as some achievements ask for one.
class Achievements : public Slots
{
protected:
    Achievements() : Battle({"1111111111", "A000000009", "1111111111"}) {}
    void SetUp() override
    {
        Slots::SetUp();
        UserProfile::InitForTitle();
        UserProfile::SelectedStageData = *DataManager::GetStageData("DustfallMines");
        // The queue is static and outlives a test, so what an earlier one left would be told and
        // counted here.
        AchievementManager::News.clear();
        AchievementManager::Init();
        Battle.Rule();
        Spawn<Component>("BattleNews", Battle.TheWorld.Screen());
        // A short step, so that the news part is running before a test looks for its toast.
        Battle.Wait(0.04f);
    }
    static UserProfile& Player() { return *UserProfile::Instance(); }
    static bool Has(AchievementType type) { return AchievementManager::IsUnlocked(type); }
    // Makes a new peasant at each call, so a loop over it kills a different one each time.
    Unit& Victim() { return Battle.Spawn(UnitType::Peasant, {4, 1}); }

    BattleFixture Battle;
};

TEST_F(Achievements, AreReadFromWhatThePlayerOwns)
{
    // The deeds build on one another, as the profile isn't reset between them. A new one has to go
    // where nothing above it has already earned its achievement.
    struct
    {
        AchievementType What;
        std::function<void()> Deed;
    } const deeds[] = {
        {UseTwoSaveSlots, [this] { WriteSlot({}, 0), WriteSlot({}, 3); }},
        {UnlockSigil, [] { Player().Upgrade.UnlockSigil("Gold"); }},
        {UnlockAllSigils,
         [] {
             // Goes by the data, so a sigil added later is covered too. That one sigil isn't
             // enough shows in the check made before this deed.
             for (const auto& [sigil, data] : DataManager::GetSigilDatas())
                 Player().Upgrade.UnlockSigil(sigil);
         }},
        {UnlockAllSigilSlots,
         [] { Player().Upgrade.AdditionalSigilPoints += 10 - Player().Upgrade.SigilPoints(); }},
        {UnlockCharm, [] { Player().Upgrade.UnlockCharm(TrapType::Spike, 0); }},
        {UnlockAllCharms,
         [] {
             // Charms are unlocked by trap type and index, so both loops are needed to reach them
             // all.
             for (const auto& [type, trap] : DataManager::GetTrapDatas())
                 for (const CharmData& charm : trap.CharmDatas)
                     Player().Upgrade.UnlockCharm(type, charm.Index);
         }},
        {UnlockAllConsumableTraps,
         [] {
             for (const ConsumableTrapType type : GameConstants::ValidConsumableTrapSet)
                 Player().Game.UnlockConsumableTrap(type);
         }},
        {UnlockAllRunes, [] { Player().Upgrade.UnlockRune(DifficultyType::Enigma); }},
        {DiscoverSecretStage, [] { Player().Upgrade.UnlockHiddenStage("SecretVault"); }},
        {FreeNecromancer, [] { Player().Stage.UnlockHero(UnitType::Heroic_Necromancer); }},
        {BuildTiles10,
         [] {
             // Lays forty plains in row 20, in columns 20 to 59, away from the tiles the next
             // deeds lay.
             for (int column = 20; column < 60; ++column)
                 Player().Belongings().TileInfos.push_back({WorldMapTileType::Plains, 20, column});
         }},
        {PlaceTileWith3Effects,
         [] {
             using enum WorldMapTileType;
             // The row is raised before it is used: forest lies in row 33, desert in 36 and snow
             // in 39, each six tiles long, with two empty rows between them.
             for (int column = 70; column < 76; ++column)
                 for (int row = 30; const auto type : {Forest, Desert, Snow})
                     Player().Belongings().TileInfos.push_back({type, row += 3, column});
         }},
        {PlaceAllSpecialTiles,
         [] {
             using enum WorldMapTileType;
             auto& land = Player().Belongings().TileInfos;
             // Makes three crosses around column 0. For row 30 a desert goes to (30, 0) and rivers
             // to (30, 1), (30, -1), (31, 0) and (29, 0). The offset {0, 0} is the only one where
             // "down || right" is false, so only it gets the middle tile.
             for (const auto& [row, middle, beside] :
                  {std::tuple{30, Desert, River}, {40, Plains, Forest}, {50, Mountain, Mountain}})
                 for (const auto& [down, right] :
                      {std::pair{0, 0}, {0, 1}, {0, -1}, {1, 0}, {-1, 0}})
                     land.push_back({down || right ? beside : middle, row + down, right});
         }},
        {Ascension1, [] { Player().Ascension(1); }},
    };
    for (const auto& [what, deed] : deeds)
    {
        SCOPED_TRACE(NameOf(what));
        // Checking before the deed as well proves that the deed earns it, and not something an
        // earlier entry did.
        AchievementManager::Check();
        EXPECT_FALSE(Has(what));
        deed();
        AchievementManager::Check();
        EXPECT_TRUE(Has(what));
    }
}

TEST_F(Achievements, OfTheCampaignAreNotToldInARun)
{
    // Two things worth an achievement, a charm and the full set of consumable traps, are done
    // before the run begins. The check during the run must keep quiet about both, and the one
    // after it must tell both.
    Player().Upgrade.UnlockCharm(TrapType::Spike, 0);
    for (const ConsumableTrapType type : GameConstants::ValidConsumableTrapSet)
        Player().Game.UnlockConsumableTrap(type);
    Player().Stage.Run.Begin("warden", 0);
    AchievementManager::Check();
    // The message is put together only if the expectation fails, so front() is never asked of an
    // empty queue.
    EXPECT_TRUE(AchievementManager::News.empty()) << NameOf(AchievementManager::News.front());
    Player().Stage.Run.IsOn = false;
    AchievementManager::Check();
    EXPECT_EQ(AchievementManager::News.size(), 2u);
}

// Each one by doing what it tells.
TEST_F(Achievements, AreReachedByDeeds)
{
    // The blow comes from the killer itself, so that the death is put down to it. 10000 is meant
    // to kill a peasant at once, whatever the killer's own strength.
    const auto strike = [this](Unit& killer, int times) {
        for (int i = 0; i < times; ++i)
            killer.Strike(Victim(), 10000, AttackType::Physical);
    };
    // The ten peasants stand on the very place where the barricade then goes up. The battle needs
    // a step before it, and another one after it for the deaths to happen before the table looks.
    const auto buildBarricade = [this] {
        for (int i = 0; i < 10; ++i)
            Battle.Spawn(UnitType::Peasant, {6, 1});
        Battle.Wait(0.1f);
        Battle.Build(TrapType::Barricade, {6, 1});
        Battle.Wait(0.1f);
    };
    // Nothing here calls Check: each achievement has to come from the event itself. The entries
    // share one battle and its counts, so their order matters.
    struct
    {
        AchievementType What;
        std::function<void()> Deed;
    } const deeds[] = {
        {ReachSoulGear6,
         [this] {
             KillStreakController& streak = GameManager::Instance()->KillStreak();
             streak.SelectTrack(AnimaTrackType::Apprentice);
             // Kills until the streak is at its last level. The limit of 1000 ends the loop if the
             // level is never reached, and the table then reports the failure.
             for (int i = 0; i < 1000 && !streak.IsAtLastLevel(); ++i)
                 Victim().Dead(UnitDeathReason::Damage);
         }},
        {FreeFamiliar,
         [this] {
             const Ref<Decoration> cage = Decoration::Install("Cage", Battle.At({2, 1}));
             // The Ref turns empty once the cage is destroyed, which ends the loop, however many
             // clicks it takes.
             while (cage)
                 cage->OnClick();
         }},
        {ArmoredUnitArmor0,
         [this] {
             Battle.Spawn(UnitType::Knight, {4, 1}).DecreaseArmor(100);
         }},
        {Achieve9ComboKill,
         [this] {
             Unit& victim = Victim();
             // Nine light hits from sources 0 to 8 come first. The deadly one is from source 0
             // again, so it adds no tenth source.
             for (int source = 0; source < 9; ++source)
                 victim.Damage({.Damage = 0.1f, .DamageSourceIndex = source});
             victim.Damage({.Damage = 10000, .DamageSourceIndex = 0});
         }},
        {Kill300UnitsWithFalling,
         [this] {
             for (int i = 0; i < 300; ++i)
                 Victim().Dead(UnitDeathReason::Fall);
         }},
        {Kill10UnitsWithMindControl,
         [&] {
             Unit& puppet = Battle.Spawn(UnitType::Warrior, {3, 1});
             // Makes the warrior a puppet, whose kills count as mind control. They count for the
             // allies too, on which the next entry relies.
             puppet.SetPuppetCount(1);
             strike(puppet, 10);
         }},
        {Kill300UnitsWithAlly,
         [&] {
             // Falls short if run alone: 290 kills here and the puppet's 10 make the 300.
             strike(Battle.Spawn(UnitType::Skeleton, {3, 1}), 290);
         }}, // the puppet had ten
        {Kill10UnitsWithSingleBarricade, buildBarricade},
        {DefeatWorm,
         [this] {
             Unit& worm = Battle.Spawn(UnitType::Boss_Centipede, {3, 1});
             Battle.Wait(0.04f);
             worm.Dead(UnitDeathReason::Damage);
         }},
        {DefeatShaper,
         [this] {
             constexpr DamageInfo Deadly = {.Damage = 1e9f};
             auto& shaper =
                 dynamic_cast<Unit_BossShaper&>(Battle.Spawn(UnitType::Boss_Shaper, {4, 1}));
             // The boss takes two deadly blows. The first only starts the change, which gets up to
             // 50 steps of 0.1, so five seconds, to be done. The second is dealt to a leg, not to
             // the body, and is the one that defeats it.
             shaper.Damage(Deadly); // it only unfolds
             for (int i = 0; i < 50 && !shaper.IsPentapod(); ++i)
                 Battle.Wait(0.1f);
             Battle.Wait(0.5f);
             shaper.Legs().front()->Damage(Deadly);
         }},
        {Lure500UnitsWithSingleLureTrap,
         [this] {
             // One trap serves all 500 guests, since the count belongs to a single trap. Each
             // guest is lured before it dies.
             auto& trap = dynamic_cast<Trap_Lure&>(Battle.Build(TrapType::Lure, {6, 1}));
             for (int i = 0; i < 500; ++i)
             {
                 Unit& guest = Victim();
                 trap.Lure(guest.Position());
                 guest.Dead(UnitDeathReason::Damage);
             }
         }},
        {DefeatFrog,
         [this] {
             // The battle had no HUD until now; it is added for this deed and given a moment to
             // start.
             Spawn<GameUIManager>("HUD", Battle.TheWorld.Screen());
             Battle.Wait(0.1f);
             for (int i = 0; i < 17; ++i) // in which it parts, once a battle has begun
                 Battle.Spawn(UnitType::Boss_Frog, {4, 1}).Dead(UnitDeathReason::Damage);
         }},
        {ReclaimTile,
         [] {
             // The card can be played only with a place to play it on, so a stage is marked as
             // cleared first and the spell gained after. An ASSERT that fails leaves just this
             // deed; the loop goes on and reports the achievement as missing.
             WorldMapSession map;
             Player().Game.SetStageClearInfo("OriginDepths", {.Gem = 1});
             map.Gain({std::make_shared<WorldMapTileItem>(
                 WorldMapTileItem{.SpellType = WorldMapSpellType::ReturnToHand})});
             const WorldMapCard spade = map.DrawReclaimCard();
             ASSERT_TRUE(map.Play(spade, map.PlacesFor(spade).front()));
         }},
    };
    for (const auto& [what, deed] : deeds)
    {
        SCOPED_TRACE(NameOf(what));
        EXPECT_FALSE(Has(what));
        deed();
        EXPECT_TRUE(Has(what));
    }
}

TEST_F(Achievements, KnowWhoWonWithEightRunes)
{
    auto& runes = Player().Game.GetDifficultyRuneLevels("DustfallMines");
    // Takes entries 1 to 8 of AllRunes and leaves out entry 0.
    for (std::size_t i = 0; i < 8; ++i)
        runes[GameConstants::AllRunes[i + 1]] = 1;
    // Results told before the battle has begun must not count, even with all eight runes set.
    Battle::Tell(&BattleScreen::OnResults, BattleResult());
    EXPECT_FALSE(Has(RuneClear8)) << "nothing is won yet";
    GameManager::Instance()->StartBattle();
    // Gives the battle up to 60 seconds in steps of one, and stops as soon as the achievement is
    // there. The state is asserted afterwards, so that it can't have come without a win.
    for (int i = 0; i < 60 && !Has(RuneClear8); ++i) // nobody comes
        Battle.Wait(1);
    ASSERT_EQ(GameManager::Instance()->State(), BattleState::Won);
    EXPECT_TRUE(Has(RuneClear8));
}

TEST_F(Achievements, AskForBattlesAndForbidTheRuneThatEases)
{
    auto& runes = Player().Game.GetDifficultyRuneLevels("DustfallMines");
    runes[DifficultyType::Breeze] = 1;
    Battle::Tell(&BattleScreen::OnWaveStarted, 49, true);
    EXPECT_FALSE(Has(EndlessWave50)) << "with a breeze it is no feat";
    runes[DifficultyType::Breeze] = 0;
    // Each of these two calls lacks one thing: the first has the flag unset, the second is a wave
    // short. Only 49 with the flag set, and without the breeze, is enough.
    Battle::Tell(&BattleScreen::OnWaveStarted, 49, false);
    Battle::Tell(&BattleScreen::OnWaveStarted, 48, true);
    EXPECT_FALSE(Has(EndlessWave50));
    Battle::Tell(&BattleScreen::OnWaveStarted, 49, true);
    EXPECT_TRUE(Has(EndlessWave50));

    // With the battle's place gone, even setting the achievement outright is refused.
    Battle.Place->Destroy();
    Battle.Wait(0.04f);
    AchievementManager::SetAchievement(FreeFamiliar);
    EXPECT_FALSE(Has(FreeFamiliar)) << "there is no battle";
}

TEST_F(Achievements, AreKeptWithTheirTimeAlsoWhenAServiceKnowsOthers)
{
    // Signs in at once and knows three achievements: one earned, one whose name the game doesn't
    // have, and one not earned. What is reported to it is kept in order.
    struct Service : GameService
    {
        bool IsAvailable() const override { return true; }
        bool IsSignedIn() const override { return HasSignedIn; }
        void SignIn(SignInAnswer answer) override
        {
            // Set before the answer goes out, so whoever asks IsSignedIn from within it already
            // gets true.
            HasSignedIn = true;
            answer(Status::Authenticated, {});
        }
        void LoadAchievements(AchievementAnswer answer) override
        {
            answer({{"DefeatFrog", true, {}}, {"Nonsense", true, {}}, {"DefeatWorm", false, {}}},
                   {});
        }
        void ReportProgress(const std::string& id, float) override { Reported.push_back(id); }

        bool HasSignedIn = false;
        std::vector<std::string> Reported;
    };
    AchievementManager::SetAchievement(UnlockSigil); // while nobody is signed in
    auto made = std::make_unique<Service>();
    // Use takes over the pointer, so this reference is good only until another service is put in
    // its place further down.
    Service& service = *made;
    GameService::Use(std::move(made));
    AchievementManager::Init();
    EXPECT_TRUE(Has(UnlockSigil));
    EXPECT_TRUE(Has(DefeatFrog));
    EXPECT_FALSE(Has(DefeatWorm));
    // Only what the service lacked is sent. DefeatFrog came from there and isn't sent back.
    EXPECT_EQ(service.Reported, std::vector<std::string>{"UnlockSigil"});

    AchievementManager::SetAchievement(UnlockCharm);
    // A plain service takes the place of the other, so what is found after Init, DefeatFrog
    // included, must have been kept by the game itself.
    GameService::Use(std::make_unique<GameService>());
    AchievementManager::Init(); // the next day, without a line
    EXPECT_TRUE(Has(UnlockCharm));
    EXPECT_TRUE(Has(DefeatFrog));
    const std::string& time = AchievementManager::GetAchievementUnlockInfo(UnlockCharm)->UnlockTime;
    EXPECT_LT(UtcTime::Now().SecondsSince(UtcTime::Parse(time)), 60);
}

TEST_F(Achievements, AreToldOneAfterTheOtherAndLetTapsThrough)
{
    // FreeFamiliar is told twice but queued once, hence three entries from four calls.
    for (const AchievementType type : {FreeFamiliar, ReachSoulGear6, DefeatShaper, FreeFamiliar})
        Battle::Tell(&BattleScreen::OnAchieved, type);
    ASSERT_EQ(AchievementManager::News.size(), 3u);
    const Object& toast = *Battle.TheWorld.Find("BattleNews/Achieved");
    EXPECT_FALSE(toast.GetInChildren<HitArea>(Object::Whose::All));
    // A copy, because the queue gets shorter while its entries are told.
    const std::deque<AchievementType> all = AchievementManager::News;
    for (std::size_t told = 0; told < all.size(); ++told)
    {
        // Each turn takes 5.9 seconds, so the looks fall at 1, 6.9 and 12.8 seconds. The entry
        // being shown stays at the front and is taken off only when its time is over.
        Battle.Wait(1);
        EXPECT_TRUE(toast.GetInChildren<UIRow>());
        EXPECT_EQ(AchievementManager::News.front(), all[told]);
        Battle.Wait(4.9f);
    }
    EXPECT_TRUE(AchievementManager::News.empty());
}

TEST_F(Achievements, WaitUntilNoWindowIsOpen)
{
    auto& window = *Spawn<UIWindow>("StatsWindow", Battle.TheWorld.Screen());
    window.ShowWithoutTransition();
    // Told while the window covers the screen: no row may appear until the window is hidden, and
    // then without being told again.
    Battle::Tell(&BattleScreen::OnAchieved, FreeFamiliar);
    const Object& toast = *Battle.TheWorld.Find("BattleNews/Achieved");
    Battle.Wait(1);
    EXPECT_FALSE(toast.GetInChildren<UIRow>());
    window.HideWindowWithoutTransition();
    Battle.Wait(1);
    EXPECT_TRUE(toast.GetInChildren<UIRow>());
}

TEST_F(Achievements, ComeBackAfterAWindowOnlyIfNobodyCouldReadThem)
{
    auto& window = *Spawn<UIWindow>("StatsWindow", Battle.TheWorld.Screen());
    const Object& toast = *Battle.TheWorld.Find("BattleNews/Achieved");
    // The toast has had 1.6 seconds in the first round and 3.6 in the second when the window
    // covers it. Only the shorter showing counts as unread and is repeated.
    for (const auto& [seconds, comesBack] : {std::pair(1.0f, true), {3.0f, false}})
    {
        AchievementManager::News = {FreeFamiliar};
        Battle.Wait(0.6f + seconds);
        EXPECT_TRUE(toast.GetInChildren<UIRow>());
        window.ShowWithoutTransition();
        Battle.Wait(1);
        window.HideWindowWithoutTransition();
        Battle.Wait(1);
        EXPECT_EQ(toast.GetInChildren<UIRow>() != nullptr, comesBack);
        // Lets a toast that came back run out before the next round fills the queue again.
        Battle.Wait(6);
    }
}

TEST_F(Achievements, WaitUntilALessonIsOver)
{
    auto& lesson = Battle.TheWorld.Screen().AddChild("Tutorial").Add<TutorialManager>();
    // A lesson holds the toast back just as an open window does, and skipping it lets the toast
    // through.
    lesson.ForceShowTutorial(TutorialType::InstallStage);
    Battle::Tell(&BattleScreen::OnAchieved, FreeFamiliar);
    const Object& toast = *Battle.TheWorld.Find("BattleNews/Achieved");
    Battle.Wait(1);
    EXPECT_FALSE(toast.GetInChildren<UIRow>());
    lesson.SkipTutorial();
    Battle.Wait(1);
    EXPECT_TRUE(toast.GetInChildren<UIRow>());
}

TEST_F(Achievements, LeaveRoomForASaveThatFailsWhichIsToldOnce)
{
    UserProfile slot(0);
    const auto save = [&slot](int gems) {
        slot.Campaign.Gems = gems;
        slot.Save();
        // Saving goes through the FileWriter. Without waiting for it, the look for the toast could
        // come before the write has failed.
        FileWriter::Wait();
    };
    // Each call also moves the battle on by a second, which gives a toast time to appear.
    const auto isTold = [this] {
        Battle.Wait(1);
        const Object& toast = *Battle.TheWorld.Find("BattleNews/Achieved");
        return toast.GetInChildren<UIRow>() != nullptr;
    };
    // The second round shows that the warning is ready again: the save that works at the end of
    // the first round makes the next failure worth telling.
    for (int time = 0; time < 2; ++time)
    {
        {
            const FullDisk full;
            save(1);
            EXPECT_TRUE(isTold());
            // Long enough for the first warning to go, so a row seen after the next save would be
            // a new one.
            Battle.Wait(16);
            save(2);
            EXPECT_FALSE(isTold()) << "he knows";
        }
        save(3);
        EXPECT_FALSE(isTold());
    }
}
