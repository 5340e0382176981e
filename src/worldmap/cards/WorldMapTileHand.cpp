/*
 * Runs the player's hand of map cards, from the press on a card to the show of what came of
 * playing it. Presses, taps and keys change a small shared state (_pressed, _inPlay and the flags
 * of dragging, aiming and laying), and Update turns it into places and looks each frame through
 * LayOut and Aim. TakeUp begins a play and PutDown ends it; Drop puts the card down and then
 * decides between trash, Play and nothing. Play asks WorldMapSession first, and the card leaves
 * the hand only if that agrees. _stacks is derived from _cards, so Stack must follow whatever
 * changes _cards.
 */
#include "worldmap/cards/WorldMapTileHand.h"

#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/units/EnemyData.h"
#include "data/world/WorldMapBuildingData.h"
#include "data/world/WorldMapTileData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIPointer.h"
#include "profile/TutorialTypes.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/widgets/UIColors.h"
#include "ui/tutorial/TutorialManager.h"
#include "worldmap/board/HexGrid.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapCamera.h"
#include "worldmap/cards/CardDragBeam.h"
#include "worldmap/cards/CardFace.h"
#include "worldmap/cards/CardForecast.h"
#include "worldmap/cards/CardRewardDisplay.h"
#include "worldmap/cards/WaitingBonuses.h"

#include <map>

COMPONENT(WorldMapTileHand, Component, _cardHolder, _trash, _hint, _hintBoard, _cover, _hintText,
          _reclaimCount, _layAll, _fold, _cardCount, _draw, _beam, _panel, _rewards, _bonuses);

namespace
{
// FloorOfHand is the height of the middle card of an unfolded hand. A pointer below TopOfHand
// counts as being over the hand, so a spell let go there is not cast.
constexpr float FloorOfHand = -1.3f, TopOfHand = -0.75f; // units from the middle of the screen
// LayOut gives these orders anew each frame to the cards in the hand. Remove gives the flying one
// itself, because LayOut no longer reaches a card that has left.
constexpr int OrderOfCards = 100, OrderOfLifted = 150, OrderOfFlying = 1020;
constexpr float SecondsToFly = 0.35f, HeightOfFlight = 0.25f; // units
} // namespace

void WorldMapTileHand::Awake()
{
    _trash->SetActive(false);
    _hint->SetActive(false);
    _cover->SetActive(false);
    _layAll->Clicked.Add(this, [this] {
        Sound::Play("metal_lock");
        PutDown();
        StartRoutine(Coroutine_LayAllLand());
    });
    _draw->Clicked.Add(this, [this] { DrawReclaimCard(); });
    // Only the flag changes here; LayOut reads it in the next Update and lowers the floor of the
    // row. Hold clears it again, so a new card unfolds the hand.
    _fold->Clicked.Add(this, [this] {
        Sound::Play("card_move");
        PutDown();
        _isFolded = !_isFolded;
    });
}

// Hold is used for each card instead of Insert, which would stack, lay out and raise Changed once
// per card. The flights begin after Arrange, when each card already has a home to fly to.
void WorldMapTileHand::Build(WorldMapBoard& board)
{
    _board = &board;
    board.Eye().HandsLeft.Add(this, [this] { PutDown(); });
    for (const WorldMapCard& card : WorldMapSession().Cards())
        Hold(*Spawn<Card>("WorldMapTileCard", *_cardHolder, card));
    Arrange(); // once for all, as there may be many
    // They rise from below the screen, one after the other.
    for (std::size_t i = 0; i < _cards.size(); ++i)
        _cards[i]->FlyFrom({{0, FloorOfHand - 1 - 0.1f * float(i)}}, 0.4f + 0.04f * float(i), 0);
    ShowButtons();
}

WorldMapTileCard& WorldMapTileHand::Add(const WorldMapCard& card)
{
    auto& added = *Spawn<Card>("WorldMapTileCard", *_cardHolder, card);
    Insert(added);
    return added;
}

// The card is inserted before its flight begins, so the row makes room at once and the flight has
// a place to end at.
void WorldMapTileHand::Add(const WorldMapCard& card, const Card::Slot& from)
{
    Sound::Play("card_move");
    Add(card).FlyFrom(from, SecondsToFly, HeightOfFlight);
}

// Spades go to their pile, from which the player draws them.
void WorldMapTileHand::TakeIn(Card& card)
{
    Sound::Play("card_move");
    card.SetOutlined(false);
    card.GetObject().SetParent(*_cardHolder);
    // Such a card never enters _cards: it dives to the draw button, and ShowButtons shows the new
    // number there. It becomes a card of the hand only when DrawReclaimCard gets one from the
    // session.
    if (card.Item()->SpellType == WorldMapSpellType::ReturnToHand)
    {
        card.DiveTo(_draw->Position(), SecondsToFly);
        return ShowButtons();
    }
    Insert(card);
    card.FlyFrom(card.Seen(), SecondsToFly, HeightOfFlight);
}

void WorldMapTileHand::Insert(Card& card)
{
    Hold(card);
    Arrange();
}

// Makes the hand answer for the card and appends it, but neither stacks nor places it. Whoever
// calls this must call Arrange afterwards, as Insert does for one card and Build for all.
void WorldMapTileHand::Hold(Card& card)
{
    card.Pressed.Set(this, [this, one = Ref(&card)] { OnPress(*one); });
    card.Clicked.Set(this, [this, one = Ref(&card)] { OnTap(*one); });
    card.Released.Set(this, [this, one = Ref(&card)] { OnRelease(*one); });
    _isFolded = false; // he sees what he gets
    _cards.push_back(&card);
}

void WorldMapTileHand::Arrange()
{
    Stack();
    LayOut();
    ShowButtons();
    Changed.Raise();
}

// Whether the keys rest on this card must be asked before it is taken out. The focus then goes to
// whatever has moved to its place: of three stacks the last has place 2, two remain, and min(2, 1)
// picks the new last one. In a larger stack the next equal card takes over the same place. With no
// stack left the focus is cleared. The card itself is not destroyed here, so callers can still let
// it dive away.
void WorldMapTileHand::Remove(Card& card)
{
    const bool hasKeys = UIPointer::IsResting() && card.IsOver();
    const auto stack = std::ranges::find(_stacks, &card, [](const auto& one) { return one[0]; });
    const auto place = std::size_t(stack - _stacks.begin());
    std::erase_if(_cards, [&](const Ref<Card>& one) { return !one || one.Get() == &card; });
    if (_inPlay.Get() == &card)
        PutDown();
    card.SetOrder(OrderOfFlying);
    Stack();
    if (hasKeys)
        Focus(_stacks.empty() ? nullptr : _stacks[std::min(place, _stacks.size() - 1)][0]);
    ShowButtons();
    Changed.Raise();
}

void WorldMapTileHand::ShowFaces()
{
    for (const Ref<Card>& card : _cards)
        card->ShowFace();
}

void WorldMapTileHand::ShakeStageCards()
{
    Sound::Play("smack1");
    Hint("@UI_MustPlayStageCardsToProceed", true);
    for (const Ref<Card>& card : _cards)
        if (!card->Item()->StageUniqueID.empty())
            card->Shake();
}

// ------------------------------------------------------------------------------- what hands do

Vec2 WorldMapTileHand::Pointer() const
{
    // Without a camera or a pointer position the answer is a point on the floor of the hand. At
    // -1.3 it lies below TopOfHand and so counts as over the hand, not the map.
    const Camera* camera = Camera::Showing(GetObject());
    const auto pixel = Input::PointerPosition();
    return camera && pixel ? camera->ScreenToWorld(*pixel) : Vec2{0, FloorOfHand};
}

bool WorldMapTileHand::IsOverHand() const
{
    return !UIPointer::IsResting() && Pointer().Y < TopOfHand;
}

bool WorldMapTileHand::IsOverMap() const
{
    // The trash counts as map so that Update accepts a press on it as the start of laying a tapped
    // card; Drop then finds the pointer over the trash and asks.
    const HitArea* top = UIPointer::Top();
    return !top || top->GetObject().IsBelow(_board->GetObject()) ||
           top->GetObject().IsBelow(*_trash);
}

// One that is let go beside the others, or over a button, isn't spent.
bool WorldMapTileHand::MayCast() const
{
    // Reads _inPlay without a check, so a card must be in play. That is why Drop asks before
    // PutDown, and LayOut only while aiming.
    return UIPointer::IsResting() ||
           (!IsOverHand() && (IsOverMap() || UIPointer::IsOver(_inPlay->GetObject())));
}

// PutDown clears _pressed too, so the new press is noted after it. From here on nothing is in play
// but, perhaps, this same card, and TakeUp relies on that.
void WorldMapTileHand::OnPress(Card& card)
{
    if (_inPlay && _inPlay.Get() != &card)
        PutDown();
    _pressed = &card;
    _pressedAt = Pointer();
}

void WorldMapTileHand::OnTap(Card& card)
{
    // _pressed is empty if PutDown came between press and tap, for instance because a window
    // opened; the tap then does nothing. OnRelease empties it as well, so a tap counts only if it
    // arrives before the release.
    if (_pressed.Get() != &card || _isDragged)
        return;
    if (_inPlay.Get() != &card)
        TakeUp(card);
    else if (UIPointer::IsResting()) // it was aimed with keys
        Drop();
    else
        PutDown();
}

// A card that has no place to be aimed at is put down.
bool WorldMapTileHand::Steer(Vec2 direction)
{
    // PutDown empties _inPlay, so the answer is true only if a card is still being aimed after
    // this step.
    if (_inPlay && !_board->AimOn(direction))
        PutDown();
    return InPlay();
}

// Which move the map else.
void WorldMapTileHand::TakeArrows(bool areTaken)
{
    if (auto* panel = GetObject().GetInParents<UIPanel>())
        panel->HearsArrows = areTaken;
}

void WorldMapTileHand::Focus(Card* card)
{
    if (auto* panel = GetObject().GetInParents<UIPanel>())
        panel->Focus(card);
}

// A press that never became a drag only forgets _pressed here; what a tap does is up to OnTap, and
// a card it took up stays in play. A drag counts as a drop only if the left button was really
// released while the game had the focus.
void WorldMapTileHand::OnRelease(Card& card)
{
    if (_pressed.Get() != &card)
        return;
    _pressed = nullptr;
    if (_isDragged && Input::IsReleased(PointerButton::Left) && !Input::HasLostFocus())
        Drop();
    else if (_isDragged) // the press was called off
        PutDown();
}

// Expects that no other card is in play. _isAiming stays false, so a tapped card lies large to be
// read until Update sees the pointer move off, a finger or the keys.
void WorldMapTileHand::TakeUp(Card& card)
{
    const WorldMapSession session;
    _inPlay = &card;
    TakeArrows(true);
    _isLaying = false;
    card.SetOutlined(true);
    Sound::Play("card_move");
    const bool isTaughtToLay =
        TutorialManager::Instance() &&
        TutorialManager::Instance()->ShownStep() == TutorialType::InstallTile;
    _trash->SetActive(session.MayThrowAway(card.Item()) && !isTaughtToLay);
    _board->Offer(card.Item());
    if (card.Item()->IsTile())
        Hint("@UI_LandReach");
    const auto* building = DataManager::GetWorldMapBuildingData(card.Item()->BuildingType);
    // A building without any place gets a reason: if there are no stages either, the stage cards
    // are shaken, else the hint names the land it needs. The card stays in play all the same.
    // These red hints replace the one set above and outlast a PutDown.
    const bool isHomeless = building && session.PlacesFor(card.Item()).empty();
    if (isHomeless && session.Stages().empty())
        ShakeStageCards();
    else if (isHomeless && !building->AllowedTiles.empty())
    {
        Hint(CardFace::TellPlaces(*building), true);
        Sound::Play("smack1");
    }
}

// Ends whatever TakeUp and Update have begun and can be called at any time; with no card in play
// it only clears the press and the flags. The outline stays if the player is just being asked
// whether to throw this card away. TellForecast must be called here because Aim returns early
// without a card and would leave the panel open.
bool WorldMapTileHand::PutDown()
{
    const Ref<Card> card = std::exchange(_inPlay, nullptr);
    _pressed = nullptr; // whoever still holds it holds nothing
    _isAiming = _isDragged = _isLaying = false;
    if (!card)
        return false;
    TakeArrows(false);
    card->SetOutlined(card == _thrownAway);
    card->Tremble(0);
    _board->EndOffer();
    _trash->SetActive(false);
    TellForecast({});
    EndHint();
    return true;
}

// Needs a card in play. Everything is read before PutDown, which hides the trash, ends the offer
// of the board and empties _inPlay. The trash goes before a cell. A card that needs a place but
// has no cell below it is merely put down, and so is a spell let go over the hand.
void WorldMapTileHand::Drop()
{
    const Ref<Card> card = _inPlay;
    const WorldMapCard item = card->Item();
    const bool isOverTrash =
        _trash->IsActive() && !UIPointer::IsResting() && UIPointer::IsOver(*_trash);
    const std::optional<Cell> cell = _board->UnderPointer();
    const bool needsPlace = WorldMapSession::NeedsPlace(item), mayCast = MayCast();
    PutDown();
    if (isOverTrash)
        AskToThrowAway(*card);
    else if (needsPlace ? cell.has_value() : mayCast)
    {
        if (item->SpellType == WorldMapSpellType::Gem)
            StartRoutine(Coroutine_TakeAllGems());
        else
            Play(*card, cell.value_or(Cell{}));
    }
}

// The session changes the profile first and may refuse; then the card is still in _cards and
// LayOut brings it home. After a success Remove comes before the dive, so that LayOut no longer
// pulls at the card, and its ShowButtons already sees the changed session.
void WorldMapTileHand::Play(Card& card, Cell place)
{
    const auto played = WorldMapSession().Play(card.Item(), place);
    if (!played)
    {
        Sound::Play("smack1");
        return; // it sinks back
    }
    UIPointer::Rest(); // no explanation covers what comes of it
    Remove(card);
    if (WorldMapSession::NeedsPlace(card.Item()))
        ShowFaces(); // that much nearer to its next step is all land of the kind
    // Both arguments are taken by value: the routine goes on over many frames, long after the
    // local result of Play is gone.
    StartRoutine(Coroutine_Land(&card, *played));
    Played.Raise(*played);
}

// The profile has it all already: whoever leaves now has lost nothing.
Routine WorldMapTileHand::Coroutine_Land(Ref<Card> card, WorldMapSession::CardPlayed played)
{
    constexpr float Dive = 0.16f, BetweenCards = 0.1f, UntilWords = 0.5f; // seconds
    // Asked before the dive, which takes the card away. After it the routine reads only its copy
    // of the result.
    const bool hasPlace = WorldMapSession::NeedsPlace(card->Item());
    const Vec2 place = HexGrid::PlaceOf(played.Place);
    if (hasPlace)
        co_await Ended(card->DiveTo(_board->Eye().ToInterface(place), Dive));
    else
    {
        // Gems come many at a time, and cover each other less.
        const float size = played.Card.SpellType == WorldMapSpellType::Gem ? 1.4f : 2.4f;
        const Vec2 over = card->Seen().Place + Vec2{0, 0.5f};
        Sound::Play("UI_Levelup");
        co_await Ended(card->DiveTo(over, Dive * 2, size));
        Spent.Raise(played.Card, over);
        if (played.Card.SpellType == WorldMapSpellType::BonusGold)
            _bonuses->Sparkle();
    }
    if (hasPlace)
        _board->Follow(played);
    if (played.IsLandGone)
        Sound::Play("boulder_smash");
    if (played.NewBuilding != WorldMapBuildingType::Empty)
        Sound::Play("repair");
    // Each gained card starts at the cell that was played on. Its place on the interface is worked
    // out anew for each, as the map may have moved during the wait between two cards.
    for (const WorldMapCard& gained : played.Gained)
    {
        Add(gained, {_board->Eye().ToInterface(place), 0, 0.3f});
        co_await RealSeconds(BetweenCards);
    }
    const EnemyData* hero = DataManager::GetEnemyData(played.NewHero);
    if (hero)
    {
        co_await RealSeconds(UntilWords);
        const std::string name(NameOf(played.NewHero));
        Sound::Play("awesome");
        const MessageBox& box = MessageBox::CreateMessageBoxWithIcon(
            TextManager::Format("@UI_HeroUnlockedMessage",
                                TextManager::GetText(hero->Name.front())),
            GetObject(), "\n" + TextManager::GetLocalizedText("@" + name + "_Desc"), "head_" + name,
            {.Rarity = "legendary"}, {});
        box.GetObject().FindChild("Box/Center")->GetComponent<UIButton>()->SetText("@UI_Confirm");
    }
    // OpenPage is tried again until it succeeds; the wait also ends if the tutorial manager goes
    // away meanwhile.
    if (const Ref<TutorialManager> pages = TutorialManager::Instance(); pages && played.Page)
        co_await Until([&] { return !pages || pages->OpenPage(*played.Page); });
}

// While the player is asked, others may be played; so the card is sought anew when he answers.
void WorldMapTileHand::AskToThrowAway(Card& card)
{
    _thrownAway = &card;
    card.SetOutlined(true);
    // Works with a copy of the item and finds the card through _thrownAway, which is empty if the
    // card has gone by then. On a no, or if the session refuses, only the outline goes and the
    // card stays in the hand.
    const auto answer = [this](const WorldMapCard& item, bool isYes) {
        const Ref<Card> asked = std::exchange(_thrownAway, nullptr);
        if (!asked)
            return;
        asked->SetOutlined(false);
        if (!isYes || !WorldMapSession().ThrowAway(item))
            return;
        Remove(*asked);
        Sound::Play("card_move");
        asked->DiveTo(_trash->GetTransform().Position(), 0.25f, 0.1f);
    };
    MessageBox::CreateMessageBox(
        "@UI_Worldmap_TrashCardMessage", GetObject(), "@UI_Yes",
        [=, item = card.Item()] { answer(item, true); }, "@UI_No",
        [=, item = card.Item()] { answer(item, false); });
}

void WorldMapTileHand::DrawReclaimCard()
{
    PutDown();
    // The session may have none to give; then nothing is added. Otherwise Insert, through Arrange,
    // also brings the number on the button up to date.
    if (const WorldMapCard card = WorldMapSession().DrawReclaimCard())
        Add(card, {_draw->Position(), 0, 0.2f});
}

// One after the other, each where most land lies, and beside its like if it can.
Routine WorldMapTileHand::Coroutine_LayAllLand()
{
    constexpr float BetweenCards = 0.2f; // seconds
    // The cover keeps the player's hands off while cards are laid. Its destructor takes it away
    // however the routine ends, even if it is dropped in the middle of a wait.
    struct Waiting                       // the player has to
    {
        Ref<Object> Cover;
        explicit Waiting(const Ref<Object>& cover) : Cover(cover) { Cover->SetActive(true); }
        ~Waiting()
        {
            if (Cover)
                Cover->SetActive(false);
        }
    };
    const Waiting waiting(_cover);
    // Gathered beforehand, because each Play rebuilds _stacks through Remove and would spoil a
    // loop over it.
    std::vector<Ref<Card>> cards;
    for (const auto& stack : _stacks)
        if (stack.front()->Item()->IsTile())
            cards.push_back(stack.front());
    // The best place is sought only when the card's turn comes, since the cards before it have
    // changed the map. A card that finds no place stays in the hand.
    for (const Ref<Card>& card : cards)
        if (const auto place = card ? WorldMapSession().BestPlaceFor(card->Item()) : std::nullopt)
        {
            Play(*card, *place);
            co_await RealSeconds(BetweenCards);
        }
    Sound::Play("ui_chime");
}

// There is nothing to choose about gems: with one of them go all.
Routine WorldMapTileHand::Coroutine_TakeAllGems()
{
    constexpr float BetweenCards = 0.06f; // seconds
    // A copy, as Play takes cards out of _cards. Between two gems the hand may change, so each is
    // looked up again: one that has been played already may still exist while it rises, but is no
    // longer in _cards.
    const std::vector<Ref<Card>> cards = _cards;
    for (const Ref<Card>& card : cards)
        if (card && Contains(_cards, card.Get()) &&
            card->Item()->SpellType == WorldMapSpellType::Gem)
        {
            Play(*card, {});
            co_await RealSeconds(BetweenCards);
        }
}

// ----------------------------------------------------------------------------------- the frame

void WorldMapTileHand::Update()
{
    constexpr float LeastDrag = 0.1f; // units
    // Whatever opens above the map ends what the hand has begun there.
    if ((_pressed || _inPlay) && (ControllerManager::TopWindow() || Input::HasLostFocus()))
        PutDown();
    if (_pressed && !_isDragged && Distance(Pointer(), _pressedAt) > LeastDrag)
    {
        if (_inPlay != _pressed)
            TakeUp(*_pressed);
        _isDragged = true;
    }
    // Who takes to the keys aims with them, and lets go of what he drags.
    if (_inPlay && UIPointer::IsResting() && !_inPlay->IsOver())
        _isDragged ? void(PutDown()) : Focus(_inPlay.Get());
    // Who stays where he has tapped a card reads it. A finger has left it at once.
    if (_inPlay && (UIPointer::IsResting() || Input::IsPointerFinger() ||
                    Distance(Pointer(), _pressedAt) > LeastDrag))
        _isAiming = true;
    // A tapped card goes where the next press is let go, unless that moves the map.
    if (_inPlay && Input::IsPressed(PointerButton::Right))
        PutDown();
    // The release that ends the tap on the card must not lay it at once. So a press has to begin
    // while the card is in play and _pressed is empty, and only that sets _isLaying. On release
    // the flag is cleared before the distance is compared, so a press that moved the map is used
    // up without a drop.
    if (_inPlay && !_pressed)
    {
        if (Input::IsPressed(PointerButton::Left))
        {
            _isLaying = IsOverMap();
            _pressedAt = Pointer();
        }
        if (Input::IsReleased(PointerButton::Left) && std::exchange(_isLaying, false) &&
            Distance(Pointer(), _pressedAt) < LeastDrag)
            Drop();
    }
    if (_inPlay && _trash->IsActive() && Input::IsPressed(KeyCode::Delete))
    {
        const Ref<Card> card = _inPlay;
        PutDown();
        AskToThrowAway(*card);
    }
    // Called each frame while nothing is in play, so that a red hint goes once its time is over.
    if (_hint->IsActive() && !_inPlay)
        EndHint();
    LayOut();
    Aim();
}

// Equal cards lie on one another when there are many.
void WorldMapTileHand::Stack()
{
    // Up to ten cards the key is the number of the object, so each card is a stack of its own;
    // from eleven on equal cards share a key. Cards A, B, A give A place 0 and B place 1, and the
    // second A joins stack 0, so stacks keep the order in which their first cards came. _stacks
    // holds plain pointers and is only good until a card goes.
    constexpr std::size_t Many = 10;
    std::erase_if(_cards, [](const Ref<Card>& card) { return !card; });
    const bool isStacking = _cards.size() > Many;
    _stacks.clear();
    std::map<std::string, std::size_t> known;
    for (const Ref<Card>& card : _cards)
    {
        const auto [place, isNew] =
            known.emplace(isStacking ? CardFace::StackKey(*card->Item())
                                     : std::to_string(card->GetObject().Number()),
                          _stacks.size());
        if (isNew)
            _stacks.emplace_back();
        _stacks[place->second].push_back(card.Get());
    }
}

void WorldMapTileHand::LayOut()
{
    constexpr float Distance = 0.62f, Widest = 2.9f, Room = 0.3f; // units
    constexpr float Turn = 4, MostTurn = 24;                      // degrees
    constexpr float Arc = 0.026f, Raised = 0.42f, InPlay = 0.26f, Aiming = 0.12f;
    constexpr float LargerLifted = 1.5f;
    constexpr Vec2 Below = {-0.025f, 0.02f}; // of a stack
    constexpr float Folded = 1.1f;           // below the screen
    const float floor = FloorOfHand - (_isFolded ? Folded : 0);
    const int count = int(_stacks.size());
    const float gaps = float(std::max(count - 1, 1));
    // Up to five stacks lie at the full distance; with eleven there are ten gaps, so the step
    // shrinks to 0.29 and the turn to 2.4 degrees. The gaps count as at least one, which avoids a
    // division by zero for a single stack or none.
    const float step = std::min(Distance, Widest / gaps), turn = std::min(Turn, MostTurn / gaps);
    // A card in play is the only one lifted, whatever the pointer is over; otherwise it is the one
    // pointed at or pressed.
    const auto isLifted = [&](const Card& card) {
        return _inPlay ? _inPlay.Get() == &card : card.IsOver() || _pressed.Get() == &card;
    };
    // While the player looks for its place, a card lies among the others and hides no land. What
    // needs none acts wherever it is let go, and goes with the pointer.
    const bool isAiming = _inPlay && _isAiming;
    const bool isInRow = isAiming && WorldMapSession::NeedsPlace(_inPlay->Item());
    const bool isHeld = isAiming && !isInRow && MayCast();
    int lifted = -1;
    for (int i = 0; i < count; ++i)
        if (isLifted(*_stacks[std::size_t(i)].front()))
            lifted = i;
    for (int i = 0; i < count; ++i)
    {
        const auto& stack = _stacks[std::size_t(i)];
        // The first of five stacks is 2 left of the middle: x is -1.24, it lies 0.04 lower than
        // the middle one and is turned by 8 degrees.
        const float fromMiddle = float(i) - float(count - 1) / 2, x = fromMiddle * step;
        const Card::Slot home = {{x, floor - Arc * x * x}, -fromMiddle * turn, 1};
        Card::Slot seen = home;
        // A lifted card is placed from FloorOfHand and not from floor, so it can be seen even
        // while the hand is folded. Its neighbours move aside by 0.3, the next ones by 0.15 and so
        // on, to the left with a negative difference. While a card is aimed in the row none of
        // them moves.
        if (i == lifted && isInRow)
            seen.Place.Y = FloorOfHand - Arc * x * x + Aiming;
        else if (i == lifted && isHeld)
            seen = {UIPointer::IsResting() ? Vec2{} : Pointer(), 0, LargerLifted};
        else if (i == lifted)
            seen = {{x, FloorOfHand + (_inPlay ? InPlay : Raised)}, 0, LargerLifted};
        else if (lifted >= 0 && !isInRow)
            seen.Place.X += Room / float(i - lifted);
        // From the fifth card on, those of a stack lie on the same spot, so a big stack doesn't
        // grow across the screen. A card still flying in shows its face even if it will be
        // covered.
        for (std::size_t depth = 0; depth < stack.size(); ++depth)
        {
            constexpr std::size_t MostSeen = 4;
            Card& card = *stack[depth];
            Card::Slot place = seen;
            place.Place += Below * (float(std::min(depth, MostSeen)) * seen.Size);
            const bool isTold = i == lifted && depth == 0 && !isInRow;
            card.BelongTo(home, place, i == lifted && isHeld);
            card.SetLook(depth > 0 && !card.IsFlying() ? Card::Look::Covered
                         : isTold                      ? Card::Look::Told
                                                       : Card::Look::Brief);
            card.SetCount(depth == 0 ? int(stack.size()) : 1);
            // Stacks are a whole unit apart and the cards within one a hundredth, so stacks of up
            // to a hundred cards don't mix with their neighbours.
            card.GetTransform().SetLocalDepth(float(depth) * 0.01f - float(i));
            card.SetOrder(card.IsFlying() ? OrderOfFlying
                          : i == lifted   ? OrderOfLifted
                                          : OrderOfCards);
        }
    }
}

void WorldMapTileHand::Aim()
{
    constexpr float Trembling = 0.025f, OverCell = 0.05f; // units
    constexpr Color Brass = Color::FromBytes(0xFFE6A6FF), Blue = Color::FromBytes(0xA6ECFFFF);
    if (!_inPlay || !WorldMapSession::NeedsPlace(_inPlay->Item()))
        return;
    const std::optional<Cell> cell = _board->UnderPointer();
    const Card::Slot card = _inPlay->Seen();
    const bool takesBack = _inPlay->Item()->SpellType != WorldMapSpellType::Empty;
    const Vec2 top = card.Place + Vec2{0, Card::Size.Y / 2 * card.Size};
    // With the keys and no cell the beam would end where it starts; the test below then leaves it
    // out, as it does when the pointer is lower than the top edge of the card.
    const Vec2 end = cell                     ? _board->Eye().ToInterface(HexGrid::PlaceOf(*cell))
                     : UIPointer::IsResting() ? top
                                              : Pointer();
    if (cell || end.Y > top.Y)
        _beam->Show(top, end, bool(cell), takesBack ? Blue : Brass);
    _inPlay->Tremble(cell ? OverCell : Trembling);
    TellForecast(cell);
}

void WorldMapTileHand::TellForecast(std::optional<Cell> cell)
{
    constexpr Vec2 SizeOfCell = {0.64f, 0.7f}; // with what stands there, in units
    // Sound and text come only when the cell changes, though Aim calls this each frame. _inPlay is
    // read only if there is a cell, so PutDown can call this with none after emptying it.
    if (cell != _told)
    {
        _told = cell;
        _panel->Hide(_panelNumber);
        if (cell)
        {
            Sound::Play("ui_cardhover");
            const TooltipText text = CardForecast::Of(*_inPlay->Item(), *cell);
            _panelNumber = _panel->Show(text.Title, text.Text, {}, UITooltipPanel::Side::Right);
        }
    }
    // Done each frame even for the same cell, as the map can move or change its scale below the
    // panel.
    if (const WorldMapCamera& eye = _board->Eye(); cell)
        _panel->Place(
            _panelNumber,
            Rect::Around(eye.ToInterface(HexGrid::PlaceOf(*cell)), SizeOfCell * eye.CurrentScale()),
            UITooltipPanel::Side::Right);
}

void WorldMapTileHand::Hint(const std::string& text, bool isBad)
{
    constexpr double Seconds = 2.5;
    constexpr Vec2 BesideList = {1.7f, -0.4f}; // units
    _hint->SetActive(true);
    _hintBoard->GetTransform().SetLocalPosition(ControllerManager::TopWindow() ? BesideList
                                                                               : Vec2{});
    _hintText->SetText(text);
    _hintText->SetColor(isBad ? UIColors::Bad : UIColors::Text);
    // A red hint stands for 2.5 seconds whatever happens to the card. Any other has 0 here, so the
    // next EndHint takes it away.
    _hintUntil = isBad ? Time::Real.Now + Seconds : 0;
}

void WorldMapTileHand::EndHint()
{
    // While a red hint has time left nothing changes. After that the advice takes its place, or
    // the board is hidden if there is none.
    if (_hintUntil >= Time::Real.Now)
        return;
    _hint->SetActive(!_advice.empty());
    _hintBoard->GetTransform().SetLocalPosition({});
    _hintText->SetText(_advice);
    _hintText->SetColor(UIColors::Text);
}

void WorldMapTileHand::Advise(const std::string& text)
{
    // With a card in play the new text is only kept; PutDown shows it through EndHint. The same
    // text again does nothing.
    if (std::exchange(_advice, text) != text && !_inPlay)
        EndHint();
}

void WorldMapTileHand::ShowButtons()
{
    _fold->GetObject().SetActive(!_cards.empty());
    _cardCount->SetText(std::to_string(_cards.size()));
    _bonuses->Show();
    const WorldMapSession session;
    const int spades = session.ReclaimCards();
    _draw->GetObject().SetActive(spades > 0);
    _reclaimCount->SetText(std::to_string(spades));
    // The first land card in the hand stands for all: without one, or if it has no place on the
    // map, the button is hidden.
    const auto land = std::ranges::find_if(
        _cards, [](const Ref<Card>& card) { return card && card->Item()->IsTile(); });
    _layAll->GetObject().SetActive(land != _cards.end() &&
                                   !session.PlacesFor((*land)->Item()).empty());
}
