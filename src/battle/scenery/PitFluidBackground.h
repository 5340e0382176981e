// What fills the pits: one surface below the whole field, seen wherever there is no ground.
#pragma once

#include "data/FieldTypes.h"
#include "engine/core/OrderedMap.h"
#include "engine/render/Look.h"
#include "engine/scene/Component.h"

class StretchedSprite;

class PitFluidBackground : public Component
{
public:
    void SetType(PitType type); // all that depends on it is set afresh
    void Cover(const Rect& area);

    PitType Type() const { return _type; }
    bool IsLuminous() const { return IsPitLuminous(_type); }
    static bool IsPitLuminous(PitType type) { return type == PitType::Lava; }

    // The clip of what falls in; empty: nothing splashes.
    static std::string_view SplashEffectName(PitType type)
    {
        return type == PitType::Abyss ? "" : "Splash_Liquid";
    }

    static void Describe(Fields& field);

private:
    PitType _type = PitType::Abyss;
    Ref<StretchedSprite> _surface;
    OrderedMap<PitType, Look> _looks;
};
