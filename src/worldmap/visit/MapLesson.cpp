/*
 * Leads a new player through his first steps on the map. TeachNext picks at most one step, by the
 * last one taught and by what the player holds or has won. When the tutorial manager reports that
 * a step is shown, StepOf supplies where to point, what to say and, for some, when it is done.
 * AnswerTo decides what choosing a tower does in the meantime. Once TeachNext or ShowNext has been
 * called, Update also advises beginners outside the lessons.
 */
#include "worldmap/visit/MapLesson.h"

#include "data/GameConstants.h"
#include "engine/scene/Template.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/tutorial/ScreenPlaces.h"
#include "worldmap/bars/MenuBar.h"
#include "worldmap/bars/WindowButton.h"
#include "worldmap/board/HexGrid.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapButton.h"
#include "worldmap/board/WorldMapCamera.h"
#include "worldmap/board/WorldMapTile.h"
#include "worldmap/cards/WorldMapTileHand.h"

#include <algorithm>

COMPONENT(MapLesson, Component, _tutorial, _board, _hand, _menu);

using enum TutorialType;
using Places = TutorialHighlight::Places;

namespace
{
bool IsLand(const WorldMapTileItem& card) { return card.IsTile(); }
bool IsStage(const WorldMapTileItem& card) { return card.StageUniqueID == GameConstants::Stage_L2; }

// Asks the session for the cards, not the hand that displays them.
bool Holds(bool (*isMeant)(const WorldMapTileItem&))
{
    const std::vector<WorldMapCard> cards = WorldMapSession().Cards();
    return std::ranges::any_of(cards, [=](const WorldMapCard& card) { return isMeant(*card); });
}
} // namespace

void MapLesson::Awake()
{
    // A step is put together at the moment it is shown, and StepOf relies on that: it clicks a
    // tower and counts the land as they are then.
    _tutorial->StepShown.Add(this, [this](TutorialType step) { _tutorial->SetUp(StepOf(step)); });
    // Who has found the window with his traps finds all else there.
    _tutorial->StepEnded.Add(this, [this](TutorialType step) {
        // ClickStage alone turns this on, but it is turned off after any step, however that one
        // ended.
        _board->IsOneClickEnough = false;
        if (step != TrapUpgrade)
            return;
        // Shown and hidden in one go, as there is nothing left to do in it. Its own end doesn't
        // come back here, because the check above lets TrapUpgrade alone pass.
        _tutorial->ShowTutorial(TrapUpgradeOpened);
        _tutorial->HideTutorial(TrapUpgradeOpened);
    });
}

void MapLesson::TeachNext()
{
    _hasBegun = true;
    const UserProfile& profile = *UserProfile::Instance();
    const auto hasWon = [&](std::string_view stage) {
        return profile.Progress().HasClearedStage(stage);
    };
    // Where a condition isn't met, nothing is shown and the cursor stays. Whoever is at the start
    // but has no card for the first dungeon is simply asked again at the next call.
    const TutorialType last = TutorialManager::TutorialCursor();
    if (last == TutorialType::Start && Holds(IsStage))
        _tutorial->ShowTutorial(InstallStage);
    else if (last == InstallStage && _board->ButtonOf(GameConstants::Stage_L2))
        _tutorial->ShowTutorial(ClickStage);
    else if (last == RouteChanged && hasWon(GameConstants::Stage_L2))
    {
        _tutorial->ShowTutorial(TrapUpgrade);
        if (profile.Campaign.Gems == 0) // he has found out how to spend them
            _tutorial->HideTutorial(TrapUpgrade);
    }
    else if ((last == TrapUpgrade || last == TrapUpgradeOpened) && Holds(IsLand))
        _tutorial->ForceShowTutorial(InstallTile);
}

// The first one that is still to be won.
const WorldMapButton* MapLesson::NextTower(const WorldMapSession& session) const
{
    // First in the order of the session, not the nearest. A stage whose tile isn't on the board is
    // passed over. Null means that no tower is to be highlighted.
    for (const WorldMapSession::PlacedStage& stage : session.Stages())
        if (!stage.IsWon && stage.IsOpen)
            if (const WorldMapTile* tile = _board->At(stage.Place))
                return tile->Button();
    return nullptr;
}

// To lay dungeons, and then to enter one. The list of stages uses the same arrow while it is open.
void MapLesson::Update()
{
    constexpr double Pause = 0.25; // seconds between two looks
    constexpr int Beginner = 5;    // stages that he has won at most
    // Before the pause is checked, so that the advice vanishes in the same frame in which a window
    // opens.
    if (ControllerManager::TopWindow())
        return _hand->Advise(""); // it would show through
    if (!_hasBegun || Time::Real.Now < _nextLook)
        return;
    _nextLook = Time::Real.Now + Pause;
    const WorldMapSession session;
    const UserProfile& player = *UserProfile::Instance();
    const bool isFirstLife = player.IsInRun() || !player.Game.DidAscended(); // each run is one
    // With 5 stages won a beginner still gets help, with 6 no longer. While a tutorial step is
    // being watched, this help keeps quiet.
    const bool isShown =
        isFirstLife && !TutorialManager::IsWatchingTutorial() &&
        std::ranges::count_if(session.Stages(), &WorldMapSession::PlacedStage::IsWon) <= Beginner;
    const bool mustLay = session.MustLayStages();
    // Laying dungeons goes before land. The line about land doesn't depend on being a beginner, as
    // it answers a click; looked at every quarter of a second, it may stay that much longer than
    // its time.
    _hand->Advise(isShown && mustLay            ? "@UI_MustPlayStageCardsToProceed"
                  : Time::Real.Now < _toldUntil ? "@UI_MustPlayLandCardToProceed"
                                                : "");
    // No tower is highlighted while dungeons must be laid, so that there is one hint at a time.
    _board->HighlightButton(isShown && !mustLay ? NextTower(session) : nullptr);
}

// Find is a function and not a fixed place, because cards, camera and tiles move while the step is
// shown. The second part, where there is one, tells when the step is done.
TutorialStep MapLesson::StepOf(TutorialType step)
{
    constexpr auto None = TutorialHighlight::Cover::None;           // the map is his
    constexpr Vec2 BelowLand = {0, 0.13f}, AboveCards = {0, 0.84f}; // as shares of the screen
    switch (step)
    {
    case InstallStage:
        return {{.Find = [this] { return WhereToLay(IsStage); },
                 .HasCover = None,
                 .Text = "@Tutorial_WorldMap_2_DungeonCard",
                 .Spot = BelowLand},
                [this] { return _board->ButtonOf(GameConstants::Stage_L2) != nullptr; }};
    case ClickStage:
        // The button has to exist: TeachNext shows this step only if it does. There is no test for
        // the end here, since AnswerTo ends the step when the tower is chosen.
        _board->ButtonOf(GameConstants::Stage_L2)->Click(); // as if he had: it comes into view
        // After the click above, so that it holds for the player's own click and not for that one.
        _board->IsOneClickEnough = true;
        return {{.Find = [this] { return WhereToEnter(); },
                 .HasCover = None,
                 .Text = "@Tutorial_WorldMap_3_ClickDungeonIcon",
                 .Spot = BelowLand}};
    case TrapUpgrade:
        return {{.Find = [this] { return ScreenPlaces::Of(&_menu->MasteryButton().GetObject()); },
                 .HasCover = None,
                 .Text = "@Tutorial_WorldMap_TrapUpgrade",
                 .Spot = BelowLand},
                [this] { return _menu->MasteryButton().IsOpen(); }};
    // The amount of land is noted when the step is shown: with 12 pieces then, it is done at 13.
    case InstallTile:
        return {{.Find = [this] { return WhereToLay(IsLand); },
                 .HasCover = None,
                 .Text = "@Tutorial_WorldMap_1_TerrainCard",
                 .Spot = AboveCards},
                [land = WorldMapSession().Land().size()] {
                    return WorldMapSession().Land().size() > land; // one card is enough
                }};
    // Steps without a pointer of their own here, such as TrapUpgradeOpened.
    default:
        return {{}, {}, {.IsWatched = false}};
    }
}

// First the card, and once that is lifted, a good place for it.
Places MapLesson::WhereToLay(Kind isMeant) const
{
    static constexpr Vec2 BesideFirstTower = {0.8f, 0.3f};
    // A fitting card that is already lifted wins over the others. Otherwise it is the first
    // fitting one in the hand, and without any there is no place to show.
    const WorldMapTileCard* lifted = _hand->InPlay();
    const WorldMapTileCard* meant = lifted && isMeant(*lifted->Item()) ? lifted : nullptr;
    for (const auto* card : _hand->GetObject().GetAllInChildren<WorldMapTileCard>())
        if (!meant && isMeant(*card->Item()))
            meant = card;
    if (!meant)
        return {};
    _hand->Unfold();
    const WorldMapSession session;
    const std::vector<Cell> places = session.PlacesFor(meant->Item());
    // Points at the card while it still has to be lifted, and also if it is lifted but the map has
    // no place for it.
    if (lifted != meant || places.empty())
    {
        constexpr float Badge = 0.1f; // units that its kind stands above it
        const WorldMapTileCard::Slot card = meant->Seen();
        Rect place = Rect::Around(card.Place, WorldMapTileCard::Size * card.Size);
        // The badge grows with the card: at a size of 1 it adds 0.1 units on top, at 2 it adds
        // 0.2.
        place.Max.Y += Badge * card.Size;
        return {{place}};
    }
    const WorldMapCamera& eye = _board->Eye();
    const auto way = [](Cell place) { return Distance(HexGrid::PlaceOf(place), BesideFirstTower); };
    // There is at least one place, as the return above has dealt with none. Land goes where the
    // session thinks best, a dungeon to the free place closest to the first tower.
    const Cell near = *std::ranges::min_element(places, {}, way);
    const Cell best = meant->Item()->IsTile() ? *session.BestPlaceFor(meant->Item()) : near;
    return {{Rect::Around(eye.ToInterface(HexGrid::PlaceOf(best)),
                          HexGrid::Pitch * eye.CurrentScale())}};
}

// The tower with its name, wherever it is while it falls.
Places MapLesson::WhereToEnter() const
{
    // Measured from the middle of the tile: 0.8 units wide, and from 0.2 below to 0.8 above it.
    constexpr Rect Tower = {{-0.4f, -0.2f}, {0.4f, 0.8f}}; // units
    const WorldMapCamera& eye = _board->Eye();
    const auto* tower = _board->ButtonOf(GameConstants::Stage_L2);
    // Taken from the cell of the tile and not from the button, so that the frame stands still.
    const Vec2 place = HexGrid::PlaceOf(tower->GetObject().GetInParents<WorldMapTile>()->GridPos());
    return {{{eye.ToInterface(place + Tower.Min), eye.ToInterface(place + Tower.Max)}}};
}

// While a lesson is on, a tower can be entered only if that is what the lesson is about. Without
// one of these three steps, any can.
MapLesson::Answer MapLesson::AnswerTo(std::string_view stage)
{
    constexpr double ReadingTime = 4; // seconds
    switch (_tutorial->ShownStep())
    {
    case InstallStage:
        return stage == GameConstants::Stage_L2 ? Answer::Enter : Answer::Stay;
    case ClickStage:
        if (stage != GameConstants::Stage_L2)
            return Answer::Stay;
        // This is what ends the step.
        _tutorial->HideTutorial(ClickStage);
        return Answer::EnterAtOnce;
    case InstallTile:
        // No tower is entered before the land is laid. Update shows the reason for 4 seconds, and
        // another click starts that time anew.
        _toldUntil = Time::Real.Now + ReadingTime;
        return Answer::Stay;
    default:
        return Answer::Enter;
    }
}
