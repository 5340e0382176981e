/*
 * Lets the eased share of the base animator pick one picture from a list, whose summed times
 * replace the duration set before.
 */
#include "ui/framework/animators/SimpleAnimator_Sprite.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(SimpleAnimator_Sprite, SimpleAnimator, _targetImage, _frameInfos);

void SimpleAnimator_Sprite::SpriteFrameInfo::Describe(Fields& field)
{
    field("sprite", &SpriteFrameInfo::Sprite);
    field("duration", &SpriteFrameInfo::Duration);
}

void SimpleAnimator_Sprite::Awake()
{
    Duration = 0;
    for (const SpriteFrameInfo& frame : _frameInfos)
        Duration += frame.Duration;
}

void SimpleAnimator_Sprite::UpdateProgress()
{
    // With 0.2 and 0.3 seconds, half way leaves 0.25, then 0.05, then -0.25: the second shows.
    float left = Duration * TweenProgress();
    for (const SpriteFrameInfo& frame : _frameInfos)
        if (_targetImage && (left -= frame.Duration) < 0)
            return _targetImage->SetSprite(frame.Sprite);
}
