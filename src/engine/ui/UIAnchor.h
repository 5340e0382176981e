// Keeps its object at an edge of the screen, however wide or high that is. The interface is made
// for 640 × 360 base pixels; what a screen has beyond that shape lies around them.
#pragma once

#include "engine/core/Enum.h"
#include "engine/scene/Component.h"

ENUM(UIHorizontalAnchorType, None, Left, Right, UpScale);
ENUM(UIVerticalAnchorType, Top, None, Bottom, UpScale);

class UIAnchor : public Component
{
public:
    static constexpr Vec2 BaseScreen = {640, 360}; // base pixels

    bool ApplySafeZone = false;     // keeps clear of what the system covers, at the left and right
    float OffsetX = 0, OffsetY = 0; // base pixels; at an edge they follow from the screen

    // How far an edge lies beyond that of the base screen, in base pixels.
    static Vec2 CalcOffset(UIHorizontalAnchorType horizontal, UIVerticalAnchorType vertical);
    static float CalcScreenHeight(); // units
    static int CalcSafeZoneLeft();   // base pixels
    static int CalcSafeZoneRight();
    static float PixelsPerBasePixel(); // of the screen

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    void Place();

    UIHorizontalAnchorType _horizontalAlign = UIHorizontalAnchorType::None;
    UIVerticalAnchorType _verticalAlign = UIVerticalAnchorType::None;
    Vec2 _moved, _scaled{1, 1}; // what was done, and is undone when the screen changes
};
