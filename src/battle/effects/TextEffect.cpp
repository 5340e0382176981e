/*
 * Shows a text that rises, jumps or follows a speaker, while a second routine waits, fades it and
 * destroys the object. The two run side by side, and only the fade ends the text, whatever is left
 * of the motion.
 */
#include "battle/effects/TextEffect.h"

#include "battle/effects/EffectManager.h"
#include "battle/grid/VisualObject.h"
#include "engine/core/Looks.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"

#include <numbers>

COMPONENT(TextEffect);

void TextEffect::Describe(Fields& field) { field("text", &TextEffect::_text); }

void TextEffect::Init(const std::string& message, Color color, float duration, Motion motion)
{
    constexpr float FadeTime = 0.4f; // seconds
    _text->SetText(message);
    _text->SetColor(color);
    if (motion == Motion::Jump)
    {
        // Remembered for each text, so that OnDestroy takes back only what was counted here.
        _isDamage = true;
        ++_damageTexts;
        StartRoutine(Coroutine_Jump(2.5f, 0.6f, 1.3f));
    }
    else
        StartRoutine(Coroutine_MoveUp(0.6f, 0.12f));
    StartRoutine(Coroutine_FadeOutAfterDuration(duration, FadeTime));
}

void TextEffect::Init(const std::string& message, const VisualObject& speaker, float duration)
{
    constexpr float FadeTime = 1; // seconds
    _text->SetText(message);
    StartRoutine(Coroutine_Follow(&speaker));
    StartRoutine(Coroutine_FadeOutAfterDuration(duration, FadeTime));
}

// However it ends, also with its scene.
void TextEffect::OnDestroy()
{
    if (_isDamage)
        --_damageTexts;
}

// The speaker is held by value as a Ref, which is tested anew in each frame. When he is gone the
// text stays at its last place until it has faded.
Routine TextEffect::Coroutine_Follow(Ref<const VisualObject> speaker)
{
    constexpr Vec2 OverHead = {0, 0.24f}; // units
    for (; speaker && IBattleView::Present; co_await NextFrame())
        GetTransform().SetPosition(
            IBattleView::Present->FieldToInterface(speaker->Position() + OverHead));
}

Routine TextEffect::Coroutine_MoveUp(float duration, float distance)
{
    const Vec2 start = GetTransform().LocalPosition();
    for (float time = 0; time < duration;)
    {
        co_await NextFrame();
        // Held at the duration, so the last step ends exactly at the full distance.
        time = std::min(time + Time::Real.Delta, duration);
        GetTransform().SetLocalPosition(start + Vec2{0, distance * time / duration});
    }
}

Routine TextEffect::Coroutine_Jump(float duration, float jumpHeight, float gravity)
{
    const Vec2 start = GetTransform().LocalPosition();
    // With 2.5 and 0.6 it starts upwards at 0.96 a second; a gravity of 1.3 turns it after about
    // 0.74 seconds, some 0.35 above the start.
    const Vec2 speed = {Looks::Random().Range(-0.08f, 0.08f), jumpHeight * 2 / (duration * 0.5f)};
    for (float time = 0; time < duration;)
    {
        co_await NextFrame();
        time += Time::Real.Delta;
        // Reckoned from the start and the whole time, so the frame rate doesn't bend the curve.
        GetTransform().SetLocalPosition(start + speed * time -
                                        Vec2{0, 0.5f * gravity * time * time});
    }
}

Routine TextEffect::Coroutine_FadeOutAfterDuration(float duration, float fadeOutDuration)
{
    co_await RealSeconds(duration);
    // A text that stood for long goes before it has faded wholly.
    for (float time = 0; time <= fadeOutDuration;)
    {
        time += Time::Real.Delta;
        // The share is of the standing time: after 2 seconds, a fade of 0.4 ends at a share of 0.2
        // with alpha still near 0.69, while a duration of 0.4 or less reaches 0. The minimum of
        // 0.01 prevents a division by zero.
        const float share = std::min(time / std::max(duration, 0.01f), 1.f);
        _text->SetAlpha(1 - std::sin(share * std::numbers::pi_v<float> / 2));
        co_await NextFrame();
    }
    GetObject().Destroy();
}
