/*
 * Changes waves in place, sample by sample, and computes the sound of a room as a wave of its own.
 * The cuts share one loop over a two-pole filter, and the shelf, overdrive and echo have their
 * own. The room sends its input round eight delay lines whose lengths and losses are set once in
 * the constructor, so one room can answer several waves.
 */
#include "Filters.h"

#include <algorithm>

// Each call starts with a filter at rest, so nothing carries over between waves or channels. The
// resonance of 0.707 keeps the passband flat, without a bump at the frequency.
template <class F> static void Pass(Wave& wave, double frequency, F answer)
{
    Filter filter;
    filter.Set(frequency, std::numbers::sqrt2 / 2);
    for (float& sample : wave)
    {
        filter.Feed(sample);
        sample = static_cast<float>(answer(filter));
    }
}

void CutBelow(Wave& wave, double frequency)
{
    Pass(wave, frequency, [](const Filter& filter) { return filter.High(); });
}

void CutAbove(Wave& wave, double frequency)
{
    Pass(wave, frequency, [](const Filter& filter) { return filter.Low(); });
}

void Shelve(Wave& wave, double frequency, double decibels)
{
    Shelf shelf(frequency, decibels);
    for (float& sample : wave)
        sample = static_cast<float>(shelf.Feed(sample));
}

void Overdrive(Wave& wave, double drive)
{
    if (drive <= 0)
        return;
    // The floor avoids dividing by zero in silence. Dividing by tanh(gain) maps the peak onto
    // itself, so the loudest sample keeps its height while quieter ones rise.
    const double peak = std::max(Peak(wave), 1e-6), gain = 1 + 9 * drive;
    for (float& sample : wave)
        sample = static_cast<float>(std::tanh(sample / peak * gain) / std::tanh(gain) * peak);
}

void Echo(Wave& wave, double seconds, double share, double tail)
{
    const auto delay = static_cast<std::size_t>(seconds * SampleRate);
    if (delay == 0 || share <= 0)
        return;
    wave.resize(wave.size() + static_cast<std::size_t>(tail * SampleRate));
    double low = 0; // each return is a little duller
    for (std::size_t i = delay; i < wave.size(); ++i)
    {
        // The sample read may already hold an echo, so the returns repeat and fade by themselves.
        low += 0.5 * (wave[i - delay] - low);
        wave[i] += static_cast<float>(share * low);
    }
}

Room::Room(double size, double seconds, double brightness)
    : _damping(std::clamp(1 - brightness, 0.0, 0.95)), _tail(seconds)
{
    // Lengths without a common measure, so that no note stands out.
    constexpr std::array<double, Count> Lengths{0.0297, 0.0371, 0.0411, 0.0437,
                                                0.0533, 0.0617, 0.0683, 0.0797};
    for (int i = 0; i < Count; ++i)
    {
        const double length = std::max(Lengths[i] * size, 0.001);
        _delays[i] = static_cast<std::size_t>(length * SampleRate);
        // One pass through a line takes length seconds, so seconds / length passes multiply to
        // 0.001, which is -60 dB. With 0.05 and 1 second, each pass keeps about 0.71.
        _feedback[i] = std::pow(10, -3 * length / std::max(seconds, 0.01));
    }
}

StereoWave Room::Answer(const StereoWave& wave) const
{
    const std::size_t length = wave.Left.size() + static_cast<std::size_t>(_tail * SampleRate);
    StereoWave answer{Wave(length), Wave(length)};
    std::array<std::vector<double>, Count> lines;
    std::array<std::size_t, Count> at{};
    std::array<double, Count> low{};
    for (int i = 0; i < Count; ++i)
        lines[i].assign(_delays[i], 0);
    for (std::size_t n = 0; n < length; ++n)
    {
        const double left = n < wave.Left.size() ? wave.Left[n] : 0;
        const double right = n < wave.Right.size() ? wave.Right[n] : 0;
        std::array<double, Count> out;
        double sum = 0, l = 0, r = 0;
        for (int i = 0; i < Count; ++i)
        {
            low[i] += (1 - _damping) * (lines[i][at[i]] - low[i]);
            out[i] = low[i];
            sum += out[i];
            (i % 2 ? r : l) += i % 4 < 2 ? out[i] : -out[i];
        }
        for (int i = 0; i < Count; ++i)
        {
            // Taking a quarter of the sum from each line mixes all eight without adding energy, so
            // the feedback alone decides the decay. The slot was read above before it is
            // overwritten here, which makes the delay exactly _delays[i] samples.
            lines[i][at[i]] = (i % 2 ? right : left) + _feedback[i] * (out[i] - sum * 2 / Count);
            if (++at[i] == _delays[i])
                at[i] = 0;
        }
        answer.Left[n] = static_cast<float>(l * 0.5);
        answer.Right[n] = static_cast<float>(r * 0.5);
    }
    return answer;
}
