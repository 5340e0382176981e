// Leads from a lifted card to the cell that is meant: brass to lay something, blue to take it back.
// It finds the cell before the hand does, and wavers the more, the faster it moves.
#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"
#include "worldmap/cards/Spring.h"

class Line;
class ParticleSystem;
class SoundLoop;

class CardDragBeam : public Component
{
public:
    // In each frame in which there is one. Held: the end has found a cell.
    void Show(Vec2 start, Vec2 end, bool isHeld, Color color);

    static void Describe(Fields& field);

protected:
    void LateUpdate() override;
    LatePhase Phase() const override { return LatePhase::Lights; } // after the cards

private:
    void Draw(float from, float width);

    // Given by the template
    Ref<Line> _rim, _glow, _dash;
    Ref<ParticleSystem> _sparks;
    Ref<SoundLoop> _hum;

    std::vector<Ref<Line>> _dashes;
    Vec2 _start, _target;
    Spring<Vec2> _end;
    bool _isWanted = false, _isHeld = false;
    float _shown = 0;     // 0 to 1: grown
    float _retracted = 0; // 0 to 1: gone towards its end
    float _hurry = 0;     // how fast the end has moved of late, in units a second
    float _loudness = 0;
};
