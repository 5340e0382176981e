/*
 * Ties the keys of the films' JSON to the members they fill, each type by its own Describe, and
 * reads a whole file of grounds and films through them. A new member needs a line in its Describe
 * before a recipe can set it.
 */
#include "Recipe.h"

#include "engine/core/Fields.h"
#include "engine/storage/Files.h"

void Ground::Describe(Fields& field)
{
    field("level", &Ground::Level);
    field("torches", &Ground::Torches);
}

void Recipe::Group::Describe(Fields& field)
{
    field("who", &Group::Who);
    field("count", &Group::Count);
    field("from", &Group::From);
    field("after", &Group::After);
    field("every", &Group::Every);
    field("health", &Group::Health);
    field("blows", &Group::Blows);
    field("route", &Group::Route);
}

void Recipe::Describe(Fields& field)
{
    field("ground", &Recipe::Ground);
    field("at", &Recipe::At);
    field("looks", &Recipe::Looks);
    field("points", &Recipe::Points);
    field("beside", &Recipe::Beside);
    field("come", &Recipe::Come);
    field("uses", &Recipe::Uses);
    field("eye", &Recipe::Eye);
    field("width", &Recipe::Width);
    field("seconds", &Recipe::Seconds);
    field("unseen", &Recipe::Unseen);
    field("speed", &Recipe::Speed);
}

void Recipes::Describe(Fields& field)
{
    field("grounds", &Recipes::Grounds);
    field("films", &Recipes::Films);
}

Recipes Recipes::Read(const std::filesystem::path& file)
{
    const JsonDocument document(Files::ReadText(file));
    Reading reading(file.string());
    Recipes recipes;
    ::Read(document.Root(), recipes, reading);
    // Comes after the whole file was read and before the recipes go out, so no caller gets any for
    // which the reading has errors to tell.
    reading.ThrowErrors();
    return recipes;
}
