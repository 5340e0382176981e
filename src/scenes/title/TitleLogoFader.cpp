#include "scenes/title/TitleLogoFader.h"

#include "engine/core/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(TitleLogoFader, Component, _titleSprite, _maxAlpha, _minFadeDuration, _maxFadeDuration);

constexpr float LeastAlpha = 0.01f;

void TitleLogoFader::Start() { _fadeTime = Looks::Random().Range(0.01f, _maxFadeDuration); }

void TitleLogoFader::Update()
{
    _fadeTimer += Time::Game.Delta;
    if (_fadeTimer >= _fadeTime)
    {
        _fadeTimer = 0;
        _fadeTime = Looks::Random().Range(_minFadeDuration, _maxFadeDuration);
        _lastAlpha = std::exchange(_targetAlpha, Looks::Random().Range(LeastAlpha, _maxAlpha));
    }
    Color color = _titleSprite->GetColor();
    color.A = Lerp(_lastAlpha, _targetAlpha, _fadeTimer / _fadeTime);
    _titleSprite->SetColor(color);
}
