#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

// Light behind what has just been won. It turns slowly, also while the battle stands still.
class TurningRays : public Component
{
public:
    static void Describe(Fields&) {}

protected:
    void Update() override
    {
        constexpr double Speed = -12; // degrees a second
        GetTransform().SetLocalRotation(static_cast<float>(std::fmod(Speed * Time::Real.Now, 360)));
    }
};
COMPONENT(TurningRays);
