// Lets the picture beside it glow up and down, and come and go softly. In real time.
#pragma once

#include "engine/scene/Component.h"

class Sprite;

class UIEffect : public Component
{
public:
    static void Describe(Fields& field);
    void Fade(float targetAlpha, float duration); // to 1 it always begins unseen

protected:
    void OnEnable() override { _fadeDuration = 0; }
    void LateUpdate() override;

private:
    Ref<Sprite> _sprite;
    float _glowTime = 0; // seconds
    float _fadeTime = 0, _fadeDuration = 0, _from = 1, _to = 1;
};
