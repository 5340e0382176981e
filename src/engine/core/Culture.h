// How a land writes numbers and times, and how it orders its words.
#pragma once

#include <span>
#include <string_view>

// One culture holds for all that is shown. What is stored or sent is written with a point and
// without groups, whatever the player speaks.
struct Culture
{
    std::string_view Name; // "de-DE"; the neutral one has none
    std::string_view GroupSign = ",", DecimalSign = ".";
    std::string_view Morning = "AM", Afternoon = "PM";
    std::string_view PercentSign = "%";
    std::string_view Colon = ": "; // between a name and its value

    static std::span<const Culture> All(); // the neutral one stands last
    static const Culture& Current();
    static void Use(std::string_view name); // an unknown name: the neutral one

    // The order of names in a list: accents and capitals only part what is otherwise the same.
    bool IsBefore(std::string_view one, std::string_view other) const;

    // Which of a word's forms goes with a number: the first one for "1 wave", the second for "2
    // waves". Slavic ones have a third, for 5 and more.
    std::size_t FormFor(double number) const;
    // Koreans ask which of two endings goes with a word instead: the first one behind a consonant.
    bool HasEndings() const { return Name == "ko-KR"; }
    std::size_t FormBehind(std::string_view word, std::string_view first) const;
};
