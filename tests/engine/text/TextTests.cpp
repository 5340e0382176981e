/*
 * Checks how marked text becomes letters, and how letters become lines, glyphs, icons and
 * separators. ReadMarkup takes the marks out and keeps colours with the letters they cover;
 * TextLayout sets the result in a style, which a test takes by name and then changes in one point
 * or two. Heights fall from line to line, and a line of body is 13 high.
 */
#include "engine/text/LineBreaks.h"
#include "engine/text/TextLayout.h"

#include "engine/core/Culture.h"
#include "engine/core/Utf8.h"

#include <gtest/gtest.h>

class Text : public testing::Test
{
protected:
    static TextStyle Wrapped(float width, Writing writing = Writing::Latin)
    {
        TextStyle style = Fonts::Style("body");
        style.Language = writing;
        style.WrapWidth = width;
        return style;
    }

    // The text again, with a bar wherever a line ends.
    static std::string Lines(std::string_view text, const TextStyle& style)
    {
        const TextLayout layout(text, style);
        const auto& glyphs = layout.Glyphs();
        std::string lines;
        float y = glyphs.front().Place.Y;
        int number = 0;
        for (const Letter& letter : ReadMarkup(text, style.HasMarkup))
        {
            // A glyph names its letter by the index in what ReadMarkup returns, so number also
            // counts letters without a glyph. y holds the height of the glyph before; a fall of
            // more than 1 is a new line. The text needs at least one glyph, or front() has nothing
            // to return.
            const auto glyph = std::ranges::find(glyphs, number++, &TextLayout::Glyph::Letter);
            if (glyph != glyphs.end() && std::exchange(y, glyph->Place.Y) - glyph->Place.Y > 1)
                lines += '|';
            AppendCharacter(lines, letter.Character);
        }
        return lines;
    }
};

TEST_F(Text, MarksTakeNoRoom)
{
    const TextStyle style = Fonts::Style("body");
    const float plain = TextLayout("Sharper teeth", style).Width();
    for (const char* marked : {"^CFF0000ffSharper teeth", "^cF00fSharper^R teeth",
                               "^GFF0000FF00FF00FFSharper teeth", "^gF00F0F0FSharper teeth",
                               "^3Sharper teeth", "^S4Sharper^S0 teeth", "<#FFA200>Sharper teeth"})
        EXPECT_FLOAT_EQ(TextLayout(marked, style).Width(), plain) << marked;
    EXPECT_EQ(TextLayout("^CFF0000FFSharper teeth", style).LetterCount(), 13);
}

TEST_F(Text, WhatIsNoMarkStandsAsItIs)
{
    // Marks that are cut short or have digits that aren't hexadecimal stay as plain text. In 2^5^x
    // only ^5 is a mark and goes, which leaves 5 - 2 = 3 characters.
    for (const char* text :
         {"^", "^C12", "^CGG0000FF", "2^5^x", "a < b > c", "<sprite=>", "<#12>", "^S", "a^Lb", "<"})
        EXPECT_EQ(ReadMarkup(text).size(),
                  CountCharacters(text) - (text == std::string("2^5^x") ? 2 : 0))
            << text;
    EXPECT_EQ(ReadMarkup("^CFF0000FFa", false).size(), 11u);
}

TEST_F(Text, ColonsAndBlanksStandAsTheLanguageWants)
{
    const auto told = [](std::string_view text) {
        std::string told;
        for (const Letter& letter : ReadMarkup(text))
            AppendCharacter(told, letter.Character);
        return told;
    };
    EXPECT_EQ(told("Damage: 12"), "Damage: 12");
    Culture::Use("fr-FR");
    // French gets a blank that doesn't break before the colon, even across a mark; one that is
    // there already isn't doubled, and a time such as 0:19 is left alone.
    EXPECT_EQ(told("^CFF0000FFDégâts^R: 12"), "Dégâts\u00A0: 12");
    EXPECT_EQ(told("Dégâts\u00A0: 12"), "Dégâts\u00A0: 12");
    EXPECT_EQ(told("0:19"), "0:19");
    Culture::Use("ja-JP");
    // Japanese takes a wide colon for the narrow one and its blank, and drops the blank after a
    // full stop even when a mark follows it.
    EXPECT_EQ(told("威力: 12"), "威力：12");
    EXPECT_EQ(told("床に立つ。 ^CFF0000FF飛ぶ敵には届かない。"), "床に立つ。飛ぶ敵には届かない。");
    Culture::Use("");
}

TEST_F(Text, ColoursRunOnAndGoBack)
{
    // ^R takes back one colour at a time: red again for d, none for e. The third ^R finds nothing
    // left to take back and changes nothing.
    const auto letters = ReadMarkup("a^CFF0000FFb^c0F0Fc^Rd^Re^Rf");
    const Color red{1, 0, 0, 1}, green{0, 1, 0, 1};
    EXPECT_FALSE(letters[0].Shown.IsOwn);
    EXPECT_EQ(letters[1].Shown.Top, red);
    EXPECT_EQ(letters[2].Shown.Bottom, green);
    EXPECT_EQ(letters[3].Shown.Top, red);
    EXPECT_FALSE(letters[4].Shown.IsOwn);
    EXPECT_FALSE(letters[5].Shown.IsOwn);
}

TEST_F(Text, IconsStandAmongTheLetters)
{
    const TextLayout layout("<sprite=7 color=\"#55FF99\"> 12$ @", Fonts::Style("body"));
    ASSERT_EQ(layout.Icons().size(), 3u);
    EXPECT_EQ(layout.Icons()[0].Number, 7);
    EXPECT_EQ(layout.Icons()[0].Tint.ToBytes(), 0x55FF99FFu);
    EXPECT_EQ(layout.Icons()[1].Number, GoldIcon);
    EXPECT_EQ(layout.Icons()[2].Number, ExperienceIcon);
    EXPECT_GT(layout.Icons()[1].Place.Min.X, layout.Glyphs()[1].Place.X);
}

TEST_F(Text, SeparatorsAreLinesOfTheirOwn)
{
    const TextLayout layout("Damage\n^L\nPrice", Fonts::Style("body"));
    EXPECT_EQ(layout.LineCount(), 3);
    ASSERT_EQ(layout.Separators().size(), 1u);
    // The separator lies half way down the second line: 13 + 6.5 = 19.5 below the top.
    EXPECT_FLOAT_EQ(layout.Separators()[0].Y, -13 * 1.5f);
}

TEST_F(Text, WrapsAsEachLanguageWants)
{
    struct
    {
        Writing Language;
        float Width;
        const char* Text;
        // The blank before a bar stays with the old line. At 30 three Japanese letters fit, yet あい
        // ends early, as the full stop may not begin a line and takes う along. Likewise an opening
        // bracket doesn't end a line, and -5 keeps its sign, while b-c may break after its hyphen.
        const char* Lines;
    } cases[] = {
        {Writing::Latin, 60, "Every blade cuts deeper", "Every blade |cuts deeper"},
        {Writing::Latin, 60, "After 12\u00A0s it stops", "After 12\u00A0s it |stops"},
        {Writing::Latin, 60, "Up to 640 / 1,000", "Up to |640 / 1,000"},
        {Writing::Latin, 11, "a -5 b-c", "a |-5 |b-|c"},
        {Writing::Cyrillic, 50, "Каждое лезвие режет", "Каждое |лезвие |режет"},
        {Writing::Korean, 42, "막힌 뒤에도 계속", "막힌 |뒤에도 |계속"},
        {Writing::Japanese, 48, "回り続ける。罠", "回り|続ける。罠"},
        {Writing::Japanese, 30, "あいう。え", "あい|う。え"},
        {Writing::Japanese, 30, "次の休暇は", "次の|休暇は"},
        {Writing::Japanese, 60, "二人のお客さま", "二人の|お客さま"},
        {Writing::Japanese, 66, "今は右クリック", "今は|右クリック"},
        {Writing::ChineseSimplified, 30, "布下（陷阱）", "布下|（陷|阱）"},
        {Writing::ChineseSimplified, 70, "你买得起一个陷阱。", "你买得起|一个陷阱。"},
        {Writing::ChineseSimplified, 100, "推满整整十次之后，就撒一回热气",
         "推满整整十次之后，|就撒一回热气"},
        {Writing::ChineseTraditional, 70, "留下來的訪客：61。", "留下來的|訪客：61。"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Lines(c.Text, Wrapped(c.Width, c.Language)), c.Lines);
}

TEST_F(Text, LinesOfOneLengthCutNoWord)
{
    TextStyle style = Wrapped(90);
    // Lines of like length would here split the long word, as it is far longer than the other two
    // together; it stays whole and the second line short.
    style.IsBalanced = true;
    EXPECT_EQ(Lines("Unterwasserpflanzen am See", style), "Unterwasserpflanzen |am See");
}

TEST_F(Text, NoLineIsWiderThanAllowed)
{
    const std::string text =
        "Donaudampfschifffahrtsgesellschaftskapitän 詰まった後も2秒間回り続ける。 "
        "Trap\u00ADdoors, un\u00ADbe\u00ADliev\u00ADable $12";
    for (float width = 20; width < 200; width += 7)
    {
        const TextLayout layout(text, Wrapped(width));
        EXPECT_LE(layout.Width(), width + 0.05f) << Lines(text, Wrapped(width));
        for (const TextLayout::Glyph& glyph : layout.Glyphs())
            EXPECT_LT(glyph.Place.X, width);
    }
}

TEST_F(Text, AnchorsNameThePointThatStandsStill)
{
    for (int anchor = 0; anchor < 9; ++anchor)
    {
        TextStyle style = Fonts::Style("body");
        style.Anchor = static_cast<TextAnchor>(anchor);
        const Rect bounds = TextLayout("One\nmore line", style).Bounds();
        // Relies on the order of TextAnchor, row by row from the upper left. Anchor 5 gives across
        // = 2 / 2 = 1 and up = 1 - 1 / 2 = 0.5: the middle of the right edge must lie at zero.
        const float across = static_cast<float>(anchor % 3) / 2;
        const float up = 1 - static_cast<float>(anchor / 3) / 2;
        EXPECT_NEAR(Lerp(bounds.Min.X, bounds.Max.X, across), 0, 1e-4);
        EXPECT_NEAR(Lerp(bounds.Min.Y, bounds.Max.Y, up), 0, 1e-4);
        EXPECT_FLOAT_EQ(bounds.Size().Y, 26);
    }
}

TEST_F(Text, ShrinksToItsWidth)
{
    TextStyle style = Fonts::Style("title");
    const TextLayout whole("Meisterausbau", style);
    // Half the width means half the height and half the letter size as well: the text is scaled,
    // not squeezed.
    style.FitWidth = whole.Width() / 2;
    const TextLayout shrunk("Meisterausbau", style);
    EXPECT_NEAR(shrunk.Width(), style.FitWidth, 0.01f);
    EXPECT_NEAR(shrunk.Height(), whole.Height() / 2, 0.01f);
    EXPECT_NEAR(shrunk.Glyphs()[0].Em.Y, whole.Glyphs()[0].Em.Y / 2, 0.01f);
}

TEST_F(Text, KernsPairs)
{
    TextStyle style = Fonts::Style("body");
    const float kerned = TextLayout("ToAVATo", style).Width();
    style.HasKerning = false;
    EXPECT_LT(kerned, TextLayout("ToAVATo", style).Width() - 1);
}

TEST_F(Text, AFaultyTableIsRefused)
{
    EXPECT_THROW(Fonts::Load(R"({"fonts": {"Tiny": {}}})"), std::runtime_error);
    EXPECT_THROW(Fonts::Load(R"({"gradients": [["#ffffff"]]})"), std::runtime_error);
    // A load that throws leaves the former table in use, so the title style is still there.
    EXPECT_GT(TextLayout("still there", Fonts::Style("title")).Width(), 50);
}

TEST_F(Text, LongTextsEndAtTheLimit)
{
    TextStyle style = Fonts::Style("body");
    style.MaxLetters = 5;
    EXPECT_EQ(TextLayout("^CFF0000FF12345678", style).LetterCount(), 5);
    EXPECT_EQ(TextLayout("", style).Width(), 0);
}
