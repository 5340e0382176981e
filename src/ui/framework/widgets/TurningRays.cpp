#include "ui/framework/widgets/TurningRays.h"

#include "engine/scene/Template.h"

COMPONENT(TurningRays);

void TurningRays::Update()
{
    constexpr double Speed = -12; // degrees a second
    GetTransform().SetLocalRotation(static_cast<float>(std::fmod(Speed * Time::Real.Now, 360)));
}
