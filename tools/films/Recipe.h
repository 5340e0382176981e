// What a film shows: content/films/films.json, as content/films/README.md explains it. Places are
// tiles, counted from the lower left one.
#pragma once

#include "data/Creatures.h"
#include "data/levels/FieldData.h"
#include "data/types/Directions.h"

#include <filesystem>

struct Ground
{
    FieldData Level;
    std::vector<DecorationData> Torches; // named by the level, they would bring clutter along

    static void Describe(Fields& field);
};

struct Recipe
{
    // Those who come one after the other, or all at once as a crowd.
    struct Group
    {
        UnitType Who = UnitType::Peasant;
        int Count = 1;
        Vec2 From;
        float After = 0, Every = 0; // seconds; the former since the film began, or before that
        // That one of them has, or as many blows of the machine as he bears; 0: his own.
        float Health = 0, Blows = 0;
        int Route = 0;

        static void Describe(Fields& field);
    };

    std::string Ground;
    Cell At; // where the machine stands, or the consumable is used
    Facing Looks = Facing::Down;
    std::optional<Cell> Points;           // where a machine sends what it calls
    std::vector<PrebuiltTrapData> Beside; // other machines
    std::vector<Group> Come;
    std::optional<float> Uses; // seconds after which it is built or used; none: it stands there

    Vec2 Eye;                      // the middle of what is seen
    float Width = 6;               // tiles that are seen
    float Seconds = 5, Unseen = 3; // the latter are played before it begins
    float Speed = 1;

    static void Describe(Fields& field);
};

struct Recipes
{
    OrderedMap<std::string, ::Ground> Grounds;
    OrderedMap<std::string, Recipe> Films; // by the name of the machine or consumable

    static Recipes Read(const std::filesystem::path& file);
    static void Describe(Fields& field);
};
