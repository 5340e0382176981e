/*
 * Pauses the animator once, then pushes it on by hand in each late update, by real or game time;
 * without an animator it turns itself off.
 */
#include "ui/framework/animators/SpriteAnimationUpdator.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

COMPONENT(SpriteAnimationUpdator, Component, _useUnscaledTime);

void SpriteAnimationUpdator::Awake()
{
    _animator = GetObject().GetComponent<Animator>();
    if (_animator)
        _animator->SetPaused(true); // it moves only as it is told here
    else
        SetEnabled(false);
}

void SpriteAnimationUpdator::LateUpdate()
{
    if (_animator && _animator->IsPlaying())
        _animator->Advance(_useUnscaledTime ? Time::Real.Delta : Time::Game.Delta);
}
