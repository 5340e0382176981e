// What a run is worth. The ending window and the history count it in the same way.
#pragma once

#include <string>
#include <vector>

class Fields;
class UserProfile;

struct RoguelikeScoreLogItem
{
    std::string NameKey; // of its text
    int DetailValue = 0; // what was counted; -1: there is nothing to tell
    int Score = 0;

    static void Describe(Fields& field);
};

struct RoguelikeScore
{
    std::vector<RoguelikeScoreLogItem> Items;
    int Total = 0;

    RoguelikeScore(const UserProfile& profile, bool victory);

private:
    void Add(const char* nameKey, int detailValue, int score); // nothing is not told
};
