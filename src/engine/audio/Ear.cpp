/*
 * Tells Audio at each late update where its object stands.
 */
#include "engine/audio/Ear.h"

#include "engine/audio/Audio.h"
#include "engine/scene/Template.h"

COMPONENT(Ear);

void Ear::LateUpdate() { Audio::SetEar(Position()); }
