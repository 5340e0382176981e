// What a moving thing leaves behind for a while.
#pragma once

#include "engine/render/Renderer.h"
#include "engine/sprites/SerializedSprite.h"
#include "engine/sprites/particles/Curve.h"
#include "engine/sprites/particles/Ribbon.h"

#include <deque>

class Trail : public Renderer
{
public:
    void SetLeavingTrail(bool isLeaving) { _isLeavingTrail = isLeaving; } // the old part fades
    void Clear();                                                         // when its object jumps

    float WidthMultiplier() const { return _widthMultiplier; }
    void SetWidthMultiplier(float factor) { _widthMultiplier = factor; }
    void SetWidth(const Curve& width) { _width = width; } // from the object (0) to the end (1)
    void SetColors(const Gradient& colors) { _colors = colors; }

    Rect LocalBounds() const override;
    void Draw(Canvas& canvas) override;
    static void Describe(Fields& field);

protected:
    void OnEnable() override;
    void LateUpdate() override;
    LatePhase Phase() const override { return LatePhase::Tooltips; } // all has moved by then

private:
    struct Mark
    {
        Vec2 Place; // in the world
        double Time;
    };
    double Now() const;
    void Build();

    float _lifetime = 0.5f; // seconds
    bool _isInRealTime = false;
    Curve _width = {{0, 0.05f}, {1, 0}};
    float _widthMultiplier = 1;
    Gradient _colors = {{0, Color{}}, {1, Color{1, 1, 1, 0}}};
    SerializedSprite _sprite;
    bool _isLeavingTrail = true;
    std::deque<Mark> _marks; // the newest first
    Ribbon _ribbon;
};
