/*
 * Carries out the rules of the world map: which cells a card may go to, what playing it changes,
 * and which cards may be thrown away. A session works directly on the UserProfile it refers to.
 * What differs between campaign and run goes through Here(), and the board queries build on each
 * other, from Land to Stages, FreeLand and PlacesFor. Play checks a card against PlacesFor,
 * changes the profile through Cast, Reclaim or Lay, removes the card, saves, and then tells the
 * listeners.
 */
#include "profile/world/WorldMapSession.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/world/BonusCard.h"
#include "data/world/WorldMapBuildingData.h"
#include "engine/core/Contains.h"
#include "engine/math/Looks.h"
#include "profile/Belongings.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "profile/world/WorldTerrainEffects.h"

#include <algorithm>
#include <set>

namespace
{
// Put with this cell takes a stage off the board again.
constexpr auto OffBoard = Cell{StageClearInfo::NotInstalled, StageClearInfo::NotInstalled};

// Finds places quickly, however much land there is.
class Places
{
public:
    explicit Places(const std::vector<WorldMapTileInfo>& land)
    {
        for (const WorldMapTileInfo& tile : land)
            Add(tile.GridPos());
    }
    // Lets a search test and mark a cell in one step, so that a cell met from several sides is
    // listed once.
    bool Add(Cell place) { return _all.insert(place).second; } // false: was there
    bool Contain(Cell place) const { return _all.contains(place); }

private:
    std::set<Cell> _all;
};

bool IsBuilding(const WorldMapTileItem& card) { return IsKnownKind(card.BuildingType); }

bool IsReclaim(const WorldMapCard& card)
{
    return card->SpellType == WorldMapSpellType::ReturnToHand;
}

// A copy with an identity of its own: Holds compares pointers, not contents.
WorldMapCard NewCard(const WorldMapTileItem& card)
{
    return std::make_shared<WorldMapTileItem>(card);
}
} // namespace

// ------------------------------------------------------------------------------- campaign and run

struct WorldMapSession::Kind
{
    // The implementations hold no data and get the profile with each call, so one constant object
    // of each serves all sessions.
    virtual ~Kind() = default;

    virtual void BeginVisit(UserProfile& profile) const = 0;
    virtual bool IsLandOwn() const = 0; // the player lays it and takes it back
    virtual std::vector<PlacedStage> Stages(const UserProfile& profile) const = 0;
    // That of a card. False: it is none of those that may be laid.
    virtual bool MayLay(const UserProfile& profile, std::string_view stageID) const = 0;
    // Also takes a stage off the board, when the place is OffBoard.
    virtual void Put(UserProfile& profile, std::string_view stageID, Cell place) const = 0;
    virtual void GainGems(UserProfile& profile, int gems) const = 0;
};

struct WorldMapSession::Campaign : Kind
{
    void BeginVisit(UserProfile& profile) const override
    {
        profile.World.EnsureAscensionBuildingUnlocks();
        // The pile is a mere number, so the cards are erased and their count is added: 2 in the
        // hand and 3 on the pile make 5.
        profile.World.ReclaimSpellCardStack +=
            static_cast<int>(std::erase_if(profile.Belongings().TileInventory, IsReclaim));
    }

    bool IsLandOwn() const override { return true; }

    std::vector<PlacedStage> Stages(const UserProfile& profile) const override
    {
        std::vector<PlacedStage> stages;
        for (const StageData& stage : DataManager::GetStageDatas())
        {
            if (!stage.Released)
                continue;
            const StageClearInfo* info = profile.Game.GetStageClearInfo(stage.UniqueID);
            // Place starts as cell 0, 0, the middle of the board. The first stage keeps that value
            // as long as it has no recorded place.
            PlacedStage placed{.Stage = &stage};
            if (info)
            {
                placed.Gems = info->Gem;
                placed.Runes = info->ClearRuneCount;
                placed.IsWon = info->Gem > 0;
            }
            // Laid stages take their recorded place. Others are left out, apart from the first one
            // while its card isn't in the hand.
            if (info && info->IsInstalled())
                placed.Place = {info->InstalledCol, info->InstalledRow};
            // The first one stands in the middle until the player has taken it into his hand.
            else if (stage.UniqueID != GameConstants::Stage_L1 ||
                     profile.IsStageCardInHand(stage.UniqueID))
                continue;
            stages.push_back(placed);
        }
        return stages;
    }

    bool MayLay(const UserProfile&, std::string_view stageID) const override
    {
        // Any stage with data will do, even one that lies on the board already; Put then
        // overwrites its place.
        return DataManager::GetStageData(stageID);
    }
    void Put(UserProfile& profile, std::string_view stageID, Cell place) const override
    {
        profile.Game.SetStageInstallInfo(stageID, place.Row, place.Column);
    }

    void GainGems(UserProfile& profile, int gems) const override
    {
        profile.Game.PermanentBonusGem += gems;
        // The balance is calculated anew after the bonus has grown, not raised by hand, so the
        // order of these two lines matters.
        profile.Campaign.Gems = profile.Game.CalcRemainGemCount();
    }
};

struct WorldMapSession::Run : Kind
{
    // The present stage is in the hand until it is laid. An older game may have laid it where no
    // land lies now.
    void BeginVisit(UserProfile& profile) const override
    {
        const RoguelikeStageInfo* present = profile.Stage.Run.CurrentStageInfo();
        // Nothing to hand out without a present stage, without its data, or once it is won.
        if (!present || !present->StageData() || present->IsCleared())
            return;
        if (IsLaid(*present) &&
            !profile.World.GetTileInfo(Cell{present->InstalledCol, present->InstalledRow}))
            Put(profile, present->StageUniqueID, OffBoard);
        // Asked a second time because the step above may just have taken the stage off the board.
        if (IsLaid(*present))
            return;
        auto& cards = profile.Belongings().TileInventory;
        const auto held =
            std::ranges::find(cards, present->StageUniqueID,
                              [](const WorldMapCard& card) { return card->StageUniqueID; });
        // The search for a held card keeps repeated visits from handing out the same stage twice.
        if (held == cards.end())
            cards.push_back(NewCard({.StageUniqueID = present->StageUniqueID,
                                     .IntValue = present->RuneCount,
                                     .IsHardMode = present->IsHardMode}));
        else
            (*held)->IsHardMode = present->IsHardMode; // which a save doesn't tell
    }

    bool IsLandOwn() const override { return false; }

    std::vector<PlacedStage> Stages(const UserProfile& profile) const override
    {
        std::vector<PlacedStage> stages;
        // Stages won earlier stay on the board, but only the present one can be open, and only
        // until it is cleared.
        for (const RoguelikeStageInfo& stage : profile.Stage.Run.StageInfos)
            if (stage.StageData() && IsLaid(stage))
                stages.push_back({.Stage = stage.StageData(),
                                  .Place = {stage.InstalledCol, stage.InstalledRow},
                                  .Index = stage.StageIndex,
                                  .Gems = stage.Gem,
                                  .IsWon = stage.IsCleared(),
                                  .IsOpen = IsPresent(profile, stage) && !stage.IsCleared()});
        return stages;
    }

    bool MayLay(const UserProfile& profile, std::string_view stageID) const override
    {
        const RoguelikeStageInfo* present = profile.Stage.Run.CurrentStageInfo();
        // Unlike in the campaign, a stage that is laid can't be laid again elsewhere.
        return present && present->StageData() && present->StageUniqueID == stageID &&
               !IsLaid(*present);
    }
    void Put(UserProfile& profile, std::string_view, Cell place) const override
    {
        // The ID is ignored, as only the present stage is ever laid in a run. There must be one:
        // MayLay and BeginVisit make sure of it before they lead here.
        RoguelikeStageInfo& present = *profile.Stage.Run.CurrentStageInfo();
        present.InstalledCol = place.Column;
        present.InstalledRow = place.Row;
    }

    void GainGems(UserProfile& profile, int gems) const override
    {
        profile.Stage.Run.Own.Gems += gems;
        profile.Stage.Run.BonusGems += gems;
    }

private:
    static bool IsLaid(const RoguelikeStageInfo& stage)
    {
        // Both coordinates must lie below the mark. Negative ones are ordinary places, since the
        // board reaches to both sides of 0.
        return stage.InstalledCol < OffBoard.Column && stage.InstalledRow < OffBoard.Row;
    }
    static bool IsPresent(const UserProfile& profile, const RoguelikeStageInfo& stage)
    {
        return &stage == profile.Stage.Run.CurrentStageInfo();
    }
};

WorldMapSession::WorldMapSession() : WorldMapSession(*UserProfile::Instance()) {}

const WorldMapSession::Kind& WorldMapSession::Here() const
{
    static const Campaign OfCampaign;
    static const Run OfRun;
    // Chosen anew at each call, so a session that outlives the start or end of a run answers for
    // the right one.
    return _profile.IsInRun() ? static_cast<const Kind&>(OfRun) : OfCampaign;
}

void WorldMapSession::BeginVisit()
{
    Here().BeginVisit(_profile);
    _profile.Save();
}

// ------------------------------------------------------------------------------------------ board

bool WorldMapSession::IsInWorld(Cell place)
{
    // Both ends belong to the world: column 16 is inside, 17 is not. That makes 33 columns and 27
    // rows.
    constexpr int Columns = 16, Rows = 13; // to each side of the middle
    return place.Column >= -Columns && place.Column <= Columns && place.Row >= -Rows &&
           place.Row <= Rows;
}

std::vector<WorldMapTileInfo> WorldMapSession::Land() const
{
    // Works on a copy: land of an unknown kind is hidden from the rules but stays in the profile.
    std::vector<WorldMapTileInfo> land = _profile.Belongings().TileInfos;
    std::erase_if(land, [](const WorldMapTileInfo& tile) { return !tile.IsLand(); });
    return land;
}

std::vector<WorldMapSession::PlacedStage> WorldMapSession::Stages() const
{
    std::vector<PlacedStage> stages = Here().Stages(_profile);
    const Places land(Land());
    // A stage whose land is missing or of an unknown kind is left out, so callers can rely on land
    // under each stage they get.
    std::erase_if(stages, [&](const PlacedStage& stage) { return !land.Contain(stage.Place); });
    return stages;
}

std::vector<Cell> WorldMapSession::Edge() const
{
    std::vector<Cell> edge;
    if (!Here().IsLandOwn())
        return edge;
    // Starting with the cells that are taken keeps new land from being offered on top of them. The
    // same set then drops a cell that borders on two tiles when it turns up the second time.
    Places known(_profile.Belongings().TileInfos); // also what isn't seen
    for (const WorldMapTileInfo& tile : Land())
        for (Cell step : UserWorldProfile::TileOffsets)
            if (const Cell place = tile.GridPos() + step; IsInWorld(place) && known.Add(place))
                edge.push_back(place);
    return edge;
}

std::vector<Cell> WorldMapSession::Reach() const
{
    // The sum of both steps is limited as well as each step, which cuts two corners off the 5 by 5
    // square. Column 2, row -1 is in reach (sum 1), column 2, row 1 is not (sum 3); 19 cells
    // remain, the stage's own among them.
    constexpr int Distance = 2;

    std::vector<Cell> reach;
    Places known({});
    for (const PlacedStage& stage : Stages())
        for (int row = -Distance; stage.IsWon && row <= Distance; ++row)
            for (int column = -Distance; column <= Distance; ++column)
                if (const Cell place = stage.Place + Cell{column, row};
                    std::abs(column + row) <= Distance && IsInWorld(place) && known.Add(place))
                    reach.push_back(place);
    return reach;
}

std::vector<Cell> WorldMapSession::FreeLand() const
{
    // Won or not, a laid stage takes its place. Stages are recorded apart from the tiles, so the
    // building field alone can't tell.
    Places taken({});
    for (const PlacedStage& stage : Stages())
        taken.Add(stage.Place);
    std::vector<Cell> free;
    for (const WorldMapTileInfo& tile : Land())
        if (tile.IsFree() && !taken.Contain(tile.GridPos()))
            free.push_back(tile.GridPos());
    return free;
}

// Land may be taken back as long as a won stage or a free place stays: without either, nothing
// could ever be laid again.
std::vector<Cell> WorldMapSession::ReclaimableLand() const
{
    // These are the cells that keep the game going. Stages that aren't won yet don't count.
    std::vector<Cell> hopes = FreeLand();
    for (const PlacedStage& stage : Stages())
        if (stage.IsWon)
            hopes.push_back(stage.Place);
    std::vector<Cell> places;
    // A tile may go if some hope lies elsewhere. With a single hope, that one tile stays and the
    // others may go; with two or more, each may. A tile with a building of an unknown kind is
    // neither free nor seen as built on, so it stays too.
    if (Here().IsLandOwn())
        for (const WorldMapTileInfo& tile : Land())
            if ((tile.IsFree() || tile.HasBuilding()) &&
                std::ranges::any_of(hopes, [&](Cell hope) { return hope != tile.GridPos(); }))
                places.push_back(tile.GridPos());
    return places;
}

// ------------------------------------------------------------------------------------------ cards

std::vector<WorldMapCard> WorldMapSession::Cards() const
{
    // The list is a copy, but its pointers lead to the very cards in the hand, so Play accepts
    // them.
    std::vector<WorldMapCard> cards = _profile.Belongings().TileInventory;
    const auto isOfNewerGame = [](auto kind) { return !IsKnownKind(kind) && !IsNoKind(kind); };
    // Cards that this game can't understand are hidden here, yet they remain in the inventory and
    // are saved with it.
    std::erase_if(cards, [=](const WorldMapCard& card) {
        return isOfNewerGame(card->TileType) || isOfNewerGame(card->BuildingType) ||
               isOfNewerGame(card->SpellType) ||
               (!card->StageUniqueID.empty() && !DataManager::GetStageData(card->StageUniqueID));
    });
    return cards;
}

bool WorldMapSession::Holds(const WorldMapCard& card) const
{
    // Compares pointers: a card with the same contents that isn't in the hand is refused, and so
    // is one that was played already.
    return card && Contains(_profile.Belongings().TileInventory, card);
}

bool WorldMapSession::NeedsPlace(const WorldMapCard& card)
{
    const WorldMapSpellData* spell = DataManager::GetWorldMapSpellData(card->SpellType);
    // Cards without spell data, such as land, need a place; a spell needs none only if its target
    // type says so.
    return !spell || spell->TargetType != WorldMapSpellTargetType::None;
}

std::vector<Cell> WorldMapSession::PlacesFor(const WorldMapCard& card) const
{
    std::vector<Cell> places;
    if (card->IsTile())
    {
        // Land must touch other land and lie near a won stage, so the edge is cut down to the
        // reach. In a run the edge is empty, and so is the result.
        if (DataManager::GetWorldMapTileData(card->TileType))
            places = Edge();
        const std::vector<Cell> reach = Reach();
        std::erase_if(places, [&](Cell place) { return !Contains(reach, place); });
    }
    else if (IsBuilding(*card))
    {
        const auto* building = DataManager::GetWorldMapBuildingData(card->BuildingType);
        // Without building data, the list stays empty, and the filter below never gets to use the
        // null pointer.
        if (building && Here().IsLandOwn())
            places = FreeLand();
        // Where no tower stands, the last free place is kept for one.
        if (places.size() == 1 && Stages().empty())
            places.clear();
        // GetTileInfo is used without a check because these cells come from FreeLand, where a tile
        // lies.
        std::erase_if(places, [&](Cell place) {
            return !building->CheckAllowedTiles(_profile.World.GetTileInfo(place)->TileType);
        });
    }
    else if (!card->StageUniqueID.empty())
    {
        // MayLay decides whether the stage may be laid at all, FreeLand where.
        if (Here().MayLay(_profile, card->StageUniqueID))
            places = FreeLand();
    }
    else if (IsReclaim(card))
        places = ReclaimableLand();
    // Empty also for spells that need no place; Play doesn't ask for those.
    return places;
}

std::optional<Cell> WorldMapSession::BestPlaceFor(const WorldMapCard& land) const
{
    std::optional<Cell> best;
    // Pairs compare their first part first, so one neighbour of the same kind (true, 1) beats five
    // of other kinds (false, 5). The number decides only between equals.
    std::pair<bool, int> most; // whether its like lies beside it, and how much land does
    for (Cell place : PlacesFor(land))
    {
        std::pair<bool, int> here;
        for (Cell step : UserWorldProfile::TileOffsets)
            if (const WorldMapTileInfo* tile = _profile.World.GetTileInfo(place + step))
            {
                here.first |= tile->TileType == land->TileType;
                ++here.second;
            }
        // Strictly greater, so the earlier place wins a tie. If PlacesFor offers nothing, the
        // result is none.
        if (here > most)
        {
            most = here;
            best = place;
        }
    }
    return best;
}

std::optional<WorldMapSession::CardPlayed> WorldMapSession::Play(const WorldMapCard& card,
                                                                 Cell place)
{
    // Holds comes first because it also turns away null, which NeedsPlace would dereference.
    if (!Holds(card) || (NeedsPlace(card) && !Contains(PlacesFor(card), place)))
        return std::nullopt;
    CardPlayed played{.Card = *card, .Place = place};
    if (!NeedsPlace(card))
    {
        // A refused spell has changed nothing, so the card stays in the hand and nothing is saved.
        if (!Cast(played))
            return std::nullopt;
    }
    else if (IsReclaim(card))
        Reclaim(played);
    else
        Lay(played);
    // Reclaim has put its gained cards into the same list by now. Erasing by pointer takes out the
    // played card alone, even if an equal one has come in.
    std::erase(_profile.Belongings().TileInventory, card);
    _profile.Save();
    // Raised last, so that listeners find the card gone and the profile saved.
    ProfileLinks::CardPlayed.Raise(played.IsLandGone);
    return played;
}

void WorldMapSession::Lay(CardPlayed& played)
{
    const WorldMapTileItem& card = played.Card;
    auto& land = _profile.Belongings().TileInfos;
    if (card.IsTile())
    {
        // The last picture is kept for the map's own use.
        const auto& pictures = DataManager::GetWorldMapTileData(card.TileType)->Textures;
        // Of 5 pictures, 4 are open to chance. The lower bound of 1 keeps the count valid for a
        // list of one picture or none.
        const int count = std::max(1, static_cast<int>(pictures.size()) - 1);
        // Row comes before column here, while a Cell is built from column, then row.
        played.NewLand = {card.TileType, played.Place.Row, played.Place.Column,
                          Looks::Random().Next(count)};
        land.push_back(*played.NewLand);
        // Asked after the tile has been added, since Calculate gets nothing but the profile. The
        // page comes up when land takes effect and effects aren't unlocked yet.
        if (!WorldTerrainEffects::EffectsUnlocked(_profile) &&
            !WorldTerrainEffects::Calculate(_profile).Sources.empty())
            Teach(played, StandaloneTutorialType::TerrainGroups);
    }
    else if (IsBuilding(card))
    {
        // The tile is sure to be found: Play has checked the place against PlacesFor, which takes
        // it from the land.
        std::ranges::find(land, played.Place, &WorldMapTileInfo::GridPos)->Building =
            card.BuildingType;
        // Has to follow the change of buildings, as in Reclaim.
        _profile.World.UpdateWorldStats();
        played.NewBuilding = card.BuildingType;
    }
    else
    {
        Here().Put(_profile, card.StageUniqueID, played.Place);
        played.NewStage = DataManager::GetStageData(card.StageUniqueID);
    }
}

// Whatever stands there comes back into the hand, and then the land itself.
void WorldMapSession::Reclaim(CardPlayed& played)
{
    // A copy, because the tile is erased below while its kind and building are still needed for
    // the new cards.
    const WorldMapTileInfo tile = *_profile.World.GetTileInfo(played.Place);
    if (tile.HasBuilding())
    {
        played.IsBuildingGone = true;
        played.Gained.push_back(NewCard({.BuildingType = tile.Building}));
    }
    // Must run before the land is erased, for Stages leaves out what has no land under it. The
    // list is a copy, so Put can change the records during the loop.
    for (const PlacedStage& stage : Stages())
        if (stage.Place == played.Place)
        {
            Here().Put(_profile, stage.Stage->UniqueID, OffBoard);
            played.IsStageGone = true;
            played.Gained.push_back(NewCard({.StageUniqueID = stage.Stage->UniqueID}));
        }
    std::erase_if(_profile.Belongings().TileInfos,
                  [&](const WorldMapTileInfo& each) { return each.GridPos() == played.Place; });
    // The building has gone with its land, so the stats are brought up to date only now.
    _profile.World.UpdateWorldStats();
    played.IsLandGone = true;
    played.Gained.push_back(NewCard({.TileType = tile.TileType}));
    // Added in the order in which they were gained: building, stage, land.
    auto& cards = _profile.Belongings().TileInventory;
    cards.insert(cards.end(), played.Gained.begin(), played.Gained.end());
}

// What a page tells is his from now on, whether he reads it now or in the encyclopedia.
void WorldMapSession::Teach(CardPlayed& played, StandaloneTutorialType page)
{
    // Marked in the profile and noted in the result together; Play saves afterwards.
    _profile.Game.SetStandaloneTutorialState(page);
    played.Page = page;
}

// A memoir brings five. Gem cards bring what their kind does, unless they were given for more.
int WorldMapSession::GemsOf(const WorldMapTileItem& card)
{
    constexpr int GemsOfMemoir = 5;
    const WorldMapSpellData* spell = DataManager::GetWorldMapSpellData(card.SpellType);
    // A gem card of 5 whose kind brings 3 gives 5; one with no value of its own gives 3. Other
    // cards, and gem cards without spell data, give 0.
    return card.SpellType == WorldMapSpellType::Story ? GemsOfMemoir
           : card.SpellType == WorldMapSpellType::Gem && spell
               ? std::max(spell->IntValue, card.IntValue)
               : 0;
}

bool WorldMapSession::Cast(CardPlayed& played)
{
    const WorldMapTileItem& card = played.Card;
    const std::string& text = card.StringValue;
    switch (card.SpellType)
    {
    case WorldMapSpellType::Story:
        // The card's number counts on from ShopGold: 0 is that page itself, 2 the second after it.
        // The pages must therefore keep their order in the enum.
        Teach(played, static_cast<StandaloneTutorialType>(
                          static_cast<int>(StandaloneTutorialType::ShopGold) + card.IntValue));
        // A memoir goes on to pay its gems; GemsOf tells the two kinds apart.
        [[fallthrough]];
    case WorldMapSpellType::Gem:
        Here().GainGems(_profile, GemsOf(card));
        return true;

    case WorldMapSpellType::Unlock: // others than heroes were unlocked when the card was bought
        // Text that names no hero changes nothing here, but the card is still used up.
        if (const auto hero = FindValue<UnitType>(text); hero && text.starts_with("Heroic_"))
        {
            if (!Contains(_profile.Stage.UnlockedHeroUnits, *hero))
                _profile.Stage.UnlockHero(*hero);
            // Set for a hero who was unlocked before as well, so the result names him either way.
            played.NewHero = *hero;
        }
        return true;

    case WorldMapSpellType::BonusGold:
        return TakeBonus(card);

    default:
        // False makes Play refuse, and the card is kept.
        return false;
    }
}

bool WorldMapSession::TakeBonus(const WorldMapTileItem& card)
{
    using enum BonusCard::Kind;
    const std::optional<BonusCard> bonus = BonusCard::Of(card);
    // Left before anything is changed, so Play can refuse the card without undoing a step.
    if (!bonus)
        return false;
    UserGameProfile& game = _profile.Game;
    // Gold, reloads and free traps pile up in the game profile, traps counted by name. Whatever
    // else a bonus brings is added to the shop gold of the present belongings.
    if (bonus->Brings == Gold)
        game.AccumulatedBonusGold += bonus->Amount;
    else if (bonus->Brings == Reload)
        game.AccumulatedReloadStacks += bonus->Amount;
    else if (bonus->Brings == FreeTrap)
        game.AccumulatedFreeTrapPlacements[NameOf(bonus->Trap)] += bonus->Amount;
    else
        _profile.Belongings().ShopGold += bonus->Amount;
    return true;
}

bool WorldMapSession::MayThrowAway(const WorldMapCard& card) const
{
    if (!card->StageUniqueID.empty())
        return false;
    // Each stage in the hand needs a free place. With 2 stages and 3 places the card may go; with
    // 2 places it may go only if another card, or the pile, can bring land.
    if (card->IsTile() || IsReclaim(card))
        return std::ssize(FreeLand()) > StagesInHand() || CanFreeLand(card);
    if (IsBuilding(*card))
        return card->BuildingType != WorldMapBuildingType::Library &&
               card->BuildingType != WorldMapBuildingType::Shop;
    // Other spells, such as memoirs and unlocks, have to be played.
    return card->SpellType == WorldMapSpellType::Gem ||
           card->SpellType == WorldMapSpellType::BonusGold;
}

bool WorldMapSession::ThrowAway(const WorldMapCard& card)
{
    // As in Play, Holds goes first and turns away null before the card is looked into.
    if (!Holds(card) || !MayThrowAway(card))
        return false;
    std::erase(_profile.Belongings().TileInventory, card);
    _profile.Save();
    return true;
}

void WorldMapSession::Gain(const std::vector<WorldMapCard>& cards)
{
    for (const WorldMapCard& card : cards)
        if (IsReclaim(card))
            ++_profile.World.ReclaimSpellCardStack;
        else
            _profile.Belongings().TileInventory.push_back(card);
    _profile.Save();
}

bool WorldMapSession::TakeBought(const WorldMapCard& card)
{
    const int gems = GemsOf(*card);
    // In the campaign, and for cards without gems, the card goes the usual way through Gain, which
    // also saves.
    if (gems < 1 || !_profile.IsInRun())
    {
        Gain({card});
        return true;
    }
    Here().GainGems(_profile, gems);
    _profile.Save();
    return false;
}

int WorldMapSession::ReclaimCards() const
{
    // In a run the pile reads as empty, whatever the profile holds, because the land can't be
    // taken back there.
    return Here().IsLandOwn() ? _profile.World.ReclaimSpellCardStack : 0;
}

WorldMapCard WorldMapSession::DrawReclaimCard()
{
    // Asks ReclaimCards rather than the number itself, so a run draws nothing.
    if (ReclaimCards() < 1)
        return nullptr;
    // Pile and hand change before the one save, so no card is lost or doubled. If it isn't played,
    // BeginVisit puts it back.
    --_profile.World.ReclaimSpellCardStack;
    const WorldMapCard card = NewCard({.SpellType = WorldMapSpellType::ReturnToHand});
    _profile.Belongings().TileInventory.push_back(card);
    _profile.Save();
    return card;
}

// ----------------------------------------------------------------------------------------- battle

int WorldMapSession::StagesInHand() const
{
    return static_cast<int>(std::ranges::count_if(Cards(), [this](const WorldMapCard& card) {
        // Stage cards that may not be laid now don't count, or they would hold up the player for
        // nothing.
        return !card->StageUniqueID.empty() && Here().MayLay(_profile, card->StageUniqueID);
    }));
}

bool WorldMapSession::CanFreeLand(const WorldMapCard& without) const
{
    // A reclaim card helps only where some land may be taken back, whether it comes from the pile
    // or from the hand.
    const bool canReclaim = !ReclaimableLand().empty();
    return (canReclaim && ReclaimCards() > 0) ||
           std::ranges::any_of(Cards(), [&](const WorldMapCard& card) {
               // With the default null, no card is left out. A land card counts only if it has a
               // place to go right now.
               return card != without &&
                      (IsReclaim(card) ? canReclaim : card->IsTile() && !PlacesFor(card).empty());
           });
}

bool WorldMapSession::MustLayStages() const
{
    // One stage in the hand and no free land still holds the player back if a card could make
    // room; if nothing can, he may go on.
    return StagesInHand() > 0 && (!FreeLand().empty() || CanFreeLand());
}
