// Colours. Parts may exceed 1 until they are drawn.
#pragma once

#include "engine/math/Vector.h"

#include <cstdint>

// Keeps a colour as four floats that start as opaque white, which changes nothing it is multiplied
// with. FromBytes brings packed colours in and ToBytes packs them again; the arithmetic between
// them doesn't clamp, so sums and factors may overshoot until ToBytes cuts them to 0 to 1.
struct Color
{
    float R = 1, G = 1, B = 1, A = 1;

    static constexpr Color FromBytes(std::uint32_t rgba) // 0xRRGGBBAA
    {
        return {(rgba >> 24 & 255) / 255.f, (rgba >> 16 & 255) / 255.f, (rgba >> 8 & 255) / 255.f,
                (rgba & 255) / 255.f};
    }
    std::uint32_t ToBytes() const
    {
        // Rounds to the nearest step: 0.5 gives 127.5 and so 128, while 1.7 is cut to 1 and gives
        // 255.
        const auto byte = [](float part) {
            return static_cast<std::uint32_t>(std::lround(std::clamp(part, 0.f, 1.f) * 255));
        };
        return byte(R) << 24 | byte(G) << 16 | byte(B) << 8 | byte(A);
    }

    constexpr Color WithAlpha(float alpha) const { return {R, G, B, alpha}; }
    constexpr Color operator*(Color other) const
    {
        return {R * other.R, G * other.G, B * other.B, A * other.A};
    }
    constexpr Color operator*(float factor) const // alpha included
    {
        return {R * factor, G * factor, B * factor, A * factor};
    }
    constexpr Color operator+(Color other) const
    {
        return {R + other.R, G + other.G, B + other.B, A + other.A};
    }
    constexpr bool operator==(const Color&) const = default;
};

constexpr Color Lerp(Color from, Color to, float share) { return from * (1 - share) + to * share; }
