// Holds the familiar until the player has broken it open with his clicks, in his very first battle.
// Screens hear of it as the achievement FreeFamiliar.
#pragma once

#include "battle/decorations/Decoration.h"

class Decoration_Cage : public Decoration
{
public:
    static void Describe(Fields& field);

    void Init(Tile* tile, DecorationData data) override;
    bool OnClick() override;
    bool IsTopPanelDisplayable() const override { return false; }
    void DoDestroy(); // once

protected:
    void Start() override;

private:
    void ShowHit();
    void Shake();
    Routine Coroutine_Flash();
    Routine Coroutine_Shake();

    int _clickCount = 8; // that it still bears
    bool _isDestroyed = false;
    Running _shakeCoroutine;
};
