#include "engine/core/Culture.h"
#include "engine/core/Format.h"
#include "engine/core/Log.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{
ENUM(Snack, Bread, Cheese);

struct In
{
    explicit In(const char* culture) { Culture::Use(culture); }
    ~In() { Culture::Use(""); }
};
} // namespace

TEST(Format, FillsGaps)
{
    EXPECT_EQ(Format("{1} {0} {1}", 7, "x"), "x 7 x");
    EXPECT_EQ(Format("{{{0}}} }}{{", Snack::Cheese), "{Cheese} }{");
    EXPECT_EQ(Format("[{0,4}|{0,-4}|{1,3:F1}|{2,3}]", 12, 1.25f, "übel"), "[  12|12  |1.3|übel]");
    EXPECT_EQ(Format("{0} {1}", 0.1f, -2.5), "0.1 -2.5");
    EXPECT_EQ(Format("{0}", std::string("^CFF00FF00$")), "^CFF00FF00$");
    EXPECT_EQ(Format("plain"), "plain");
}

TEST(Format, LeavesWrongTextsAsTheyAreAndTellsOnce)
{
    int told = 0;
    ListenToLog([&](LogLevel, std::string_view) { ++told; });
    for (const char* text : {"{", "}", "{0", "0}", "{2}", "{-1}", "{x}", "{}", "{0:Q}", "{0,x}",
                             "{0 }", "{99999999999}", "{0:F999}"})
        for (int again = 0; again < 2; ++again)
            EXPECT_EQ(Format(text, 1, 2), text);
    ListenToLog(nullptr);
    EXPECT_EQ(told, 13);
}

TEST(Format, DrawsNumbersAsTheirPictureSays)
{
    struct
    {
        FormatArgument Number;
        const char *Picture, *Written;
    } cases[] = {
        {7, "D", "7"},
        {7, "D3", "007"},
        {-7, "D2", "-07"},
        {5, "00", "05"},
        {123, "00", "123"},
        {2.5f, "F0", "3"},
        {0.35f, "F1", "0.4"},
        {9.96f, "F1", "10.0"},
        {99.5, "F0", "100"},
        {19.95, "F1", "20.0"},
        {109.5, "F0", "110"},
        {0.95, "F1", "1.0"},
        {0.96, "F0", "1"},
        {-0.04, "F1", "0.0"},
        {3, "F2", "3.00"},
        {1234567, "n0", "1,234,567"},
        {-1234.5, "N2", "-1,234.50"},
        {999999.5, "N0", "1,000,000"},
        {2.0f, "0.#", "2"},
        {0.25f, "0.#", "0.3"},
        {0.25f, "0.##", "0.25"},
        {0, "#,#", ""},
        {1000, "#,#", "1,000"},
        {0, "#,0", "0"},
        {12345678901, "#,0", "12,345,678,901"},
        {0.04f, "#,##0.0", "0.0"},
        {1234.56f, "#,##0.0", "1,234.6"},
        {0.05f, "+0%", "+5%"},
        {1.255, "0.#%", "125.5%"},
        {2, "0%", "200%"},
        {7, "+0 m", "+7 m"},
        {1e20, "F0", "100000000000000000000"},
    };
    for (const auto& one : cases)
        EXPECT_EQ(FormatNumber(one.Number, one.Picture), one.Written)
            << one.Number.Digits() << " as " << one.Picture;
}

TEST(Format, WritesNumbersAndTimesLikeThePlayersLanguage)
{
    std::tm time{};
    time.tm_year = 126, time.tm_mon = 2, time.tm_mday = 9, time.tm_hour = 0, time.tm_min = 5;
    EXPECT_EQ(FormatTime(time, "yyyy-MM-dd HH:mm"), "2026-03-09 00:05");
    EXPECT_EQ(FormatTime(time, "yyyy.MM.dd hh:mm tt"), "2026.03.09 12:05 AM");

    In german("de-DE");
    EXPECT_EQ(Format("{0:N1} {1}", 12345.67, 0.5f), "12.345,7 0,5");
    Culture::Use("ko-KR");
    EXPECT_EQ(FormatTime(time, "tt hh"), "오전 12");
}

TEST(Format, ChoosesTheFormOfAWord)
{
    struct
    {
        const char *Culture, *Text;
        std::vector<FormatArgument> Numbers;
        const char* Written;
    } cases[] = {
        {"en-US",
         "{0} {0|wave|waves} ",
         {0, 1, 2, 1.5f, 1.004f, 21},
         "0 waves 1 wave 2 waves 1.5 waves 1.004 wave 21 waves "},
        {"en-US",
         "{0} {0|wave|waves} ",
         {"1", "2 › ^C9FE56EFF1^R", "1,001", "^C00000001x"},
         "1 wave 2 › ^C9FE56EFF1^R wave 1,001 waves ^C00000001x waves "},
        {"fr-FR", "{0} {0|vague|vagues} ", {0, 1, 1.5f, 2}, "0 vague 1 vague 1,5 vague 2 vagues "},
        {"ru-RU",
         "{0} {0|минута|минуты|минут} ",
         {1, 2, 5, 11, 12, 21, 104, 111, 1.5f},
         "1 минута 2 минуты 5 минут 11 минут 12 минут 21 минута 104 минуты 111 минут 1,5 минуты "},
        {"ko-KR", "{0}{0|을|를} ", {"함정", "바리케이드", 3, "2"}, "함정을 바리케이드를 3을 2를 "},
        {"ko-KR", "{0}{0|으로|로} ", {"함정", "칼날", "2"}, "함정으로 칼날로 2로 "},
        {"ja-JP", "{0} {0|ウェーブ} ", {1, 2}, "1 ウェーブ 2 ウェーブ "},
    };
    for (const auto& c : cases)
    {
        const In land(c.Culture);
        std::string written;
        for (const FormatArgument& number : c.Numbers)
            written += Format(c.Text, number);
        EXPECT_EQ(written, c.Written);
    }
}

TEST(Culture, OrdersWordsAsInADictionary)
{
    std::vector<std::string> words = {"Zebra",   "äpfel",     "Oase",  "apfel", "Öl",  "Straße",
                                      "Strasse", "Apfelbaum", "ольха", "Ёлка",  "ель", "10"};
    std::sort(words.begin(), words.end(), [](const std::string& one, const std::string& other) {
        return Culture::Current().IsBefore(one, other);
    });
    EXPECT_EQ(words,
              (std::vector<std::string>{"10", "apfel", "äpfel", "Apfelbaum", "Oase", "Öl",
                                        "Strasse", "Straße", "Zebra", "Ёлка", "ель", "ольха"}));

    EXPECT_TRUE(Culture::Current().IsBefore("ñandú", "nube"));
    In spanish("es-ES");
    EXPECT_FALSE(Culture::Current().IsBefore("ñandú", "nube"));
}

// Names in a file from elsewhere could colour the terminal, or type into it.
TEST(Log, GivesTheTerminalNoOrders)
{
    testing::internal::CaptureStderr();
    LogInfo("{}", "\x1B[31mred\x07 \xC2\x9B"
                  "1m\x7F Größe\tund\nmehr");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "?[31mred? ??1m? Größe\tund\nmehr\n");
}
