/*
 * Runs the map between two battles. Start connects the board, hand, bars and stage window by
 * events, then starts Coroutine_Visit, which lays out the map and tells of experience, won cards
 * and soul fragments in that order. A Hold keeps the cover up while the player has to watch. The
 * profile stores how much experience and shop gold he has already been shown, so a gain is told
 * once and the bars start from the old numbers. Afterwards Update refreshes the bars when the last
 * cover or window closes, and a click on a tower goes through OnChosen and Choose to the stage
 * window or straight into battle.
 */
#include "worldmap/WorldMapManager.h"

#include "data/DataManager.h"
#include "data/ServiceSettings.h"
#include "data/options/OptionManager.h"
#include "data/stages/StageData.h"
#include "engine/audio/Music.h"
#include "engine/audio/Sound.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Preferences.h"
#include "meta/ascension/AscensionUpgradeWindow.h"
#include "meta/runes/RuneSelectionWindow.h"
#include "online/maps/DownloadedMapWindow.h"
#include "profile/Belongings.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/slots/CloudManager.h"
#include "profile/world/DailyBonusManager.h"
#include "profile/world/StageRewards.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/transitions/SceneTransition.h"
#include "ui/tutorial/TutorialManager.h"
#include "worldmap/bars/ExperienceBar.h"
#include "worldmap/bars/LevelUpBox.h"
#include "worldmap/bars/MenuBar.h"
#include "worldmap/bars/WindowButton.h"
#include "worldmap/bars/WorldMapBottomBar.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapBuilding.h"
#include "worldmap/board/WorldMapButton.h"
#include "worldmap/board/WorldMapCamera.h"
#include "worldmap/cards/CardRewardDisplay.h"
#include "worldmap/cards/SoulFragmentFlight.h"
#include "worldmap/cards/WorldMapTileHand.h"
#include "worldmap/panels/StageWindow.h"
#include "worldmap/panels/WorldMapShopWindow.h"
#include "worldmap/visit/MapLesson.h"
#include "worldmap/visit/WorldMapEnding.h"

COMPONENT(WorldMapManager, Component, _board, _hand, _bottomBar, _menuBar, _lesson, _soulFragments,
          _gems, _encyclopedia, _cover, _stageWindow);

// The cover follows the scope: up here, down in the destructor, however the block is left. Holds
// aren't counted, so two mustn't overlap; the first to end would uncover the map for both.
WorldMapManager::Hold::Hold(WorldMapManager& map) : _cover(map._cover) { _cover->SetActive(true); }
WorldMapManager::Hold::~Hold()
{
    // The cover can be gone before the hold is, for instance when the scene is left in the middle
    // of a visit.
    if (_cover)
        _cover->SetActive(false);
}

// The lesson asks at once how far the player has come.
void WorldMapManager::Awake()
{
    Claim(*this);
    DataManager::Init();
    // The result isn't looked at here; Start calls Init again and acts on a failure.
    UserProfile::Init();
}

void WorldMapManager::Start()
{
    // What follows, the visit included, dereferences UserProfile::Instance(), so without a profile
    // nothing is connected or started.
    if (!UserProfile::Init())
        return SceneTransition::Transition(GetObject().GetWorld(), "DataRecover");
    UserProfile::SelectedStageData.reset();
    UserStageProfile& battle = UserProfile::Instance()->Stage;
    battle.TrapInstallInfos.clear(); // they are for another try on the same stage
    battle.PortalInstallInfos.clear();
    Music::Play(MusicOfMap());

    _board->Chosen.Add(this, [this](WorldMapButton& tower) { OnChosen(tower); });
    _board->BuildingClicked.Add(this, [this](const WorldMapBuilding& building) {
        if (building.BuildingData().BuildingType == WorldMapBuildingType::Shop)
            _menuBar->ShopButton().Open();
    });
    // Gems are counted when they arrive.
    _hand->Played.Add(this, [this](const WorldMapSession::CardPlayed& played) {
        if (WorldMapSession::GemsOf(played.Card) == 0)
            Refresh();
    });
    _hand->Spent.Add(this,
                     [this](const WorldMapTileItem& spell, Vec2 from) { FlyGems(spell, from); });
    _gems->Arrived.Add(this, [this](int) {
        Sound::Play("coinpickup");
        _menuBar->Refresh();
    });
    _stageWindow->RunesWanted.Add(this, [this](const StageData& stage) { ChooseRunes(stage); });
    // A player's own stage stands on no map, so neither cards nor lessons come before it.
    DownloadedMapWindow::StageWanted.Set(
        this, [this](const StageData& stage) { _stageWindow->Show(stage); });
    // Comes last, so that the events above are connected before the visit can cause one of them.
    StartRoutine(Coroutine_Visit());
}

void WorldMapManager::OpenMap()
{
    // The order matters: the visit begins before the board is built from the session, and the hand
    // is built from the finished board.
    WorldMapSession session;
    session.BeginVisit();
    _board->Eye().Open();
    _board->Build(session);
    _hand->Build(*_board);
    _menuBar->Refresh();
    // Shows the count last seen, not the present one; Coroutine_FlySoulFragments adds the
    // difference as the fragments land.
    _bottomBar->ShowSoulFragments(UserProfile::Instance()->Belongings().LastShopGoldSeenByPlayer);
}

Routine WorldMapManager::Coroutine_Visit()
{
    {
        const Hold hold(*this);
        // Swept before OpenMap, so that the map is laid out without them.
        DailyBonusManager(*UserProfile::Instance()).SweepExpiredCards();
        OpenMap();
        // Awaited one after the other, so that the cards don't appear over the running bar or the
        // level box.
        co_await Ended(StartRoutine(Coroutine_ShowExperience()));
        co_await Ended(StartRoutine(Coroutine_ShowWonCards()));
        StartRoutine(Coroutine_FlySoulFragments()); // for which nobody has to wait
    }
    WorldMapShopWindow::ForceRefreshShop();
    Refresh();
    TellOfOldMap();
    if (WorldMapEnding::IsDue())
    {
        // The first hold ended with its block, so the ending needs one of its own.
        const Hold hold(*this);
        _hand->GetObject().SetActive(false); // nothing covers the land
        const Ref<WorldMapEnding> ending =
            Spawn<WorldMapEnding>("WorldMapEnding", GetObject(), *_board);
        // The ending is over when its object is gone, which empties the reference.
        co_await Until([ending] { return !ending; });
        _hand->GetObject().SetActive(true);
    }
    AskForReview();
    _lesson->TeachNext();
    StartRoutine(Coroutine_ShowUnspentAscensionUpgrades());
    if (CloudManager::IsCloudAvailable())
        CloudManager::ExportUnlessBetter(UserProfile::Instance()->SlotIndex(), false);
}

Routine WorldMapManager::Coroutine_ShowUnspentAscensionUpgrades()
{
    const auto hasPoints = [] {
        const UserProfile& player = *UserProfile::Instance();
        return player.KeepsWinnings() && player.Game.RemainAscensionUpgradePoint() > 0;
    };
    if (!hasPoints())
        co_return;
    // Waits for a moment with no window, transition, tutorial or cover, so that this window
    // doesn't push itself over another.
    co_await Until([this] {
        return !ControllerManager::TopWindow() && !SceneTransition::IsSeen() &&
               !TutorialManager::IsWatchingTutorial() && !_cover->IsActive();
    });
    // Asked again, because he may have spent the points during the wait.
    if (hasPoints())
        Spawn<AscensionUpgradeWindow>("AscensionUpgradeWindow", GetObject())
            ->ShowForUnspentPoints();
}

// Until he has read it.
void WorldMapManager::TellOfOldMap()
{
    if (ProfileLinks::ShowDemoIncompatibleSaveWarning)
        MessageBox::CreateMessageBox("@UI_Demo_IncompatibleSaveFixed", GetObject(), "@UI_Yes", [] {
            ProfileLinks::ShowDemoIncompatibleSaveWarning = false;
        }).ResizeTo(320, 220);
}

// Once, when he has seen much of the game, and only where there is a place for it.
void WorldMapManager::AskForReview()
{
    constexpr const char* Asked = "DidWatchRateThisGameMessage";
    constexpr std::array Late = {"CryptOfTheNecromancer", "Versura", "LockAndCrush"};
    const auto isWon = [](const char* stage) {
        return UserProfile::Instance()->Progress().HasClearedStage(stage);
    };
    // One won stage of the three is enough; without an address to send him to, he isn't asked at
    // all.
    if (ServiceSettings::Get().ReviewAddress.empty() || Preferences::Has(Asked) ||
        std::ranges::none_of(Late, isWon))
        return;
    // Noted before the box appears, so that either answer, or leaving without one, counts as
    // asked.
    Preferences::Set(Asked, 1);
    Sound::Play("awesome");
    MessageBox::CreateMessageBox("@UI_RateThisGame", GetObject(), "@UI_Yes",
                                 &ServiceSettings::OpenReviewURL, "@UI_No", {});
}

// Who has won a few battles knows what a victory brings: it is shown, and goes by itself.
static bool KnowsVictories()
{
    constexpr int Few = 3;
    return UserProfile::Instance()->Stat.GetAllStageClearCount() >= Few;
}

Routine WorldMapManager::Coroutine_ShowExperience()
{
    constexpr float Glance = 0.4f; // seconds to see where one is
    UserProfile& profile = *UserProfile::Instance();
    // Both are read before NoteEXPTold below; the run needs the old value as its start.
    const std::int64_t before = profile.Game.LastEXP(), now = profile.Game.EXP();
    const int lastLevel = DataManager::CalcCurrentLevel(before), level = profile.Game.Level();
    _bottomBar->Experience().Show(before);
    // The gold of the new levels is held back until the bar has run: from level 4 to 6, two
    // levels' worth is left out, and ShowGold below adds it.
    _bottomBar->ShowGoldWithout(level - lastLevel);
    if (before == now)
        co_return;
    // Noted before the run, so that a player who leaves halfway isn't told the same again.
    profile.Game.NoteEXPTold();
    // While the transition is still under way, it would hide the beginning of the run.
    co_await Until([] { return !SceneTransition::IsUnderWay(); });
    co_await RealSeconds(Glance);
    co_await Ended(_bottomBar->Experience().Run(before, now));
    _bottomBar->ShowGold();
    if (level <= lastLevel || OptionManager::SkipLevelUpNotification())
        co_return; // what it brings, he has all the same
    const Ref<LevelUpBox> box =
        Spawn<LevelUpBox>("LevelUpBox", GetObject(), lastLevel, level, KnowsVictories());
    // Either way of closing counts, hidden or destroyed; testing the reference first keeps the
    // call off a box that is gone.
    co_await Until([box] { return !box || !box->IsWindowVisible(); });
}

std::string WorldMapManager::LastStage() const
{
    return UserProfile::Instance()->Game.LastPlayedStageID;
}
Vec2 WorldMapManager::PlaceOfLastBattle() const
{
    const auto* tower = _board->ButtonOf(LastStage());
    // A last stage without a tower on this board gives the zero point, and cards and fragments
    // then start from there.
    return tower ? _board->Eye().ToInterface(tower->Position()) : Vec2{};
}

Routine WorldMapManager::Coroutine_ShowWonCards()
{
    constexpr std::size_t MostShown = 12; // the rest is found in the hand
    std::vector<WorldMapCard> won = StageRewards::Take(*UserProfile::Instance());
    // The surplus goes into the hand from the back: of 15 cards, the last three are added unseen
    // and the first 12 are shown.
    while (won.size() > MostShown)
    {
        _hand->Add(won.back());
        won.pop_back();
    }
    if (won.empty())
        co_return;
    const Running shown =
        _hand->Rewards().Show({.Title = won.size() == 1 ? "@UI_CardRewards_One" : "@UI_CardRewards",
                               .Cards = won,
                               .From = PlaceOfLastBattle(),
                               .GoesByItself = KnowsVictories()});
    co_await Ended(shown);
}

Routine WorldMapManager::Coroutine_FlySoulFragments()
{
    UserProfile& profile = *UserProfile::Instance();
    Belongings& belongings = profile.Belongings();
    int shown = belongings.LastShopGoldSeenByPlayer;
    const int gained = belongings.ShopGold - shown;
    // Zero or less if nothing was won, or if more was spent than gained since the last look; then
    // nothing flies.
    if (gained <= 0)
        co_return;
    // Stored and saved before the flight, so that leaving in the middle doesn't let the same
    // fragments fly again.
    belongings.LastShopGoldSeenByPlayer = belongings.ShopGold;
    profile.Save();
    // Keeps Refresh from setting the full count while the fragments are still on their way.
    _areFragmentsFlying = true;
    // The lambda counts in its own copy of shown. With 40 seen and 55 owned, 15 fly; arrivals of 5
    // show 45, 50 and 55.
    _soulFragments->Arrived.Set(this, [this, shown](int count) mutable {
        Sound::Play("coinpickup");
        _bottomBar->ShowSoulFragments(shown += count);
    });
    co_await Ended(
        _soulFragments->Fly(PlaceOfLastBattle(), _bottomBar->PlaceOfSoulFragments(), gained));
    _areFragmentsFlying = false;
    // Replaces the running count with the real one, in case something was spent or gained during
    // the flight.
    Refresh();
}

void WorldMapManager::FlyGems(const WorldMapTileItem& spell, Vec2 from)
{
    if (const int gems = WorldMapSession::GemsOf(spell); gems > 0)
        _gems->Fly(from, _menuBar->MasteryButton().GetTransform().Position(), gems);
}

void WorldMapManager::OnChosen(const WorldMapButton& tower) { Choose(tower.GetStageData()); }

void WorldMapManager::Choose(const StageData& stage)
{
    // Stage cards still to be laid come before any battle; shaking them shows why the click does
    // nothing else.
    if (WorldMapSession().MustLayStages())
        return _hand->ShakeStageCards();
    // The lesson decides how the stage opens: Enter shows its window, EnterAtOnce skips the window
    // and starts the battle, and with other answers nothing more happens here.
    const MapLesson::Answer answer = _lesson->AnswerTo(stage.UniqueID);
    if (answer == MapLesson::Answer::Enter)
        _stageWindow->Show(stage);
    if (answer != MapLesson::Answer::EnterAtOnce)
        return;
    Sound::Play("metal_lock");
    BattleRoad::Enter(GetObject().GetWorld(), stage);
}

void WorldMapManager::ChooseRunes(const StageData& stage)
{
    // Created at the first wish and then kept, so WentBack is connected once and one step back
    // shows the stage window once.
    if (!_runes)
    {
        _runes = Spawn<RuneSelectionWindow>("RuneSelectionWindow", GetObject());
        _runes->WentBack.Add(this, [this] { _stageWindow->ShowStage(); });
    }
    if (!_runes->IsWindowVisible())
        _runes->Open(stage);
}

// Land and mines bring gold, new buildings open windows, and in those he may have spent something.
void WorldMapManager::Refresh()
{
    _menuBar->Refresh();
    _bottomBar->ShowGold();
    // During the flight its own callback counts up the fragments, and the routine calls Refresh
    // again at the end.
    if (_areFragmentsFlying)
        return;
    // What he has seen here doesn't fly in with the next visit.
    Belongings& belongings = UserProfile::Instance()->Belongings();
    belongings.LastShopGoldSeenByPlayer = belongings.ShopGold;
    _bottomBar->ShowSoulFragments(belongings.ShopGold);
}

// The back key is offered in turn to the windows, to the card in hand and last to the menu; the
// first that takes it ends the chain, so one press does one thing.
void WorldMapManager::Update()
{
    const bool isCovered = ControllerManager::TopWindow() || _cover->IsActive();
    // The exchange stores the new state and yields the old one, so Refresh runs only in the frame
    // in which the last cover goes. It has to stand left of the &&, or the state wouldn't be
    // stored while covered.
    if (std::exchange(_wasCovered, isCovered) && !isCovered)
        Refresh();
    // The back key closes one thing; where nothing is open, the menu opens.
    if (BackNavigationInput::TryConsumePressedThisFrame() && !ControllerManager::TryHandleBack() &&
        !_hand->PutDown() && !_cover->IsActive())
        _menuBar->OpenMenu();
    const bool isFree = !_cover->IsActive() && !TutorialManager::IsWatchingTutorial();
    // With a window on top, F1 works only if the encyclopedia is open, so that the same key can
    // close it again.
    if (_encyclopedia && Input::IsPressed(KeyCode::F1) && isFree &&
        (!ControllerManager::TopWindow() || _encyclopedia->IsOpen()))
        _encyclopedia->Toggle();
    // While the options wait for a key to assign, the press belongs to them and mustn't mute as
    // well.
    if (Input::IsPressed(OptionManager::GetKeyCode(GameKeyType::Mute, 0)) &&
        !ControllerManager::IsWaitingForKey())
        OptionManager::ToggleMute();
}
