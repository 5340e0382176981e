// How a collection of pictures lies on the disk: the picture tool writes it, the game reads it.
//
// pictures/<Collection>.json holds a CollectionData, beside its pages <Collection>_0.pixels, _1
// ... Around each frame lie Margin texels that repeat what the whole picture shows there, its edge
// at the edge, so that tiled and stretched frames have no seams.
//
// All measures are texels. Places are counted from the upper left corner, to the right and down.
#pragma once

#include "engine/core/Fields.h"

#include <string>
#include <vector>

// One picture. Transparent rims are cut off; Offset and FullSize tell what was there.
struct FrameData
{
    std::string Name;
    int Page = 0;
    Vec2 Place; // on the page
    Vec2 Size;
    Vec2 Offset;                // of what was kept, in the full picture
    Vec2 FullSize;              // as it was painted
    Vec2 Anchor = {0.5f, 0.5f}; // as a share of FullSize, from the LOWER left corner

    // Of the full picture: what keeps its size when the frame is sliced.
    float BorderLeft = 0, BorderTop = 0, BorderRight = 0, BorderBottom = 0;

    static void Describe(Fields& field)
    {
        field("name", &FrameData::Name);
        field("page", &FrameData::Page).LeftOutAtDefault();
        field("place", &FrameData::Place);
        field("size", &FrameData::Size);
        field("offset", &FrameData::Offset).LeftOutAtDefault();
        field("fullSize", &FrameData::FullSize);
        field("anchor", &FrameData::Anchor).LeftOutAtDefault();
        field("borderLeft", &FrameData::BorderLeft).LeftOutAtDefault();
        field("borderTop", &FrameData::BorderTop).LeftOutAtDefault();
        field("borderRight", &FrameData::BorderRight).LeftOutAtDefault();
        field("borderBottom", &FrameData::BorderBottom).LeftOutAtDefault();
    }
};

// A frame as it comes in a clip, and what it tells when it comes.
struct ClipFrameData
{
    std::string Frame; // its name in this collection
    std::string Event; // both empty: nothing to tell
    int EventNumber = 0;

    static void Describe(Fields& field)
    {
        field("frame", &ClipFrameData::Frame);
        field("event", &ClipFrameData::Event).LeftOutAtDefault();
        field("eventNumber", &ClipFrameData::EventNumber).LeftOutAtDefault();
    }
};

struct ClipData
{
    MEMBER_ENUM(Repeat, Once, Loop, PingPong);

    float Rate = 10; // frames a second
    Repeat Repeats = Repeat::Once;
    int LoopStart = 0; // the frame to which a loop goes back
    std::vector<ClipFrameData> Frames;

    static void Describe(Fields& field)
    {
        field("rate", &ClipData::Rate);
        field("repeats", &ClipData::Repeats).LeftOutAtDefault();
        field("loopStart", &ClipData::LoopStart).LeftOutAtDefault();
        field("frames", &ClipData::Frames);
    }
};

struct CollectionData
{
    static constexpr float TexelsPerPixel = 3; // of sprite pixels, of which 100 are one unit
    static constexpr int Margin = 2;

    // The clips of one kind of thing, by name: "Idle_0", "Attack". Each unit has its own library.
    using Library = OrderedMap<std::string, ClipData>;

    std::vector<FrameData> Frames; // a frame's id is its place here
    OrderedMap<std::string, Library> Libraries;

    static void Describe(Fields& field)
    {
        field("frames", &CollectionData::Frames);
        field("libraries", &CollectionData::Libraries).LeftOutAtDefault();
    }
};
