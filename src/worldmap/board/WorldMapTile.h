// One cell of the world map: its land and what stands on it, or the open ground at the rim.
#pragma once

#include "engine/scene/Template.h"
#include "engine/sprites/SerializedSprite.h"
#include "profile/world/WorldMapRecords.h"

class Sprite;
class WorldMapBuilding;
class WorldMapButton;
class WorldMapStructure;

// What a kind of land looks like, beside the pictures of its record.
struct LandLook
{
    SerializedSprite Ground;
    float Height = 0;    // units above the others
    bool IsFlat = false; // what stands on it leaves room for its picture
    float Swing = 0;     // units that its picture goes up and down, as boats do

    static void Describe(Fields& field);
};
using LandLooks = OrderedMap<WorldMapTileType, LandLook>;

class WorldMapTile : public Component
{
public:
    void Init(Cell gridPos, const LandLooks& looks);

    Cell GridPos() const { return _land.GridPos(); }
    const WorldMapTileInfo& Land() const { return _land; }
    bool IsEmpty() const { return !_land.IsLand(); }
    void SetLand(const WorldMapTileInfo& land); // or none

    // Its neighbours may have made another kind of it.
    WorldMapTileType DisplayTileType() const { return _displayTileType; }
    bool SetDisplayTileType(WorldMapTileType type); // false: it has been that before

    WorldMapStructure* Structure() const { return _structure.Get(); }
    WorldMapButton* Button() const;
    WorldMapBuilding* Building() const;
    template <class T, class... Args> T& Raise(std::string_view name, Args&&... init)
    {
        ClearStructure();
        T& structure = *Spawn<T>(name, *_body, std::forward<Args>(init)...);
        SetStructure(structure);
        return structure;
    }
    void ClearStructure();

    // ------------------------------------------------------------------- while a card is lifted

    MEMBER_ENUM(Mark, None, Open, Aimed, Taken, Dimmed);
    void SetMark(Mark mark);
    // Shows what would lie or stand here.
    void PreviewLand(WorldMapTileType type) { Show(type, 0, false); }
    void PreviewStructure(std::string_view picture);
    void EndPreview() { ShowLand(); }
    void SetImproved(bool isImproved); // an arrow tells that it would be better land

    // -------------------------------------------------------------------------------- motion
    // What stands on it comes down, or else all of it. To be awaited: it ends when that hits.
    Routine Fall();
    void Ripple(float delay, float depth); // seconds, units

    static void Describe(Fields& field);

protected:
    void Update() override;

private:
    void SetStructure(WorldMapStructure& structure);
    void ShowLand() { Show(_displayTileType, _land.VisualIndex, bool(_structure)); }
    void Show(WorldMapTileType type, int visualIndex, bool isBuiltUpon);
    void PlaceBody(float above);
    Routine Coroutine_Settle(Ref<Object> part);
    Routine Coroutine_Ripple(float delay, float depth);

    Ref<Object> _body; // moves; all below is given by the template
    Ref<Sprite> _ground, _picture, _frame, _planned, _arrow;

    const LandLooks* _looks = nullptr;
    WorldMapTileInfo _land;
    WorldMapTileType _displayTileType = WorldMapTileType::Empty;
    Ref<WorldMapStructure> _structure;
    float _height = 0, _swing = 0;
    bool _isDimmed = false;
    Running _moving;
};
