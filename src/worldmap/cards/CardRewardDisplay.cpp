/*
 * Runs an offer of cards as one coroutine, from flying in to leaving. Show starts it; buttons,
 * clicks and the back key do no more than set _isAnswered, _wantsOthers and _chosen, which the
 * coroutine reads when it wakes. Meanwhile Update gives every card in _shown its place in each
 * frame, until the coroutine empties that list and hands the cards on. When others are wanted the
 * cover stays up, and the next Show goes on from there.
 */
#include "worldmap/cards/CardRewardDisplay.h"

#include "engine/audio/Sound.h"
#include "engine/math/Ease.h"
#include "engine/math/Noise.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/StretchedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "ui/framework/widgets/UIPrice.h"
#include "worldmap/cards/WorldMapTileHand.h"

#include <cmath>

COMPONENT(CardRewardDisplay, Component, _cover, _cards, _title, _okay, _reroll, _rerollPrice,
          _menu);

void CardRewardDisplay::Awake()
{
    // Fade overwrites the alpha of the cover, so the one it came with is kept as full strength: at
    // 0.6, half faded in means 0.3.
    _opacity = _cover->Alpha();
    _okay->Clicked.Add(this, [this] { _isAnswered = true; });
    // Wanting others is an answer too; without the first flag the wait would go on.
    _reroll->Clicked.Add(this, [this] { _isAnswered = _wantsOthers = true; });
}

Running CardRewardDisplay::Show(Offer offer)
{
    GetObject().GetInParents<WorldMapTileHand>()->PutDown();
    GetObject().SetActive(true);
    return StartRoutine(Coroutine_Show(std::move(offer)));
}

// Takes the offer by value, since it is needed long after Show has returned.
Routine CardRewardDisplay::Coroutine_Show(Offer offer)
{
    constexpr float FadeOut = 0.2f, BetweenCards = 0.2f, IntoHand = 0.1f; // seconds
    constexpr float Flight = 0.8f, Height = 0.7f;                         // seconds, units
    constexpr float UntilChoice = 0.5f; // seconds, since one is asked often
    constexpr int InFront = 10;
    _phase = Phase::Coming;
    _isChoice = bool(offer.Choose);
    _isAnswered = _wantsOthers = false;
    _chosen = -1;
    _shown.clear();
    _title->SetText(offer.Title);
    _okay->GetObject().SetActive(false);
    _reroll->GetObject().SetActive(false);
    // A reward waits until the cover is there; a choice lets its cards come at the same time, to
    // save time.
    const Running fading = StartRoutine(Coroutine_FadeIn());
    if (!_isChoice)
        co_await Ended(fading);
    for (const WorldMapCard& card : offer.Cards)
    {
        auto& shown = *Spawn<WorldMapTileCard>("WorldMapTileCard", *_cards, card);
        const int number = int(_shown.size());
        shown.SetLook(WorldMapTileCard::Look::Told);
        shown.SetOrder(InFront + number);
        // The number is also the index in _shown, which Point relies on.
        shown.Clicked.Set(this, [this, number] { Point(number); });
        _shown.push_back(&shown);
        // FlyFrom heads for the slot that BelongTo has set, so the card needs its place before it
        // takes off.
        Update(); // which tells it where it belongs
        shown.FlyFrom({offer.From, 0, 0.1f}, _isChoice ? UntilChoice : Flight, Height);
        // The cards of a choice start together, so one sound does for all.
        if (!_isChoice || number == 0)
            Sound::Play("card_reward");
        if (!_isChoice)
            co_await RealSeconds(BetweenCards);
    }
    // The last card of a reward has flown for 0.2 of its 0.8 seconds by now, so 0.6 remain.
    co_await RealSeconds(_isChoice ? UntilChoice : Flight - BetweenCards);

    _menu->SetActive(_isChoice); // earlier, keys would find nothing else
    _okay->GetObject().SetActive(true);
    // A choice can't be confirmed before a card is chosen.
    _okay->SetInteractable(!_isChoice || _chosen >= 0);
    _reroll->GetObject().SetActive(offer.RerollPrice.has_value());
    if (offer.RerollPrice)
    {
        const bool canPay = UserProfile::Instance()->Belongings().ShopGold >= *offer.RerollPrice;
        _rerollPrice->Show(*offer.RerollPrice, canPay);
        _reroll->SetInteractable(canPay);
    }
    _phase = Phase::Waiting;
    // Three cards stay for 4 + 3 = 7 seconds; an offer that doesn't go by itself gets an end that
    // never comes.
    const double reading = 4 + static_cast<double>(offer.Cards.size()); // seconds
    const double end = offer.GoesByItself ? Time::Real.Now + reading : HUGE_VAL;
    co_await Until([this, end] { return _isAnswered || Time::Real.Now > end; });

    // From here on Point refuses clicks, so the choice can't change while it is carried out.
    _phase = Phase::Going;
    _menu->SetActive(false);
    _okay->GetObject().SetActive(false);
    _reroll->GetObject().SetActive(false);
    // With nothing chosen, the loop below lets all cards of a choice vanish, and Choose isn't
    // called.
    if (_wantsOthers)
        _chosen = -1;
    else if (_isChoice)
        offer.Choose(_chosen);
    // Emptying _shown keeps Update from drawing the cards back while they leave.
    const std::vector<Ref<WorldMapTileCard>> cards = std::exchange(_shown, {});
    Running leaving; // somewhere else than into the hand
    // Those not chosen go in a loop of their own, all at once; the next one pauses after each
    // card.
    for (int i = 0; i < int(cards.size()); ++i)
        if (_isChoice && i != _chosen)
            cards[std::size_t(i)]->Vanish();
    for (int i = 0; i < int(cards.size()); ++i)
    {
        WorldMapTileCard& card = *cards[std::size_t(i)];
        if (_isChoice && i != _chosen)
            continue;
        // In the hand, a click on the card must not reach Point any more.
        card.Clicked.Remove(this);
        if (offer.To)
            leaving = card.DiveTo(*offer.To, Flight / 2);
        else
            GetObject().GetInParents<WorldMapTileHand>()->TakeIn(card);
        co_await RealSeconds(IntoHand);
    }
    if (_wantsOthers)
        co_return;
    for (Passage way(Time::Real, FadeOut); way.GoesOn(); co_await NextFrame())
        Fade(1 - EaseInOut(way));
    // A dive takes 0.4 seconds, the pause and the fading only 0.3, so the rest is waited for
    // before all of this is switched off.
    co_await Ended(leaving);
    GetObject().SetActive(false);
}

// Who wants others stays in front of them.
Routine CardRewardDisplay::Coroutine_FadeIn()
{
    constexpr float Duration = 0.3f; // seconds
    // What is seen already shortens the time: from 0.5 it takes 0.15 seconds. The maximum keeps
    // the cover from growing fainter at first.
    for (Passage way(Time::Real, Duration * (1 - _fade)); way.GoesOn(); co_await NextFrame())
        Fade(std::max(_fade, EaseInOut(way)));
    // Sets the end value whatever the last frame reached, and also if there was no time to pass.
    Fade(1);
}

void CardRewardDisplay::Point(int number)
{
    // A click while the cards are still coming does count.
    if (!_isChoice || _phase == Phase::Going)
        return;
    _chosen = number;
    _okay->SetInteractable(true);
    Sound::Play("card_move");
    for (int i = 0; i < int(_shown.size()); ++i)
        _shown[std::size_t(i)]->SetOutlined(i == number, "UI/chosen");
}

void CardRewardDisplay::Fade(float shown)
{
    // Kept so that the next fading in can start from here.
    _fade = shown;
    _cover->SetAlpha(_opacity * shown);
    _title->SetAlpha(shown);
}

bool CardRewardDisplay::TryHandleBack()
{
    // If this happens while the cards are coming, it is remembered, and the waiting ends as soon
    // as it begins. A choice stays open.
    if (!_isChoice) // nothing is left to choose, so it confirms
        _isAnswered = true;
    return true;
}

// They hang in the air, side by side, in two rows if there are many.
void CardRewardDisplay::Update()
{
    constexpr float Widest = 5.7f, Gap = 0.18f, Middle = 0.12f, Raised = 0.2f; // units
    constexpr float Sway = 0.04f, Quickness = 0.4f;
    const int count = int(_shown.size());
    float size = _isChoice ? 2 : 1.5f;
    // Asked anew each time, as two rows change the size after the first use.
    const auto width = [&] { return WorldMapTileCard::Size.X * size + Gap; };
    const int rows = float(count) * width() > Widest + Gap ? 2 : 1;
    if (rows > 1)
        size = 1.15f;
    // Rounded up: seven cards in two rows make four and three. Without cards it is 0, hence the
    // maximum in the next line.
    const int inRow = (count + rows - 1) / rows;
    // Cards that would be wider than the room move closer together and overlap.
    const float step = std::min(width(), Widest / float(std::max(inRow, 1)));
    for (int i = 0; i < count; ++i)
    {
        // A last row that isn't full is centred by its own number: three cards lie at -1, 0 and 1
        // steps.
        const int row = i / inRow, here = std::min(inRow, count - row * inRow);
        // A lane of its own for each card keeps them from swaying in step.
        const float when = float(Time::Real.Now) * Quickness, lane = float(i) * 7.3f;
        const bool isRaised = i == _chosen || (_isChoice && _shown[std::size_t(i)]->IsOver());
        const Vec2 place = {(float(i % inRow) - float(here - 1) / 2) * step,
                            Middle + (rows > 1 ? 0.6f - 1.2f * float(row) : 0)};
        // The home stays still and carries the area for the pointer; swaying and rising go into
        // what is seen.
        const WorldMapTileCard::Slot home = {place, 0, size};
        WorldMapTileCard::Slot seen = home;
        seen.Place += Vec2{SignedNoise({when, lane}), SignedNoise({lane, when})} * Sway;
        if (isRaised)
            seen.Place.Y += i == _chosen ? Raised : Raised / 4;
        _shown[std::size_t(i)]->BelongTo(home, seen);
    }
}
