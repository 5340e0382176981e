/*
 * Plays the real game and checks what would be left of it if it were killed at any moment that the
 * disk has known. Act chooses deeds and Do runs them, while a hook at the end of each frame copies
 * the saves whenever they have changed. After a deed, Return starts this program again on each
 * copy, and what it prints must match the slot before or after the deed. Slots are compared as
 * sorted lines of text. At last the game is closed at a random frame, and the slot must stay the
 * same while it closes.
 */
#include "balance/whole/KilledGame.h"

#include "balance/Campaign.h"
#include "balance/Tasks.h"
#include "balance/whole/Traveller.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "engine/core/Format.h"
#include "engine/core/Json.h"
#include "engine/storage/FileWriter.h"
#include "engine/storage/Files.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/ProfileParts.h"
#include "roguelike/RoguelikeOffers.h"
#include "scenes/OpenGame.h"
#include "ui/battle/panels/loadout/AvailableTrapButton.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/transitions/SceneTransition.h"
#include "ui/framework/widgets/UIRow.h"
#include "worldmap/cards/WorldMapTileCard.h"

#include <algorithm>
#include <cstdio>
#include <set>
#include <unistd.h>

namespace
{
// Ways from the title
constexpr std::string_view CampaignMap = "WorldMap", RunMap = "WorldMapRoguelike",
                           NextRun = "NextRun";

// ---------------------------------------------------------------------------------- what one has

// A line for each number, name and word of the slot: "gameProfile/EXP 120".
using Lines = std::multiset<std::string>;

// A line break within a text would split it in two when another process prints it and Return reads
// it back.
std::string OnOneLine(std::string_view text)
{
    std::string line(text);
    std::ranges::replace(line, '\n', ' ');
    return line;
}

void List(const Json& value, const std::string& path, Lines& all);

// Cards, stages and names may lie in any order. Of numbers, the place tells what they count.
void ListParts(const Json& list, const std::string& path, Lines& all)
{
    // A map becomes one line with all its members, so that what belongs to one card stays
    // together. Texts keep the bare path, as their order is no matter; numbers and inner lists get
    // their place.
    for (int place = 0; const Json& part : list)
    {
        const std::string numbered = Format("{0}/{1}", path, place++);
        if (!part.Is(Json::Type::Map))
        {
            List(part, part.Is(Json::Type::Text) ? path : numbered, all);
            continue;
        }
        Lines members;
        // The path goes on without a place, so that the ignored endings fit members of each part.
        // The set also sorts the members, whatever their order in the file.
        List(part, path, members);
        std::string whole = path;
        // Each member begins with the path, which is cut off: "p/Cards/Count 2" and "p/Cards/Id a"
        // become "p/Cards /Count 2 /Id a".
        for (const std::string& member : members)
            whole += " " + member.substr(path.size());
        all.insert(std::move(whole));
    }
}

void List(const Json& value, const std::string& path, Lines& all)
{
    // By the clock, what was merely shown, which picture a card has, what the shop offers next, and
    // what is counted with each kill.
    constexpr std::array<std::string_view, 6> Ignored = {
        "/RoguelikeRunStartTimeTicks", "ShopGoldSeenByPlayer", "TileInventory/c",
        "worldProfile/ShopItems",      "/UnitDeathStats",      "/UnitEncounter"};
    // Ends the whole branch: nothing below an ignored path is listed either.
    if (std::ranges::any_of(Ignored, [&](std::string_view end) { return path.ends_with(end); }))
        return;
    if (value.Is(Json::Type::List))
        ListParts(value, path, all);
    else if (value.Is(Json::Type::Map))
        for (const Json& member : value)
            List(member, Format("{0}/{1}", path, member.Name()), all);
    else
        all.insert(value.Is(Json::Type::Text)   ? Format("{0} {1}", path, OnOneLine(value.Text()))
                   : value.Is(Json::Type::Bool) ? Format("{0} {1}", path, value.Bool())
                                                : Format("{0} {1}", path, value.Real()));
}

// Reads the files and not the profile in memory, as only what has reached the disk survives a
// kill. Records of finished runs lie apart from the slot and are added as lines of their own.
Lines ReadSlot()
{
    Lines all;
    const SaveFile::Texts texts = SaveFile(UserProfile::GetSavePath(0)).ReadAll();
    for (const char* name : ProfileParts::Names)
        List(JsonDocument(*texts.Find(name)).Root(), name, all);
    for (const RoguelikeRunLogEntry& run : UserStageProfile::LoadRunLogsFromFileStatic(0))
        all.insert(Format("a run with {0}, score {1}", run.KitIndex, run.TotalScore));
    return all;
}

Lines Without(const Lines& some, const Lines& others)
{
    Lines left;
    // Needs sorted input, which a multiset gives, and heeds how often a line occurs: two equal
    // cards without one of them leave one.
    std::ranges::set_difference(some, others, std::inserter(left, left.end()));
    return left;
}

// ----------------------------------------------------------------------- one start of the program

struct OpenedGame
{
    explicit OpenedGame(const Settings& settings)
        : Game(settings.WithoutWindow()), Player(Game, settings.Seed)
    {
        OpenGame(Player.World());
        // Prompts are looked at before unknown windows are left, so this one is closed by its own
        // button and leads to the title.
        Player.Prompt("RoguelikeEndingWindow", [this] {
            TheHand.Play("wait 4\n"
                         "click RoguelikeEndingWindow/Contents/BackToTitle\n"
                         "wait for scene Title\n");
        });
    }
    // The profile is closed while the game, the player and his ways still exist, as members go
    // after this body.
    ~OpenedGame() { UserProfile::Close(); }

    // Goes by the title even if another scene is open, as somebody does who starts the program
    // anew. The next run is begun from there and doesn't wait for a map.
    void Enter(std::string_view way)
    {
        Player.World().ChangeScene("Title");
        TheHand.Play("wait for scene Title\n"
                     "wait 1\n");
        if (way != NextRun)
            return Continue(way);
        Way.BeginRun();
        TheHand.Wait(0.1); // it is saved
    }
    void Continue(std::string_view way)
    {
        TheHand.Play("click Menu/Continue\n"
                     "wait 1\n");
        // If there is no such choice, the click answers false and nothing is lost.
        TheHand.Click(way == RunMap ? "Run/Use" : "Campaign/Use"); // if there are both
        Settle();
    }
    // Until he stands on a map, and nothing is told or asked any more.
    void Settle()
    {
        constexpr int Patience = 300; // seconds
        // Counts rounds of one second; what AttendAll takes in between comes on top.
        for (int waited = 0; waited < Patience; ++waited)
        {
            TheHand.Wait(1);
            const std::string scene = Player.World().SceneName();
            if (SceneTransition::IsUnderWay() || Player.World().IsChangingScene())
                continue;
            // From the title it goes on by Continue, which comes back here, until a map is
            // reached.
            if (scene == "Title" && Player.AttendAll()) // kits for another run may lie there
                return Continue(CampaignMap);
            // If AttendAll was led into another scene, it answers false and the next round looks
            // at that one.
            if ((scene == CampaignMap || scene == RunMap) && Player.AttendAll() &&
                !ControllerManager::TopWindow())
                return;
        }
        throw std::runtime_error("no way leads to a map");
    }

    Program Game;
    Guest Player;
    Hand& TheHand = Player.TheHand;
    Traveller Way{Player};
};

// ------------------------------------------------------------------------------------- the player

void CopyFolder(const Files::Path& from, const Files::Path& to)
{
    // Emptied first, or files of an earlier copy would remain among the new ones.
    std::filesystem::remove_all(to);
    std::filesystem::create_directories(to);
    std::filesystem::copy(from, to, std::filesystem::copy_options::recursive);
}

class KilledGame
{
public:
    explicit KilledGame(const Settings& settings) : _settings(settings), _game(settings)
    {
        // Before the hook is added and before Play enters the game, so that no moment is taken of
        // a player who is half made.
        Prepare();
        _world.FrameEnding.Add(&_world.Lasting(), [this] {
            // The moment is kept before the game quits, so the last frame counts as well. The
            // counter starts at -1 and only moves away from 0 until Play sets it.
            KeepMoment();
            if (--_framesLeft == 0)
                _game.Game.Quit();
        });
    }

    int Faults() const { return _faults; }

    // Until somebody closes the window. Answers what he had then.
    Lines Play()
    {
        constexpr int Deeds = 6, Longest = 2000; // frames that the last one may take
        // Prepare has chosen the map, by the kind of player that it made.
        _game.Enter(_place);
        try
        {
            for (int i = 0;; ++i)
            {
                // Six rounds run undisturbed. Then a number of frames is drawn, and rounds go on
                // until it is used up, wherever that may be.
                if (i == Deeds)
                    _framesLeft = _taste.Next(1, Longest);
                Act();
            }
        }
        catch (const std::exception&)
        {
            // The end of the game comes as an exception out of Hand. If the game still runs, it
            // was a real error and goes on to the caller.
            if (_game.Game.IsRunning())
                throw;
        }
        return ReadSlot();
    }

private:
    static constexpr int Experience = 1000; // from a stage that was won before
    static constexpr int Savings = 2000;    // for the shop

    // Somebody in the middle of the campaign, at its end, or before the last stage of a run.
    void Prepare()
    {
        constexpr int Conqueror = 12; // may ascend
        const auto& stages = DataManager::GetStageDatas();
        UserProfile player(0);
        // All lessons count as done, or they would come up between the deeds.
        player.Game.TutorialProgress = static_cast<int>(TutorialType::Count);
        for (int i = 0; i < static_cast<int>(StandaloneTutorialType::Count); ++i)
            player.Game.SetStandaloneTutorialState(static_cast<StandaloneTutorialType>(i));
        // The seed decides: 6 gives the middle of the campaign, 7 its end, 8 a run.
        const int kind = _settings.Seed % 3;
        const StageData& last = *DataManager::GetStageData(GameConstants::Stage_Last);
        Campaign::WinBefore(kind == 1 ? last : _taste.Item(stages), 0, {.UsesMap = true}, player);
        if (kind == 1)
        {
            player.Game.SetStageClearInfo(last.UniqueID, {.Gem = 3, .EXP = Experience});
            player.Game.SetEXP(
                DataManager::CalcLevelRequiredEXP(GameConstants::MaxLevel, Conqueror));
        }
        else if (kind == 2)
            PrepareRun(player);
        player.Belongings().ShopGold += Savings;
        player.Save();
        // Written out before anything is played, so that the first deed finds the slot complete.
        SaveFile::Flush();
    }

    void PrepareRun(UserProfile& player)
    {
        constexpr int Fragments = 300; // from each stage
        // Raised if it is too low for a run, but not lowered if he has more.
        player.Game.SetEXP(std::max(player.Game.EXP(), DataManager::CalcLevelRequiredEXP(
                                                           GameConstants::LevelOfFirstRun, 0)));
        RoguelikeRun& run = player.Stage.Run;
        run.Begin("warden", 0);
        // One stage fewer than a run has, so that the next victory ends it. Questions are answered
        // before cards are laid, with the first choice each time, and no life is lost.
        for (int won = 0; won < RoguelikeRun::StageCount - 1; ++won)
        {
            while (const auto question = RoguelikeOffers(player).Next())
                question->Answer(0);
            SamplePlayer::LayCards(player);
            run.ProcessStageClear(Experience, run.Life, Fragments);
        }
        _place = RunMap;
    }

    void Act()
    {
        _game.Settle(); // what he has learnt or bought may bring a question
        const UserProfile& player = *UserProfile::Instance();
        const int wish = _taste.Next(9);
        // A must goes before any wish, and an ascension that is possible before all wishes but the
        // cards. A wish that doesn't fit the place or the level falls through to a fight.
        if (WorldMapSession().MustLayStages() || wish < 2)
            Do("lays a card", [this] {
                _way.LayCard();
                _game.Settle();
            });
        else if (_place == CampaignMap && player.Game.IsAscensionAvailable())
            Do("ascends", [this] {
                _way.Ascend();
                _game.Settle();
            });
        else if (wish == 2)
            GoShopping();
        else if (wish == 3)
            Learn();
        else if (wish == 4)
            TryThings();
        else if (wish == 5 && _place == CampaignMap &&
                 player.Game.Level() >= GameConstants::LevelOfFirstRun)
            Do("begins a run", [this] {
                _way.LeaveForTitle();
                _way.BeginRun();
                _game.Settle();
            });
        else
            Fight();
    }

    void GoShopping()
    {
        constexpr int Clicks = 4;
        const std::string window =
            _place == RunMap ? "RoguelikeWorldMapShopWindow" : "WorldMapShopWindow";
        if (!_guest.Open("Right/Buttons/Shop", window))
            return;
        for (int i = 0; i < Clicks; ++i)
            Do("buys something", [&] {
                // Looked up for each purchase, as the last one may have changed the shelves. If
                // nothing is left, the deed passes without a click.
                const auto wares = _guest.All<UIRow>(window + "/Contents");
                const auto cards = _guest.All<WorldMapTileCard>(window + "/Contents/Cards");
                if (!cards.empty() && (wares.empty() || _taste.OneIn(2)))
                    _hand.Click(*_taste.Item(cards));
                else if (!wares.empty())
                    _hand.Click(*_taste.Item(wares));
            });
        _guest.Close();
    }

    void Learn()
    {
        constexpr int Clicks = 4;
        if (!_guest.Open("Right/Buttons/Mastery", "MasterUpgradeWindow"))
            return;
        if (_guest.TurnTo("Contents/Mastery"))
            for (int i = 0; i < Clicks; ++i)
            {
                Do("looks at a machine", [this] { // and learns, if it is the one that he sees
                    _hand.Click(*_taste.Item(_guest.All<AvailableTrapButton>("Mastery/Traps")));
                    _hand.Wait(0.4);
                });
                Do("learns something", [this] { _hand.Click("Detail/Plus"); });
            }
        _guest.Close();
    }

    // Whatever windows offer to whoever tries them, and also says yes where they ask.
    void TryThings()
    {
        constexpr int Clicks = 16;
        for (int i = 0; i < Clicks && IsOnMap() && !SceneTransition::IsUnderWay(); ++i)
            if (const UIItem* thing = _guest.FindThing())
            {
                // Taken before the click, after which the thing may be gone.
                const std::string path = thing->GetObject().Path();
                if (!path.ends_with("Gameplay/Reset")) // that erases all he has
                    Do("tries " + path, [&] { _hand.Click(*thing); });
            }
            else
            {
                // With nothing to try in a window, he opens one; that takes a turn, too.
                _hand.Click(*_taste.Item(_guest.All<UIButton>("Right/Buttons")));
                _hand.Wait(1);
            }
        // A deed of its own, as leaving may save something or end up in a battle that has to be
        // quit.
        Do("leaves it", [this] { WalkOut(); });
    }

    void Fight()
    {
        Do("enters a stage", [this] {
            std::vector<WorldMapSession::PlacedStage> stages = WorldMapSession().Stages();
            // He can enter only what is open; the others would lead nowhere.
            std::erase_if(stages, [](const auto& stage) { return !stage.IsOpen; });
            _way.Enter(_taste.Item(stages), false);
            _hand.Play("wait until gone SceneTransition\n"
                       "wait 0.5\n");
        });
        Do("lets the first wave in", [this] {
            GameManager::Instance()->StartBattle();
            _hand.Wait(1);
        });
        // Copied while the stage is still selected, for the names of the deeds that follow.
        const std::string where = UserProfile::SelectedStageData->UniqueID;
        // On the campaign map, 4/16 give up, 3/16 leave, 6/16 fight to the end and 3/16 play on
        // after it. In a run, whoever neither gives up nor leaves fights to the end.
        if (_taste.OneIn(4))
            return Do("gives up on " + where, [this] {
                GameManager::Instance()->GiveUp();
                LeaveResults();
            });
        if (_taste.OneIn(4))
            return Do("leaves " + where, [this] { WalkOut(); });
        if (_place == RunMap || !_taste.OneIn(3))
            return Do("fights on " + where, [this] {
                FightToItsEnd();
                LeaveResults();
            });
        // Outside of the deed, so that the victory belongs to what he had before, and only playing
        // on is judged.
        FightToItsEnd();
        ReadResults();
        Do("plays on after " + where, [this] {
            constexpr double Seconds = 10;
            _hand.Click("Victory/Endless"); // unless he isn't that far yet
            _hand.Wait(Seconds);
            if (GameManager& battle = *GameManager::Instance(); !battle.IsOver())
                battle.GiveUp();
            LeaveResults();
        });
    }

    void ReadResults()
    {
        constexpr int Patience = 100; // seconds
        // A box may lie over the results and is answered first; otherwise he skips ahead. If the
        // button doesn't come in time, he goes on without it.
        for (int i = 0; i < Patience && !_guest.Shows("Victory/Done"); ++i)
        {
            if (MessageBox::CurrentMessageBox())
                _guest.Attend();
            else
                _hand.Click("Victory/Skip");
            _hand.Wait(1);
        }
    }

    // Back to the map, also out of a battle.
    void WalkOut()
    {
        _hand.Play("wait until gone SceneTransition\n");
        // A battle has to be quit through its pause and the question there. On a map, Settle alone
        // leaves what is open.
        if (_world.SceneName() == "GamePlay")
            _hand.Play("wait 0.5\n"
                       "press F10\n"
                       "wait 1\n"
                       "click Pause/Contents/Quit\n"
                       "wait 1\n"
                       "click Box/Left\n");
        _game.Settle();
    }

    void LeaveResults()
    {
        // Changes the stamp in KeepMoment even if no file does, so the short wait that follows
        // keeps a moment that is marked as decided. It must be set before the wait.
        _isDecided = true;
        _hand.Wait(0.1);
        _way.LeaveBattle(_guest.Shows("Victory"));
        _game.Settle();
    }

    // All waves at once, and nobody gets far. Where that doesn't help, he gives up.
    void FightToItsEnd()
    {
        constexpr double FrameTime = 0.05, Patience = 60; // seconds
        GameManager& battle = *GameManager::Instance();
        for (double passed = 0; !battle.IsOver(); passed += FrameTime)
        {
            // 60 seconds in frames of 0.05 are about 1200 rounds. After that he gives up, which
            // ends the loop through IsOver.
            if (passed > Patience)
                battle.GiveUp();
            battle.RushToWave(SpawnManager::Instance()->WaveCount() - 1);
            for (const Ref<Unit>& enemy : Units::All(SideType::Enemy))
                if (enemy)
                    enemy->Dead(UnitDeathReason::Damage);
            _hand.Wait(FrameTime, FrameTime);
        }
    }

    // ----------------------------------------------------------------------- and may be killed

    struct Moment // that the disk has known
    {
        Files::Path Saves;
        bool IsInBattle;
        bool IsDecided; // only what is after the deed counts
    };

    // The heart of the check. It reads the slot, acts, reads again, and then asks for each moment
    // in between what a player would find who comes back to it. The act runs within this call, so
    // callers may capture their locals by reference.
    void Do(const std::string& deed, const std::function<void()>& act)
    {
        // What the last deed or check still had to write gets to the disk first and doesn't count
        // for this one.
        _hand.Wait(0.1);
        _before = ReadSlot();
        _moments.clear();
        _isDecided = false;
        act();
        _hand.Wait(0.5); // what was asked for is done
        const Lines after = ReadSlot();
        // Kept before the place is updated, as the end of a run shows only by comparing the two.
        const std::string_view from = _place;
        if (const std::string& now = _world.SceneName(); now == CampaignMap || now == RunMap)
            _place = now == RunMap ? RunMap : CampaignMap;
        // If he was in a run before or is in one now, the way back leads through the run.
        const std::string_view way = from == RunMap || _place == RunMap ? RunMap : CampaignMap;

        std::printf("seed %d, %zu moments: %s\n", _settings.Seed, _moments.size(), deed.c_str());
        std::fflush(stdout); // should the next one crash
        // An open question isn't on the screen yet, but whoever comes back is asked at once and
        // would have more than the slot holds now. So these moments are not judged.
        if (WillBeAsked())
            _moments.clear();
        // Answers come in the order of the moments, so one index fits both.
        for (std::size_t i = 0; const Lines& found : Return(way))
            if (!IsRight(_moments[i++], found, after))
                Blame("killed", found,
                      Without(_before, found).size() < Without(after, found).size() ? _before
                                                                                    : after);

        if (from == RunMap && _place == CampaignMap && !_moments.empty()) // it is over, told or not
        {
            // A run that is over may be settled by its results or by the start of the next one.
            // Each decided moment has to lead to the same as the last.
            const std::vector<Lines> next = Return(NextRun);
            for (std::size_t i = 0; i < next.size(); ++i)
                if (_moments[i].IsDecided && next[i] != next.back())
                    Blame("killed before he begins another run", next[i], next.back());
        }
        if (IsOnMap())
            BlameForgetting(after);
    }

    bool IsOnMap() const
    {
        return _world.SceneName() == CampaignMap || _world.SceneName() == RunMap;
    }

    // By a relic that he has just bought, once he leaves the shop. Who comes back has left it.
    static bool WillBeAsked()
    {
        UserProfile& player = *UserProfile::Instance();
        return player.IsInRun() && ControllerManager::TopWindow() && RoguelikeOffers(player).Next();
    }

    // What he has and the disk doesn't know.
    void BlameForgetting(const Lines& saved)
    {
        // Whatever this adds to the disk was held in memory alone. The next deed reads the slot
        // anew, so a difference is blamed once.
        UserProfile::Instance()->Save();
        _hand.Wait(0.1);
        if (const Lines all = ReadSlot(); all != saved)
            Blame("not saved yet", saved, all);
    }

    // What he finds in a battle is his at once, however that ends.
    bool IsRight(const Moment& moment, const Lines& found, const Lines& after) const
    {
        // Once it is decided, nothing but the result will do; and the result is right at any time.
        if (moment.IsDecided || found == after)
            return found == after;
        // In a battle, what is new since before must also be there afterwards: a gem that stays is
        // fine, one that is gone later is a fault. Elsewhere a deed is kept whole or not at all.
        return moment.IsInBattle ? Without(Without(found, _before), after).empty()
                                 : found == _before;
    }

    // Together, as each takes a process of its own: what one has in memory would help him.
    std::vector<Lines> Return(std::string_view way) const
    {
        // The program that runs now, wherever it lies, so that both know the same format and data.
        const std::string program = std::filesystem::read_symlink("/proc/self/exe");
        std::vector<std::FILE*> players;
        for (const Moment& moment : _moments)
        {
            // Each way gets its own copy, as the one who comes back writes into it, and the moment
            // must stay as it was for the next way.
            const std::string saves = moment.Saves.string() + "-" + std::string(way);
            CopyFolder(moment.Saves, saves);
            players.push_back(popen(Format(R"("{0}" --return {1} --seed {2} --saves "{3}")",
                                           program, way, _settings.Seed, saves)
                                        .c_str(),
                                    "r"));
        }
        std::vector<Lines> found;
        // All have been started before the first is read, so they work side by side. One whose
        // pipe is full waits until its turn comes.
        for (std::FILE* player : players)
        {
            Lines& lines = found.emplace_back();
            std::string line;
            for (int letter; (letter = std::fgetc(player)) != EOF;)
                if (letter == '\n')
                    lines.insert(std::exchange(line, {}));
                else
                    line += static_cast<char>(letter);
            // Also closes the pipe and waits for the process. An exception over there ends in an
            // exit code other than 0.
            if (pclose(player) != 0)
                throw std::runtime_error("nobody comes back");
        }
        return found;
    }

    // Once a frame has ended, if the disk holds something new. The record of a run reaches it
    // before the slot does, and the game may end between the two.
    void KeepMoment()
    {
        const Files::Path saves = Files::PersistentFolder(),
                          slot = UserProfile::GetSavePath(0).filename(),
                          log = RoguelikeRunLog::PathBeside(slot);
        // Writing goes on beside the game; without this wait a copy could hold half of it.
        FileWriter::Wait();
        std::string stamp = _isDecided ? "decided" : "";
        // Paths and times of writing, so that a new, a rewritten and a removed file all change the
        // stamp.
        for (const auto& file : std::filesystem::recursive_directory_iterator(saves))
            stamp += Format("{0} {1} ", file.path().string(),
                            file.last_write_time().time_since_epoch().count());
        // Stores the new stamp and compares it with the old one in one step. The first frame finds
        // an empty one and thus keeps a moment.
        if (std::exchange(_stamp, stamp) == stamp)
            return;
        // The path is copied, as KeepCopy adds to the list and may move what a reference would
        // point to. Without an earlier moment both sides are the same and there is nothing to put
        // in between.
        if (const Files::Path last = _moments.empty() ? saves : _moments.back().Saves;
            RoguelikeRunLog::Text(last / log) != RoguelikeRunLog::Text(saves / log))
        {
            KeepCopy();
            // Puts the old slot back beside the new record: the state between the two writes,
            // which no frame shows. Old and old, new and old, new and new are then all tried.
            Files::Copy(last / slot, _moments.back().Saves / slot);
        }
        KeepCopy();
    }

    void KeepCopy()
    {
        // Named by its number, from 0 for each deed; CopyFolder clears away what an earlier deed
        // left under that name.
        _moments.push_back({_copies / std::to_string(_moments.size()),
                            _world.SceneName() == "GamePlay", _isDecided});
        CopyFolder(Files::PersistentFolder(), _moments.back().Saves);
    }

    void Blame(const char* when, const Lines& found, const Lines& expected)
    {
        constexpr std::size_t Most = 12; // lines
        ++_faults;
        std::printf("  ! %s%s\n", when, found == _before ? ": nothing of it is kept" : "");
        if (found == _before)
            return;
        // Minus is what should be there and isn't, plus what is there and shouldn't be. A number
        // that differs shows up in both.
        const Lines missing = Without(expected, found), strange = Without(found, expected);
        for (const auto& [sign, lines] : {std::pair("-", &missing), {"+", &strange}})
            for (std::size_t i = 0; const std::string& line : *lines)
                if (i++ < Most)
                    std::printf("    %s %s\n", sign, line.c_str());
    }

    // A reference, so whoever makes the game has to keep the settings longer.
    const Settings& _settings;
    Random _taste{_settings.Seed};
    OpenedGame _game;
    Guest& _guest = _game.Player;
    // These refer into the game above, which has to be declared before them.
    Hand& _hand = _guest.TheHand;
    Traveller& _way = _game.Way;
    World& _world = _guest.World();
    std::string_view _place = CampaignMap; // the map on which he stood last
    // Beside the saves and not within them, or each copy would contain the earlier ones and change
    // the stamp.
    const Files::Path _copies = Files::Path(_settings.Saves) += "-moments";
    Lines _before;
    std::vector<Moment> _moments; // of the present deed
    std::string _stamp;
    bool _isDecided = false;
    int _faults = 0;
    int _framesLeft = -1; // to the end; below 0: nobody closes the window yet
};

void PlayLife(Settings life)
{
    // The process number keeps lives apart that run at the same time.
    const Files::Path folder =
        std::filesystem::temp_directory_path() / Format("killed-game-{0}", getpid());
    life.Saves = (folder / "saves").string();
    Lines before;
    int faults = 0;
    {
        // The block ends the game and closes its profile before the slot is read again, so that
        // writing while it closes is noticed.
        KilledGame game(life);
        before = game.Play();
        faults = game.Faults();
    }
    const bool isKept = ReadSlot() == before;
    // Removed before either error is thrown, so that a life with faults leaves no folder behind.
    std::filesystem::remove_all(folder);
    if (!isKept)
        throw std::runtime_error(Format("seed {0}: the game changes while it closes", life.Seed));
    if (faults > 0)
        throw std::runtime_error(Format("seed {0}: {1} faults", life.Seed, faults));
}
} // namespace

bool PlayUntilKilled(const Settings& settings)
{
    std::vector<Task> lives;
    for (int i = 0; i < settings.Games; ++i)
    {
        Settings life = settings;
        // Lives differ by seed, and three in a row cover the three kinds of player: 5, 6 and 7
        // give a run, the middle and the end.
        life.Seed += i;
        // Copied, as this one is gone when the task runs.
        lives.emplace_back([life] { PlayLife(life); });
    }
    return RunTasks(lives, settings.Jobs, [](const std::string& report) {
        std::fputs(report.c_str(), stdout);
        std::fflush(stdout);
    });
}

// The other end of Return: it comes back to the saves that it was given, lets the game settle, and
// prints the slot. Standard output is read as data there, so any other word in it would count as a
// line of the slot.
void PrintReturn(const Settings& settings)
{
    OpenedGame game(settings);
    game.Enter(settings.Return);
    // The stage part holds the run that has just begun, and the comparison is about what the last
    // one left.
    const bool hasOtherRun = settings.Return == NextRun; // which is no matter here
    for (const std::string& line : ReadSlot())
        if (!hasOtherRun || !line.starts_with("stageProfile"))
            std::printf("%s\n", line.c_str());
}
