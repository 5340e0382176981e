/*
 * Unpacks an animated WebP picture by picture and packs pictures into one, both with libwebp. Next
 * opens the file at its first call, starts over after the last picture and turns the library's
 * running times into durations. Pack goes the other way and returns the bytes of the finished
 * file. CopySwapped stands between the two pixel layouts in both directions, and Expect turns
 * failures into exceptions.
 */
#include "engine/video/VideoFile.h"

#include "engine/storage/Files.h"

#include <webp/demux.h>
#include <webp/encode.h>
#include <webp/mux.h>

#include <bit>
#include <cstring>
#include <stdexcept>
#include <utility>

namespace
{
// Ours begins with the bottom row, and its bytes run the other way.
constexpr std::uint32_t Swapped(std::uint32_t pixel)
{
    static_assert(std::endian::native == std::endian::little);
    // 0x11223344 becomes 0x44332211. Doing it twice gives the first value again, so one function
    // serves reading and packing.
    return pixel << 24 | (pixel & 0xFF00) << 8 | (pixel >> 8 & 0xFF00) | pixel >> 24;
}

void CopySwapped(const std::uint32_t* from, std::uint32_t* to, int width, int height)
{
    // The two buffers must be different ones: the first row is written to the place of the last
    // before that has been read.
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < width; ++column)
            to[(height - 1 - row) * width + column] = Swapped(from[row * width + column]);
}

template <class T> using Owned = std::unique_ptr<T, void (*)(T*)>;

void Expect(bool isWell, const char* what)
{
    if (!isWell)
        throw std::runtime_error(what);
}
} // namespace

struct VideoFile::Decoder
{
    Owned<WebPAnimDecoder> Own{nullptr, WebPAnimDecoderDelete};
    WebPAnimInfo Info{};
};

VideoFile::VideoFile(std::filesystem::path path) : _path(std::move(path)) {}
VideoFile::~VideoFile() = default;

void VideoFile::Open()
{
    _content = Files::Read(_path);
    _decoder = std::make_unique<Decoder>();
    // This only points into _content, and the decoder goes on reading there, so _content must stay
    // unchanged as long as the decoder lives.
    const WebPData data = {reinterpret_cast<const std::uint8_t*>(_content.data()), _content.size()};
    WebPAnimDecoderOptions options;
    WebPAnimDecoderOptionsInit(&options);
    _decoder->Own.reset(WebPAnimDecoderNew(&data, &options));
    Expect(_decoder->Own && WebPAnimDecoderGetInfo(_decoder->Own.get(), &_decoder->Info) &&
               _decoder->Info.frame_count > 0,
           "this is no film");
}

VideoFile::Frame VideoFile::Next()
{
    if (!_decoder)
        Open();
    WebPAnimDecoder* decoder = _decoder->Own.get();
    if (!WebPAnimDecoderHasMoreFrames(decoder))
    {
        WebPAnimDecoderReset(decoder);
        // The times start at 0 again after a reset; with the old end the first duration would be
        // negative.
        _shown = 0;
    }
    std::uint8_t* picture = nullptr;
    int end = 0; // milliseconds
    // The picture belongs to the decoder, which reuses it for the next one, so it is copied below.
    Expect(WebPAnimDecoderGetNext(decoder, &picture, &end), "the film is broken");
    const int width = static_cast<int>(_decoder->Info.canvas_width),
              height = static_cast<int>(_decoder->Info.canvas_height);
    // The library tells when a picture ends, counted from the film's beginning: ends of 40 and
    // then 100 make the second one last 0.06 seconds.
    Frame frame{Pixels(width, height), static_cast<float>(end - std::exchange(_shown, end)) / 1000};
    CopySwapped(reinterpret_cast<const std::uint32_t*>(picture), frame.Picture.Cells().data(),
                width, height);
    return frame;
}

std::string VideoFile::Pack(const std::vector<Pixels>& pictures, int rate)
{
    constexpr float Quality = 75; // of 100: finer ones can't be told apart in a window
    constexpr int Smoothed = 40;  // of 100: else calm water shows the squares that it is packed in
    // Throws if there are no pictures. The first one sets the size for all, and the shared buffer
    // below has room for just that.
    const int width = pictures.at(0).Width(), height = pictures[0].Height();
    WebPAnimEncoderOptions options;
    WebPAnimEncoderOptionsInit(&options);
    options.kmax = 1; // each picture is whole: what builds on others leaves squares of them behind
    const Owned<WebPAnimEncoder> encoder(WebPAnimEncoderNew(width, height, &options),
                                         WebPAnimEncoderDelete);
    WebPConfig config;
    Expect(encoder && WebPConfigPreset(&config, WEBP_PRESET_DRAWING, Quality), "no film is made");
    config.filter_strength = Smoothed;
    config.filter_sharpness = 0;
    config.method = 2; // a third quicker than usual, and hardly larger

    std::vector<std::uint32_t> swapped(pictures[0].Cells().size());
    int time = 0;
    for (const Pixels& pixels : pictures)
    {
        CopySwapped(pixels.Cells().data(), swapped.data(), width, height);
        WebPPicture picture;
        Expect(WebPPictureInit(&picture), "no film is made");
        // Must be set before the import, which goes by it to keep ARGB instead of YUV.
        picture.use_argb = 1;
        picture.width = width;
        picture.height = height;
        // The import skips the fourth byte of each pixel, so transparency is lost.
        const bool isAdded =
            WebPPictureImportRGBX(&picture, reinterpret_cast<const std::uint8_t*>(swapped.data()),
                                  width * 4) &&
            WebPAnimEncoderAdd(encoder.get(), &picture, time, &config);
        // Freed before Expect, which may throw.
        WebPPictureFree(&picture);
        Expect(isAdded, WebPAnimEncoderGetError(encoder.get()));
        // Whole milliseconds: a rate of 30 gives 33 for each picture, so 30 of them last 990.
        time += 1000 / rate;
    }
    WebPData data;
    WebPDataInit(&data);
    // The call without a picture ends the film, and its time tells how long the last picture is
    // seen.
    const bool isPacked = WebPAnimEncoderAdd(encoder.get(), nullptr, time, nullptr) &&
                          WebPAnimEncoderAssemble(encoder.get(), &data);
    std::string packed(reinterpret_cast<const char*>(data.bytes), isPacked ? data.size : 0);
    WebPDataClear(&data);
    // Checked only after the data has been copied and cleared, so that throwing leaks nothing.
    Expect(isPacked, WebPAnimEncoderGetError(encoder.get()));
    return packed;
}
