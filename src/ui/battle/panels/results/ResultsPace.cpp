/*
 * Waits, counting numbers and the counting sound all run on real time and share one skip flag.
 * They look at it every frame, so Skip ends those under way as well as those started later, until
 * Begin clears it.
 */
#include "ui/battle/panels/results/ResultsPace.h"

#include "engine/audio/SoundLoop.h"
#include "engine/core/Format.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"

COMPONENT(ResultsPace);

float ResultsPace::Ease(float time, float duration) { return EaseOutTwice(time / duration); }

Running ResultsPace::Count(TextMesh& text, float delay, float duration, std::int64_t start,
                           std::int64_t target)
{
    return StartRoutine(Coroutine_AnimateNumber(&text, delay, duration, start, target));
}

void ResultsPace::PlayCountingSound(float duration, float pitch)
{
    StartRoutine(Coroutine_PlaySoundForDuration(duration, pitch));
}

// A time of zero or less does not wait for a frame.
Routine ResultsPace::Coroutine_WaitFixedTime(float time)
{
    for (; time > 0 && !_isSkipped; co_await NextFrame())
        time -= Time::Real.Delta;
}

Routine ResultsPace::Coroutine_AnimateNumber(Ref<TextMesh> text, float delay, float duration,
                                             std::int64_t start, std::int64_t target)
{
    co_await Coroutine_WaitFixedTime(delay);
    for (float time = 0; time < duration && !_isSkipped; co_await NextFrame())
    {
        time += Time::Real.Delta;
        // Held at 1, since the last frame may overshoot. From 100 to 300 over 2 seconds, the text
        // shows 150 after half a second.
        const double share = std::min(time / duration, 1.f);
        const auto value =
            start + static_cast<std::int64_t>(share * static_cast<double>(target - start));
        text->SetText(Format("{0:#,0}", value));
    }
    // Also the whole of the work when skipped or when duration is 0, where the loop and its
    // division never run.
    text->SetText(Format("{0:#,0}", target));
}

Routine ResultsPace::Coroutine_PlaySoundForDuration(float duration, float pitch)
{
    // Lives as long as the routine, which ties the loop to the wait.
    const LoopingSound sound("counting", 1, pitch, LoopingSound::Clock::Real);
    co_await Coroutine_WaitFixedTime(duration);
}
