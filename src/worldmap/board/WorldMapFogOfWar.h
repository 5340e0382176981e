// Lies over the world map, except where land was laid. It sticks to the board.
#pragma once

#include "engine/render/gpu/RenderTexture.h"
#include "engine/scene/Component.h"
#include "engine/sprites/SerializedSprite.h"

#include <memory>
#include <vector>

class ParticleSystem;
class Renderer;

class WorldMapFogOfWar : public Component
{
public:
    // A hole grows there; one that is there already may only become wider.
    void Reveal(Vec2 place, float width = 1, float delay = 0); // units, seconds
    // The same, and what lay there rolls away as clouds.
    void DriveAway(Vec2 place, float width);
    bool IsOpening() const { return _isOpening; }

    // Each ascension gives it another colour, and a map may have one of its own.
    void SetAscension(int count);

    static void Describe(Fields& field);

protected:
    void Start() override;
    void LateUpdate() override;

private:
    struct Hole
    {
        Vec2 Place;
        float Width;
        double Begins; // in real time
    };
    void Paint();

    Ref<Renderer> _fog; // given by the template, as the two below
    Ref<ParticleSystem> _clouds;
    SerializedSprite _shape; // of a hole
    float _hue = 0;          // degrees; 0: that of the ascension

    std::vector<Hole> _holes;
    std::shared_ptr<RenderTexture> _mask;
    bool _isOpening = false;
};
