/*
 * Answers the beginning of a contact with a few sparks and a sound, both at the point of contact.
 */
#include "engine/audio/Sound.h"
#include "engine/physics/ContactListener.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/ParticleSystem.h"

// Strikes sparks and is heard where it bounces off something.
class GalleryBall : public Component, public ContactListener
{
public:
    // Called when a contact begins, not while it lasts, so a ball that stays against something
    // does not go on sparking.
    void OnContactBegins(Collider&, const Contact& contact) override
    {
        constexpr int Sparks = 4;
        _sparks->Emit(Sparks, contact.Point, {});
        Sound::Play(_sound, contact.Point, 0.4f);
    }

    static void Describe(Fields& field);

private:
    Ref<ParticleSystem> _sparks;
    std::string _sound;
};
COMPONENT(GalleryBall, Component, _sparks, _sound);
