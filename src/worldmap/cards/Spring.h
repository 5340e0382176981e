// Draws something to where it belongs: quickly, a little too far, and back.
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

// Of a number or a Vec2. It swings so often a second; with a damping of 1 it wouldn't at all.
template <class T> struct Spring
{
    T Value = {}, Speed = {}; // a second

    void Follow(T target, float swings, float damping, float seconds)
    {
        constexpr float LongestStep = 1.0f / 60;
        const float pull = swings * 2 * std::numbers::pi_v<float>;
        const int steps = std::max(1, int(std::ceil(seconds / LongestStep)));
        for (int i = 0; i < steps; ++i)
        {
            const float step = seconds / float(steps);
            Speed += ((target - Value) * pull - Speed * (2 * damping)) * (pull * step);
            Value += Speed * step;
        }
    }
    void Rest(T value) { *this = {value, {}}; }
};
