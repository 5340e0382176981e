/*
 * Steers the player between title, map and battle with clicks and short scripts. Two answers are
 * left with the guest, for the boxes that offer parcels and cards. On the map, cards are laid one
 * by one, and the guest attends to what follows each, until none can be laid or the scene has
 * changed. Places and stages are dragged into view before they are clicked. Rewards are chosen by
 * the run's seed, runes and kits by the guest's taste.
 */
#include "balance/whole/Traveller.h"

#include "balance/Campaign.h"
#include "balance/RunChoices.h"
#include "engine/core/Format.h"
#include "engine/render/Camera.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/framework/widgets/UIRow.h"
#include "worldmap/board/HexGrid.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapButton.h"
#include "worldmap/board/WorldMapTile.h"
#include "worldmap/cards/WorldMapTileCard.h"

#include <algorithm>

static constexpr Vec2 MiddleOfMap = {320, 210}; // between bars and cards, in pixels

Traveller::Traveller(Guest& guest) : _guest(guest), _hand(guest.TheHand)
{
    // Both answers hold the address of this object, so it must stay alive and in its place as long
    // as the guest may call them.
    guest.Prompt("RoguelikeRewardBox", [this] { OpenParcels(); });
    guest.Prompt("Rewards/Cards", [this] { TakeCards(); });
}

// ------------------------------------------------------------------------------ what he is offered

// Who comes back to a question answers it as he would have before.
static Random TasteInRun() { return Random(UserProfile::Instance()->Stage.Run.Seed); }

void Traveller::OpenParcels()
{
    _hand.Wait(0.7);
    const RoguelikeRewards rewards(*UserProfile::Instance());
    const auto parcels = rewards.Parcels();
    // One call takes one step: it answers the first parcel that is still open, or leaves the box
    // if there is none.
    const auto open = std::ranges::find_if(
        parcels, [&](RoguelikeRewards::CheckType parcel) { return rewards.IsOpen(parcel); });
    if (open == parcels.end())
        _hand.Click("RoguelikeRewardBox/Contents/Done");
    else
    {
        // A fresh Random for each question makes the answer depend on the seed and the options,
        // not on how many questions came before.
        Random taste = TasteInRun();
        _hand.Click(
            *_guest.All<UIRow>("RoguelikeRewardBox/Contents/Offer/List")
                 .at(static_cast<std::size_t>(RunChoices::Choose(rewards.Options(*open), taste))));
    }
    _hand.Wait(0.5);
}

void Traveller::TakeCards()
{
    _hand.Wait(0.3);
    // A card is chosen only if the button is there but can't be clicked yet. The chosen index fits
    // the widgets because cards is filled in their order.
    if (_guest.Shows("Rewards/Okay") && !_hand.Click("Rewards/Okay"))
    {
        const auto shown = _guest.All<WorldMapTileCard>("Rewards/Cards");
        std::vector<WorldMapCard> cards;
        for (const WorldMapTileCard* card : shown)
            cards.push_back(card->Item());
        Random taste = TasteInRun();
        _hand.Click(*shown.at(static_cast<std::size_t>(RunChoices::Choose(cards, taste))));
    }
    _hand.Wait(0.5);
}

// ------------------------------------------------------------------------------------------- cards

bool Traveller::LayCards()
{
    // Laying a card can lead to another scene, so the name is compared before each further card.
    // True means that he is still here and has no card left that can be laid.
    const std::string scene = _guest.World().SceneName();
    if (_hand.Click("Buttons/LayAll") && !_guest.AttendAll())
        return false;
    while (_guest.World().SceneName() == scene && LayCard())
        ;
    return _guest.World().SceneName() == scene;
}

bool Traveller::LayCard()
{
    const WorldMapTileCard* card = NextCard();
    if (!card)
        return false;
    const WorldMapCard item = card->Item();
    const auto place = SamplePlayer::PlaceFor(WorldMapSession(), item);
    const std::size_t before = WorldMapSession().Cards().size();
    _hand.Click(*card);
    _hand.Wait(0.2);
    _hand.ClickAt(
        place ? BringIntoView(_hand.The<WorldMapBoard>("Map/Board"), HexGrid::PlaceOf(*place))
              : MiddleOfMap);
    _hand.Wait(0.8);
    // If the hand is as large as before, the card wasn't laid, and LayCards would try the same one
    // forever. When the guest couldn't attend to everything, this says nothing and isn't checked.
    if (_guest.AttendAll() && WorldMapSession().Cards().size() == before)
        throw std::runtime_error(Format("a card can't be laid: {0}{1}{2}{3}", item->StageUniqueID,
                                        item->TileType, item->BuildingType, item->SpellType));
    return true;
}

const WorldMapTileCard* Traveller::NextCard() const
{
    // Cards that need a place but find none are passed over, so they may stay in the hand.
    const WorldMapSession map;
    for (const auto* card : _guest.All<WorldMapTileCard>("Map/Hand/Cards"))
        if (!WorldMapSession::NeedsPlace(card->Item()) || SamplePlayer::PlaceFor(map, card->Item()))
            return card;
    return nullptr;
}

// Drags the map until a place on it is free of bars and cards. Answers where that is.
Vec2 Traveller::BringIntoView(const WorldMapBoard& board, Vec2 place)
{
    constexpr Vec2 Free = {200, 60}; // pixels from the middle
    constexpr int Most = 10;
    // Measured anew at each call, as every drag moves the camera.
    const auto away = [&] {
        return Camera::Showing(board.GetObject())->WorldToScreen(place) - MiddleOfMap;
    };
    for (int drags = 0; drags < Most; ++drags)
    {
        if (std::abs(away().X) < Free.X && std::abs(away().Y) < Free.Y)
            break;
        // One drag covers at most 200 by 60 pixels, evenly around the middle, so both ends stay
        // clear of bars and cards. For a place 500 to the right it goes from x 420 to 220. If the
        // map follows, 300 remain, then 100, which is near enough.
        const Vec2 half = {std::clamp(away().X, -Free.X, Free.X) / 2,
                           std::clamp(away().Y, -Free.Y, Free.Y) / 2};
        const Vec2 from = MiddleOfMap + half, to = MiddleOfMap - half;
        _hand.Play(
            Format("drag {0:0} {1:0} to {2:0} {3:0}\nwait 0.3\n", from.X, from.Y, to.X, to.Y));
    }
    return MiddleOfMap + away();
}

// ----------------------------------------------------------------------------------- where he goes

void Traveller::Enter(const WorldMapSession::PlacedStage& stage, bool takesRunes)
{
    constexpr int Most = 5; // clicks: the first one brings it into view
    const auto& board = _hand.The<WorldMapBoard>("Map/Board");
    // Stops as soon as the window shows, so that no further click lands on the map behind it.
    for (int clicks = 0; clicks < Most && !_guest.Shows("StageWindow"); ++clicks)
    {
        BringIntoView(board, HexGrid::PlaceOf(stage.Place));
        _hand.Click(*board.At(stage.Place)->Button());
        _hand.Wait(1);
    }
    _hand.Play("wait for StageWindow\nwait 1\n");
    if (takesRunes)
        TakeRunes();
    _hand.Play("click StageWindow/Contents/Start\n"
               "wait for scene GamePlay\n");
}

void Traveller::TakeRunes()
{
    const std::string window = "RuneSelectionWindow";
    if (!_guest.Open("StageWindow/Contents/ChooseRunes", window))
        return; // there are none yet
    // Each rune is drawn for by itself, so he may take none, some or all of them.
    for (DifficultyType rune : Campaign::MildRunes)
        if (_guest.Taste.Next(2) > 0)
            _hand.Click(window + "/Contents/Board/" + std::string(NameOf(rune)));
    _guest.Close();
}

void Traveller::LeaveBattle(bool isWon)
{
    constexpr int Patience = 100; // seconds
    const auto isThere = [this] { return _guest.World().SceneName() == "GamePlay"; };
    for (int i = 0; i < Patience && isThere(); ++i)
    {
        // A message is answered before the results are touched. If the button that ends them can't
        // be clicked yet, he tries to skip ahead and looks again in the next round.
        if (_guest.Shows("MessageBoxWithIcon") || _guest.Shows("MessageBox"))
            _guest.Attend();
        else if (!_hand.Click(isWon ? "Victory/Done" : "Defeat/Bottom/Done"))
            _hand.Click("Victory/Skip");
        _hand.Wait(1);
    }
    if (isThere())
        throw std::runtime_error("the results can't be left");
}

void Traveller::Ascend()
{
    // The door must be seen before its going is awaited, or the last wait could be over before
    // loading has begun.
    _hand.Play("click Right/Buttons/Ascension\n"
               "wait 1\n"
               "click AscensionMenu/Contents/Action\n"
               "wait 1\n"
               "click Box/Left\n"
               "wait 2\n"
               "click Items/Trap1\n"
               "wait 0.3\n"
               "click Flyout/Choose\n"
               "wait 0.5\n"
               "click AscensionUpgradeWindow/Contents/Confirm\n"
               "wait 1\n"
               "click Box/Left\n"
               "wait for LoadingDoor\n"
               "wait until gone LoadingDoor\n");
}

void Traveller::LeaveForTitle()
{
    _hand.Play("press Escape\n"
               "wait for WorldMapSystemMenu\n"
               "wait 0.6\n"
               "click WorldMapSystemMenu/Contents/Buttons/Quit\n"
               "wait for scene Title\n");
}

void Traveller::BeginRun()
{
    _hand.Play("wait 1\n"
               "click Menu/NewGame\n"
               "wait 1\n"
               "click Run/Use\n"
               "wait 1\n");
    // The question comes only at times, so it is looked for and not waited for, which a fixed
    // script couldn't do.
    if (_guest.Shows("Box/Left")) // the old one is given up
        _hand.Play("click Box/Left\nwait 1\n");
    const auto kits = _guest.All<UIButton>("KitSelectionWindow/Contents/Kits");
    // Draws again until a click succeeds, so at least one kit must be open to him.
    while (!_hand.Click(*_guest.Taste.Item(kits))) // many are locked
        ;
    _hand.Play("wait for scene WorldMapRoguelike\n");
}
