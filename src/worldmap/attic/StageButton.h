// A stage on the older map: who holds it, or the banner of its victory.
#pragma once

#include "worldmap/board/WorldMapStructure.h"

class TextMesh;
struct StageData;

class StageButton : public WorldMapStructure
{
public:
    void Init(const StageData& stage);
    const StageData& GetStageData() const { return *_stage; }
    Running RiseAndShine(); // it is new
    Running Vanish();

    static void Describe(Fields& field);

private:
    Routine Coroutine_Scale(float from, float to, float seconds);

    Ref<Sprite> _banner, _sigil; // given by the template, as the title
    Ref<TextMesh> _title;

    const StageData* _stage = nullptr;
};
