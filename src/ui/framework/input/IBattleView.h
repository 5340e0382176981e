// Whoever shows the battlefield to the player: what bursts there shakes it, and texts stand before
// it, as large as the interface however far one looks.
#pragma once

#include "engine/core/Ref.h"
#include "engine/math/Vector.h"

class Object;

class IBattleView
{
public:
    // None: nothing shakes, and no text is shown.
    static inline Ref<IBattleView> Present;

    // By how many units, and how fast that fades, in a sixtieth of a second.
    virtual void ShakeCamera(float magnitude, float decay) = 0;

    virtual void LookAt(Vec2 /*place*/) {} // it flies there, and comes near
    virtual void ComeBack() {}             // and back to what the player saw before

    // Ground begins to move: slowly, until it is dark.
    virtual void Rumble(float /*seconds*/) {}
    virtual void Darken(bool /*isDark*/, float /*seconds*/) {}
    virtual void SetArea(const Rect& /*area*/) {} // of the field, beyond which nobody wants to look

    virtual Object& ParentOfTexts() const = 0;
    virtual Vec2 FieldToInterface(Vec2 place) const = 0;
    virtual Vec2 RealPosition() const = 0; // of its middle on the field, without shaking
    // How far something on the interface has to move, so that it stands on the screen and no panel
    // at the edges covers it.
    virtual Vec2 WayIntoView(const Rect& /*area*/) const { return {}; }

protected:
    ~IBattleView() = default;
};
