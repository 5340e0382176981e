// The hexagons of the world map: shows what the profile has decided, and tells which cell the
// player means.
#pragma once

#include "engine/core/Event.h"
#include "engine/math/Grid.h"
#include "profile/world/WorldMapSession.h"
#include "worldmap/board/WorldMapTile.h"

#include <optional>

class HitArea;
class Line;
class ParticleSystem;
class Sprite;
class WorldMapCamera;
class WorldMapFogOfWar;
class WorldMapStructure;
struct WorldMapBuildingData;

class WorldMapBoard : public Component
{
public:
    // Lays all of it at once; then the fog opens from the middle. Ended when all can be seen.
    Running Build(const WorldMapSession& session);
    // What a play has changed comes down on the board, or leaves it. An earlier one may still be on
    // its way.
    void Follow(const WorldMapSession::CardPlayed& change);

    WorldMapTile* At(Cell cell) const; // none: nothing lies there, nor beside it
    // A run may come to the same labyrinth again; then it is the later one's.
    WorldMapButton* ButtonOf(std::string_view stage) const;
    std::vector<WorldMapTileInfo> Land() const;
    WorldMapCamera& Eye() const { return *_camera; } // leads from the board to the interface, too

    // --------------------------------------------------------------------- while a card is lifted

    // The places that take it show so, and for land a brass line runs around all in reach.
    void Offer(const WorldMapCard& card);
    void EndOffer();
    bool IsOffering() const { return _offered.has_value(); }

    // With keys, to the next place in that direction; false: no place takes the card.
    bool AimOn(Vec2 direction);

    // The cell that the player means: while a card is lifted, one that takes it.
    std::optional<Cell> UnderPointer() const;

    // ---------------------------------------------------------------------------------- towers

    // The first click brings a tower into view, the second one chooses its stage.
    Event<WorldMapButton&> Focused, Chosen;
    bool IsOneClickEnough = false; // to choose it, while a lesson says so
    Event<WorldMapBuilding&> BuildingClicked;
    void Unfocus();
    bool IsChosenByNextClick(const WorldMapButton& tower) const
    {
        return IsOneClickEnough || _focused.Get() == &tower;
    }
    void HighlightButton(const WorldMapButton* button); // none: no longer

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;
    void LateUpdate() override;

private:
    WorldMapTile& Lay(Cell cell);
    void LayRimAround(Cell cell);
    void RemoveBareRim(Cell around);
    void RaiseTower(const WorldMapSession::PlacedStage& stage);
    void RaiseBuilding(WorldMapTile& tile, WorldMapBuildingType type);
    void ShowWhenChosenByKeys(WorldMapStructure& structure);
    void OnLandChanged();
    void ShowWhatBecomesOf(const std::vector<WorldMapTileInfo>& land);
    void Aim(std::optional<Cell> cell);
    void PreviewLand(Cell cell, WorldMapTileType type);
    void PointAt(std::optional<Cell> cell);
    void ShowPartners(const WorldMapTile& tile);
    void ShowTargets(const WorldMapBuildingData& building);
    void AimByKeys(Cell cell);
    void ShowOutline(const std::vector<Cell>& reach);
    void ShowTitles();
    void OnClick(WorldMapButton& button);
    void OnClick(WorldMapBuilding& building);
    void PickOut(WorldMapStructure& structure);
    void LetGo();
    void Strike(Cell cell);
    void ShowArrow();
    Routine Coroutine_OpenFog();
    Routine Coroutine_Land(Ref<WorldMapTile> tile, bool isTower);

    // Given by the template
    LandLooks _lands;
    Ref<WorldMapCamera> _camera;
    Ref<WorldMapFogOfWar> _fog;
    Ref<Object> _cells, _titles;
    Ref<Line> _outline;
    Ref<ParticleSystem> _dust, _shock;
    Ref<Sprite> _clasp, _arrow;
    Ref<HitArea> _grip; // above all that stands there

    Grid<Ref<WorldMapTile>> _tiles;
    std::vector<Ref<WorldMapButton>> _towers;
    std::vector<Ref<Line>> _outlines;
    Ref<WorldMapTile> _marked;             // what stands there was clicked
    Ref<WorldMapButton> _focused;          // if that is a tower
    Ref<HitArea> _gripped;                 // a part of it that stays below the hand
    Vec2 _grippedAt;                       // pixel
    Ref<const WorldMapButton> _pointedOut; // by an arrow
    std::optional<Cell> _pointedAt;
    std::vector<Ref<Sprite>> _clasps;
    std::vector<Ref<WorldMapTile>> _highlighted;

    struct Offered
    {
        WorldMapCard Card;
        std::vector<Cell> Places;
        std::optional<Cell> Aimed = {};
        std::optional<Cell> ByKeys = {}; // meant while the pointer rests
    };
    std::optional<Offered> _offered;
};
