// Makes a button feel like a thing: it leans towards the pointer and grows while it is pointed at,
// lights up when it is pressed and flashes when it is let go. Stands on the button or below it;
// what it moves has the look "Relief", if it is to shine.
#pragma once

#include "engine/scene/Component.h"
#include "engine/sprites/Curve.h"

class HitArea;
class UIItem;

class SpriteButtonEffector : public Component
{
public:
    // From now on the outline stays as it is told, pointed at or not.
    void SetOutlineOverride(bool isOn);

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void OnEnable() override;
    void Update() override;

private:
    void OnHoverIn();
    void OnHoverOut();
    void ToggleOutline(bool isOn);
    void SetBrightness(float brightness);
    Vec2 Lean() const; // of the pointer from the middle of the hit area, 1 at its edges

    bool _flashOnClick = true, _enableSoundEffects = true;
    float _rotateDegree = 12;                                         // at the edge
    Curve _scaleCurveHoverIn{{0, 1}, {0.08f, 1.08f}, {0.14f, 1.05f}}; // over seconds
    Curve _scaleCurveHoverOut{{0, 1.05f}, {0.12f, 1}};
    Ref<Object> _visual; // what leans and grows; else this object
    Ref<UIItem> _item;   // else the nearest one

    Vec2 _tilt; // degrees
    float _hoverTime = 0;
    float _flash = 0; // seconds that are left of it
    bool _isHovering = false;
    bool _manualOutlineOverride = false;
};
