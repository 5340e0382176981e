// Strikes sparks and is heard where it bounces off something.
#pragma once

#include "engine/physics/ContactListener.h"
#include "engine/scene/Component.h"

class ParticleSystem;

class GalleryBall : public Component, public ContactListener
{
public:
    void OnContactBegins(Collider& own, const Contact& contact) override;
    static void Describe(Fields& field);

private:
    Ref<ParticleSystem> _sparks;
    std::string _sound;
};
