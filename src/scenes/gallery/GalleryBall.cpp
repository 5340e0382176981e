#include "scenes/gallery/GalleryBall.h"

#include "engine/audio/Sound.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/ParticleSystem.h"

COMPONENT(GalleryBall, Component, _sparks, _sound);

void GalleryBall::OnContactBegins(Collider&, const Contact& contact)
{
    constexpr int Sparks = 4;
    _sparks->Emit(Sparks, contact.Point, {});
    Sound::Play(_sound, contact.Point, 0.4f);
}
