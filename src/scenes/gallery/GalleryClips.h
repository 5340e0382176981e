// Lets the animator beside it play one clip after the other, and writes down what the frames tell.
#pragma once

#include "engine/scene/Component.h"
#include "engine/sprites/Animator.h"
#include "engine/text/TextMesh.h"

class GalleryClips : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    Routine Coroutine_Show();
    void Tell(const AnimationClip::Frame& frame);

    std::vector<std::string> _clips;
    float _loopTime = 2; // seconds that a clip without an end is played
    std::string _sound;  // of a frame that tells something
    Ref<TextMesh> _name, _event;
};
