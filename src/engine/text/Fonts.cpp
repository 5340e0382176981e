/*
 * Answers which face, size, colours and icon a text gets, from a table read out of JSON. Known
 * reads the table at the first question, Open turns a font and a writing into a face and remembers
 * it in Opened, and Find picks the face for a single letter. Load replaces the table and empties
 * Opened, so that faces are chosen anew. The current writing is only remembered here; Find goes by
 * the one it is given.
 */
#include "engine/text/Fonts.h"

#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/storage/Resources.h"
#include "engine/text/FontFace.h"
#include "engine/text/TextLayout.h"

#include <array>
#include <optional>
#include <stdexcept>

namespace
{
// These initial values also serve in Open wherever the table has no entry.
struct FontEntry
{
    std::string Family = "sans-serif";
    int Weight = 400;
    float Scale = 1;

    static void Describe(Fields& field)
    {
        field("family", &FontEntry::Family);
        field("weight", &FontEntry::Weight);
        field("scale", &FontEntry::Scale);
    }
};

struct StyleEntry
{
    DesignFont Font = DesignFont::Small;
    float Size = 10, Line = 13; // base pixels

    static void Describe(Fields& field)
    {
        field("font", &StyleEntry::Font);
        field("size", &StyleEntry::Size);
        field("line", &StyleEntry::Line);
    }
};

struct Table
{
    OrderedMap<DesignFont, OrderedMap<Writing, FontEntry>> Fonts;
    OrderedMap<std::string, StyleEntry> Styles;
    std::vector<std::vector<Color>> Gradients;
    std::vector<std::string> Icons;

    static void Describe(Fields& field)
    {
        field("fonts", &Table::Fonts);
        field("styles", &Table::Styles);
        field("gradients", &Table::Gradients);
        field("icons", &Table::Icons);
    }
};

// Both counts size the array of opened faces, so Count has to stay the last name in each enum.
constexpr auto Writings = static_cast<std::size_t>(Writing::Count);
constexpr auto DesignFonts = static_cast<std::size_t>(DesignFont::Count);

std::optional<Table> Loaded;
Writing Spoken = Writing::Latin;
std::array<std::array<Fonts::Choice, Writings>, DesignFonts> Opened; // none: not asked for yet

// Relies on Load to fill Loaded. Since Load throws before it stores a faulty table, Loaded is then
// still empty.
const Table& Known()
{
    if (!Loaded)
        try
        {
            const auto json = Resources::Read("tables/fonts.json");
            Fonts::Load(json.value_or("{}"));
        }
        catch (const std::runtime_error& error)
        {
            LogError("[Fonts] {}", error.what());
            // Without this the return below would have no table to refer to, and each question
            // would read the faulty file again.
            Loaded.emplace(); // texts are set in whatever the system has
        }
    return *Loaded;
}

// Fonts are large: each is opened when its first letter is needed.
const Fonts::Choice& Open(DesignFont font, Writing writing)
{
    auto& choice = Opened[static_cast<std::size_t>(font)][static_cast<std::size_t>(writing)];
    // The face is null until first use. If opening throws, it stays null and the next call tries
    // again.
    if (!choice.Face)
    {
        const auto* writings = Known().Fonts.Find(font);
        // Either step may find nothing: the font may be missing from the table, or only this
        // writing of it.
        const FontEntry* entry = writings ? writings->Find(writing) : nullptr;
        const FontEntry plain;
        if (!entry)
            entry = &plain;
        choice = {&FontFace::Find(entry->Family, entry->Weight), entry->Scale};
    }
    return choice;
}

// In the titles of the far east, numbers and foreign words look as they do elsewhere: there a comma
// is hardly told from a point. Quotation marks and dashes go with the words.
bool IsForeign(DesignFont font, Writing writing, char32_t letter)
{
    // A '7' in a Japanese title of DesignFont::Large is foreign and taken from the Latin font; in
    // DesignFont::Small it stays Japanese.
    const bool isTitle = font == DesignFont::Medium || font == DesignFont::Large;
    const bool isEastern = writing != Writing::Latin && writing != Writing::Cyrillic;
    return isTitle && isEastern && letter > U' ' && letter < 0x250 && letter != U'-' &&
           letter != U'"' && letter != U'\'' && letter != 0xB7;
}
} // namespace

// Reads into a table of its own and swaps it in only after all checks, so a faulty one leaves the
// former in use.
void Fonts::Load(const std::string& json)
{
    JsonDocument document(json);
    Reading reading("fonts.json");
    Table read;
    Read(document.Root(), read, reading);
    // GradientAt takes the colours 0 and 1 without looking at the size, and depends on this check.
    for (const auto& gradient : read.Gradients)
        if (gradient.size() != 2)
            reading.Fail("a gradient has two colours");
    reading.ThrowErrors();
    Loaded = std::move(read);
    // Only the choices are forgotten. The faces stay with FontFace::Find, so pointers handed out
    // before remain good.
    Opened = {};
}

Writing Fonts::Current() { return Spoken; }
void Fonts::SetCurrent(Writing writing) { Spoken = writing; }

Fonts::Choice Fonts::Find(DesignFont font, Writing writing, char32_t letter)
{
    if (IsForeign(font, writing, letter))
        writing = Writing::Latin;
    const Choice& own = Open(font, writing);
    // Spaces and control signs stay in their own font, without a search through the others.
    if (letter <= U' ' || own.Face->Has(letter))
        return own;
    // Goes through the writings in the order of the enum, Latin first, and opens each font on the
    // way until one has the letter.
    for (std::size_t other = 0; other < Writings; ++other)
        if (const Choice& choice = Open(font, static_cast<Writing>(other));
            choice.Face->Has(letter))
            return choice;
    // No font has the letter. The answer still carries a face, so callers need not expect null.
    return own;
}

bool Fonts::HasStyle(std::string_view name) { return Known().Styles.Contains(name); }

// With an unknown name the style keeps that name, while font, size and line stay at the defaults
// of TextStyle.
TextStyle Fonts::Style(std::string_view name)
{
    TextStyle style;
    style.As = name;
    if (const StyleEntry* entry = Known().Styles.Find(name))
    {
        style.Font = entry->Font;
        style.Size = entry->Size;
        style.Line = entry->Line;
    }
    else
        LogWarning("[Fonts] no style is called \"{}\"", name);
    return style;
}

// Rows count from 0; the first colour of a row is the top one.
Fonts::Gradient Fonts::GradientAt(int row)
{
    if (row < 0 || row >= static_cast<int>(Known().Gradients.size()))
        return {};
    const auto& colors = Known().Gradients[static_cast<std::size_t>(row)];
    return {colors[0], colors[1]};
}

SerializedSprite Fonts::Icon(int number)
{
    const auto& icons = Known().Icons;
    // Tested before the cast, which would turn a negative number into a huge index.
    if (number < 0 || number >= static_cast<int>(icons.size()))
        return {};
    return SerializedSprite(std::string_view(icons[static_cast<std::size_t>(number)]));
}
