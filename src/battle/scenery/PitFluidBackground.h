// What fills the pits: one surface, which lies below all cells that have no ground.
#pragma once

#include "data/types/FieldTypes.h"
#include "engine/core/OrderedMap.h"
#include "engine/render/Look.h"
#include "engine/scene/Component.h"

class FieldGrid;
class MeshRenderer;

class PitFluidBackground : public Component
{
public:
    void SetType(PitType type);          // all that depends on it is set afresh
    void Follow(const FieldGrid& field); // after each change of its ground

    PitType Type() const { return _type; }
    bool IsLuminous() const { return IsPitLuminous(_type); }
    static bool IsPitLuminous(PitType type) { return type == PitType::Lava; }

    // The clip of what falls in, in its colours; empty: nothing splashes.
    static std::string_view SplashEffectName(PitType type);

    static void Describe(Fields& field);

private:
    PitType _type = PitType::Abyss;
    Ref<MeshRenderer> _surface;
    OrderedMap<PitType, Look> _looks;
};
