/*
 * Computes gradient noise. Noise finds the cell around a place, Slope gives each of its four
 * corners a value from that corner's direction, and Smooth weighs them against each other. The
 * directions hang on a table shuffled once from a fixed seed, so no other stream of chance is
 * touched.
 */
#include "engine/math/Noise.h"

#include "engine/math/Random.h"

#include <numeric>

namespace
{
constexpr int Size = 256;

// A direction for each cell of the plane.
float Slope(int column, int row, float x, float y)
{
    static const auto table = [] {
        std::array<unsigned char, Size> numbers{};
        std::iota(numbers.begin(), numbers.end(), static_cast<unsigned char>(0));
        Random(1).Shuffle(numbers);
        return numbers;
    }();
    static constexpr float Diagonal = 0.70710678f;
    static constexpr Vec2 Directions[8] = {
        {1, 0},  {Diagonal, Diagonal},   {0, 1},  {-Diagonal, Diagonal},
        {-1, 0}, {-Diagonal, -Diagonal}, {0, -1}, {Diagonal, -Diagonal}};
    // The mask also wraps negative places: -1 & 255 is 255.
    const Vec2 direction = Directions[table[(table[column & (Size - 1)] + row) & (Size - 1)] & 7];
    return direction.X * x + direction.Y * y;
}

float Smooth(float share) { return share * share * share * (share * (share * 6 - 15) + 10); }
} // namespace

float Noise(Vec2 place)
{
    // Floor, not a bare cast, which would round -0.3 to 0: the column is -1 and x is 0.7.
    const int column = static_cast<int>(std::floor(place.X)),
              row = static_cast<int>(std::floor(place.Y));
    const float x = place.X - static_cast<float>(column), y = place.Y - static_cast<float>(row);
    const float across = Smooth(x);
    const float below = Lerp(Slope(column, row, x, y), Slope(column + 1, row, x - 1, y), across);
    const float above =
        Lerp(Slope(column, row + 1, x, y - 1), Slope(column + 1, row + 1, x - 1, y - 1), across);
    // The blend stays within about 0.7071 either way, so the factor brings it to 0.5; the clamp
    // catches rounding.
    return std::clamp(0.5f + Lerp(below, above, Smooth(y)) * 0.70710678f, 0.f, 1.f);
}
