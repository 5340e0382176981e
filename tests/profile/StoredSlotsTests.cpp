/*
 * Reads stored slots into ProfileParts, writes them out again and compares the two JSON trees. The
 * comparison follows the stored tree: what it holds must be found in the written one with the same
 * value, while additional members of a map are allowed. Lists must also match in length, except in
 * statProfile.
 */
#include "SlotsInUse.h"
#include "StoredSlots.h"

#include "engine/core/Format.h"

#include <span>

namespace
{
// Nothing of what is stored may be missing from what is written, or be another value there. Tables
// of statistics grow with the kinds in the catalog.
void ExpectKept(const Json& stored, const Json& written, bool mayGrow, const std::string& place)
{
    using enum Json::Type;
    if (stored.Is(Map))
    {
        ASSERT_TRUE(written.Is(Map)) << place;
        for (const Json& member : stored)
        {
            const std::string path = place + '/' + std::string(member.Name());
            const Json* same = written.Find(member.Name());
            // A failed ASSERT ends this call only: the rest of this map is skipped, but the caller
            // goes on with the next value.
            ASSERT_TRUE(same) << path << " is lost";
            ExpectKept(member, *same, mayGrow, path);
        }
        return;
    }
    if (stored.Is(List))
    {
        ASSERT_TRUE(written.Is(List)) << place;
        auto same = written.begin();
        for (int number = 0; const Json& item : stored)
        {
            ASSERT_NE(same, written.end()) << place << " is shorter";
            ExpectKept(item, *same, mayGrow, place + '/' + std::to_string(number++));
            ++same;
        }
        // Reached when the stored list has run out; what is left in the written one is growth.
        EXPECT_TRUE(mayGrow || same == written.end()) << place << " is longer";
        return;
    }
    EXPECT_EQ(stored.Is(Null), written.Is(Null)) << place;
    EXPECT_EQ(stored.Bool(), written.Bool()) << place;
    EXPECT_EQ(stored.Real(), written.Real()) << place;
    // A value that isn't a text counts as an empty one, so "a" that came back as 5 fails here as
    // "a" against "".
    EXPECT_EQ(stored.Is(Text) ? stored.Text() : "", written.Is(Text) ? written.Text() : "")
        << place;
}

void ExpectKept(std::span<const StoredText> stored, const char* slot)
{
    SaveFile::Texts texts;
    for (const char* part : ProfileParts::Names)
        texts[part] = "{}";
    for (const StoredText& part : stored)
        texts[part.Name] = part.Text;
    ProfileParts parts;
    EXPECT_TRUE(parts.Read(texts)) << slot;
    // Writing from a copy as well shows that copying ProfileParts loses nothing either.
    const ProfileParts copy = parts;
    for (const SaveFile::Texts& written : {parts.Write(), copy.Write()})
        for (const StoredText& part : stored)
            ExpectKept(JsonDocument(part.Text).Root(),
                       JsonDocument(*written.Find(part.Name)).Root(),
                       part.Name == std::string("statProfile"), Format("{0} {1}", slot, part.Name));
}
} // namespace

using StoredSlots = Slots;

TEST_F(StoredSlots, AreWrittenAsTheyWereRead)
{
    ExpectKept(StoredCampaign, "campaign");
    ExpectKept(StoredRun, "run");
    ExpectKept(StoredWonRun, "won run");
    // Each question is a stageProfile text, compared by itself; its Name only labels a failure.
    for (const StoredText& question : StoredQuestions)
        ExpectKept(std::array{StoredText{"stageProfile", question.Text}}, question.Name);
}
