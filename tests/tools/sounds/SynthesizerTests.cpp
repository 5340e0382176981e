/*
 * Makes sounds from small recipes and measures the waves instead of comparing them with stored
 * ones: their pitch, length, loudness, peak and decay. ReadRecipe() turns JSON into a recipe, and
 * Share() measures one frequency in the result.
 */
#include "sounds/Filters.h"
#include "sounds/Synthesizer.h"

#include <gtest/gtest.h>

namespace
{
Recipe ReadRecipe(std::string json)
{
    JsonDocument document(std::move(json));
    Recipe recipe;
    // Errors are gathered and not thrown, so they are checked here. Otherwise a misspelt recipe
    // would be tested as if it were right.
    Reading reading("test.json");
    Read(document.Root(), recipe, reading);
    EXPECT_TRUE(reading.Errors().empty());
    return recipe;
}

// How strongly a frequency is in it.
double Share(const Wave& wave, double frequency)
{
    // Multiplies the wave with a cosine and a sine and takes the length of both sums, so the phase
    // of the tone doesn't matter. A pure sine of strength 1 gives about 0.5 at its own frequency,
    // whatever its length.
    double real = 0, imaginary = 0;
    for (std::size_t i = 0; i < wave.size(); ++i)
    {
        const double angle = Turn * frequency * static_cast<double>(i) / SampleRate;
        real += wave[i] * std::cos(angle);
        imaginary += wave[i] * std::sin(angle);
    }
    return std::hypot(real, imaginary) / static_cast<double>(wave.size());
}

TEST(Synthesizer, TheSeedMakesTheSound)
{
    const Recipe cry = ReadRecipe(R"({"layers": [{"is": "voice", "pitch": [150, 300]}]})");
    EXPECT_EQ(Synthesize(cry, 1), Synthesize(cry, 1));
    EXPECT_NE(Synthesize(cry, 1), Synthesize(cry, 2));
}

TEST(Synthesizer, TonesHaveTheirPitch)
{
    for (const char* wave : {"sine", "triangle", "saw", "square"})
    {
        const Wave tone =
            Synthesize(ReadRecipe(std::string(R"({"layers": [{"is": "tone", "wave": ")") + wave +
                                  R"(", "pitch": 440, "hold": 0.5}]})"),
                       1);
        // 620 is no multiple of 440, so the overtones of the richer waves don't count there.
        EXPECT_GT(Share(tone, 440), 20 * Share(tone, 620)) << wave;
        EXPECT_NEAR(static_cast<double>(tone.size()) / SampleRate, 0.6, 0.03) << wave;
    }
}

TEST(Synthesizer, LoopsCloseWithoutAStep)
{
    // 137.3 turns don't close after one second, and the tone is held longer than the loop lasts,
    // so the ends meet only if the loop is joined on purpose.
    const Wave loop = Synthesize(
        ReadRecipe(R"({"loop": 1, "layers": [{"is": "tone", "pitch": 137.3, "hold": 2}]})"), 1);
    ASSERT_EQ(loop.size(), static_cast<std::size_t>(SampleRate));
    EXPECT_LT(std::abs(loop.front() - loop.back()), 0.05);
}

TEST(Level, MakesQuietAndLoudAlikeAndKeepsFromTheLimit)
{
    for (const double strength : {0.001, 0.1, 5.0})
    {
        Wave wave(SampleRate);
        for (std::size_t i = 0; i < wave.size(); ++i)
            wave[i] = static_cast<float>(
                strength * std::sin(Turn * 700 * static_cast<double>(i) / SampleRate));
        Level({&wave}, -18);
        EXPECT_NEAR(Loudness(wave), -18, 0.5) << strength;
        EXPECT_LT(Peak(wave), 0.9) << strength;
    }
}

TEST(Room, AnswersAndDiesAway)
{
    Wave clap(100, 0.5f);
    const StereoWave answer = Room(0.5, 0.8, 0.5).Answer({clap, clap});
    const auto strength = [&](double begin, double end) {
        double sum = 0;
        // Sums squares, so the limit of 1e-3 below means 30 decibels less. The answer must last at
        // least 0.8 seconds for these indices to exist.
        for (auto i = static_cast<std::size_t>(begin * SampleRate); i < end * SampleRate; ++i)
            sum += answer.Left[i] * answer.Left[i];
        return sum;
    };
    EXPECT_GT(strength(0, 0.2), 1e-3);
    EXPECT_LT(strength(0.6, 0.8), strength(0, 0.2) * 1e-3);
}
} // namespace
