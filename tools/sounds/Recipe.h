// How a sound is made: what stands in the files of content/sounds/. Those of one file are a map
// from names to recipes.
#pragma once

#include "engine/core/Fields.h"
#include "engine/math/Random.h"

// A number, or [least, most], from which every member of a family draws its own.
struct Amount
{
    double Least = 0, Most = 0;

    Amount(double value = 0) : Least(value), Most(value) {}
    double Draw(Random& random) const { return Least + (Most - Least) * random.NextDouble(); }
};
void Read(const Json& json, Amount& value, Reading& reading);
void Write(const Amount& value, JsonWriter& json);

// Times are seconds, pitches and filters hertz, levels decibels.
struct Layer
{
    MEMBER_ENUM(Sort, tone, noise, strike, voice);
    MEMBER_ENUM(Shape, sine, triangle, saw, square);
    MEMBER_ENUM(Matter, wood, metal, stone, glass, bone, skin, bell, coin, string);
    MEMBER_ENUM(Colour, white, pink, brown, crackle);

    Sort Is = Sort::noise;
    Amount At, Level;
    Amount Attack = 0.002, Hold = 0, Release = 0.1;
    Amount Fade = 3; // how steeply it dies away: 1 is a straight line

    Amount Pitch = 220, Glide = 1;   // to this share of the pitch
    Amount GlideTime = 0;            // 0: over the whole length
    Amount Vibrato, VibratoRate = 6; // semitones
    Amount Tremolo, TremoloRate = 8; // 0 to 1

    // Tones
    Shape Wave = Shape::sine;
    std::vector<double> Harmonics; // levels of the multiples, 1 for the first
    Amount Fm, FmRatio = 1.41;     // falls with the level
    int Unison = 1;
    Amount Detune = 12; // cents between the first and the last of them

    // Noise
    Colour Of = Colour::white;
    Amount Density = 200; // crackles a second

    // Strikes ring by themselves
    Matter On = Matter::wood;
    Amount Ring = 0.3;     // until the lowest of it is gone
    Amount Hardness = 0.5; // of what strikes: 0 a fist, 1 steel

    // Voices
    // One after the other: a e i o u, A as in cat, h as in hut. Of several words, one is drawn.
    // One after the other: a e i o u, A as in cat, h as in hut. Of several words, one is drawn.
    std::string Vowels = "a";
    Amount Throat = 1;                // above 1 for small ones
    Amount Arc = 0, ArcAt = 0.2;      // semitones up, and after which share of the length
    Amount Rasp = 0.1, Breath = 0.05; // 0 to 1

    // What passes, in the beginning and in the end
    Amount Low, LowTo, High, HighTo, Band, BandTo; // below Low, above High, around Band; 0: all
    Amount Resonance = 0.8;
    Amount Drive;

    // Repeated: laughs, hooves, debris. Every time draws its amounts anew.
    Amount Times = 1, Every = 0.1;
    Amount Uneven;        // 0 strict, 1 by chance
    Amount StepLevel;     // decibels from one to the next
    Amount StepPitch = 1; // share from one to the next

    static void Describe(Fields& field);
};

struct Recipe
{
    std::string Like; // another recipe, of which this one changes some things

    std::vector<Layer> Layers;
    Amount Pitch = 1, Speed = 1, Throat = 1; // of all layers
    Amount EchoTime, EchoShare;
    Amount Room, RoomSize = 0.3, RoomTime = 0.35; // share of the room that is heard
    Amount Drive, Low, High;
    double Loudness = 0; // decibels above the common one
    double Loop = 0;     // seconds; 0: heard once

    // A family: so many sounds, with names that end in a number.
    std::string Names; // empty: like the family
    int Count = 0, First = 1;
    std::vector<std::string> With; // other recipes that belong to it

    int AtOnce = 4;
    double LowersMusic = 1;

    static void Describe(Fields& field);
};
