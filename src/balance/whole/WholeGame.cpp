/*
 * Plays the game in one loop: Play calls Act until enough runs have ended, and Act picks the next
 * step from the name of the scene that is up. Visits to a map shop and choose a stage, Fight hands
 * the battle to the bot, and what is learnt of a stage is kept for the next choice, belt and
 * battle there. A step gives up early when a window has led elsewhere, since Act looks again.
 * Warnings, a failure and missing things end up in one table of faults, and only an empty table is
 * a success.
 */
#include "balance/whole/WholeGame.h"

#include "balance/Runs.h"
#include "balance/whole/Outfit.h"
#include "balance/whole/Traveller.h"
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "engine/core/Format.h"
#include "engine/core/Log.h"
#include "engine/core/Missing.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "profile/Belongings.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "scenes/OpenGame.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/framework/transitions/SceneTransition.h"

#include <algorithm>
#include <cstdio>
#include <malloc.h>

namespace
{
// Adds the heap blocks in use to the large ones mapped on their own, which the first figure leaves
// out; 3145728 bytes give 3.
double MegabytesInUse()
{
    const auto memory = mallinfo2();
    return static_cast<double>(memory.uordblks + memory.hblkhd) / (1 << 20);
}

class WholeGame
{
public:
    explicit WholeGame(const Settings& settings)
        : _settings(settings), _game(settings.WithoutWindow()), _guest(_game, settings.Seed)
    {
        // The place becomes part of the key, so the same warning about two texts counts as two
        // faults.
        ListenToLog([this](LogLevel level, std::string_view line) {
            if (level != LogLevel::Info)
                Blame(std::string(line) + PlaceOf(line));
        });
        OpenGame(_guest.World());
        DataManager::Init();
        _guest.Prompt("Loadout", [this] {
            const Experience& here = Here();
            Bot::PlacePortals(); // else no way is to be seen yet
            _outfit.ChooseBelt(here.Walkers, here.Defeats > 0);
        });
        // Nothing else calls EndRun, and only there does _runs grow, so Play's loop ends through
        // this prompt unless something throws.
        _guest.Prompt("RoguelikeEndingWindow", [this] { EndRun(); });
    }
    ~WholeGame()
    {
        // The listener holds this object, so it has to go before the members it uses are
        // destroyed.
        ListenToLog(nullptr);
        UserProfile::Close();
    }

    bool Play()
    {
        _guest.World().ChangeScene("Splash");
        try
        {
            // Battles of the campaign don't count. With Runs at 0 nothing is played, and the
            // report follows at once.
            while (_runs < _settings.Runs)
                Act();
        }
        catch (const std::exception& error)
        {
            const std::string picture = Format("stuck-{0}.png", _settings.Seed);
            _game.TakeScreenshot(picture);
            _hand.Wait(Options::FixedFrame);
            Blame(Format("[stuck] {0}; see {1}", error.what(), picture));
            for (const std::string& step : _guest.Trail())
                std::printf("      %s\n", step.c_str());
        }
        return Report();
    }

private:
    // One thing after the other, by what he sees.
    void Act()
    {
        // The order matters: while a change is under way, the scene's name isn't acted on. A scene
        // without a branch of its own, such as the splash, gets a click at a fixed point to move
        // it on.
        const std::string scene = _guest.World().SceneName();
        if (SceneTransition::IsUnderWay() || _guest.World().IsChangingScene())
            _hand.Wait(0.1);
        else if (scene == "Title")
            _isForRuns ? BeginRun() : GoOnWithCampaign();
        else if (scene == "WorldMap")
            VisitMap();
        else if (scene == "WorldMapRoguelike")
            VisitRun();
        else if (scene == "GamePlay")
            Fight();
        else
            _hand.Play("click 320 180\nwait 0.3\n");
    }

    // -------------------------------------------------------------------------- the campaign

    void GoOnWithCampaign()
    {
        _hand.Wait(1);
        if (!_hand.Click("Menu/Continue"))
            _hand.Click("Menu/NewGame");
        _hand.Wait(1);
        _hand.Click("Campaign/Use"); // if there is a run as well
    }

    static int StagesWon()
    {
        return static_cast<int>(
            std::ranges::count_if(DataManager::GetStageDatas(), [](const StageData& stage) {
                return Profile().Game.IsStageCleared(stage.UniqueID);
            }));
    }

    void VisitMap()
    {
        constexpr int AfterAscension = 6; // stages that he wins in his next life
        _hand.Play("wait until gone SceneTransition\n");
        // After a false the map may be gone, so nothing more may be done here; Act will look at
        // the scene afresh.
        if (!_guest.AttendAll() || !_traveller.LayCards())
            return;
        const UserGameProfile& game = Profile().Game;
        if (game.AscensionCount > 0 && StagesWon() >= AfterAscension)
            return LeaveForRuns();
        _outfit.GoShopping();
        _outfit.WearAndLearn();
        if (!_guest.AttendAll() || !_traveller.LayCards())
            return;
        if (game.AscensionCount == 0 && game.IsAscensionAvailable())
        {
            std::printf("ascends\n");
            return _traveller.Ascend();
        }
        _guest.LookAround();
        // Looking around may have ended in another scene, so the name is checked before anything
        // of the map is used.
        if (_guest.World().SceneName() == "WorldMap" && _guest.AttendAll() && _traveller.LayCards())
            EnterStage();
    }

    // The one at which he has failed least. If all are won, there is still something to learn.
    void EnterStage()
    {
        constexpr int Seldom = 3;
        std::vector<WorldMapSession::PlacedStage> open = WorldMapSession().Stages();
        std::erase_if(open, [](const auto& stage) { return !stage.IsOpen; });
        if (open.empty())
            throw std::runtime_error("no stage is open");
        // The least tuple wins, and false sorts before true: an unwon stage with 2 defeats goes
        // before a won one with none. Among won ones with equal defeats, the negated EXP puts the
        // richest first, as -90 is less than -40. Of equal tuples the first in the list is taken.
        // Asking _experience creates a blank entry for a stage not yet tried.
        const auto next = *std::ranges::min_element(open, {}, [this](const auto& stage) {
            return std::tuple(stage.IsWon, _experience[stage.Stage->UniqueID].Defeats,
                              stage.IsWon ? -stage.Stage->BaseEXP : 0);
        });
        const bool isSure = _experience[next.Stage->UniqueID].Defeats == 0;
        // Taste is drawn only if he hasn't failed here since his last win; after a defeat the
        // runes are left alone.
        _traveller.Enter(next, isSure && _guest.Taste.Next(Seldom) == 0);
    }

    // ---------------------------------------------------------------------------------- runs

    void LeaveForRuns()
    {
        // Set before the title comes up, where Act reads it to choose between run and campaign. It
        // is never set back.
        _isForRuns = true;
        _traveller.LeaveForTitle();
    }

    void BeginRun()
    {
        // A kit named in the settings also makes _isForRuns true from the start, so the campaign
        // is skipped.
        if (!_settings.Kit.empty())
            return BeginRunOfSample();
        _traveller.BeginRun();
    }

    // Who has no slot, and so can't be asked for at the title.
    void BeginRunOfSample()
    {
        SamplePlayer::OpenCampaign();
        RememberManyRuns();
        RoguelikeRun::ReserveNew(_settings.Kit, 0);
        _guest.World().ChangeScene("WorldMapRoguelike");
        _hand.Play("wait for scene WorldMapRoguelike\n");
    }

    void VisitRun()
    {
        _hand.Play("wait until gone SceneTransition\nwait 0.5\n");
        // If EndRun has led back to the title meanwhile, there is no map left to shop or lay cards
        // on.
        if (!_guest.AttendAll())
            return;
        _outfit.GoShoppingInRun();
        if (_guest.AttendAll() && _traveller.LayCards())
            EnterStage();
    }

    void EndRun()
    {
        const RoguelikeRun& run = Profile().Stage.Run;
        std::printf("run %d with %s, %d relics, %d gems and %d fragments left: ", ++_runs,
                    run.SelectedKit.c_str(), run.RelicCount(), run.Own.Gems, run.Own.ShopGold);
        // Only a lost run names a stage. The cursor counts from 0, so 2 is shown as stage 3.
        if (run.IsCleared)
            std::printf("won\n");
        else
            std::printf("lost on stage %d, in wave %d, to %s\n", run.StageCursor() + 1,
                        run.CurrentStageInfo()->DefeatWave,
                        std::string(NameOf(run.CurrentStageInfo()->DefeatedBy)).c_str());
        _hand.Play("wait 4\n"
                   "click RoguelikeEndingWindow/Contents/BackToTitle\n"
                   "wait for scene Title\n");
    }

    // ------------------------------------------------------------------------------- battles

    struct Experience // with a stage
    {
        // Averages per cell from the last battle fought to its end here; empty before the first.
        Ways::Traffic Walkers = {}, Flyers = {};
        int Defeats = 0; // since the last victory
    };
    Experience& Here() { return _experience[UserProfile::SelectedStageData->UniqueID]; }

    void Fight()
    {
        _hand.Play("wait until gone SceneTransition\nwait 0.5\n");
        _guest.AttendAll();
        if (_hand.Click("LoadoutButton/Button"))
        {
            _hand.Wait(0.5);
            _guest.AttendAll();
        }
        std::vector<TrapType> belt = GameUIManager::Panel<UI_TrapSlot>()->Deck();
        std::erase(belt, TrapType::Count);
        Bot bot(Bot::Style::Combine, belt);
        Bot::PlacePortals();
        _hand.Wait(0.2);
        bot.CloseWays();
        _hand.Wait(0.2);
        // This reference stays good while FightToItsEnd writes to the same entry, as a map doesn't
        // move its elements.
        Experience& here = Here();
        bot.Expect(here.Walkers);
        // So a first try, or one after a win, goes without the flyers seen before.
        if (here.Defeats > 0)
            bot.BeExperienced(here.Flyers);
        const bool isWon = FightToItsEnd(bot);
        // Two losses and a win give 1, 2 and 0; the choice of stage, the belt and the runes depend
        // on it.
        here.Defeats = isWon ? 0 : here.Defeats + 1;
        std::printf("%-24s %s  wave %d  lives %d  belt %zu  level %d  %.0f s  %.1f MB\n",
                    UserProfile::SelectedStageData->UniqueID.c_str(), isWon ? "won " : "lost",
                    SpawnManager::Instance()->CurrentWave() + 1, GameManager::Instance()->Life(),
                    belt.size(), Profile().Game.Level(), Battle::Now(), MegabytesInUse());
        std::fflush(stdout);
        _traveller.LeaveBattle(isWon);
    }

    // Goes round in short waits until the battle is over: attends to windows every time, lets the
    // bot act every 2 seconds of game time, and sums up where creatures walk and fly. Throws if
    // the battle stands still, lasts too long or is left through a window; then nothing is stored
    // for the stage.
    bool FightToItsEnd(Bot& bot)
    {
        constexpr double FrameTime = 0.05, BetweenDeeds = 2, Longest = 7200; // seconds
        constexpr double Patience = 60; // with a game that stands still
        constexpr float Fastest = 4;
        const GameManager& battle = *GameManager::Instance();
        Ways::Traffic walkers, flyers;
        int looks = 0;
        double lastStep = Time::Game.Now, movedAt = Time::Real.Now;
        for (double nextDeed = 0; !battle.IsOver(); _hand.Wait(FrameTime, FrameTime))
        {
            // The exchange yields the game time of the round before. If that has stood still since
            // real second 100, the first round after 160 throws.
            if (std::exchange(lastStep, Time::Game.Now) != Time::Game.Now)
                movedAt = Time::Real.Now;
            else if (Time::Real.Now > movedAt + Patience)
                throw std::runtime_error("a battle stands still");
            if (const LairGrowth* lair = LairGrowth::Instance(); lair && lair->IsOpen())
                ChooseRoom();
            else if (!_guest.AttendAll())
                throw std::runtime_error("a window has led out of the battle");
            // The loop's own wait still runs after this, so time goes on.
            if (Time::Game.Now < nextDeed)
                continue;
            bot.Play();
            looks += Ways::Look(walkers, &flyers);
            nextDeed = Time::Game.Now + BetweenDeeds;
            if (battle.IsStarted() && TimeManager::Instance()->GameSpeed() < Fastest)
                _hand.Play("press Tab\n");
            if (Battle::Now() > Longest)
                throw std::runtime_error("a battle doesn't end: " + WhoIsLeft());
        }
        // Sums become averages: 6 in a cell over 3 looks give 2. The 1 avoids a division by zero
        // if no look has counted.
        for (auto* all : {&walkers, &flyers})
            for (auto& [cell, count] : *all)
                count /= static_cast<float>(std::max(looks, 1));
        Here().Walkers = std::move(walkers);
        Here().Flyers = std::move(flyers);
        return battle.State() == BattleState::Won;
    }

    static std::string WhoIsLeft()
    {
        std::string all;
        for (const Ref<Unit>& enemy : Units::All(SideType::Enemy))
            if (enemy)
            {
                all += Format("{0} at {1} {2}, state {3}", enemy->GetType(), enemy->Position().X,
                              enemy->Position().Y, static_cast<int>(enemy->State()));
                if (const HittableObject* target = enemy->Target())
                {
                    const Object& foe = target->GetObject();
                    all += Format(", against {0}", (target->IsUnit() ? foe : *foe.Parent()).Name());
                }
                all += "; ";
            }
        return all;
    }

    // The direction, and then the room; a second press builds it.
    void ChooseRoom()
    {
        const Bot::GrowthChoice wish = Bot::ChooseRoom();
        // The buttons are taken to stand in the order of the candidates, so the distance from the
        // first candidate is the button's index: the third gives 2.
        const auto place = wish.Room - wish.Option->Candidates.data();
        _hand.Wait(1);
        _hand.Click("Arrows/" + std::string(NameOf(wish.Option->Side)));
        for (int presses = 0; presses < 2 && LairGrowth::Instance()->IsOpen(); ++presses)
        {
            _hand.Wait(1);
            const auto rooms = _guest.All<UIButton>("Panel/Rooms");
            if (std::cmp_less(place, rooms.size()))
                _hand.Click(*rooms[static_cast<std::size_t>(place)]);
        }
        _hand.Wait(2);
    }

    // ---------------------------------------------------------------------------- the report

    // Of the text that a warning ends with; nothing if it is about something else.
    std::string PlaceOf(std::string_view line) const
    {
        // The space in front keeps a text from matching the tail of a longer word: "Gold" fits a
        // line that ends with "no Gold", but not one that ends with "MariGold".
        World& world = _guest.World();
        for (const Object* root : {&world.Battle(), &world.Screen(), &world.Lasting()})
            for (const TextMesh* text : root->GetAllInChildren<TextMesh>())
                if (!text->Text().empty() && line.ends_with(" " + text->Text()))
                    return ", at " + text->GetObject().Path();
        return "";
    }

    void Blame(const std::string& fault)
    {
        // Printed the first time only; the count goes on for the report.
        if (++_faults[fault] == 1)
            std::printf("  ! %s: %s\n", _game.GetWorld().SceneName().c_str(), fault.c_str());
        std::fflush(stdout);
    }

    bool Report()
    {
        const Hand::Pause pause = _hand.LongestPause();
        std::printf("%d stages won, level %d, ascension %d, %.1f MB, longest frame %.0f ms in %s\n",
                    StagesWon(), Profile().Game.Level(), Profile().Game.AscensionCount,
                    MegabytesInUse(), pause.Seconds * 1000, pause.Scene.c_str());
        for (const std::string& thing : Missing::All())
            ++_faults["there is no " + thing];
        for (const auto& [fault, count] : _faults)
            std::printf("%4d × %s\n", count, fault.c_str());
        return _faults.empty();
    }

    const Settings& _settings;
    std::map<std::string, int> _faults;
    // The order of these members matters: the guest is built on the game, and hand, outfit and
    // traveller on the guest.
    Program _game;
    Guest _guest;
    Hand& _hand = _guest.TheHand;
    Outfit _outfit{_guest};
    Traveller _traveller{_guest};
    std::map<std::string, Experience> _experience; // by stage
    bool _isForRuns = !_settings.Kit.empty();      // or the campaign has been played
    int _runs = 0;                                 // that have ended
};
} // namespace

bool PlayWholeGame(const Settings& settings) { return WholeGame(settings).Play(); }
