// The world map as its rules see it: the land that lies there, the cards in the player's hand, and
// what comes of playing one. A play is decided, done and saved within one call; only then does
// anything move. A session keeps nothing, so make one wherever it is needed. It answers for the
// campaign or for the run, whichever is on, and nobody has to ask.
#pragma once

#include "data/types/StatTypes.h"
#include "profile/TutorialTypes.h"
#include "profile/world/WorldMapRecords.h"

#include <optional>

class UserProfile;
struct StageData;

class WorldMapSession
{
public:
    WorldMapSession(); // of the open slot
    explicit WorldMapSession(UserProfile& profile) : _profile(profile) {}

    // Puts in order what a visit should find: drawn reclaim cards are back on their pile, and a
    // stage of the run that was chosen and never laid is in the hand.
    void BeginVisit();

    // -------------------------------------------------------------------------- board
    struct PlacedStage
    {
        const StageData* Stage = nullptr;
        Cell Place = {};
        int Index = -1; // in the run, from 0
        int Gems = 0;
        int Runes = 0; // the most with which it was won; in a run they don't count
        bool IsWon = false;
        bool IsOpen = true; // may be entered now
    };
    std::vector<WorldMapTileInfo> Land() const;
    static bool IsInWorld(Cell place); // which has an end
    std::vector<PlacedStage> Stages() const;
    std::vector<Cell> Edge() const;  // the open cells around the land; a run has none
    std::vector<Cell> Reach() const; // around stages that are won: only there, land may be laid

    // -------------------------------------------------------------------------- cards
    std::vector<WorldMapCard> Cards() const;
    static bool NeedsPlace(const WorldMapCard& card);
    std::vector<Cell> PlacesFor(const WorldMapCard& card) const; // just those that Play accepts
    std::optional<Cell> BestPlaceFor(const WorldMapCard& land) const; // beside its like, if it can

    struct CardPlayed
    {
        WorldMapTileItem Card; // as it was
        Cell Place;
        std::optional<WorldMapTileInfo> NewLand = {};
        const StageData* NewStage = nullptr;
        WorldMapBuildingType NewBuilding = WorldMapBuildingType::Empty;
        bool IsLandGone = false, IsStageGone = false, IsBuildingGone = false;
        std::vector<WorldMapCard> Gained = {}; // they are in the hand already
        UnitType NewHero = NoUnit;
        std::optional<StandaloneTutorialType> Page = {}; // that the player should read now
    };
    std::optional<CardPlayed> Play(const WorldMapCard& card, Cell place = {}); // none: refused

    // Where free land is scarce, the last card that could bring some stays: without it, the world
    // might never grow again.
    bool MayThrowAway(const WorldMapCard& card) const;
    bool ThrowAway(const WorldMapCard& card); // false: it has to stay, or is gone already

    // What is won or bought belongs to the player before he sees it. Reclaim cards go to their
    // pile.
    void Gain(const std::vector<WorldMapCard>& cards);
    // In a run, nobody has to play what brings gems: then it is no card any more, and false.
    bool TakeBought(const WorldMapCard& card);
    int ReclaimCards() const;       // on the pile
    WorldMapCard DrawReclaimCard(); // none: the pile is empty

    static int GemsOf(const WorldMapTileItem& card); // that playing it brings

    // ------------------------------------------------------------------------- battle
    // Stages in the hand are laid before another one is entered, unless there is no way to do so.
    bool MustLayStages() const;

private:
    struct Kind; // what differs between campaign and run
    struct Campaign;
    struct Run;

    const Kind& Here() const;
    bool Holds(const WorldMapCard& card) const;
    std::vector<Cell> FreeLand() const; // that carries nothing
    std::vector<Cell> ReclaimableLand() const;
    int StagesInHand() const;
    bool CanFreeLand(const WorldMapCard& without = nullptr) const; // with the cards that he holds
    void Teach(CardPlayed& played, StandaloneTutorialType page);
    void Lay(CardPlayed& played);
    void Reclaim(CardPlayed& played);
    bool Cast(CardPlayed& played);
    bool TakeBonus(const WorldMapTileItem& card);

    UserProfile& _profile;
};
