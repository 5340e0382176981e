/*
 * Turns the JSON of recipes into records and gives the value of a keyed number at a moment. Each
 * Describe ties the names used in the text to fields, so changing such a name breaks recipes that
 * use it. Changes are only remembered here and are read later, onto a copy of what they alter.
 */
#include "pictures/recipes/Recipe.h"

// Keys 0, 10, 20 at time 0.75 give place 1.5, halfway between the second and the third: 15. At
// time 1 both indexes stop at the last key. There must be at least one key, or the size less one
// wraps around, and the time must not be negative.
float Keyed::At(float time) const
{
    const float place = time * static_cast<float>(Keys.size() - 1);
    const auto before = std::min(static_cast<std::size_t>(place), Keys.size() - 1);
    const auto after = std::min(before + 1, Keys.size() - 1);
    return Lerp(Keys[before], Keys[after], place - static_cast<float>(before));
}

void Read(const Json& json, Keyed& value, Reading& reading)
{
    // Starts with one key, so that a plain number has a place to go; a number alone holds for the
    // whole clip.
    value.Keys = {0};
    if (json.Is(Json::Type::List))
        Read(json, value.Keys, reading);
    else
        Read(json, value.Keys[0], reading);
    // An empty list is reported and still replaced by 0, since At cannot do without a key.
    if (value.Keys.empty())
        reading.Fail("needs a number"), value.Keys = {0};
}
void Write(const Keyed& value, JsonWriter& json) { Write(value.Keys, json); }

// Each half may be a number or a list of its own: [5, [0, 10]] stays at x 5 while y goes from 0 to
// 10.
void Read(const Json& json, KeyedPoint& value, Reading& reading)
{
    std::vector<Keyed> parts;
    Read(json, parts, reading);
    if (parts.size() == 2)
        value = {parts[0], parts[1]};
    else
        reading.Fail("must be [x, y]");
}
void Write(const KeyedPoint& value, JsonWriter& json)
{
    Write(std::vector<Keyed>{value.X, value.Y}, json);
}

// Keeps only the address, so the JSON must outlive the Change and must not be moved in the
// meantime.
void Read(const Json& json, Change& value, Reading&) { value.Text = &json; }
void Write(const Change&, JsonWriter& json) { json.Null(); }

void Layer::Describe(Fields& field)
{
    field("name", &Layer::Name);
    field("part", &Layer::Part);
    field("skin", &Layer::Skin);
    field("icon", &Layer::Icon);
    field("figure", &Layer::Figure);
    field("machine", &Layer::Machine);
    field("glow", &Layer::Glow);
    field("shard", &Layer::Shard);
    field("blob", &Layer::Blob);
    field("bolt", &Layer::Bolt);
    field("cloud", &Layer::Cloud);
    field("splat", &Layer::Splat);
    field("pose", &Layer::Pose);
    field("clip", &Layer::Clip);
    field("slots", &Layer::Slots);
    field("tint", &Layer::Tint);
    field("colour", &Layer::Colour);
    field("colours", &Layer::Colours);
    field("size", &Layer::Size);
    field("seed", &Layer::Seed);
    field("outline", &Layer::Outline);
    field("at", &Layer::At);
    field("stretch", &Layer::Stretch);
    field("turn", &Layer::Turn);
    field("scale", &Layer::Scale);
    field("opacity", &Layer::Opacity);
    field("torn", &Layer::Torn);
    field("places", &Layer::Places);
    field("group", &Layer::Group);
    field("ring", &Layer::Ring);
    field("unrest", &Layer::Unrest);
    field("hurry", &Layer::Hurry);
    field("stays", &Layer::Stays);
    field("mounted", &Layer::IsMounted);
    field("rise", &Layer::Rise);
    field("thick", &Layer::Thick);
    field("air", &Layer::HasNoShadow);
}

void ClipTiming::Describe(Fields& field)
{
    field("frames", &ClipTiming::Frames);
    field("rate", &ClipTiming::Rate);
    field("repeats", &ClipTiming::Repeats);
    field("loopStart", &ClipTiming::LoopStart);
    field("events", &ClipTiming::Events);
}

void ClipRecipe::Describe(Fields& field)
{
    // The timing has to be described here too, or "frames", "rate" and the rest would not be tied
    // to the fields of this clip.
    ClipTiming::Describe(field);
    field("moves", &ClipRecipe::Moves);
    field("also", &ClipRecipe::Also);
}

void PictureRecipe::Describe(Fields& field)
{
    field("layers", &PictureRecipe::Layers);
    field("colours", &PictureRecipe::Colours);
    field("tilesets", &PictureRecipe::Tilesets);
    field("facings", &PictureRecipe::HasFacings);
    field("silhouette", &PictureRecipe::IsSilhouette);
    field("seed", &PictureRecipe::Seed);
    field("area", &PictureRecipe::Area);
    field("slice", &PictureRecipe::Slice);
    field("anchor", &PictureRecipe::Anchor);
    field("centred", &PictureRecipe::IsCentred);
    field("like", &PictureRecipe::Like);
    field("moves", &PictureRecipe::Moves);
    field("library", &PictureRecipe::Library);
    field("clips", &PictureRecipe::Clips);
    field("plays", &PictureRecipe::Plays);
    field("still", &PictureRecipe::Still);
    field("looks", &PictureRecipe::Looks);
}
