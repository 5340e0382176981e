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

    // Its number and name above it. The board knows whether there is room for them.
    Rect PlaceTitle(float size); // as large on the screen at every zoom; where it is on the board
    void ShowTitle(bool isShown);
    void SetTitleAlwaysVisible(bool isVisible) { _isTitleAlwaysVisible = isVisible; }
    bool IsTitleWanted() const { return IsOver() || _isTitleAlwaysVisible; } // room or not
    float TopOfTitle() const; // above the tower's foot, in units; 0 while it is hidden

    static void Describe(Fields& field);

protected:
    void OnDestroy() override;

private:
    Routine Coroutine_FadeTitle(float alpha);

    Ref<Sprite> _medal; // given by the template, as the title
    Ref<TextMesh> _title;

    const StageData* _stage = nullptr;
    int _index = -1;
    bool _isOpen = true, _isTitleAlwaysVisible = false, _isTitleShown = false;
    Running _fading;
};
