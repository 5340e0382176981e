// Throws a shadow away from each light near it, wherever it walks: part of the templates of units.
#pragma once

#include "engine/scene/Component.h"
#include "engine/sprites/SerializedSprite.h"

class Unit;

class ShadowCaster : public Component
{
public:
    ~ShadowCaster() override;

    const SerializedSprite& Shadow() const { return _shadow; }
    bool IsSeen() const; // not the dead, nor who falls

    static const std::vector<ShadowCaster*>& All(); // that are on
    static void Describe(Fields& field);

protected:
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    SerializedSprite _shadow{"InGame/shadow_unit"};
    Ref<const Unit> _unit;
};
