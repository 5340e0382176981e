// The light of an explosion, a shot or a working trap. One that flashes ends by itself, any other
// when its owner ends it.
#pragma once

#include "battle/lighting/FieldLight.h"

class DynamicFieldLight : public Component
{
public:
    struct Glow
    {
        Color Additive;
        float Intensity; // 0 ... 1
        bool VisibleOnAbyss = false;
        FieldLight::AdditiveLayerType Layer = FieldLight::AdditiveLayerType::AboveFloor;
    };
    void Init(Vec2 place, float radius);
    void Init(Vec2 place, float radius, const Glow& glow);

    // Rises within the first time and fades in the last, in seconds.
    void Flash(float duration, float appearDuration, float disappearDuration);

    FieldLight& GetFieldLight() const { return *_fieldLight; }
    static void Describe(Fields& field);

protected:
    void Update() override;

private:
    void Show();

    Ref<FieldLight> _fieldLight;
    float _timer = 0, _duration = 0, _appearDuration = 0, _disappearDuration = 0;
};
