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

    // Its name, for all of them while one looks closely, else for the one that is pointed at.
    void SetTitleAlwaysVisible(bool isVisible);
    float TitleAlpha() const;

    static void Describe(Fields& field);

protected:
    void OnToggleHover(bool isOver) override;
    void OnDestroy() override;

private:
    void ShowTitle();
    Routine Coroutine_FadeTitle(float alpha);

    Ref<Sprite> _medal; // given by the template, as the title
    Ref<TextMesh> _title;

    const StageData* _stage = nullptr;
    int _index = -1;
    bool _isOpen = true, _isTitleAlwaysVisible = false;
    Running _fading;
};
