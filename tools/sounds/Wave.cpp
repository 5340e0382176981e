/*
 * Measures how loud samples sound, brings them to a wanted loudness, and writes them as 16-bit WAV
 * or as Ogg Vorbis. Loudness works on a filtered copy, so that measuring leaves the caller's
 * samples alone. Level measures and changes the samples in turns, since its own rounding shifts
 * what it has measured. WriteWav builds the whole file in memory before it opens the target, while
 * WriteOgg feeds the encoder piece by piece and writes pages as they fill up. Both throw when the
 * stream reports a failure.
 */
#include "Wave.h"

#include "Filters.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <stdexcept>

// The ear hears little of the lowest, and most around 3 kHz.
static Wave AsHeard(Wave wave)
{
    Shelve(wave, 1500, 4);
    CutBelow(wave, 60);
    return wave;
}

double Loudness(const std::vector<const Wave*>& channels)
{
    // A window is 8820 samples and a step 2205, so windows overlap by three quarters, and a burst
    // that straddles the edge of one lies more fully in a neighbour.
    constexpr std::size_t Window = SampleRate / 5, Step = Window / 4;
    std::vector<double> energy;
    for (const Wave* channel : channels)
    {
        const Wave heard = AsHeard(*channel);
        for (std::size_t begin = 0; begin < heard.size(); begin += Step)
        {
            double sum = 0;
            for (std::size_t i = begin; i < std::min(begin + Window, heard.size()); ++i)
                sum += heard[i] * heard[i];
            // The first channel adds one entry per step. Later channels add to the same entries,
            // and a longer one extends the list.
            if (begin / Step >= energy.size())
                energy.push_back(0);
            // Divides by the full window even where the wave ends sooner: a steady sound of 2205
            // samples fills a quarter of it and measures about 6 dB lower than a long one.
            energy[begin / Step] += sum / Window;
        }
    }
    // Without samples the answer is the same as for silence, since ToDecibels stops at 1e-9, which
    // is -180 dB.
    return energy.empty() ? -180
                          : ToDecibels(std::sqrt(*std::max_element(energy.begin(), energy.end())));
}
double Loudness(const Wave& wave) { return Loudness(std::vector{&wave}); }

double Peak(const Wave& wave)
{
    float peak = 0;
    for (float sample : wave)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

void Level(const std::vector<Wave*>& channels, double loudness)
{
    // Below Knee samples are only scaled. Above it tanh bends them towards Limit, starting with
    // the same slope so that there is no kink: 0.89 becomes about 0.81, and 2.2 just under 0.89.
    constexpr double Limit = 0.89, Knee = 0.55;
    const std::vector<const Wave*> heard(channels.begin(), channels.end());
    // Rounding takes some loudness away, so that it takes a few rounds.
    for (int round = 0; round < 4; ++round)
    {
        const double missing = loudness - Loudness(heard);
        // The first round always runs, so that tall peaks are rounded even if the loudness is
        // right already.
        if (round > 0 && std::abs(missing) < 0.2)
            break;
        double gain = FromDecibels(missing);
        double peak = 0;
        for (const Wave* wave : channels)
            peak = std::max(peak, Peak(*wave));
        // One gain for all channels keeps their balance. A peak of 0.5 allows a gain of 4.4 at
        // most, so a sound with tall peaks can end quieter than asked. The 1e-9 avoids a division
        // by zero for silence.
        gain = std::min(gain, 2.2 / std::max(peak, 1e-9)); // more would be heard as distortion
        for (Wave* wave : channels)
            for (float& sample : *wave)
            {
                const double loud = std::abs(sample * gain);
                const double kept =
                    loud < Knee ? loud
                                : Knee + (Limit - Knee) * std::tanh((loud - Knee) / (Limit - Knee));
                sample = static_cast<float>(std::copysign(kept, sample));
            }
    }
}

void WriteWav(const std::string& path, const std::vector<const Wave*>& channels)
{
    // Needs at least one channel, and the others must be no shorter than the first, whose length
    // counts for all.
    const std::size_t length = channels[0]->size(), count = channels.size();
    std::string file(44 + length * count * 2, '\0');
    const auto put = [&](std::size_t at, auto value) {
        // The type of the value decides how many bytes are written, hence the casts at each call.
        // The bytes go out in the machine's order, which must be little-endian for WAV.
        std::memcpy(file.data() + at, &value, sizeof(value));
    };
    file.replace(0, 4, "RIFF");
    put(4, static_cast<std::uint32_t>(file.size() - 8));
    file.replace(8, 8, "WAVEfmt ");
    put(16, std::uint32_t{16});
    put(20, std::uint16_t{1});
    put(22, static_cast<std::uint16_t>(count));
    put(24, std::uint32_t{SampleRate});
    put(28, static_cast<std::uint32_t>(SampleRate * count * 2));
    put(32, static_cast<std::uint16_t>(count * 2));
    put(34, std::uint16_t{16});
    file.replace(36, 4, "data");
    put(40, static_cast<std::uint32_t>(length * count * 2));
    // Channels alternate sample by sample: in stereo, sample 1 of the right channel goes to 44 +
    // (1 * 2 + 1) * 2 = 50. Samples must lie within -1 ... 1 to fit 16 bits.
    for (std::size_t i = 0; i < length; ++i)
        for (std::size_t channel = 0; channel < count; ++channel)
            put(44 + (i * count + channel) * 2,
                static_cast<std::int16_t>(std::lround((*channels[channel])[i] * 32767)));
    std::ofstream out(path, std::ios::binary);
    // Flushing here makes a late failure show, which the destructor would swallow.
    if (!out.write(file.data(), static_cast<std::streamsize>(file.size())).flush())
        throw std::runtime_error("can't write " + path);
}

void WriteOgg(const std::string& path, const StereoWave& wave, float quality)
{
    std::ofstream out(path, std::ios::binary);
    vorbis_info info;
    vorbis_info_init(&info);
    if (vorbis_encode_init_vbr(&info, 2, SampleRate, quality) != 0)
        throw std::runtime_error("the encoder refuses its settings");
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    vorbis_dsp_state encoder;
    vorbis_analysis_init(&encoder, &info);
    vorbis_block block;
    vorbis_block_init(&encoder, &block);
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);

    const auto write = [&](const ogg_page& page) {
        out.write(reinterpret_cast<const char*>(page.header), page.header_len);
        out.write(reinterpret_cast<const char*>(page.body), page.body_len);
    };
    ogg_packet head, comments, code;
    vorbis_analysis_headerout(&encoder, &comment, &head, &comments, &code);
    for (ogg_packet* packet : {&head, &comments, &code})
        ogg_stream_packetin(&stream, packet);
    ogg_page page;
    // Flushes instead of waiting for full pages, because Vorbis audio has to begin on a page of
    // its own after the headers.
    while (ogg_stream_flush(&stream, &page))
        write(page);

    constexpr std::size_t Piece = 4096;
    for (std::size_t begin = 0;; begin += Piece)
    {
        // 5000 samples give counts of 4096, 904 and 0. In the last pass begin lies beyond end,
        // where the unsigned difference would wrap, so they are compared first.
        const std::size_t end = std::min(begin + Piece, wave.Left.size());
        const auto count = static_cast<int>(end > begin ? end - begin : 0);
        if (count > 0)
        {
            float** buffer = vorbis_analysis_buffer(&encoder, count);
            std::copy_n(wave.Left.data() + begin, count, buffer[0]);
            // Takes as many samples as from the left, so Right must be at least as long.
            std::copy_n(wave.Right.data() + begin, count, buffer[1]);
        }
        vorbis_analysis_wrote(&encoder, count); // none: that was all
        // The encoder holds samples back until a block is complete, so a piece may yield no block
        // or several.
        while (vorbis_analysis_blockout(&encoder, &block) == 1)
        {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            ogg_packet packet;
            while (vorbis_bitrate_flushpacket(&encoder, &packet))
            {
                ogg_stream_packetin(&stream, &packet);
                while (ogg_stream_pageout(&stream, &page))
                    write(page);
            }
        }
        // Leaves only after the encoder has been told of the end and its last blocks have been
        // drained above.
        if (count == 0)
            break;
    }
    while (ogg_stream_flush(&stream, &page))
        write(page);
    // Cleared in the reverse order of their making, as the later ones build on the earlier.
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&encoder);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    // A stream stays failed once it has failed, so this one check covers the opening and all
    // writes.
    if (!out.flush())
        throw std::runtime_error("can't write " + path);
}
