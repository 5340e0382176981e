// How a picture is put together: layers that may move while a clip plays.
#pragma once

#include "engine/sprites/CollectionData.h"
#include "pictures/drawing/Palette.h"

// A number, or several that are spread evenly over the time of a clip.
struct Keyed
{
    std::vector<float> Keys;

    Keyed(float value = 0) : Keys{value} {}
    float At(float time) const; // 0 ... 1
};
void Read(const Json& json, Keyed& value, Reading& reading);
void Write(const Keyed& value, JsonWriter& json);

struct KeyedPoint // [x, y]
{
    Keyed X, Y;
    Vec2 At(float time) const { return {X.At(time), Y.At(time)}; }
};
void Read(const Json& json, KeyedPoint& value, Reading& reading);
void Write(const KeyedPoint& value, JsonWriter& json);

// Something that is read later, onto a copy of what it changes.
struct Change
{
    const Json* Text = nullptr;
};
void Read(const Json& json, Change& value, Reading& reading);
void Write(const Change& value, JsonWriter& json);

// All measures are texels, to the right and down; angles are degrees, clockwise.
struct Layer
{
    std::string Name; // by which clips move it

    // What it shows is one of these.
    std::string Part;              // from the box of parts
    std::string Skin;              // a picture of the interface, stretched to Size if it has one
    std::string Icon;              // a silhouette, Size wide
    std::string Figure;            // a creature, in its Pose
    std::string Machine;           // another picture of the same kind, as it stands still
    std::string Glow;              // the colour of a soft light, Size from its middle to its rims
    std::string Shard, Blob, Bolt; // the colour of a splinter, a puff or a flash, made by Seed
    std::string Cloud, Splat;      // the same of a round and of a spiky burst, which tears apart

    std::string Pose = "idle";
    std::string Clip;               // of figures, which it plays in place of a pose
    std::vector<std::string> Slots; // of the figure that are shown; none: all
    std::string Tint;               // of a skin
    std::string Colour = "white";
    ColourNames Colours;
    Vec2 Size;
    int Seed = 1;
    float Outline = -1; // below 0: as wide as that of all parts

    KeyedPoint At;
    KeyedPoint Stretch{1, 1}; // upright, however the layer is turned
    Keyed Turn, Scale = 1, Opacity = 1;
    Keyed Torn;               // of a cloud or splat: 0 whole, 1 gone
    std::vector<Vec2> Places; // copies, each moved by At
    std::string Group;        // layers of one group that follow each other share one outline

    int Ring = 0;       // copies around the middle, turned away from it
    float Unrest = 0;   // how far the copies differ, as a share
    float Hurry = 0;    // by which share of the time some copies are done before the others
    bool Stays = false; // copies of a ring are not turned

    // A mounted layer is seen from above and slightly from the front: it floats Rise over the
    // floor, is Thick high and turns with the machine. Its sides are made from its shape.
    bool IsMounted = false;
    Keyed Rise;
    float Thick = 0;
    bool HasNoShadow = false;

    static void Describe(Fields& field);
};

// How a clip runs, whatever it shows.
struct ClipTiming
{
    int Frames = 1;
    float Rate = 12;
    ClipData::Repeat Repeats = ClipData::Repeat::Once;
    int LoopStart = 0;
    OrderedMap<int, std::string> Events; // by frame; their numbers count up from 0

    static void Describe(Fields& field);
};

struct ClipRecipe : ClipTiming
{
    OrderedMap<std::string, Change> Moves; // what happens to the layers, by name
    std::vector<std::string> Also;         // other names of the clip

    static void Describe(Fields& field);
};

struct PictureRecipe
{
    std::vector<Layer> Layers;
    ColourNames Colours;
    std::vector<std::string> Tilesets; // one picture for each, in its colours
    bool HasFacings = false;           // painted looking down, right, up and left
    bool IsSilhouette = false;         // all in one dark colour, as a shadow
    int Seed = 0;                      // moves the seeds of all layers

    std::vector<float> Area;  // x, y, width, height; without it, what is painted
    std::vector<float> Slice; // left, top, right, bottom
    Vec2 Anchor;
    bool IsCentred = false; // the anchor is the middle

    std::string Like; // the picture it is a variant of: only what differs is written
    OrderedMap<std::string, Change> Moves; // of layers, by name, in all clips: for variants, looks
    std::string Library;                   // of its clips; else they have one of their own
    OrderedMap<std::string, ClipRecipe> Clips;
    std::optional<ClipRecipe> Plays; // a single clip, named as the picture
    std::string Still;               // the clip whose beginning is a picture of its own as well
    OrderedMap<int, Change> Looks;   // what differs in further looks; "Idle" is "Idle_2" there

    static void Describe(Fields& field);
};
