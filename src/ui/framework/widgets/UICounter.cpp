/*
 * Shows a number at once, or lets it run there in real time. The field _number holds the goal from
 * the beginning of a run, and a run under way is stopped before another value is set.
 */
#include "ui/framework/widgets/UICounter.h"

#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"

#include <cmath>

COMPONENT(UICounter, Component, _text, _picture, _parts);

void UICounter::Show(std::int64_t number)
{
    // With _parts at 100, a number of 250 is formatted as 2.5.
    _text->SetText(Format(_picture, static_cast<double>(number) / _parts));
}

void UICounter::Set(std::int64_t number)
{
    StopRoutine(_run);
    Show(_number = number);
}

void UICounter::RunTo(std::int64_t number)
{
    // A new run begins at the former goal, even if the text hadn't got there yet.
    const std::int64_t from = std::exchange(_number, number);
    if (std::abs(number - from) <= 1)
        return Set(number);
    StopRoutine(_run);
    _run = StartRoutine(Coroutine_Run(from, number));
}

Routine UICounter::Coroutine_Run(std::int64_t from, std::int64_t to)
{
    constexpr float Duration = 0.2f; // seconds
    for (Passage way(Time::Real, Duration); way.GoesOn(); co_await NextFrame())
        Show(from + std::llround(way * static_cast<double>(to - from)));
}
