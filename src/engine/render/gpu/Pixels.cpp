#include "engine/render/gpu/Pixels.h"

#include "engine/core/PackedPixels.h"

#include <png.h>

#include <fstream>
#include <stdexcept>

namespace
{
[[noreturn]] void Fail(const std::string& file, const std::string& reason)
{
    throw std::runtime_error(file + ": " + reason);
}

// What the reader makes of the file's first bytes.
template <class F> auto Read(const std::string& file, std::size_t most, F&& make)
{
    std::ifstream stream(file, std::ios::binary | std::ios::ate);
    if (!stream)
        Fail(file, "can't be read");
    std::string bytes(std::min(most, static_cast<std::size_t>(stream.tellg())), '\0');
    stream.seekg(0);
    if (!stream.read(bytes.data(), static_cast<std::streamsize>(bytes.size())))
        Fail(file, "can't be read");
    try
    {
        return make(bytes);
    }
    catch (const std::runtime_error& error)
    {
        Fail(file, error.what());
    }
}
} // namespace

Pixels ReadPacked(const std::string& file) { return Read(file, std::string::npos, UnpackPixels); }

Cell ReadPackedSize(const std::string& file) { return Read(file, SizeOfPackedHead, SizeOfPacked); }

void WritePicture(const Pixels& pixels, const std::string& file)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<unsigned>(pixels.Width());
    image.height = static_cast<unsigned>(pixels.Height());
    image.format = PNG_FORMAT_ABGR; // bytes from the lowest one on, which reads as 0xRRGGBBAA
    const auto row = -static_cast<png_int_32>(image.width * 4); // negative: from the bottom
    if (!png_image_write_to_file(&image, file.c_str(), 0, pixels.Cells().data(), row, nullptr))
        Fail(file, image.message);
}
