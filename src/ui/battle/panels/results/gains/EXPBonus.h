// What has multiplied the experience of a battle, entry by entry, as the results tell it. Together
// the entries are the factor that was paid.
#pragma once

#include <string>
#include <vector>

class GameManager;
class UserProfile;
struct BattleResult;

struct EXPBonus
{
    enum class Group { Runes, Feats, Land, Others };

    Group Kind = Group::Runes;
    std::string Key = {};         // "Blood", "Flawless", "Meadow"
    std::string Name = {};        // as the player reads it
    std::string Desc = {};        // likewise
    std::string ColorCode = {};   // a mark of the text's
    float Share = 0;              // of the experience; Breeze takes some away
    float ShopGoldMultiplier = 1; // in a run, feats raise what the soul merchant takes, too

    std::string Tooltip() const; // what it is, and what it pays
    static const char* TitleOf(Group group);

    static std::vector<EXPBonus> Of(const GameManager& battle, UserProfile& profile,
                                    const BattleResult& result);
};
