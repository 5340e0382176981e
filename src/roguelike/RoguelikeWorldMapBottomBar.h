// The strip below the map of a run: the lives that are left, how far the conqueror has come, and
// the gold with which the next battle begins.
#pragma once

#include "worldmap/bars/WorldMapBottomBar.h"

class TextMesh;
class UIProgressBar;

class RoguelikeWorldMapBottomBar : public WorldMapBottomBar
{
public:
    void ShowGold() override; // and all else

    static void Describe(Fields& field);

protected:
    void Start() override;
    int Gold() const override;
    std::string TellGold() const override;

private:
    // Given by the template
    Ref<TextMesh> _life, _sum;
    Ref<UIProgressBar> _conqueror;
    Ref<UITooltipObject> _conquerorWords;
};
