/*
 * Plays a clip at a given place and turn; the sprite is hidden from Awake on, shown by Blow and
 * hidden again when the clip completes.
 */
#include "battle/traps/beams/Breath.h"

#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/scene/Transform.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Breath, Component, _sprite, _animator);

void Breath::Awake()
{
    if (!_animator || !_sprite)
        return;
    _sprite->SetEnabled(false);
    _animator->Completed.Add(this, [this] { _sprite->SetEnabled(false); });
}

void Breath::Blow(std::string_view clip, Vec2 from, float turn)
{
    GetTransform().SetPosition(from);
    GetTransform().SetRotation(turn);
    // Mirrored half of the time, so that breaths in a row differ.
    _sprite->SetFlippedX(Looks::Random().OneIn(2));
    _sprite->SetEnabled(true);
    _animator->PlayFromStart(clip);
}
