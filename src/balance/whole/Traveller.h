// A player on the map, of the campaign or of a run: takes what he has won, lays cards, and enters a
// stage.
#pragma once

#include "balance/whole/Guest.h"
#include "profile/world/WorldMapSession.h"

class WorldMapBoard;
class WorldMapTileCard;

class Traveller
{
public:
    explicit Traveller(Guest& guest);

    bool LayCards(); // all that have a place; false: that has led him into another scene
    bool LayCard();  // the next one; false: there is none that has a place
    void Enter(const WorldMapSession::PlacedStage& stage, bool takesRunes);
    void LeaveBattle(bool isWon); // over its results
    void Ascend();
    void LeaveForTitle();
    void BeginRun(); // from there, with a kit by lot

private:
    const WorldMapTileCard* NextCard() const;
    Vec2 BringIntoView(const WorldMapBoard& board, Vec2 place);
    void TakeRunes();
    void OpenParcels();
    void TakeCards();

    Guest& _guest;
    Hand& _hand;
};
