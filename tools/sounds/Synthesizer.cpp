/*
 * Turns a recipe into one mono wave by synthesis alone, with a single seeded random stream
 * deciding each amount. Synthesize draws the overall pitch, speed and throat, then for each
 * repetition of each layer fixes the layer's amounts in a Drawn, renders it as tone, noise, strike
 * or voice, filters it and adds it to the sum at its time. Drive, echo, room and the final cuts
 * then work on the whole sum, before its end is folded into a loop or trimmed. Since the stream is
 * shared, a draw added, removed or moved changes what comes after it.
 */
#include "Synthesizer.h"

#include "Filters.h"

#include <array>
#include <sstream>

namespace
{
// One layer once, with all its amounts drawn.
struct Drawn
{
    // Times are divided by speed, so a speed of 2 halves them, while pitch and throat multiply
    // what the layer asks for. The lower limits on Attack and Release keep Envelope from dividing
    // by zero and leave short ramps against clicks.
    Drawn(const Layer& layer, Random& random, double pitch, double speed, double throat)
        : Source(layer), Speed(speed)
    {
        Level = FromDecibels(layer.Level.Draw(random));
        Attack = std::max(layer.Attack.Draw(random) / speed, 0.0005);
        Hold = layer.Hold.Draw(random) / speed;
        Release = std::max(layer.Release.Draw(random) / speed, 0.002);
        Fade = layer.Fade.Draw(random);
        Pitch = layer.Pitch.Draw(random) * pitch;
        // Pitch changes are kept in octaves so that Bend can simply add them up: a factor of 2
        // becomes 1, and semitones are divided by 12. The limit of 0.01 keeps the logarithm
        // finite.
        Glide = std::log2(std::max(layer.Glide.Draw(random), 0.01));
        GlideTime = layer.GlideTime.Draw(random) / speed;
        Vibrato = layer.Vibrato.Draw(random) / 12;
        VibratoRate = layer.VibratoRate.Draw(random);
        Tremolo = layer.Tremolo.Draw(random);
        TremoloRate = layer.TremoloRate.Draw(random);
        Throat = layer.Throat.Draw(random) * throat;
        Arc = layer.Arc.Draw(random) / 12;
        // Kept off 0 and 1 because Bend divides by both ArcAt and 1 - ArcAt.
        ArcAt = std::clamp(layer.ArcAt.Draw(random), 0.01, 0.99);
        Start = random.NextDouble();
        Length = Attack + Hold + Release;
    }

    std::size_t Samples() const { return static_cast<std::size_t>(Length * SampleRate); }

    // A straight rise, a level hold, then a fall whose curve is set by Fade. With Attack 0.1, Hold
    // 0.2, Release 0.5 and Fade 2, time 0.55 is halfway down the release and gives 0.5 squared,
    // 0.25. Past the end the base is held at 0, as a negative one with a broken exponent would
    // give no number.
    double Envelope(double time) const
    {
        double value = time < Attack ? time / Attack
                       : time < Attack + Hold
                           ? 1
                           : std::pow(std::max(1 - (time - Attack - Hold) / Release, 0.0), Fade);
        // Tremolo only takes away: the factor swings between 1 - Tremolo and 1, so the peak stays
        // where it was.
        if (Tremolo > 0)
            value *= 1 - Tremolo * (0.5 + 0.5 * std::sin(Turn * TremoloRate * time));
        return value;
    }

    // Octaves above the pitch.
    double Bend(double time) const
    {
        // With a GlideTime the glide arrives then and stays there; without one it is stretched
        // over the whole length.
        const double way = GlideTime > 0 ? std::min(time / GlideTime, 1.0) : time / Length;
        double bend = Glide * way;
        if (Vibrato > 0)
            bend += Vibrato * std::sin(Turn * (VibratoRate * time + Start));
        if (Arc != 0)
        {
            // Up in a straight line to the full Arc at ArcAt, and back to nothing at the end. With
            // ArcAt 0.25, a share of 0.625 is halfway down again and adds half of Arc.
            const double share = time / Length;
            bend += Arc * (share < ArcAt ? share / ArcAt : (1 - share) / (1 - ArcAt));
        }
        return bend;
    }

    // A reference, so the layer must outlive this.
    const Layer& Source;
    double Speed, Level, Attack, Hold, Release, Fade, Pitch, Glide, GlideTime, Vibrato, VibratoRate,
        Tremolo, TremoloRate, Throat, Arc, ArcAt, Start, Length;
};

// The corner of a wave that jumps, rounded over one sample on both sides.
double Corner(double phase, double step)
{
    // Goes from -1 at the jump to 0 one step later, and below from 0 up to 1 just before it. Taken
    // from a saw, it makes both sides meet at 0 instead of leaping from 1 to -1, which softens the
    // aliasing. The step must stay under 0.5 or the two zones would overlap.
    if (phase < step)
        return phase /= step, phase + phase - phase * phase - 1;
    if (phase > 1 - step)
        return phase = (phase - 1) / step, phase * phase + phase + phase + 1;
    return 0;
}

double ShapeAt(Layer::Shape shape, double phase, double step)
{
    switch (shape)
    {
    case Layer::Shape::sine:
        return std::sin(Turn * phase);
    case Layer::Shape::triangle:
        // Shifted by a quarter so that it starts at 0 and rises like the sine: phase 0.25 gives 1
        // and 0.75 gives -1. It has no jump and needs no Corner.
        return 1 - 4 * std::abs(std::fmod(phase + 0.25, 1) - 0.5);
    case Layer::Shape::saw:
        return 2 * phase - 1 - Corner(phase, step);
    case Layer::Shape::square:
        // Two jumps, two corners: the rise at phase 0, and the fall at 0.5, which the shifted
        // phase brings to 0.
        return (phase < 0.5 ? 1 : -1) + Corner(phase, step) -
               Corner(std::fmod(phase + 0.5, 1), step);
    }
    return 0;
}

Wave MakeTone(const Drawn& drawn, Random& random)
{
    const Layer& layer = drawn.Source;
    const double fm = layer.Fm.Draw(random), fmRatio = layer.FmRatio.Draw(random);
    // From cents to octaves, to be added to Bend.
    const double detune = layer.Detune.Draw(random) / 1200;
    Wave wave(drawn.Samples());
    for (int voice = 0; voice < layer.Unison; ++voice)
    {
        // Detune is the full width between the outermost voices: three voices at 20 cents lie at
        // -10, 0 and 10. A single voice skips this, as it would divide by zero.
        const double apart = layer.Unison > 1 ? detune * (voice / (layer.Unison - 1.0) - 0.5) : 0;
        // Several voices begin at random phases, so that they do not all start in step as one loud
        // wave; a lone voice begins at 0.
        double phase = layer.Unison > 1 ? random.NextDouble() : 0, modulator = 0;
        for (std::size_t i = 0; i < wave.size(); ++i)
        {
            const double time = static_cast<double>(i) / SampleRate;
            const double envelope = drawn.Envelope(time);
            // The share of a period that one sample covers. The limit keeps it below half the
            // sample rate, and below what Corner can bear.
            const double step =
                std::min(drawn.Pitch * std::exp2(drawn.Bend(time) + apart) / SampleRate, 0.45);
            phase = std::fmod(phase + step, 1);
            double at = phase;
            if (fm > 0)
            {
                modulator = std::fmod(modulator + step * fmRatio, 1);
                // The modulation follows the envelope, so the tone grows duller as it fades.
                // Dividing by Turn makes periods of radians, and floor brings negative phases back
                // into 0 to 1 too, which fmod would not.
                at += fm * envelope * std::sin(Turn * modulator) / Turn;
                at -= std::floor(at);
            }
            double value = 0;
            // Harmonics, if there are any, replace the shape. Those too high for the sample rate
            // are left out sample by sample, so a rising glide loses them on its way: at a step of
            // 0.1 the first four sound.
            if (layer.Harmonics.empty())
                value = ShapeAt(layer.Wave, at, step);
            else
                for (std::size_t n = 0; n < layer.Harmonics.size(); ++n)
                    if (step * static_cast<double>(n + 1) < 0.45)
                        value +=
                            layer.Harmonics[n] * std::sin(Turn * at * static_cast<double>(n + 1));
            // Voices out of step add up in power and not in height, hence the square root.
            wave[i] += static_cast<float>(value * envelope / std::sqrt(layer.Unison));
        }
    }
    return wave;
}

Wave MakeNoise(const Drawn& drawn, Random& random)
{
    const Layer& layer = drawn.Source;
    // From clicks a second to the chance of one in a single sample.
    const double density = layer.Density.Draw(random) / SampleRate;
    Wave wave(drawn.Samples());
    std::array<double, 3> pink{};
    double brown = 0;
    for (std::size_t i = 0; i < wave.size(); ++i)
    {
        const double white = 2 * random.NextDouble() - 1;
        double value = white;
        switch (layer.Of)
        {
        case Layer::Colour::white:
            value *= 0.6;
            break;
        case Layer::Colour::pink:
            // Three smoothed copies of the same noise, from long memory to short, add up to a
            // spectrum that falls by about 3 decibels an octave.
            pink[0] = 0.99765 * pink[0] + white * 0.0990460;
            pink[1] = 0.96300 * pink[1] + white * 0.2965164;
            pink[2] = 0.57000 * pink[2] + white * 1.0526913;
            value = (pink[0] + pink[1] + pink[2] + white * 0.1848) * 0.25;
            break;
        case Layer::Colour::brown:
            // A running sum of the noise. The factor just below 1 lets it forget, or it would
            // wander off without bound.
            value = (brown = 0.996 * brown + white * 0.06) * 1.6;
            break;
        case Layer::Colour::crackle:
            value = random.NextDouble() < density ? white * (0.3 + random.NextDouble()) * 3 : 0;
            break;
        }
        wave[i] = static_cast<float>(value * drawn.Envelope(static_cast<double>(i) / SampleRate));
    }
    return wave;
}

// How a thing rings when it is struck.
struct Body
{
    std::vector<double> Modes; // multiples of the lowest
    double Evenness;           // how much the higher ones are heard
    double Damping;            // how much sooner they end
    double Noise;              // of the contact
};

// The value of the enum is the row, so the rows must keep the order of Layer::Matter, and a new
// matter needs its own row at the same place.
const Body& BodyOf(Layer::Matter matter)
{
    static const std::array<Body, 9> bodies{{
        {{1, 2.57, 3.95, 5.2, 6.7, 9.1, 11.3}, 0.45, 1.6, 0.5},                        // wood
        {{1, 1.59, 2.76, 3.43, 5.40, 6.82, 8.93, 11.2, 13.3, 16.1}, 0.75, 0.18, 0.25}, // metal
        {{1, 1.31, 1.72, 2.17, 2.79, 3.51, 4.4, 5.6, 7.3}, 0.6, 2.2, 1.0},             // stone
        {{1, 2.32, 4.25, 6.63, 9.38, 12.2, 15.1}, 0.8, 0.25, 0.2},                     // glass
        {{1, 1.83, 2.91, 4.37, 6.2, 8.5}, 0.6, 1.1, 0.4},                              // bone
        {{1, 1.59, 2.14, 2.30, 2.65, 2.92, 3.16, 3.50}, 0.4, 1.0, 0.35},               // skin
        {{0.5, 1, 1.19, 1.5, 2, 2.51, 2.66, 3.01, 4.1, 5.4, 6.8}, 0.6, 0.35, 0.1},     // bell
        {{1, 1.47, 2.09, 2.56, 3.39, 4.21, 5.1}, 0.9, 0.2, 0.15},                      // coin
        {{1, 2.003, 3.01, 4.02, 5.04, 6.07, 7.1, 8.15, 9.2}, 0.6, 0.5, 0.2},           // string
    }};
    return bodies[static_cast<std::size_t>(matter)];
}

Wave MakeStrike(const Drawn& drawn, Random& random)
{
    const Layer& layer = drawn.Source;
    const Body& body = BodyOf(layer.On);
    // A strike takes its length from Ring and does not use the Envelope: each mode dies away by
    // itself.
    const double ring = layer.Ring.Draw(random) / drawn.Speed;
    const double hardness = std::clamp(layer.Hardness.Draw(random), 0.0, 1.0);
    Wave wave(static_cast<std::size_t>((ring * 1.1 + 0.02) * SampleRate));

    for (std::size_t n = 0; n < body.Modes.size(); ++n)
    {
        // Where it is struck, and how it was made, changes each mode a little.
        const double ratio = body.Modes[n] * (n ? 1 + 0.03 * (random.NextDouble() - 0.5) : 1);
        // Drawn before the mode may be skipped for being too high, so that a higher pitch does not
        // shift the random numbers of the modes after it.
        const double place = 0.35 + 0.65 * random.NextDouble();
        const double frequency = drawn.Pitch * ratio;
        if (frequency > SampleRate * 0.42)
            continue;
        // How loud the mode is. The exponent grows with the octaves above the pitch, so ratio 1
        // stays at 1 and higher modes lose more, the more so for a soft blow: in wood an octave up
        // keeps about 0.42 at hardness 1 and 0.11 at 0. Ratios below 1 count as 1, or they would
        // come out louder than the pitch itself.
        const double soft = std::pow(body.Evenness * (0.45 + 0.75 * hardness),
                                     std::log2(std::max(ratio, 1.0)) * 1.4);
        // Higher modes end sooner. With a ring of one second, wood's second mode at 2.57 lasts
        // about 0.28 seconds, metal's at 2.76 about 0.76.
        const double seconds = std::max(ring / (1 + body.Damping * (ratio - 1)), 0.01);
        // The factor for each sample that brings the mode down to a thousandth, 60 decibels, after
        // these seconds.
        const double decay = std::pow(10, -3 / (seconds * SampleRate));
        const double turn = Turn * frequency / SampleRate;
        // The last two samples are enough to compute the next one of a dying sine, without calling
        // sin for each. This holds only while the frequency stands still, so a glide takes the
        // slower way below with a phase of its own.
        double before = 0, now = std::sin(turn) * soft * (n ? place : 1);
        const double feed = 2 * decay * std::cos(turn), back = decay * decay;
        const double glide = drawn.Glide;
        if (glide == 0)
            for (float& sample : wave)
            {
                sample += static_cast<float>(now);
                const double next = feed * now - back * before;
                before = now;
                now = next;
            }
        else
        {
            double phase = 0, level = soft * (n ? place : 1);
            for (std::size_t i = 0; i < wave.size(); ++i, level *= decay)
            {
                // Bend counts in shares of Length but the strike lasts for ring, so the time is
                // rescaled: with Length 0.5 and ring 2, one second in is asked for as 0.25,
                // halfway in both.
                phase += turn * std::exp2(drawn.Bend(static_cast<double>(i) / SampleRate *
                                                     drawn.Length / ring));
                wave[i] += static_cast<float>(level * std::sin(phase));
            }
        }
    }

    // The contact itself: shorter and brighter, the harder it is.
    const double contact = 0.012 - 0.009 * hardness;
    Filter tone;
    tone.Set(600 + 9000 * hardness * hardness, 0.7);
    // After five times the contact, the noise is below a hundredth of its start and can stop.
    for (std::size_t i = 0; i < wave.size() && i < contact * 5 * SampleRate; ++i)
    {
        tone.Feed(2 * random.NextDouble() - 1);
        wave[i] += static_cast<float>(tone.Low() * body.Noise * 2 *
                                      std::exp(-static_cast<double>(i) / (contact * SampleRate)));
    }
    // A very short rise from 0, since the noise would otherwise begin with a jump.
    const std::size_t rise = static_cast<std::size_t>(0.0006 * SampleRate);
    for (std::size_t i = 0; i < std::min(rise, wave.size()); ++i)
        wave[i] *= static_cast<float>(i) / static_cast<float>(rise);
    return wave;
}

// The first three make the vowel, the others the voice.
std::array<double, 10> FormantsOf(char vowel)
{
    // Each row has ten entries, matched by place with Widths and memory in MakeVoice. Letters not
    // listed get the default, as does the "h" used there when a layer names no vowels.
    switch (vowel)
    {
    case 'a':
        return {760, 1180, 2500, 3500, 4500, 5500, 6500, 7500, 8500, 9500};
    case 'A':
        return {680, 1720, 2450, 3550, 4500, 5500, 6500, 7500, 8500, 9500};
    case 'e':
        return {510, 1850, 2500, 3550, 4500, 5500, 6500, 7500, 8500, 9500};
    case 'i':
        return {290, 2290, 3010, 3600, 4600, 5500, 6500, 7500, 8500, 9500};
    case 'o':
        return {520, 880, 2410, 3400, 4400, 5500, 6500, 7500, 8500, 9500};
    case 'u':
        return {320, 850, 2240, 3300, 4300, 5500, 6500, 7500, 8500, 9500};
    default:
        return {620, 1220, 2450, 3450, 4450, 5500, 6500, 7500, 8500, 9500}; // as in hut
    }
}

// A throat that buzzes, and a mouth that gives the buzz its vowel.
Wave MakeVoice(const Drawn& drawn, Random& random)
{
    const Layer& layer = drawn.Source;
    const double rasp = layer.Rasp.Draw(random), breath = layer.Breath.Draw(random);
    std::vector<std::string> words;
    std::istringstream text(layer.Vowels);
    for (std::string word; text >> word;)
        words.push_back(word);
    // One word is chosen for the whole sound, and its letters are the vowels it passes through.
    const std::string vowels = words.empty() ? "h" : random.Item(words);
    constexpr std::array<double, 10> Widths{90, 110, 150, 220, 280, 350, 450, 550, 650, 750};

    Wave wave(drawn.Samples());
    std::array<std::array<double, 2>, 10> memory{};
    double phase = 0, strength = 1, unsteady = 0, lowNoise = 0;
    for (std::size_t i = 0; i < wave.size(); ++i)
    {
        const double time = static_cast<double>(i) / SampleRate, share = time / drawn.Length;
        const double envelope = drawn.Envelope(time);
        phase += drawn.Pitch * std::exp2(drawn.Bend(time) + unsteady) / SampleRate;
        if (phase >= 1)
        {
            // No two periods are alike, least of all in a hoarse voice.
            phase -= 1;
            // Drawn once a period and held until the next, so that the roughness follows the
            // pitch. At rasp 1 the strength lies between 0.17 and 1, at rasp 0 between 0.92 and 1.
            strength = 1 - (0.08 + 0.75 * rasp) * random.NextDouble();
            unsteady = (0.012 + 0.16 * rasp) * (random.NextDouble() - 0.5);
        }
        constexpr double Opening = 0.42, Closing = 0.15;
        double flow = 0;
        // A gentle hump while the throat is open, then a plunge to -1 that snaps back to 0. That
        // sudden end holds most of the high overtones the formants need.
        if (phase < Opening)
            flow = 0.35 * std::sin(std::numbers::pi * phase / Opening);
        else if (phase < Opening + Closing)
            flow = -std::sin(std::numbers::pi / 2 * (phase - Opening) / Closing);
        lowNoise += 0.5 * (2 * random.NextDouble() - 1 - lowNoise);
        double value = flow * strength * (1 - 0.5 * breath) +
                       lowNoise * (breath + 0.25 * rasp) * (phase < Opening ? 1 : 0.4);
        value *= envelope;

        // The vowels are spread evenly over the length. With "aou", a quarter of the way gives
        // place 0.5, halfway from a to o, so the first formant is at 640 before Throat.
        const double place = share * static_cast<double>(vowels.size() - 1);
        const auto from = std::min(static_cast<std::size_t>(place), vowels.size() - 1);
        const auto to = std::min(from + 1, vowels.size() - 1);
        const auto one = FormantsOf(vowels[from]), other = FormantsOf(vowels[to]);
        for (std::size_t n = 0; n < memory.size(); ++n)
        {
            const double frequency = std::min(
                (one[n] + (other[n] - one[n]) * (place - static_cast<double>(from))) * drawn.Throat,
                SampleRate * 0.42);
            // A wider band means a smaller r and a resonance that dies sooner.
            const double r =
                std::exp(-std::numbers::pi * Widths[n] * std::sqrt(drawn.Throat) / SampleRate);
            const double b = 2 * r * std::cos(Turn * frequency / SampleRate), c = -r * r;
            // The factor 1 - b - c lets the lowest frequencies through unchanged. Each resonance
            // feeds the next through value, so they work in a chain and their relative loudness
            // needs no setting.
            const double next = (1 - b - c) * value + b * memory[n][0] + c * memory[n][1];
            memory[n][1] = memory[n][0];
            memory[n][0] = value = next;
        }
        wave[i] = static_cast<float>(value);
    }
    Shelve(wave, 1500, 10); // who shouts is bright
    Shelve(wave, 2800, 12); // and near
    return wave;
}

void Shape(Wave& wave, const Layer& layer, Random& random)
{
    const double resonance = std::max(layer.Resonance.Draw(random), 0.3);
    // Both ends are drawn even if the filter is off, which a begin of 0 or less means. An end of 0
    // or less keeps it where it began.
    const auto pass = [&](const Amount& begin, const Amount& end, auto answer) {
        const double first = begin.Draw(random), last = end.Draw(random);
        if (first <= 0)
            return;
        const double way = last > 0 ? std::log2(last / first) : 0;
        Filter filter;
        for (std::size_t i = 0; i < wave.size(); ++i)
        {
            // The sweep is even in octaves: from 400 to 1600 it passes 800 in the middle. Setting
            // the filter anew every 16 samples is fine enough and saves work.
            if (i % 16 == 0)
                filter.Set(first * std::exp2(way * static_cast<double>(i) /
                                             static_cast<double>(wave.size())),
                           resonance);
            filter.Feed(wave[i]);
            wave[i] = static_cast<float>(answer(filter));
        }
    };
    pass(layer.Low, layer.LowTo, [](const Filter& filter) { return filter.Low(); });
    pass(layer.High, layer.HighTo, [](const Filter& filter) { return filter.High(); });
    pass(layer.Band, layer.BandTo, [](const Filter& filter) { return filter.Band() * 2; });
    Overdrive(wave, layer.Drive.Draw(random));
}

void Add(Wave& sum, const Wave& wave, double at, double level)
{
    const auto begin = static_cast<std::size_t>(std::max(at, 0.0) * SampleRate);
    if (sum.size() < begin + wave.size())
        sum.resize(begin + wave.size());
    for (std::size_t i = 0; i < wave.size(); ++i)
        sum[begin + i] += static_cast<float>(level * wave[i]);
}

// What comes after the end is laid over the beginning.
void Close(Wave& wave, double seconds)
{
    const auto length = static_cast<std::size_t>(seconds * SampleRate);
    const std::size_t fade = length / 5;
    // Makes room for the fade, with silence if the sound is too short, before the loop below reads
    // past length.
    wave.resize(std::max(wave.size(), length + fade));
    for (std::size_t i = 0; i < fade; ++i)
    {
        const double share = static_cast<double>(i) / static_cast<double>(fade);
        // The first sample becomes wave[length], the very one that follows the last one kept, so
        // the seam is not heard. Square roots keep the power even: halfway both count 0.71.
        wave[i] = static_cast<float>(wave[i] * std::sqrt(share) +
                                     wave[length + i] * std::sqrt(1 - share));
    }
    wave.resize(length);
}

void TrimSilence(Wave& wave)
{
    // Measured against the peak, about 56 decibels below it. A wave that is all silence ends up
    // empty.
    const double threshold = Peak(wave) * 0.0015;
    std::size_t end = wave.size();
    while (end > 0 && std::abs(wave[end - 1]) <= threshold)
        --end;
    wave.resize(end);
    // The last 8 milliseconds go down to exactly 0, as the cut may fall where something still
    // sounds.
    const std::size_t fade = std::min<std::size_t>(end, SampleRate / 125);
    for (std::size_t i = 0; i < fade; ++i)
        wave[end - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
}
} // namespace

Wave Synthesize(const Recipe& recipe, std::int32_t seed)
{
    Random random(seed);
    const double pitch = recipe.Pitch.Draw(random), speed = recipe.Speed.Draw(random),
                 throat = recipe.Throat.Draw(random);
    Wave sum;
    for (const Layer& layer : recipe.Layers)
    {
        const int times = std::max(1, static_cast<int>(std::lround(layer.Times.Draw(random))));
        double at = layer.At.Draw(random) / speed, level = 0, step = 1;
        for (int i = 0; i < times; ++i)
        {
            // Drawn anew for each repetition, so no two need be alike. Pitch steps multiply and
            // level steps add in decibels: a StepLevel of -3 gives 0, -3, -6.
            const Drawn drawn(layer, random, pitch * step, speed, throat);
            Wave wave = layer.Is == Layer::Sort::tone     ? MakeTone(drawn, random)
                        : layer.Is == Layer::Sort::noise  ? MakeNoise(drawn, random)
                        : layer.Is == Layer::Sort::strike ? MakeStrike(drawn, random)
                                                          : MakeVoice(drawn, random);
            Shape(wave, layer, random);
            Add(sum, wave, at, drawn.Level * FromDecibels(level));
            const double every = layer.Every.Draw(random) / speed;
            const double uneven = layer.Uneven.Draw(random);
            // With Every 0.2 and Uneven 0.5, the next one comes after 0.1 to 0.3 seconds.
            at += every * (1 + uneven * (2 * random.NextDouble() - 1));
            level += layer.StepLevel.Draw(random);
            step *= layer.StepPitch.Draw(random);
        }
    }

    Overdrive(sum, recipe.Drive.Draw(random));
    Echo(sum, recipe.EchoTime.Draw(random), recipe.EchoShare.Draw(random),
         recipe.EchoTime.Most * 5);
    if (const double share = recipe.Room.Draw(random); share > 0)
    {
        const Room room(recipe.RoomSize.Draw(random), recipe.RoomTime.Draw(random), 0.55);
        const StereoWave answer = room.Answer({sum, sum});
        Add(sum, answer.Left, 0, share);
    }
    if (const double low = recipe.Low.Draw(random); low > 0)
        CutAbove(sum, low);
    CutBelow(sum, std::max(recipe.High.Draw(random), 30.0));
    // Last, so that the tails of echo and room are folded into the loop as well, or trimmed with
    // the rest.
    if (recipe.Loop > 0)
        Close(sum, recipe.Loop);
    else
        TrimSilence(sum);
    return sum;
}
