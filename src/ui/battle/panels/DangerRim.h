// At the last life the edge of the screen glows, in the beat of a heart.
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
    static void Describe(Fields& field) { Renderer::Describe(field); }

protected:
    void Awake() override;

private:
    SerializedSprite _fill; // a plain white one
};
