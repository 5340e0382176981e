// Which fonts the game's texts are set in, for each family of languages. The table is
// content/tables/fonts.json, read when the first text is set.
#pragma once

#include "engine/core/Enum.h"
#include "engine/math/Color.h"
#include "engine/sprites/SerializedSprite.h"

#include <string>
#include <string_view>

class FontFace;
struct TextStyle;

// What a text is designed with; each language has a font of its own for it.
ENUM(DesignFont, Small, Medium, Large, Strong, Count);

// Languages that share their letters.
ENUM(Writing, Latin, Cyrillic, Korean, Japanese, ChineseSimplified, ChineseTraditional, Count);

class Fonts
{
public:
    // Another table. A faulty one throws an error that tells all its faults.
    static void Load(const std::string& json);

    // What texts are set in that don't ask for another one. Those that exist stay as they are.
    static Writing Current();
    static void SetCurrent(Writing writing);

    // The face for one letter: that of the language, or of the first other one that has the letter.
    struct Choice
    {
        const FontFace* Face;
        float Scale; // fonts differ in how large their letters are
    };
    static Choice Find(DesignFont font, Writing writing, char32_t letter);

    // "title", "heading", "body" ...; an unknown one is logged, and answers the plain style.
    static TextStyle Style(std::string_view name);
    static bool HasStyle(std::string_view name);

    struct Gradient
    {
        Color Top, Bottom;
    };
    static Gradient GradientAt(int row); // white where the table ends

    // The picture of <sprite=n>; the first two are also $ and @.
    static SerializedSprite Icon(int number);
};
