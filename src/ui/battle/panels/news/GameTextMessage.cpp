/*
 * Sets up a line at once in ShowMessage, then leaves it to a routine that moves it, fades it and
 * switches its object off. Only one such routine runs at a time, kept in _showRoutine. That the
 * object is active therefore means that the message is still up, which BattleMessages relies on.
 */
#include "ui/battle/panels/news/GameTextMessage.h"

#include "engine/math/Ease.h"
#include "engine/math/Noise.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"

COMPONENT(GameTextMessage, Component, _text, _board);

// From 0 to 1 and back, twice a second.
static float PingPong(float time) { return 1 - std::abs(std::fmod(4 * time, 2.f) - 1); }

void GameTextMessage::ShowMessage(const std::string& message, const Manner& manner)
{
    Transform& transform = GetTransform();
    // Remembered once, before anything is moved. Read again later, it could hold an old offset or
    // a shake, and these would add up.
    if (!std::exchange(_isPlaceKnown, true))
        _originPos = transform.LocalPosition();
    GetObject().SetActive(true);
    transform.SetLocalScale(manner.Scale);
    transform.SetLocalPosition(_originPos + Vec2{0, manner.YOffset});
    _text->SetText(message);
    _text->SetColor(manner.Color);
    if (_board)
    {
        constexpr Vec2 Margin = {16, 12}; // base pixels, for both sides together
        const Rect words = _text->LocalBounds();
        // Needs the new text, whose bounds are in units. The margin of 16 leaves 8 base pixels on
        // either side.
        _board->SetSize(words.Size() * PixelsPerUnit + Margin);
        _board->GetTransform().SetLocalPosition(words.Centre());
        // The last fade has left it at 0.
        _board->SetAlpha(1);
    }
    // Otherwise the old routine would go on writing the same transform and switch the new message
    // off too early.
    StopRoutine(_showRoutine);
    _showRoutine = StartRoutine(Coroutine_ShowMessage(manner));
}

void GameTextMessage::HideMessage()
{
    StopRoutine(_showRoutine);
    GetObject().SetActive(false);
}

Routine GameTextMessage::Coroutine_ShowMessage(Manner manner)
{
    constexpr float Pulse = 1.3f, PulseTime = 0.3f, Swell = 0.2f, FadeTime = 0.5f;
    constexpr float ShakesPerSecond = 30;
    constexpr Color White;
    Transform& transform = GetTransform();
    const Vec2 centre = transform.LocalPosition();

    for (float time = 0; time < manner.Duration; co_await NextFrame())
    {
        time += Time::Real.Delta;
        if (manner.FluctuateColor)
            _text->SetColor(Lerp(manner.Color, White, PingPong(time)));
        if (manner.FluctuateScale)
            transform.SetLocalScale(manner.Scale * (1 + Swell * PingPong(time)));
        // Written after the fluctuation, so it wins if both are set. At 0.15 seconds, half of
        // PulseTime, the factor is 1.15.
        if (manner.PulseScale)
            transform.SetLocalScale(manner.Scale * Lerp(Pulse, 1, std::min(time / PulseTime, 1.f)));
        if (manner.ShakeMagnitude > 0 && manner.ShakeDuration > 0)
        {
            const float share = std::min(time / manner.ShakeDuration, 1.f);
            const float strength = manner.ShakeMagnitude * (1 - EaseOut(share));
            // Walks through the noise and back to its start while the strength dies down. With a
            // ShakeDuration of 0.5 it reaches 3.75 at 0.25 seconds and is 0 at the end.
            const float at = time * ShakesPerSecond * (1 - share);
            transform.SetLocalPosition(
                centre + strength / 2 * Vec2{SignedNoise({at, 0}), SignedNoise({0, at})});
        }
    }
    for (Passage way(Time::Real, FadeTime); way.GoesOn(); co_await NextFrame())
    {
        const float alpha = 1 - way;
        _text->SetAlpha(alpha);
        if (_board)
            _board->SetAlpha(alpha);
    }
    GetObject().SetActive(false);
}
