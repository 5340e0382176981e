/*
 * Fades the alpha of a sprite from one random strength to the next, each over a random time.
 * Update does this with a timer that starts anew whenever a target is reached.
 */
#include "engine/math/Looks.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

// Lets a light on the title's logo flicker like the lantern below it.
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
        // The old target becomes the new start, and the timer is at 0, so the light goes on from
        // the strength it had: after a target of 0.4 the next fade begins at 0.4.
        _lastAlpha = std::exchange(_targetAlpha, Looks::Random().Range(LeastAlpha, _maxAlpha));
    }
    Color color = _titleSprite->GetColor();
    color.A = Lerp(_lastAlpha, _targetAlpha, _fadeTimer / _fadeTime);
    _titleSprite->SetColor(color);
}
