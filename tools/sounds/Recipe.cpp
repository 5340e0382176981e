/*
 * Ties the members of layers and recipes to the keys they have in JSON, and adds a reader and a
 * writer for amounts, which may be one number or a range. Each Describe hands its key and member
 * pairs to the given Fields, one after the other.
 */
#include "Recipe.h"

// A plain number fills both ends through the constructor, so 3 becomes 3 to 3 and each draw gives
// 3. A list of another length than two is reported and leaves the value as it was. The order of
// the two isn't checked: [5, 2] works as well, since Draw goes from the first towards the second.
void Read(const Json& json, Amount& value, Reading& reading)
{
    if (json.Is(Json::Type::List))
    {
        std::vector<double> range;
        Read(json, range, reading);
        if (range.size() == 2)
            value.Least = range[0], value.Most = range[1];
        else
            reading.Fail("a range is [least, most]");
    }
    else if (reading.Expect(json, Json::Type::Real))
        value = json.Real();
}

// A single number is written as a pair too: 3 comes out as [3, 3], which Read takes back as the
// same amount.
void Write(const Amount& value, JsonWriter& json)
{
    Write(std::vector{value.Least, value.Most}, json);
}

// The texts are the keys in the files, so changing one here means changing the files that use it,
// while a member can be renamed freely. A new member needs its line here to be described at all.
void Layer::Describe(Fields& field)
{
    field("is", &Layer::Is);
    field("at", &Layer::At);
    field("level", &Layer::Level);
    field("attack", &Layer::Attack);
    field("hold", &Layer::Hold);
    field("release", &Layer::Release);
    field("fade", &Layer::Fade);
    field("pitch", &Layer::Pitch);
    field("glide", &Layer::Glide);
    field("glideTime", &Layer::GlideTime);
    field("vibrato", &Layer::Vibrato);
    field("vibratoRate", &Layer::VibratoRate);
    field("tremolo", &Layer::Tremolo);
    field("tremoloRate", &Layer::TremoloRate);
    field("wave", &Layer::Wave);
    field("harmonics", &Layer::Harmonics);
    field("fm", &Layer::Fm);
    field("fmRatio", &Layer::FmRatio);
    field("unison", &Layer::Unison);
    field("detune", &Layer::Detune);
    field("of", &Layer::Of);
    field("density", &Layer::Density);
    field("on", &Layer::On);
    field("ring", &Layer::Ring);
    field("hardness", &Layer::Hardness);
    field("vowels", &Layer::Vowels);
    field("throat", &Layer::Throat);
    field("arc", &Layer::Arc);
    field("arcAt", &Layer::ArcAt);
    field("rasp", &Layer::Rasp);
    field("breath", &Layer::Breath);
    field("low", &Layer::Low);
    field("lowTo", &Layer::LowTo);
    field("high", &Layer::High);
    field("highTo", &Layer::HighTo);
    field("band", &Layer::Band);
    field("bandTo", &Layer::BandTo);
    field("resonance", &Layer::Resonance);
    field("drive", &Layer::Drive);
    field("times", &Layer::Times);
    field("every", &Layer::Every);
    field("uneven", &Layer::Uneven);
    field("stepLevel", &Layer::StepLevel);
    field("stepPitch", &Layer::StepPitch);
}

// Some keys, such as pitch, throat, low and drive, also exist in a layer. Here they belong to the
// whole recipe, and pitch starts from 1 instead of 220.
void Recipe::Describe(Fields& field)
{
    field("like", &Recipe::Like);
    field("layers", &Recipe::Layers);
    field("pitch", &Recipe::Pitch);
    field("speed", &Recipe::Speed);
    field("throat", &Recipe::Throat);
    field("echoTime", &Recipe::EchoTime);
    field("echoShare", &Recipe::EchoShare);
    field("room", &Recipe::Room);
    field("roomSize", &Recipe::RoomSize);
    field("roomTime", &Recipe::RoomTime);
    field("drive", &Recipe::Drive);
    field("low", &Recipe::Low);
    field("high", &Recipe::High);
    field("loudness", &Recipe::Loudness);
    field("loop", &Recipe::Loop);
    field("names", &Recipe::Names);
    field("count", &Recipe::Count);
    field("first", &Recipe::First);
    field("with", &Recipe::With);
    field("atOnce", &Recipe::AtOnce);
    field("lowersMusic", &Recipe::LowersMusic);
}
