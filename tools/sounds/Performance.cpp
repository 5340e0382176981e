#include "Performance.h"

#include "Filters.h"

#include <fluidsynth.h>

#include <memory>
#include <mutex>
#include <numeric>
#include <stdexcept>

namespace
{
constexpr const char* SoundFont = "/usr/share/sounds/sf2/FluidR3_GM.sf2";
constexpr int Block = 64; // samples that the synthesiser computes at once

using Settings = std::unique_ptr<fluid_settings_t, decltype(&delete_fluid_settings)>;
using Synthesizer = std::unique_ptr<fluid_synth_t, decltype(&delete_fluid_synth)>;

long Blocks(double seconds) { return std::lround(seconds * SampleRate / Block); }

// Synthesisers share what they read of the sound font, and don't stand it when several open or
// close it at the same time.
std::mutex SoundFontLock;

struct Happening
{
    long At; // in blocks
    bool IsBegin;
    const Note* Played;
};

StereoWave PlayAlone(const Player& player, const std::vector<const Note*>& notes, long length)
{
    Settings settings(new_fluid_settings(), delete_fluid_settings);
    fluid_settings_setnum(settings.get(), "synth.sample-rate", SampleRate);
    fluid_settings_setint(settings.get(), "synth.reverb.active", 0);
    fluid_settings_setint(settings.get(), "synth.chorus.active", 0);
    fluid_settings_setint(settings.get(), "synth.dynamic-sample-loading", 1);
    fluid_settings_setnum(settings.get(), "synth.gain", 0.5);
    std::unique_lock lock(SoundFontLock);
    Synthesizer synth(new_fluid_synth(settings.get()), delete_fluid_synth);
    const int font = synth ? fluid_synth_sfload(synth.get(), SoundFont, 1) : FLUID_FAILED;
    if (font == FLUID_FAILED)
        throw std::runtime_error(std::string("can't open the sound font ") + SoundFont);
    const bool isDrum = player.DrumKey >= 0;
    fluid_synth_set_channel_type(synth.get(), 0, isDrum ? CHANNEL_TYPE_DRUM : CHANNEL_TYPE_MELODIC);
    fluid_synth_program_select(synth.get(), 0, font, isDrum ? 128 : 0, player.Program);
    lock.unlock();

    std::vector<Happening> happenings;
    for (const Note* note : notes)
    {
        const long begin = Blocks(note->Begin);
        happenings.push_back({begin, true, note});
        happenings.push_back({std::max(Blocks(note->End), begin + 1), false, note});
    }
    // What ends makes room for what begins.
    std::stable_sort(
        happenings.begin(), happenings.end(), [](const Happening& one, const Happening& other) {
            return one.At != other.At ? one.At < other.At : one.IsBegin < other.IsBegin;
        });

    const auto samples = static_cast<std::size_t>(length * Block);
    StereoWave wave{Wave(samples), Wave(samples)};
    std::size_t next = 0;
    for (long block = 0; block < length; ++block)
    {
        for (; next < happenings.size() && happenings[next].At <= block; ++next)
        {
            const Note& note = *happenings[next].Played;
            if (happenings[next].IsBegin)
                fluid_synth_noteon(synth.get(), 0, note.Key, note.Strength);
            else
                fluid_synth_noteoff(synth.get(), 0, note.Key);
        }
        const int at = static_cast<int>(block) * Block;
        fluid_synth_write_float(synth.get(), Block, wave.Left.data(), at, 1, wave.Right.data(), at,
                                1);
    }
    lock.lock();
    synth.reset();
    return wave;
}

std::vector<const Note*> PartOf(int player, const std::vector<Note>& notes)
{
    std::vector<const Note*> part;
    for (const Note& note : notes)
        if (note.Player == player)
            part.push_back(&note);
    return part;
}

// How loud somebody is while he plays.
double LoudnessWhilePlaying(const StereoWave& wave)
{
    constexpr std::size_t Window = SampleRate / 5;
    Shelf shelf(1500, 4); // as the ear weighs it
    Filter low;
    low.Set(60, std::numbers::sqrt2 / 2);
    std::vector<double> windows;
    for (std::size_t begin = 0; begin + Window <= wave.Left.size(); begin += Window)
    {
        double sum = 0;
        for (std::size_t i = begin; i < begin + Window; ++i)
        {
            low.Feed(shelf.Feed((wave.Left[i] + wave.Right[i]) / 2));
            sum += low.High() * low.High();
        }
        windows.push_back(sum / Window);
    }
    if (windows.empty())
        return -180;
    const double loudest = *std::max_element(windows.begin(), windows.end());
    double sum = 0;
    int count = 0;
    for (double window : windows)
        if (window > loudest * 0.03) // the rest are pauses
        {
            sum += window;
            ++count;
        }
    return count ? ToDecibels(std::sqrt(sum / count)) : -180;
}

// How far what is bright lies below the whole, in decibels.
double Highs(const StereoWave& wave)
{
    const auto energy = [](const Wave& of) {
        return std::inner_product(of.begin(), of.end(), of.begin(), 0.0);
    };
    Wave high = wave.Left;
    CutBelow(high, 2500);
    return ToDecibels(std::sqrt(energy(high) / energy(wave.Left)));
}

// Keeps the loudest moments from standing out: slowly, so that it isn't heard.
void Compress(StereoWave& wave, double threshold, double share)
{
    const double attack = 1 - std::exp(-1 / (0.02 * SampleRate));
    const double release = 1 - std::exp(-1 / (0.35 * SampleRate));
    double energy = 0;
    for (std::size_t i = 0; i < wave.Left.size(); ++i)
    {
        const double now = (wave.Left[i] * wave.Left[i] + wave.Right[i] * wave.Right[i]) / 2;
        energy += (now > energy ? attack : release) * (now - energy);
        const double over = ToDecibels(std::sqrt(energy)) - threshold;
        if (over <= 0)
            continue;
        const auto gain = static_cast<float>(FromDecibels(-over * share));
        wave.Left[i] *= gain;
        wave.Right[i] *= gain;
    }
}
} // namespace

Performance Performance::Of(const Score& score, double loudness)
{
    // A loop begins anew only after a while, when what stood before it has died away. So the first
    // time it begins clean, and every other time with the echo of its end.
    const bool isLoop = score.LoopFrom >= 0;
    const double tail = score.HallSeconds + 1.5;
    const double round =
        isLoop ? static_cast<double>(Blocks(score.Seconds - score.LoopFrom)) * Block / SampleRate
               : 0;
    std::vector<Note> notes = score.Notes;
    if (isLoop)
        for (const Note& note : score.Notes)
            if (note.Begin >= score.LoopFrom - 0.03 && note.Begin < score.LoopFrom + tail + 0.5)
            {
                notes.push_back(note);
                notes.back().Begin += round;
                notes.back().End += round;
            }
    const long length = Blocks(score.Seconds + tail + (isLoop ? 0.2 : 0));
    Performance result;
    const auto samples = static_cast<std::size_t>(length * Block);
    StereoWave& mix = result.Sound;
    mix = {Wave(samples), Wave(samples)};
    StereoWave toRoom = mix;
    // One player after the other: several scores are played at once, and a whole band for each
    // would take gigabytes.
    for (std::size_t i = 0; i < score.Players.size(); ++i)
    {
        const Player& player = score.Players[i];
        const StereoWave stem = PlayAlone(player, PartOf(static_cast<int>(i), notes), length);
        const double heard = LoudnessWhilePlaying(stem);
        if (heard < -100)
            throw std::runtime_error("player " + player.Name + " is silent");
        const double gain = FromDecibels(-26 + player.Volume - heard);
        const double angle = (player.Pan + 1) * std::numbers::pi / 4;
        const auto left = static_cast<float>(gain * std::cos(angle) * std::numbers::sqrt2);
        const auto right = static_cast<float>(gain * std::sin(angle) * std::numbers::sqrt2);
        const auto room = static_cast<float>(player.Room);
        for (std::size_t n = 0; n < samples; ++n)
        {
            const float l = stem.Left[n] * left, r = stem.Right[n] * right;
            mix.Left[n] += l;
            mix.Right[n] += r;
            toRoom.Left[n] += l * room;
            toRoom.Right[n] += r * room;
        }
    }

    CutBelow(toRoom.Left, 180); // a hall that booms drowns the rest
    CutBelow(toRoom.Right, 180);
    const StereoWave hall = Room(1, score.HallSeconds, 0.5).Answer(toRoom);
    for (std::size_t n = 0; n < samples; ++n)
    {
        mix.Left[n] += hall.Left[n];
        mix.Right[n] += hall.Right[n];
    }
    // A fight covers what little air a sampled orchestra has, so the dull ones are given more.
    constexpr double Wanted = -8.5;
    const double lift = std::clamp(Wanted - Highs(mix), 0.0, 7.0);
    for (Wave* wave : {&mix.Left, &mix.Right})
    {
        CutBelow(*wave, 35);
        Shelve(*wave, 2500, lift);
        Shelve(*wave, 6500, 7);
    }

    Compress(mix, LoudnessWhilePlaying(mix) + 2, 0.45);
    // What counts is how loud it is on the whole, not its loudest moment.
    const double loudest = Loudness(std::vector<const Wave*>{&mix.Left, &mix.Right});
    Level({&mix.Left, &mix.Right}, loudness + loudest - LoudnessWhilePlaying(mix));

    if (!isLoop)
    {
        // It ends when nothing is heard of it any more.
        std::size_t end = samples;
        while (end > 0 && std::abs(mix.Left[end - 1]) + std::abs(mix.Right[end - 1]) < 0.004)
            --end;
        const std::size_t fade = std::min<std::size_t>(end, SampleRate / 5);
        for (Wave* wave : {&mix.Left, &mix.Right})
        {
            wave->resize(end);
            for (std::size_t n = 0; n < fade; ++n)
                (*wave)[end - 1 - n] *= static_cast<float>(n) / static_cast<float>(fade);
        }
        return result;
    }

    result.LoopFrom = std::lround((score.LoopFrom + tail) * SampleRate);
    result.LoopTo = result.LoopFrom + std::lround(round * SampleRate);
    // The last of the loop becomes what stands before its beginning, and what follows is the same
    // as there, so that the join is heard neither in the notes nor in the packing.
    const std::size_t from = static_cast<std::size_t>(result.LoopFrom),
                      to = static_cast<std::size_t>(result.LoopTo), fade = SampleRate / 30;
    constexpr std::size_t After = 4096;
    for (Wave* wave : {&mix.Left, &mix.Right})
    {
        wave->resize(to + After);
        for (std::size_t n = 0; n < fade; ++n)
        {
            const float share = static_cast<float>(n) / static_cast<float>(fade);
            float& sample = (*wave)[to - fade + n];
            sample += share * ((*wave)[from - fade + n] - sample);
        }
        for (std::size_t n = 0; n < After; ++n)
            (*wave)[to + n] = (*wave)[from + n];
    }
    return result;
}
