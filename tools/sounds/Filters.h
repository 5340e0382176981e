// What shapes a sound that is there.
#pragma once

#include "Wave.h"

#include <array>

// Two poles, which may move at every sample without a click.
class Filter
{
public:
    void Set(double frequency, double resonance)
    {
        frequency = std::clamp(frequency, 10.0, SampleRate * 0.45);
        const double g = std::tan(std::numbers::pi * frequency / SampleRate);
        _k = 1 / resonance;
        _a1 = 1 / (1 + g * (g + _k));
        _a2 = g * _a1;
        _a3 = g * _a2;
    }

    void Feed(double in)
    {
        const double v3 = in - _s2;
        _band = _a1 * _s1 + _a2 * v3;
        _low = _s2 + _a2 * _s1 + _a3 * v3;
        _s1 = 2 * _band - _s1;
        _s2 = 2 * _low - _s2;
        _in = in;
    }

    double Low() const { return _low; }
    double Band() const { return _band * _k; } // as loud in the middle as what comes in
    double High() const { return _in - _k * _band - _low; }

private:
    double _k = 1, _a1 = 0, _a2 = 0, _a3 = 0, _s1 = 0, _s2 = 0, _low = 0, _band = 0, _in = 0;
};

// Raises or lowers all above a frequency.
class Shelf
{
public:
    Shelf(double frequency, double decibels)
        : _more(FromDecibels(decibels) - 1), _step(1 - std::exp(-Turn * frequency / SampleRate))
    {}
    double Feed(double in)
    {
        _low += _step * (in - _low);
        return in + _more * (in - _low);
    }

private:
    double _more, _step, _low = 0;
};

void CutBelow(Wave& wave, double frequency);
void CutAbove(Wave& wave, double frequency);
void Shelve(Wave& wave, double frequency, double decibels);
void Overdrive(Wave& wave, double drive);
void Echo(Wave& wave, double seconds, double share, double tail);

// Eight delays that feed each other. The wave grows by its tail.
class Room
{
public:
    Room(double size, double seconds, double brightness); // 1 is a hall of some 20 m; until -60 dB
    StereoWave Answer(const StereoWave& wave) const;      // without what came in

private:
    static constexpr int Count = 8;
    std::array<std::size_t, Count> _delays{};
    std::array<double, Count> _feedback{};
    double _damping, _tail;
};
