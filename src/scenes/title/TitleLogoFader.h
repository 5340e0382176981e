// Lets a light on the title's logo flicker like the lantern below it.
#pragma once

#include "engine/scene/Component.h"

class Sprite;

class TitleLogoFader : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<Sprite> _titleSprite;
    float _maxAlpha = 1;
    float _minFadeDuration = 0.1f, _maxFadeDuration = 0.3f; // seconds from one strength to the next

    float _lastAlpha = 0, _targetAlpha = 0;
    float _fadeTimer = 0, _fadeTime = 0.01f; // seconds
};
