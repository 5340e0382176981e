// Sound as numbers.
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

constexpr int SampleRate = 44100;
constexpr double Turn = 2 * std::numbers::pi;

using Wave = std::vector<float>; // one channel, -1 ... 1
struct StereoWave
{
    Wave Left, Right;
};

inline double FromDecibels(double decibels) { return std::pow(10, decibels / 20); }
inline double ToDecibels(double factor) { return 20 * std::log10(std::max(factor, 1e-9)); }

// As the ear weighs it: the loudest fifth of a second, in decibels. Several channels add up.
double Loudness(const std::vector<const Wave*>& channels);
double Loudness(const Wave& wave);
double Peak(const Wave& wave);

// Brings both channels (or the one, if they are the same) to a loudness. Peaks that stand out are
// rounded off, and none comes near the limit.
void Level(const std::vector<Wave*>& channels, double loudness);

// Throw an error that tells the reason if the file can't be written.
void WriteWav(const std::string& path, const std::vector<const Wave*>& channels);
void WriteOgg(const std::string& path, const StereoWave& wave, float quality);
