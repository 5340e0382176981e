// The tower of a stage, with a flag and with what was won there.
#pragma once

#include "profile/world/WorldMapSession.h"
#include "worldmap/board/WorldMapStructure.h"

class TextMesh;

class WorldMapButton : public WorldMapStructure
{
public:
    void Init(const WorldMapSession::PlacedStage& stage, Ref<Object> titles); // above all land

    const StageData& GetStageData() const { return *_stage; }
    int RoguelikeIndex() const { return _index; } // -1: of the campaign
    bool IsOpen() const { return _isOpen; }       // what is won in a run stays won

    // Above it, as large on the screen at every zoom: its number, or that and its name. The board
    // knows whether there is room, and tells it in each frame.
    enum class Title { None, Number, Whole };
    void PlaceTitle(float size);
    Rect BoundsOf(Title title) const; // on the board
    void ShowTitle(Title title);
    Title ShownTitle() const { return _shown; }
    void SetTitleAlwaysVisible(bool isVisible) { _isTitleAlwaysVisible = isVisible; }
    bool IsTitleWanted() const { return IsOver() || _isTitleAlwaysVisible; } // room or not
    float TopOfTitle() const;    // above the tower's foot, in units; 0 while it is hidden
    Rect Signs() const override; // its stars and its medal

    static void Describe(Fields& field);

protected:
    void OnDestroy() override;

private:
    Ref<Sprite> _medal; // given by the template, as the titles
    Ref<TextMesh> _number, _title;

    const StageData* _stage = nullptr;
    int _index = -1;
    bool _isOpen = true, _isTitleAlwaysVisible = false;
    Title _shown = Title::None;
};
