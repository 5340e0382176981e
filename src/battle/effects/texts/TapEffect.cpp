#include "battle/effects/texts/TapEffect.h"

#include "engine/core/Looks.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/ParticleSystem.h"
#include "engine/ui/UIPointer.h"

COMPONENT(TapEffect);

void TapEffect::Describe(Fields& field) { field("tapParticle", &TapEffect::_tapParticle); }

void TapEffect::LateUpdate()
{
    const auto pixel = Input::PointerPosition();
    const Camera* camera = Camera::Showing(GetObject());
    if (pixel && camera && Input::IsReleased(PointerButton::Left) && UIPointer::IsOverInterface())
        _tapParticle->Emit(Looks::Random().Within(10, 14), camera->ScreenToWorld(*pixel), {});
}
