// What the workshop has made can't be heard here, but measured.
#include "engine/audio/SoundLibrary.h"
#include "engine/storage/Resources.h"

#include <gtest/gtest.h>
#include <vorbis/vorbisfile.h>

#include <array>
#include <cstring>
#include <map>

namespace
{
constexpr double Rate = SoundLibrary::SampleRate;

// The channels follow each other in every sample.
struct Heard
{
    int Channels = 1;
    std::vector<float> Samples;
    // Samples counts the values of all channels together, so a stereo track has two for each
    // moment and is divided by both channels and rate.
    double Seconds() const { return static_cast<double>(Samples.size()) / Channels / Rate; }
};

// Takes the samples as 16-bit numbers right behind a header of 44 bytes. A file that is missing or
// holds no more than a header gives an empty result, which callers have to check before they use
// the first sample.
Heard HearSound(const std::string& name)
{
    const std::string file = Resources::Read("sounds/" + name + ".wav").value_or("");
    Heard heard;
    if (file.size() <= 44)
        return heard;
    heard.Channels = file[22];
    // A single byte left over at the end is ignored. Dividing by 32768 maps the samples to -1 up
    // to just below 1; 16384 becomes 0.5.
    for (std::size_t at = 44; at + 1 < file.size(); at += 2)
    {
        std::int16_t sample = 0;
        std::memcpy(&sample, file.data() + at, 2);
        heard.Samples.push_back(static_cast<float>(sample) / 32768);
    }
    return heard;
}

// Decodes a whole track into memory, taking it as stereo. If it can't be found or opened, no
// samples come back and its length is 0, which the test of the lengths then reports.
Heard Track(const std::string& name)
{
    Heard heard{2, {}};
    OggVorbis_File file;
    const auto path = Resources::Find("music/" + name + ".ogg");
    if (!path || ov_fopen(path->c_str(), &file) != 0)
        return heard;
    std::array<std::int16_t, 8192> piece;
    int part = 0;
    // ov_read answers in bytes, so half as many samples are taken. It gives 0 at the end and a
    // negative number on an error, and both end the loop; a track cut short that way shows in its
    // length. The arguments ask for little-endian, two bytes and signed, to match the buffer.
    for (long read; (read = ov_read(&file, reinterpret_cast<char*>(piece.data()), sizeof piece, 0,
                                    2, 1, &part)) > 0;)
        for (long i = 0; i < read / 2; ++i)
            heard.Samples.push_back(static_cast<float>(piece[static_cast<std::size_t>(i)]) / 32768);
    // Also closes the file, and may be called just because opening it succeeded.
    ov_clear(&file);
    return heard;
}

// How its strength is spread from low to high, how long it lasts, and when most of it is heard:
// all in decibels.
using Features = std::array<double, 10>;
// Splits the sound into eight bands from the top down and sums the energy of each. Energies are
// taken as shares of the total, so the same sound played louder has nearly the same character.
// Length and the mean time of the energy follow as the ninth and tenth numbers.
Features Character(const Heard& heard)
{
    constexpr std::size_t Bands = 8;
    Features character{};
    std::array<double, 2 * Bands> low{};
    // The tiny start keeps the divisions below from dividing by zero when a sound is silent.
    double total = 1e-12, middle = 0;
    const auto channels = static_cast<std::size_t>(heard.Channels);
    // Steps over the other channels, so the first one alone is measured.
    for (std::size_t i = 0; i < heard.Samples.size(); i += channels)
    {
        double rest = heard.Samples[i];
        for (std::size_t band = 0; band < Bands; ++band)
        {
            // The edges halve from band to band: 10000, 5000 and so on down to about 78 hertz.
            // What lies below the last edge is counted in no band.
            const double edge = 10000 / std::pow(2, static_cast<double>(band));
            // The weight of a simple low-pass filter at that edge, with 6.2832 for two pi. Two of
            // them in a row make the cut steeper, and their states must live on from sample to
            // sample, which is why low stands outside the loop.
            const double share = 1 - std::exp(-6.2832 * edge / Rate);
            low[2 * band] += share * (rest - low[2 * band]);
            low[2 * band + 1] += share * (low[2 * band] - low[2 * band + 1]);
            // What the filters hold back belongs to this band, and what they let through is handed
            // to the next lower one.
            const double above = rest - low[2 * band + 1];
            character[band] += above * above;
            total += above * above;
            // Weighs each moment by its energy. Divided by the total, it gives the time around
            // which the sound is centred, in seconds.
            middle += above * above * static_cast<double>(i / channels) / Rate;
            rest = low[2 * band + 1];
        }
    }
    for (std::size_t band = 0; band < Bands; ++band)
        character[band] = 10 * std::log10(character[band] / total + 1e-4);
    // Twice as long counts as roughly 6 decibels more. The 0.05 keeps very short sounds from being
    // driven far apart by a few milliseconds.
    character[Bands] = 20 * std::log10(heard.Seconds() + 0.05);
    character[Bands + 1] = 20 * std::log10(middle / total + 0.01);
    return character;
}

// The root of the mean square over the ten numbers, so it reads in decibels too. Two sounds that
// differ by 5 in a single number are the root of 25 / 10 apart, about 1.58.
double Difference(const Features& one, const Features& other)
{
    double sum = 0;
    for (std::size_t i = 0; i < one.size(); ++i)
        sum += (one[i] - other[i]) * (one[i] - other[i]);
    return std::sqrt(sum / static_cast<double>(one.size()));
}

const SoundIndex& Packed()
{
    // The comma opens the library before its index is taken, and the static does so once for all
    // tests here.
    static const SoundIndex index = (SoundLibrary::Open(), SoundLibrary::Index());
    return index;
}

TEST(PackedSounds, NoneIsSilentOrBrokenOrTooLong)
{
    // Without this an index that came out nearly empty would pass, as the loop would have little
    // to check.
    ASSERT_GT(Packed().Sounds.Size(), 400u);
    for (const auto& [name, record] : Packed().Sounds)
    {
        const Heard heard = HearSound(name);
        // Ends the test, because the averages and the first sample below need at least one sample.
        ASSERT_FALSE(heard.Samples.empty()) << name;
        double peak = 0, sum = 0, energy = 0;
        for (float sample : heard.Samples)
        {
            peak = std::max<double>(peak, std::abs(sample));
            sum += sample;
            energy += sample * sample;
        }
        const auto count = static_cast<double>(heard.Samples.size());
        EXPECT_LT(peak, 0.95) << name << " comes too near the limit";
        EXPECT_GT(peak, 0.03) << name << " is hardly heard";
        // The mean of the samples is the offset from zero. A sound that doesn't swing around zero
        // clicks when it starts and stops.
        EXPECT_LT(std::abs(sum / count), 0.01) << name << " stands beside the middle";
        // A mean square of 1e-6 is 60 decibels below full strength; this catches a sound that is
        // one short click and otherwise silent, which the peak would let through.
        EXPECT_GT(energy / count, 1e-6) << name;
        // The length in the index must be that of the file to a millisecond, so a sound made anew
        // needs its entry renewed as well.
        EXPECT_NEAR(heard.Seconds(), record.Seconds, 0.001) << name;
        EXPECT_LT(heard.Seconds(), 12.5) << name;
        EXPECT_LT(std::abs(heard.Samples.front()), 0.2) << name << " begins with a click";
    }
}

TEST(PackedSounds, FamiliesAreWhole)
{
    // Exact counts, so a member that gets lost or is added unasked is noticed. Whoever changes a
    // family changes its number here too.
    const std::map<std::string, std::size_t> sizes{{"hurt_general", 5},
                                                   {"hurt_adventurer", 6},
                                                   {"hurt_heavy", 13},
                                                   {"hurt_medium", 7},
                                                   {"hurt_peasant", 9},
                                                   {"hurt_weak", 5},
                                                   {"hurt_wizard", 3},
                                                   {"hurt_female", 9},
                                                   {"death_knight", 2},
                                                   {"death_peasant", 3},
                                                   {"death_warrior", 4},
                                                   {"death_assassin", 5},
                                                   {"death_generic", 75},
                                                   {"attack_generic", 55},
                                                   {"scared", 3},
                                                   {"hit", 11},
                                                   {"fall", 30},
                                                   {"fall_female", 7},
                                                   {"fall_bison", 3},
                                                   {"doorhit", 3},
                                                   {"woodsmash", 3},
                                                   {"smack", 3},
                                                   {"shatter", 2},
                                                   {"coinpickup", 4},
                                                   {"splash", 7},
                                                   {"gib", 3},
                                                   {"dig", 2},
                                                   {"portalguardianattack", 3},
                                                   {"teleporter", 2},
                                                   {"steam", 2},
                                                   {"bodyfall", 7}};
    for (const auto& [name, size] : sizes)
    {
        const SoundFamily* family = Packed().Families.Find(name);
        ASSERT_TRUE(family) << name;
        EXPECT_EQ(family->Sounds.size(), size) << name;
        // A family lists its members by name, and a name without a record of its own could not be
        // played.
        for (const std::string& sound : family->Sounds)
            EXPECT_TRUE(Packed().Sounds.Contains(sound)) << sound;
    }
}

// What a battle mixes must be told apart with closed eyes.
TEST(PackedSounds, TrapsAndFoesSoundUnlikeEachOther)
{
    std::vector<std::pair<std::string, Features>> heard;
    for (const char* name : {"Dart",
                             "Bolt",
                             "spiketrap_fire",
                             "pushtrap_fire_2",
                             "harpoon_fire",
                             "tartrap_fire",
                             "grinderjam",
                             "springtrap_fire",
                             "infernotrap_fire",
                             "windtrap_fire",
                             "zap1",
                             "freeze",
                             "explosion",
                             "boulder_smash",
                             "hit3",
                             "woodsmash1",
                             "splash1",
                             "gib_1",
                             "hurt1",
                             "hurt_heavy_1",
                             "hurt_female_1",
                             "death_1",
                             "fall1",
                             "coinpickup0",
                             "metal_lock",
                             "repair",
                             "armorhit",
                             "shieldbreak",
                             "sinisterbell",
                             "puff",
                             "swoosh"})
    {
        // A name may stand for a family or for a single sound; a family is represented by its
        // first member.
        const SoundFamily* family = Packed().Families.Find(name);
        heard.emplace_back(name, Character(HearSound(family ? family->Sounds.front() : name)));
    }
    // Each pair is compared once: the 31 names make 465 pairs. A name added to the list is thus
    // held against all the others.
    for (std::size_t i = 0; i < heard.size(); ++i)
        for (std::size_t j = 0; j < i; ++j)
            EXPECT_GT(Difference(heard[i].second, heard[j].second), 1.5)
                << heard[i].first << " and " << heard[j].first;
}

TEST(PackedSounds, MembersOfAFamilyDiffer)
{
    for (const auto& [name, family] : Packed().Families)
    {
        std::vector<Features> members;
        for (const std::string& sound : family.Sounds)
            members.push_back(Character(HearSound(sound)));
        double sum = 0;
        // Neighbours in the list are compared, not each with each, so three members give two
        // differences and their mean is judged. A family needs at least two: with one, 0 / 0 is no
        // number and the check fails.
        for (std::size_t i = 1; i < members.size(); ++i)
            sum += Difference(members[i], members[i - 1]);
        EXPECT_GT(sum / static_cast<double>(members.size() - 1), 0.25) << name;
    }
}

TEST(PackedMusic, GoesRoundWithoutAStep)
{
    for (const auto& [name, record] : Packed().Tracks)
    {
        const Heard heard = Track(name);
        ASSERT_GE(heard.Seconds(), 55) << name;
        ASSERT_LE(heard.Seconds(), 300) << name; // maps are lingered on
        ASSERT_GT(record.LoopTo, record.LoopFrom) << name;
        // The loop points are counted in moments, not in values of both channels, so dividing by
        // the rate gives seconds.
        ASSERT_LE(record.LoopTo / Rate, heard.Seconds()) << name;
        // The channels alternate, so twice the moment is the place of its first channel; the
        // second isn't looked at.
        const auto at = [&](long sample) {
            return heard.Samples[static_cast<std::size_t>(2 * sample)];
        };
        // The largest step between neighbouring samples shortly before the end of the loop is the
        // measure. The jump from the last sample played, LoopTo - 1, back to LoopFrom may be no
        // larger, or it would be heard as a click. LoopTo has to lie more than 4410 samples in,
        // since the search reaches back that far and one further.
        double usual = 0;
        for (long i = record.LoopTo - 4410; i < record.LoopTo; ++i)
            usual = std::max<double>(usual, std::abs(at(i) - at(i - 1)));
        EXPECT_LE(std::abs(at(record.LoopFrom) - at(record.LoopTo - 1)), usual) << name;
    }
}

TEST(PackedMusic, EveryOccasionHasItsOwn)
{
    for (const char* name : {"Title", "SetupBGM", "StageBGM", "StageBGMIncludingLegacy", "BossBGM",
                             "Victory", "FlawlessVictory", "Defeat"})
    {
        const auto* tracks = Packed().Connections.Find(name);
        // Ends the test when an occasion is unknown, since the list is walked right after. A track
        // named there but absent from the index is reported by its own name.
        ASSERT_TRUE(tracks) << name;
        for (const std::string& track : *tracks)
            EXPECT_TRUE(Packed().Tracks.Contains(track)) << track;
    }
}
} // namespace
