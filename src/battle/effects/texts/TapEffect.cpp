/*
 * Checks in each late update whether the left button was let go over the interface and, if so,
 * emits a small burst of particles at that point.
 */
#include "engine/input/Input.h"
#include "engine/math/Looks.h"
#include "engine/render/Camera.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/ParticleSystem.h"
#include "engine/ui/UIPointer.h"

// A few motes spring up where the player lets go of something of the interface.
class TapEffect : public Component
{
public:
    static void Describe(Fields& field) { field("tapParticle", &TapEffect::_tapParticle); }

protected:
    void LateUpdate() override
    {
        const auto pixel = Input::PointerPosition();
        const Camera* camera = Camera::Showing(GetObject());
        // The pointer may have no position and the object no camera that shows it, so both are
        // tested before they are dereferenced.
        if (pixel && camera && Input::IsReleased(PointerButton::Left) &&
            UIPointer::IsOverInterface())
            _tapParticle->Emit(Looks::Random().Within(10, 14), camera->ScreenToWorld(*pixel), {});
    }

private:
    Ref<ParticleSystem> _tapParticle;
};
COMPONENT(TapEffect);
