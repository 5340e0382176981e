// A collection of plain pictures for tests. Each lies in a cell of 30 texels, which are 10 pixels:
// "red", "green" and "blue" fill it; "frame" is blue with a red rim of 6 texels, its borders;
// "half" was 30 texels wide, but its transparent right half is cut off.
#pragma once

#include "engine/sprites/Collection.h"

inline Collection& PaintCollection()
{
    constexpr int Side = 30;
    constexpr std::uint32_t Red = 0xFF0000FF, Green = 0x00FF00FF, Blue = 0x0000FFFF;
    Pixels page(Side * 5, Side);
    CollectionData data;
    const auto paint = [&](const char* name, std::uint32_t color) -> FrameData& {
        const int left = static_cast<int>(data.Frames.size()) * Side;
        for (int x = 0; x < Side; ++x)
            for (int y = 0; y < Side; ++y)
                page[{left + x, y}] = color;
        FrameData& frame = data.Frames.emplace_back();
        frame.Name = name;
        frame.Place = {static_cast<float>(left), 0};
        frame.Size = frame.FullSize = {Side, Side};
        return frame;
    };
    paint("red", Red);
    paint("green", Green);
    paint("blue", Blue);
    FrameData& framed = paint("frame", Red);
    framed.BorderLeft = framed.BorderTop = framed.BorderRight = framed.BorderBottom = 6;
    for (int x = 6; x < Side - 6; ++x)
        for (int y = 6; y < Side - 6; ++y)
            page[{Side * 3 + x, y}] = Blue;
    paint("half", Green).Size.X = Side / 2;

    ClipData walk{4, ClipData::Repeat::Loop, 0, {{"red", "", 0}, {"green", "step", 7}}};
    ClipData attack{
        10, ClipData::Repeat::Once, 0, {{"red", "", 0}, {"green", "hit", 1}, {"blue", "hit", 2}}};
    auto& clips = data.Libraries["Warrior"];
    clips["Walk_0"] = walk;
    clips["Attack"] = attack;
    clips["Cast0_0"] = attack;
    return Collection::Add("Painted", data,
                           {std::make_shared<Texture>(page, Texture::Filter::Point)});
}
