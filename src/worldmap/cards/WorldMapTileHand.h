// The cards in the player's hand, and all that hands do with them: point, lift, aim, lay, throw
// away. What comes of it the profile decides; the map follows.
#pragma once

#include "engine/core/Event.h"
#include "engine/ui/UISteered.h"
#include "profile/world/WorldMapSession.h"
#include "worldmap/cards/WorldMapTileCard.h"

#include <optional>

class CardDragBeam;
class CardRewardDisplay;
class UIButton;
class UITooltipPanel;
class WaitingBonuses;
class WorldMapBoard;

class WorldMapTileHand : public Component, public UISteered
{
public:
    // All cards that the player has, and the board on which they are played.
    void Build(WorldMapBoard& board);

    // Shows a card that is the player's already. One that comes from elsewhere flies in.
    WorldMapTileCard& Add(const WorldMapCard& card);
    void Add(const WorldMapCard& card, const WorldMapTileCard::Slot& from);
    void TakeIn(WorldMapTileCard& card);                     // that was shown elsewhere; it flies
    CardRewardDisplay& Rewards() const { return *_rewards; } // shows what comes into this hand
    void ShowFaces(); // anew: the player has learnt what land does

    const WorldMapTileCard* InPlay() const { return _inPlay.Get(); } // none: none is lifted
    bool PutDown();                                                  // false: none was lifted
    bool Steer(Vec2 direction) override;                             // aims the card in play
    void Unfold() { _isFolded = false; }                             // a lesson asks for a card
    void ShakeStageCards();               // and says that they come first
    void Advise(const std::string& text); // stands there while no card has anything to say

    Event<const WorldMapSession::CardPlayed&> Played; // at once, before it has landed
    Event<const WorldMapTileItem&, Vec2> Spent;       // a spell, there on the interface
    Event<> Changed;                                  // another number of cards

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;

private:
    using Card = WorldMapTileCard;

    Vec2 Pointer() const; // on the interface
    bool IsOverHand() const;
    bool IsOverMap() const; // or over the trash
    bool MayCast() const;   // a card that needs no place

    void OnPress(Card& card);
    void OnTap(Card& card);
    void OnRelease(Card& card);
    void TakeUp(Card& card);
    void TakeArrows(bool areTaken); // to aim with them
    void Focus(Card* card);         // the keys go on with it
    void Drop();
    void Play(Card& card, Cell place);
    void AskToThrowAway(Card& card);
    void DrawReclaimCard();
    void Insert(Card& card);
    void Hold(Card& card); // it has no place yet
    void Arrange();
    void Remove(Card& card);

    void Stack();  // equal cards, when there are many
    void LayOut(); // where each of them is
    void Aim();
    void TellForecast(std::optional<Cell> cell);
    void Hint(const std::string& text, bool isBad = false);
    void EndHint();
    void ShowButtons();

    Routine Coroutine_Land(Ref<Card> card, WorldMapSession::CardPlayed played);
    Routine Coroutine_LayAllLand();
    Routine Coroutine_TakeAllGems();

    // Given by the template
    Ref<Object> _cardHolder, _trash, _hint, _hintBoard, _cover;
    Ref<TextMesh> _hintText, _reclaimCount, _cardCount;
    Ref<UIButton> _layAll, _draw, _fold;
    Ref<CardDragBeam> _beam;
    Ref<UITooltipPanel> _panel;
    Ref<CardRewardDisplay> _rewards;
    Ref<WaitingBonuses> _bonuses;

    Ref<WorldMapBoard> _board;
    std::vector<Ref<Card>> _cards;
    std::vector<std::vector<Card*>> _stacks;  // from left to right; the first card of each is seen
    Ref<Card> _pressed, _inPlay, _thrownAway; // the last one while the player is asked
    Vec2 _pressedAt;
    bool _isFolded = false;  // away, for who wants to see his land
    bool _isDragged = false; // else the card in play was tapped, and the next press lays it
    bool _isAiming = false;  // else it has just been tapped, and lies large to be read
    bool _isLaying = false;  // such a press has begun
    double _hintUntil = 0;   // in real time
    std::string _advice;
    std::optional<Cell> _told; // what the panel tells about
    int _panelNumber = 0;
};
