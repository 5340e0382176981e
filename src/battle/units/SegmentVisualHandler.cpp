/*
 * Tints the sprites of an object together: Initialize collects them, SetColor keeps the colour to
 * return to, and Blink lays grey over it until LateUpdate has counted the time down.
 */
#include "battle/units/SegmentVisualHandler.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(SegmentVisualHandler);

void SegmentVisualHandler::Initialize(Color baseTint)
{
    _sprites.clear();
    for (Sprite* sprite : GetObject().GetAllInChildren<Sprite>(Object::Whose::All))
        _sprites.emplace_back(sprite);
    SetColor(baseTint);
}

void SegmentVisualHandler::SetColor(Color baseTint)
{
    _baseTint = baseTint;
    if (_blinkTime <= 0)
        Apply(baseTint);
}

void SegmentVisualHandler::Blink()
{
    constexpr float Seconds = 0.08f;
    constexpr Color Grey = {0.5f, 0.5f, 0.5f, 1};
    if (_blinkTime <= 0)
        Apply(Grey);
    // Another blow during the blink only starts the 0.08 seconds anew, since the grey is already
    // on the sprites.
    _blinkTime = Seconds;
}

void SegmentVisualHandler::Apply(Color tint)
{
    static const ShaderInput TintColor("_TintColor");
    for (const Ref<Sprite>& sprite : _sprites)
        if (sprite)
            sprite->GetLook().Set(TintColor, tint);
}

void SegmentVisualHandler::LateUpdate()
{
    if (_blinkTime > 0 && (_blinkTime -= Time::Game.Delta) <= 0)
        Apply(_baseTint);
}
