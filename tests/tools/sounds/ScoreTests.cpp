/*
 * Feeds short scores as text to Score::Read and checks the keys, times and loop point of the
 * notes, or the words of the error. All scores begin with the same head, to which each test adds
 * its own sections.
 */
#include "sounds/Score.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace
{
// Players are numbered in this order: lead 0, bass 1, snare 2. A tempo of 60 makes one beat last
// one second. The head has four lines, so the lines that a test adds count from 5 in error
// messages.
const std::string Players = "tempo 60\n"
                            "player lead bassoon around d3 loose 0\n"
                            "player bass pizzicato around d2 loose 0\n"
                            "player snare drum:snare loose 0\n";

std::vector<int> KeysOf(const Score& score, int player)
{
    std::vector<int> keys;
    for (const Note& note : score.Notes)
        if (note.Player == player)
            keys.push_back(note.Key);
    return keys;
}

std::string ErrorOf(const std::string& lines)
try
{
    Score::Read(Players + lines, 1);
    return "";
}
catch (const std::runtime_error& error)
{
    return error.what();
}

TEST(Score, EachNoteIsNearTheOneBefore)
{
    // From d (50) the nearest a would be 45, but the mark lifts it to 57. The others go to the
    // nearest key: 56, 58, 62, 65.
    const Score score = Score::Read(Players + "section A\n chords Dm | Dm\n"
                                              " lead d4 a' gs bf | <d f>2> r\n play A",
                                    1);
    EXPECT_EQ(KeysOf(score, 0), (std::vector{50, 57, 56, 58, 62, 65}));
    EXPECT_DOUBLE_EQ(score.Notes[4].Begin, 4);
    EXPECT_DOUBLE_EQ(score.Seconds, 8);
    EXPECT_LT(score.LoopFrom, 0);
}

TEST(Score, PatternsFollowTheChords)
{
    // A 1 takes the bass note of the chord: Gm/Bb gives 34, a B flat, while its 3 gives 46. The
    // snare's one bar is repeated over both, which makes four strokes.
    const Score score = Score::Read(Players + "section A\n chords Dm Gm/Bb | A7\n"
                                              " bass = 1.5-1.3. | 1357\n snare = x.X.\n play A",
                                    1);
    EXPECT_EQ(KeysOf(score, 1), (std::vector{38, 45, 34, 46, 33, 37, 40, 43}));
    EXPECT_EQ(KeysOf(score, 2).size(), 4u);
}

TEST(Score, ALoopBeginsWhereItsSectionIsPlayedFirst)
{
    const Score score = Score::Read(Players + "section I\n chords Dm\n lead d1\n"
                                              "section A like I\n lead -\n bass = 1...\n"
                                              "play I A A\nloop A",
                                    1);
    EXPECT_DOUBLE_EQ(score.LoopFrom, 4);
    EXPECT_EQ(KeysOf(score, 0).size(), 1u);
    EXPECT_EQ(KeysOf(score, 1).size(), 2u);
}

TEST(Score, ErrorsTellWhereTheyAre)
{
    const std::string a = "section A\n chords Dm | Dm\n";
    EXPECT_EQ(ErrorOf(a + " lead d4 e f | d1\nplay A"), "section A, lead: bar 1 has 3 beats");
    EXPECT_EQ(ErrorOf(a + " lead d1 | h1\nplay A"), "section A, lead: 'h1' is no note");
    EXPECT_EQ(ErrorOf(a + " lead d1 | d1 | d1\nplay A"), "section A, lead: 3 bars don't fill 2");
    EXPECT_EQ(ErrorOf(a + " tuba d1\nplay A"), "line 7: there is no player 'tuba'");
    EXPECT_EQ(ErrorOf(a + " bass =\nplay A"), "section A, bass: there is no pattern");
    EXPECT_EQ(ErrorOf(a + " lead as bass\n bass as lead\nplay A"),
              "section A, lead: 'bass' follows itself");
    EXPECT_EQ(ErrorOf("section A\n chords Hm\nplay A"), "line 6: 'Hm' is no chord");
    EXPECT_EQ(ErrorOf(a + "play B"), "there is no section 'B'");
    EXPECT_EQ(ErrorOf(a), "nothing is played");
}
} // namespace
