#include "engine/core/PackedPixels.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <stdexcept>

// A mark, width and height, then codes until all pixels are there. The two highest bits of a code
// tell what it is, and where it needs more room, bytes follow.
namespace
{
enum Code : unsigned char {
    Lately = 0x00,  // one of the 64 colours that were seen lately
    Run = 0x40,     // the last colour again, 1 to 63 times; or LongRun
    Near = 0x80,    // the last colour, a little redder, greener or bluer; one byte follows
    Colour = 0xC0,  // as opaque as the last one; three bytes follow
    Whole = 0xC1,   // any colour; four bytes follow
    LongRun = 0x7F, // two bytes tell how often
};
constexpr std::uint32_t Kind = 0xC0; // the bits that tell them apart
constexpr std::string_view Mark = "PIX1";
constexpr std::uint32_t LargestSide = 16384; // larger ones are damaged
constexpr std::uint32_t LongestShortRun = 63, LongestRun = 0xFFFF;

std::size_t PlaceOf(std::uint32_t pixel) { return pixel * 0x9E3779B1u >> 26; }

std::uint32_t NumberAt(const char* bytes)
{
    std::uint32_t number;
    std::memcpy(&number, bytes, sizeof number);
    return number;
}

// By how much the colour must change, as one number; none if it is too much.
std::optional<std::uint32_t> StepBetween(std::uint32_t last, std::uint32_t next)
{
    const auto change = [&](int shift) {
        return static_cast<int>(next >> shift & 255) - static_cast<int>(last >> shift & 255);
    };
    const int red = change(24) + 16, green = change(16) + 16, blue = change(8) + 8;
    if (change(0) || red < 0 || red > 31 || green < 0 || green > 31 || blue < 0 || blue > 15)
        return {};
    return static_cast<std::uint32_t>(red << 9 | green << 4 | blue);
}

std::uint32_t Stepped(std::uint32_t last, std::uint32_t step)
{
    constexpr std::uint32_t Middle = 16u << 24 | 16u << 16 | 8u << 8; // where nothing changes
    return last + (step >> 9 << 24 | (step >> 4 & 31) << 16 | (step & 15) << 8) - Middle;
}
} // namespace

std::string PackPixels(const Grid<std::uint32_t>& pixels)
{
    std::string packed(Mark);
    const auto add = [&](std::uint32_t number, int bytes) { // the lowest first
        for (int i = 0; i < bytes; ++i)
            packed += static_cast<char>(number >> 8 * i);
    };
    add(static_cast<std::uint32_t>(pixels.Width()), 4);
    add(static_cast<std::uint32_t>(pixels.Height()), 4);

    std::array<std::uint32_t, 64> lately{};
    std::uint32_t last = 0;
    const auto& all = pixels.Cells();
    for (auto at = all.begin(); at != all.end();)
    {
        const std::uint32_t next = *at;
        if (next == last)
        {
            const auto most = std::min<std::ptrdiff_t>(all.end() - at, LongestRun);
            const auto end = std::find_if(at, at + most, [&](auto one) { return one != last; });
            const auto length = static_cast<std::uint32_t>(end - at);
            if (length <= LongestShortRun)
                add(Run | (length - 1), 1);
            else
                add(LongRun, 1), add(length, 2);
            at = end;
            continue;
        }
        if (lately[PlaceOf(next)] == next)
            add(Lately | static_cast<std::uint32_t>(PlaceOf(next)), 1);
        else if (const auto step = StepBetween(last, next))
            add(Near | *step >> 8, 1), add(*step, 1);
        else if ((next & 255) == (last & 255))
            add(Colour, 1), add(next >> 8, 3);
        else
            add(Whole, 1), add(next, 4);
        lately[PlaceOf(next)] = last = next;
        ++at;
    }
    return packed;
}

Cell SizeOfPacked(std::string_view packed)
{
    if (packed.size() < SizeOfPackedHead || !packed.starts_with(Mark))
        throw std::runtime_error("is no packed picture");
    const std::uint32_t width = NumberAt(&packed[4]), height = NumberAt(&packed[8]);
    if (width > LargestSide || height > LargestSide)
        throw std::runtime_error("is too large");
    return {static_cast<int>(width), static_cast<int>(height)};
}

Grid<std::uint32_t> UnpackPixels(std::string_view packed)
{
    const Cell size = SizeOfPacked(packed);
    Grid<std::uint32_t> pixels(size.Column, size.Row);
    std::array<std::uint32_t, 64> lately{};
    std::uint32_t last = 0;

    const char *from = packed.data() + SizeOfPackedHead, *const end = packed.data() + packed.size();
    const auto take = [&](int bytes) {
        if (end - from < bytes)
            throw std::runtime_error("ends too early");
        std::uint32_t number = 0;
        for (int i = 0; i < bytes; ++i)
            number |= std::uint32_t{static_cast<unsigned char>(*from++)} << 8 * i;
        return number;
    };
    auto to = pixels.Cells().begin();
    const auto whole = pixels.Cells().end();
    while (to != whole)
    {
        const std::uint32_t code = take(1);
        if ((code & Kind) == Run)
        {
            const std::uint32_t length = code == LongRun ? take(2) : (code & ~Kind) + 1;
            if (whole - to < static_cast<std::ptrdiff_t>(length))
                throw std::runtime_error("holds too much");
            to = std::fill_n(to, length, last);
            continue;
        }
        if ((code & Kind) == Lately)
            last = lately[code];
        else if ((code & Kind) == Near)
            last = Stepped(last, (code & ~Kind) << 8 | take(1));
        else if (code == Colour)
            last = take(3) << 8 | (last & 255);
        else if (code == Whole)
            last = take(4);
        else
            throw std::runtime_error("holds an unknown code");
        lately[PlaceOf(last)] = *to++ = last;
    }
    if (from != end)
        throw std::runtime_error("holds too much");
    return pixels;
}
