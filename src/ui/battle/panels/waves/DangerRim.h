// The edge of the screen flashes when a life is lost, wherever that happens, and glows at the last
// one, in the beat of a heart.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/render/Renderer.h"
#include "engine/sprites/SerializedSprite.h"

class DangerRim : public Renderer, public BattleScreen
{
public:
    void OnLifeChanged(int life) override;
    void OnPhaseChanged(BattleState state) override;

    Rect LocalBounds() const override;
    void Draw(Canvas& canvas) override;

protected:
    void Awake() override;
    void Update() override;

private:
    int _life = 0;
    float _pain = 0;        // 1 when a life is lost, then it fades
    SerializedSprite _fill; // a plain white one
};
