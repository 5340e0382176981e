/*
 * Keeps the hexagons of the world map with what stands on them, and answers pointer and keys.
 * Build lays the land and towers of a session, and Follow repeats a played card on the board.
 * Between Offer and EndOffer, _offered turns the pointer into an aim with previews, and clicks on
 * towers and buildings do nothing here; otherwise Update shows what lies below the pointer and
 * OnClick picks structures out. All of these share the marks of the tiles, so one use has to take
 * its marks back before another sets its own.
 */
#include "worldmap/board/WorldMapBoard.h"

#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "data/world/WorldMapTileData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/particles/Line.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIPointer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "profile/world/WorldTerrainEffects.h"
#include "ui/framework/input/ControllerManager.h"
#include "worldmap/board/HexGrid.h"
#include "worldmap/board/RingOfPuffs.h"
#include "worldmap/board/WorldMapBuilding.h"
#include "worldmap/board/WorldMapButton.h"
#include "worldmap/board/WorldMapCamera.h"
#include "worldmap/board/WorldMapFogOfWar.h"

#include <span>

COMPONENT(WorldMapBoard, Component, _lands, _camera, _fog, _cells, _titles, _outline, _dust, _shock,
          _clasp, _arrow, _grip);

namespace
{
constexpr std::span Around = UserWorldProfile::TileOffsets;

// Land lies up to 16 columns and 13 rows from the middle, and has a rim.
constexpr Cell Middle = {17, 14};
} // namespace

void WorldMapBoard::Awake()
{
    // A tap that hits something is left to that thing; only one beside everything drops the
    // choice.
    _camera->Tapped.Add(this, [this](Vec2) {
        if (!UIPointer::Top())
            Unfocus();
    });
    // What lies below the hand now is none that was chosen.
    _camera->Moved.Add(this, [this] {
        LetGo();
        if (_camera->IsDragging())
            Unfocus();
    });
    // Columns run from -17 to 17 and rows from -14 to 14, so the grid is 35 by 29, and cell {0, 0}
    // is kept at {17, 14}.
    _tiles = Grid<Ref<WorldMapTile>>(2 * Middle.Column + 1, 2 * Middle.Row + 1);
}

// ------------------------------------------------------------------------------------- the cells

WorldMapTile* WorldMapBoard::At(Cell cell) const
{
    // Cells outside the grid and cells that were never laid both give null, so one may ask for any
    // neighbour.
    return _tiles.Contains(cell + Middle) ? _tiles[cell + Middle].Get() : nullptr;
}

WorldMapButton* WorldMapBoard::ButtonOf(std::string_view stage) const
{
    // Several towers can carry the same stage. The one with the highest index wins, so of 2 and 5
    // it is 5; without a match the result is null.
    WorldMapButton* latest = nullptr;
    for (const auto& tile : _tiles.Cells())
        if (WorldMapButton* button = tile ? tile->Button() : nullptr;
            button && button->GetStageData().UniqueID == stage &&
            (!latest || button->RoguelikeIndex() > latest->RoguelikeIndex()))
            latest = button;
    return latest;
}

std::vector<WorldMapTileInfo> WorldMapBoard::Land() const
{
    std::vector<WorldMapTileInfo> land;
    // The rim consists of tiles too, but empty ones, which don't count as land.
    for (const auto& tile : _tiles.Cells())
        if (tile && !tile->IsEmpty())
            land.push_back(tile->Land());
    return land;
}

WorldMapTile& WorldMapBoard::Lay(Cell cell)
{
    // Laying a cell twice gives back the tile that is there. The cell has to lie within the grid,
    // which isn't checked here.
    if (!At(cell))
        _tiles[cell + Middle] = Spawn<WorldMapTile>("WorldMapTile", *_cells, cell, _lands);
    return *At(cell);
}

void WorldMapBoard::LayRimAround(Cell cell)
{
    // At the edge of the grid the missing neighbours are passed over, as Lay relies on cells
    // within it.
    for (Cell step : Around)
        if (_tiles.Contains(cell + step + Middle))
            Lay(cell + step);
}

// Without land beside it, a cell is no rim any more.
void WorldMapBoard::RemoveBareRim(Cell around)
{
    const auto isLand = [this](Cell cell) { return At(cell) && !At(cell)->IsEmpty(); };
    const auto isBare = [&](Cell cell) {
        return At(cell) && !isLand(cell) &&
               std::none_of(Around.begin(), Around.end(),
                            [&](Cell step) { return isLand(cell + step); });
    };
    // The cell itself is tested too: once its land is gone it may be bare, or still be the rim of
    // other land. Bare cells are no land, so removing one doesn't change the answer for the next.
    if (isBare(around))
        At(around)->GetObject().Destroy();
    for (Cell step : Around)
        if (isBare(around + step))
            At(around + step)->GetObject().Destroy();
}

void WorldMapBoard::RaiseTower(const WorldMapSession::PlacedStage& stage)
{
    WorldMapTile* tile = At(stage.Place);
    if (!tile || tile->Structure())
        return; // a broken record: one place carries one thing
    auto& button = tile->Raise<WorldMapButton>("WorldMapButton", stage, _titles);
    ShowWhenChosenByKeys(button);
    button.Clicked.Set(this, [this, tower = Ref(&button)] { OnClick(*tower); });
    // Nothing takes a tower off this list when it goes; ShowTitles sweeps out the empty
    // references.
    _towers.push_back(&button);
}

// The player may have moved the view elsewhere.
void WorldMapBoard::ShowWhenChosenByKeys(WorldMapStructure& structure)
{
    // Only a choice by keys moves the view. A hover by the pointer leaves it where it is.
    structure.HoverBegan.Add(this, [this, one = Ref(&structure)] {
        if (ControllerManager::IsFocused(one.Get()))
            _camera->BringIntoView(one->Position());
    });
}

void WorldMapBoard::RaiseBuilding(WorldMapTile& tile, WorldMapBuildingType type)
{
    auto& building = tile.Raise<WorldMapBuilding>("WorldMapBuilding", type);
    ShowWhenChosenByKeys(building);
    building.Clicked.Set(this, [this, one = Ref(&building)] { OnClick(*one); });
}

// ------------------------------------------------------------------------------------- the visit

Running WorldMapBoard::Build(const WorldMapSession& session)
{
    for (const WorldMapTileInfo& info : session.Land())
    {
        // Of two records for one cell the first one stands. A tile found here can only be land, as
        // the rim isn't laid yet.
        if (!info.IsLand() || !_tiles.Contains(info.GridPos() + Middle) || At(info.GridPos()))
            continue; // a broken record
        WorldMapTile& tile = Lay(info.GridPos());
        tile.SetLand(info);
        if (info.HasBuilding())
            RaiseBuilding(tile, info.Building);
    }
    // Towers need their tiles, as RaiseTower passes over a stage without one. They also come after
    // the buildings, so a place that is built on gets no tower.
    for (const WorldMapSession::PlacedStage& stage : session.Stages())
        RaiseTower(stage);
    // The rim has to wait until all land is laid: an empty tile laid earlier would make the loop
    // above skip the land that belongs there. Land gives a copy, so laying tiles doesn't disturb
    // this loop.
    for (const WorldMapTileInfo& info : Land())
        LayRimAround(info.GridPos());
    OnLandChanged();
    _fog->SetAscension(UserProfile::Instance()->Game.AppliedAscensionCount());
    // The caller gets the routine and can wait until the fog has opened.
    return StartRoutine(Coroutine_OpenFog());
}

// Its neighbours make other land of it, and the view may go as far as it reaches.
void WorldMapBoard::OnLandChanged()
{
    constexpr float Margin = 0.4f; // units
    const std::vector<WorldMapTileInfo> land = Land();
    ShowWhatBecomesOf(land);
    Rect bounds;
    for (const WorldMapTileInfo& tile : land)
    {
        const Vec2 place = HexGrid::PlaceOf(tile.GridPos());
        bounds = bounds.Joined({place, place});
    }
    // The bounds hold only the middles of cells. A cell reaches 0.32 units to either side of its
    // middle, so a margin of 0.4 covers it and a little more.
    _camera->SetLand(bounds.Grown(Margin));
}

Routine WorldMapBoard::Coroutine_OpenFog()
{
    constexpr float SecondsOfRing = 0.08f;
    const Cell middle = HexGrid::CellAt(_camera->Position());
    // The fog opens in rings from the middle of the view: land 5 steps away waits 5 × 0.08 = 0.4
    // seconds.
    for (const WorldMapTileInfo& info : Land())
        _fog->Reveal(HexGrid::PlaceOf(info.GridPos()), 1,
                     SecondsOfRing * float(HexGrid::Distance(middle, info.GridPos())));
    co_await Until([this] { return !_fog->IsOpening(); });
}

// Changes only how tiles look and not what land they are, so a call with the true land takes a
// preview back.
void WorldMapBoard::ShowWhatBecomesOf(const std::vector<WorldMapTileInfo>& land)
{
    for (const auto& shown : WorldTerrainEffects::Calculate(land).DisplayTypes)
        if (WorldMapTile* tile = At(shown.GridPos))
            tile->SetDisplayTileType(shown.Type);
}

// What goes is cleared before anything new arrives, as RaiseTower passes over a tile that still
// carries something. The looks and the bounds follow once the land is settled.
void WorldMapBoard::Follow(const WorldMapSession::CardPlayed& change)
{
    WorldMapTile& tile = Lay(change.Place);
    const bool isBuilding = change.NewBuilding != WorldMapBuildingType::Empty;
    if (change.IsStageGone || change.IsBuildingGone)
        tile.ClearStructure();
    if (change.IsLandGone)
    {
        tile.SetLand({});
        RemoveBareRim(change.Place);
    }
    if (change.NewLand)
    {
        tile.SetLand(*change.NewLand);
        LayRimAround(change.Place);
    }
    if (change.NewStage)
        for (Cell step : Around) // a tower drives the fog away beyond its neighbours
            LayRimAround(change.Place + step);
    // The change only says that there is a new stage, so its record is looked up by place in a
    // fresh session.
    if (change.NewStage)
        for (const WorldMapSession::PlacedStage& stage : WorldMapSession().Stages())
            if (stage.Place == change.Place)
                RaiseTower(stage);
    if (isBuilding)
        RaiseBuilding(tile, change.NewBuilding);
    // Comes before the landing, so that the tile falls with the look that its neighbours give it.
    OnLandChanged();
    // What arrives has to fall before it strikes, while land that goes shakes its surroundings at
    // once.
    if (change.NewLand || change.NewStage || isBuilding)
        StartRoutine(Coroutine_Land(&tile, change.NewStage));
    else if (change.IsLandGone)
        Strike(change.Place);
}

// The blow, the sound and the fog wait for the end of the fall. The tile is held by a Ref because
// the routine goes on after Follow has returned.
Routine WorldMapBoard::Coroutine_Land(Ref<WorldMapTile> tile, bool isTower)
{
    constexpr float WidthOfTower = 2.2f, WidthOfLand = 1; // units of fog that are driven away
    co_await tile->Fall();
    Strike(tile->GridPos());
    Sound::Play(isTower ? "portal_install" : "ui_tileplacement");
    _fog->DriveAway(tile->Position(), isTower ? WidthOfTower : WidthOfLand);
}

// Dust flies, and a wave runs through the land.
void WorldMapBoard::Strike(Cell cell)
{
    constexpr int Reach = 5;
    constexpr float SecondsOfRing = 0.06f, Depth = 0.06f; // units, for the first ring
    const Vec2 place = HexGrid::PlaceOf(cell);
    EmitRing(*_dust, place, 0.26f, 11, [](Vec2) { return true; });
    _shock->Emit(1, place, {});
    // Farther rings move later and less: the first after 0.06 seconds by 0.06 units, the third
    // after 0.18 seconds by 0.02. Leaving out the struck cell also keeps the distance that divides
    // above 0.
    for (const auto& tile : _tiles.Cells())
        if (tile && tile->GridPos() != cell)
            if (const int way = HexGrid::Distance(cell, tile->GridPos()); way <= Reach)
                tile->Ripple(SecondsOfRing * float(way), Depth / float(way));
}

// ----------------------------------------------------------------------- while a card is lifted

void WorldMapBoard::Offer(const WorldMapCard& card)
{
    EndOffer();
    Unfocus();
    // Has to happen before the marks below are set. Otherwise the next PointAt would put its
    // highlighted tiles back to no mark and wipe out places of the offer.
    PointAt({});
    const WorldMapSession session;
    _offered = {card, session.PlacesFor(card)};
    // A place may have no tile yet and needs one to carry a mark. EndOffer removes those that are
    // still bare.
    for (Cell cell : _offered->Places)
        Lay(cell).SetMark(WorldMapTile::Mark::Open);
    if (card->IsTile())
    {
        // For a land card the fog opens over the session's reach, and the outline runs around the
        // same cells.
        const std::vector<Cell> reach = session.Reach();
        for (Cell cell : reach)
            _fog->Reveal(HexGrid::PlaceOf(cell));
        ShowOutline(reach);
    }
    else if (card->BuildingType != WorldMapBuildingType::Empty)
        for (const auto& tile : _tiles.Cells())
            if (tile && !Contains(_offered->Places, tile->GridPos()))
                tile->SetMark(WorldMapTile::Mark::Dimmed);
    constexpr Vec2 AboveCards = {0, 0.4f}; // units, from the middle of the screen
    const auto fromMiddle = [middle = _camera->FromInterface(AboveCards)](Cell cell) {
        return Distance(HexGrid::PlaceOf(cell), middle);
    };
    // Keys begin at the place nearest to a point a little above the middle of the screen. Without
    // any place there is nothing to dereference, ByKeys stays empty and AimOn answers false.
    if (!_offered->Places.empty())
        AimByKeys(*std::ranges::min_element(_offered->Places, {}, fromMiddle));
}

void WorldMapBoard::AimByKeys(Cell cell)
{
    _offered->ByKeys = cell;
    // The aim is noted in any case, but the view follows only while the pointer rests. Otherwise
    // the map would slide away below the hand.
    if (UIPointer::IsResting())
        _camera->BringIntoView(HexGrid::PlaceOf(cell));
}

// Upwards, cells lie half to the left and half to the right: row by row in turn, so that the way
// back is the same.
bool WorldMapBoard::AimOn(Vec2 direction)
{
    constexpr float Lean = 0.01f; // units
    if (!_offered || !_offered->ByKeys)
        return false;
    const Cell from = *_offered->ByKeys;
    // From an even row the start leans to the right, so upwards the cell half to the right is
    // nearer, 0.31 aside against 0.33. From the odd row above, the start leans left, and the way
    // down leads back to the first cell.
    const Vec2 start = HexGrid::PlaceOf(from) + Vec2{from.Row % 2 == 0 ? Lean : -Lean, 0};
    std::optional<Cell> next;
    float least = 0;
    for (Cell cell : _offered->Places)
    {
        const Vec2 way = HexGrid::PlaceOf(cell) - start;
        const float along = Dot(way, direction), aside = std::abs(Cross(way, direction));
        // What lies aside counts double. To the right, with a direction of length 1, the next cell
        // of the row costs about 0.64 and the one above it, half a cell on, about 0.32 + 2 × 0.39
        // = 1.1, so the aim stays in the row.
        const float detour = along + 2 * aside;
        // Cells behind or level are left out, with a limit of 0.02 so that the lean alone never
        // counts as a way ahead. So are cells more than twice as far aside as ahead.
        if (cell == from || along <= 2 * Lean || aside > 2 * along || (next && detour >= least))
            continue;
        next = cell;
        least = detour;
    }
    if (next)
        AimByKeys(*next);
    // True even when no place lies that way; false only means that there is no aim to move.
    return true;
}

void WorldMapBoard::EndOffer()
{
    if (!_offered)
        return;
    // Takes back the previews and the looks of the neighbours. It reads _offered, so it has to run
    // before the reset.
    Aim({});
    // Moved out because the tidying below needs the places after the offer is gone.
    const std::vector<Cell> places = std::move(_offered->Places);
    _offered.reset();
    for (const auto& tile : _tiles.Cells())
        if (tile)
            tile->SetMark(WorldMapTile::Mark::None);
    for (Cell cell : places) // some were laid for the offer alone
        RemoveBareRim(cell);
    ShowOutline({});
}

void WorldMapBoard::ShowOutline(const std::vector<Cell>& reach)
{
    const auto loops = HexGrid::Outline(reach);
    // Lines are copied only when there are more loops than ever before, and later just switched on
    // and off. A reach with one hole needs two, and an empty reach hides them all.
    while (_outlines.size() < loops.size())
        _outlines.push_back(Template::Copy(*_outline, GetObject()));
    for (std::size_t i = 0; i < _outlines.size(); ++i)
    {
        _outlines[i]->GetObject().SetActive(i < loops.size());
        if (i < loops.size())
            _outlines[i]->SetPoints(loops[i]);
    }
}

std::optional<Cell> WorldMapBoard::UnderPointer() const
{
    constexpr float Near = 0.42f; // units
    // While the pointer rests, the cell chosen by keys stands in for it.
    if (_offered && UIPointer::IsResting())
        return _offered->ByKeys;
    const std::optional<Vec2> pointer = _camera->Pointer();
    const HitArea* top = UIPointer::Top();
    if (!pointer || (top && !top->GetObject().IsBelow(GetObject())))
        return {}; // a card, a bar or a button lies there
    const Cell under = HexGrid::CellAt(*pointer);
    if (!_offered)
    {
        // A roof reaches over the land behind it.
        if (top)
        {
            const auto* tile = top->GetObject().GetInParents<WorldMapTile>();
            return tile ? std::optional(tile->GridPos()) : std::nullopt;
        }
        // The rim has tiles as well, but nothing to point at.
        return At(under) && !At(under)->IsEmpty() ? std::optional(under) : std::nullopt;
    }
    if (Contains(_offered->Places, under))
        return under;
    // A near miss still counts: over a closed cell, but 0.4 units from the middle of an open one,
    // the pointer aims at the open one. Among several the nearest wins.
    std::optional<Cell> nearest;
    float least = Near;
    for (Cell cell : _offered->Places)
        if (const float way = Distance(HexGrid::PlaceOf(cell), *pointer); way < least)
        {
            least = way;
            nearest = cell;
        }
    return nearest;
}

// Needs an offer. Update calls this again and again, so the previews are built anew only when the
// cell has changed.
void WorldMapBoard::Aim(std::optional<Cell> cell)
{
    using Mark = WorldMapTile::Mark;
    if (_offered->Aimed == cell)
        return;
    if (_offered->Aimed)
    {
        At(*_offered->Aimed)->SetMark(Mark::Open);
        At(*_offered->Aimed)->EndPreview();
    }
    _offered->Aimed = cell;
    // Takes back what PreviewLand has shown around the old aim, first the arrows and then the
    // looks, before a new preview begins.
    for (const auto& tile : _tiles.Cells())
        if (tile)
            tile->SetImproved(false);
    ShowWhatBecomesOf(Land());
    if (!cell)
        return;
    _offered->ByKeys = cell; // they go on from there

    const WorldMapTileItem& card = *_offered->Card;
    const bool takesBack = card.SpellType != WorldMapSpellType::Empty;
    At(*cell)->SetMark(takesBack ? Mark::Taken : Mark::Aimed);
    // What is no land, no known building and no spell is shown as a tower. A spell gets only its
    // mark, as it brings nothing that could be pictured.
    if (card.IsTile())
        PreviewLand(*cell, card.TileType);
    else if (const auto* building = DataManager::GetWorldMapBuildingData(card.BuildingType))
        At(*cell)->PreviewStructure(building->Textures.front());
    else if (!takesBack)
        At(*cell)->PreviewStructure("building_tower");
}

// What would become of its neighbours shows as well, with an arrow where they would do more.
void WorldMapBoard::PreviewLand(Cell cell, WorldMapTileType type)
{
    // The card's land is added to a copy, so the effects are worked out as if it lay there while
    // the tiles keep their true land. The record takes the row before the column, the other way
    // round than Cell.
    std::vector<WorldMapTileInfo> land = Land();
    land.push_back({type, cell.Row, cell.Column});
    for (const auto& shown : WorldTerrainEffects::Calculate(land).DisplayTypes)
        if (shown.GridPos == cell)
            At(cell)->PreviewLand(shown.Type);
        else if (At(shown.GridPos)->SetDisplayTileType(shown.Type))
            At(shown.GridPos)
                ->SetImproved(
                    DataManager::GetWorldMapTileData(shown.Type)->Interaction.has_value());
}

// ----------------------------------------------------------------------------------- at leisure

void WorldMapBoard::PointAt(std::optional<Cell> cell)
{
    if (_pointedAt == cell)
        return;
    _pointedAt = cell;
    for (const auto& clasp : _clasps)
        clasp->GetObject().Destroy();
    _clasps.clear();
    // The list is emptied while its marks are taken back. The tile that a click has picked out
    // keeps its mark, which is for Unfocus to remove.
    for (const auto& tile : std::exchange(_highlighted, {}))
        if (tile && tile != _marked)
            tile->SetMark(WorldMapTile::Mark::None);
    if (const WorldMapTile* tile = cell ? At(*cell) : nullptr)
    {
        ShowPartners(*tile);
        if (tile->Building())
            ShowTargets(tile->Building()->BuildingData());
    }
}

// Land that its neighbours have made what it is shows who they are: clasps hold them together.
void WorldMapBoard::ShowPartners(const WorldMapTile& tile)
{
    // Asks for the type that is displayed and not for the tile's own, as the interaction belongs
    // to what the neighbours have made of it. The partners below are compared by their own land.
    const auto* data = DataManager::GetWorldMapTileData(tile.DisplayTileType());
    if (!data || !data->Interaction)
        return;
    for (Cell step : Around)
    {
        const WorldMapTile* partner = At(tile.GridPos() + step);
        if (!partner || !Contains(data->Interaction->NeighborTiles,
                                  WorldMapTileData::GetTileGroupType(partner->Land().TileType)))
            continue;
        // The place of a step is also the way to that neighbour. Step {1, 0} gives {0.64, 0}, so
        // the clasp sits 0.32 units to the right, on the border between the two.
        const Vec2 way = HexGrid::PlaceOf(step);
        Sprite& clasp = *Template::Copy(*_clasp, GetObject());
        clasp.GetTransform().SetPosition(tile.Position() + way / 2);
        clasp.GetTransform().SetRotation(way.Angle());
        clasp.GetObject().SetActive(true);
        _clasps.push_back(&clasp);
    }
}

// The land to which a building sends somebody.
void WorldMapBoard::ShowTargets(const WorldMapBuildingData& building)
{
    for (const auto& sent : building.AdditionalUnits)
        for (const auto& tile : _tiles.Cells())
            if (tile && !tile->IsEmpty() && tile->Land().TileType == sent.TargetTile)
            {
                tile->SetMark(WorldMapTile::Mark::Open);
                // Noted so that PointAt can take the mark back.
                _highlighted.push_back(tile);
            }
}

// ------------------------------------------------------------------------------------ the towers

void WorldMapBoard::OnClick(WorldMapButton& button)
{
    if (_offered)
        return; // the click lays a card

    // Where none can be entered yet, the first click is told so.
    const bool isChosen = IsChosenByNextClick(button) || WorldMapSession().MustLayStages();
    // Has to come after isChosen is worked out, as it forgets the focused tower on which that
    // answer may depend.
    Unfocus();
    if (isChosen)
    {
        Sound::Play("Dart_hit_1");
        return Chosen.Raise(button);
    }
    _focused = &button;
    // Lays an area below the hand to catch the next click. The copy hangs below the button's
    // object, so a hit on it belongs to the tower. A choice by keys needs none.
    if (const auto hand = Input::PointerPosition(); hand && !UIPointer::IsResting())
    {
        _gripped = Template::Copy(*_grip, button.GetObject());
        _gripped->GetObject().SetActive(true);
        _grippedAt = *hand;
    }
    PickOut(button);
    Focused.Raise(button);
}

void WorldMapBoard::OnClick(WorldMapBuilding& building)
{
    if (_offered)
        return; // as above
    // A building has no second click: it is picked out and reported at once, and _focused stays
    // empty.
    Unfocus();
    PickOut(building);
    BuildingClicked.Raise(building);
}

void WorldMapBoard::PickOut(WorldMapStructure& structure)
{
    _marked = structure.GetObject().GetInParents<WorldMapTile>();
    _marked->SetMark(WorldMapTile::Mark::Aimed);
    Sound::Play("clunk");
    _camera->BringIntoView(structure.Position());
}

// Who clicks again without moving his hand means the same tower, wherever the view has glided: a
// part of it stays below the hand.
void WorldMapBoard::LateUpdate()
{
    constexpr float Still = 12; // pixels
    if (!_gripped)
        return;
    const auto hand = Input::PointerPosition();
    if (!hand || Distance(*hand, _grippedAt) > Still)
        return LetGo();
    const Vec2 place = _camera->PlaceAt(_grippedAt);
    // Measures 12 pixels in units of the map at the present zoom, so the area keeps its size on
    // the screen. If they make 0.1 units, its sides are 0.2 long.
    const float reach = Distance(place, _camera->PlaceAt(_grippedAt + Vec2{Still, 0}));
    _gripped->GetTransform().SetPosition(place);
    _gripped->SetArea(Rect::Around({}, Vec2{2, 2} * reach));
}

void WorldMapBoard::LetGo()
{
    if (_gripped)
        _gripped->GetObject().Destroy();
}

void WorldMapBoard::Unfocus()
{
    LetGo();
    if (_marked)
        _marked->SetMark(WorldMapTile::Mark::None);
    _marked = nullptr;
    _focused = nullptr;
}

// Only notes the tower, and Update moves the arrow there. Null takes the arrow away.
void WorldMapBoard::HighlightButton(const WorldMapButton* button) { _pointedOut = button; }

void WorldMapBoard::ShowArrow()
{
    constexpr float AboveTower = 0.78f, AboveTitle = 0.15f, Way = 0.04f; // units
    constexpr float Quickness = 6;                                       // radians a second
    _arrow->GetObject().SetActive(static_cast<bool>(_pointedOut));
    if (!_pointedOut)
        return;
    const float swing = Way * std::sin(static_cast<float>(Time::Real.Now) * Quickness);
    // A title that ends at 0.5 leaves the arrow at 0.78, while one that ends at 0.7 lifts it to
    // 0.85. The swing comes on top of either.
    const float height = std::max(AboveTower, _pointedOut->TopOfTitle() + AboveTitle) + swing;
    _arrow->GetTransform().SetPosition(_pointedOut->Position() + Vec2{0, height});
}

void WorldMapBoard::Update()
{
    if (_marked && ControllerManager::TopWindow())
        Unfocus();
    if (_offered)
        Aim(UnderPointer());
    // During an offer nothing is pointed at, so highlights don't mix with the marks of the places.
    PointAt(_offered ? std::nullopt : UnderPointer());
    ShowTitles();
    ShowArrow();
}

// Numbers stand where they cover nothing that one reads. Who looks closely has the names as well;
// else a name waits until its tower is pointed at.
void WorldMapBoard::ShowTitles()
{
    using Title = WorldMapButton::Title;
    constexpr float ZoomWithNumbers = 0.8f, ZoomWithNames = 1.1f;
    constexpr float Gap = 0.03f; // units on the screen between two titles
    const float zoom = _camera->CurrentScale();
    std::erase_if(_towers, [](const auto& tower) { return !tower; });
    std::vector<WorldMapButton*> towers;
    for (const auto& tower : _towers)
        towers.push_back(tower.Get());
    // Wanted titles come first, so that the others have to make way for them. The rest keep their
    // order, so the same ones give way each time.
    std::ranges::stable_partition(towers, &WorldMapButton::IsTitleWanted);

    // By stars and signs, and behind those by the title of each tower.
    constexpr float Far = 1000; // units
    std::vector<Rect> taken;
    for (const auto& tile : _tiles.Cells())
        if (tile && tile->Structure())
            taken.push_back(tile->Structure()->Signs());
    const std::size_t firstTitle = taken.size();
    // Behind the signs, each tower gets a rectangle of its own, parked far off where it is in
    // nobody's way until a title has found its place. After 4 signs, towers[2] owns taken[6].
    taken.resize(firstTitle + towers.size(), {{Far, Far}, {Far, Far}});
    std::vector<Title> titles(towers.size(), Title::None);
    // A title that doesn't fit changes nothing, so a number placed earlier stays when the whole
    // name finds no room. The tower's own rectangle is left out of the test, as a name would
    // otherwise collide with the number that it replaces. Wanted titles skip the test.
    const auto show = [&](std::size_t i, Title title, bool isWanted) {
        Rect& own = taken[firstTitle + i];
        const Rect place = towers[i]->BoundsOf(title);
        const auto isInTheWay = [&](const Rect& other) {
            return &other != &own && other.Meets(place);
        };
        if (!isWanted && std::ranges::any_of(taken, isInTheWay))
            return;
        // The gap is meant for the screen, so it shrinks on the map as one zooms in: at 1.5 it is
        // 0.02 units.
        own = place.Grown(Gap / zoom);
        titles[i] = title;
    };
    for (std::size_t i = 0; i < towers.size(); ++i)
    {
        // Scaled against the zoom, and set before show asks for the bounds of the title.
        towers[i]->PlaceTitle(1 / zoom);
        const bool isWanted = towers[i]->IsTitleWanted();
        if (isWanted || zoom > ZoomWithNumbers)
            show(i, isWanted ? Title::Whole : Title::Number, isWanted);
    }
    // Names get a second pass, after the numbers have their places, so no name costs another tower
    // its number. At a zoom of 1 there are numbers alone, at 1.2 also names where they fit.
    for (std::size_t i = 0; i < towers.size(); ++i)
    {
        if (zoom > ZoomWithNames)
            show(i, Title::Whole, false);
        towers[i]->ShowTitle(titles[i]);
    }
}
