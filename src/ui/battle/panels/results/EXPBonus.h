// What has multiplied the experience of a battle, entry by entry, as the results tell it.
#pragma once

#include <string>
#include <vector>

class GameManager;
class UserProfile;

struct EXPBonus
{
    enum class Group { Runes, Feats };

    Group Kind = Group::Runes;
    std::string Key = {};       // "Blood", "Flawless"
    std::string Name = {};      // as the player reads it
    std::string Desc = {};      // likewise
    std::string ColorCode = {}; // a mark of the text's
    float Multiplier = 1;
    bool RaisesShopGold = false; // in a run

    static std::vector<EXPBonus> Of(const GameManager& battle, const UserProfile& profile,
                                    bool isFlawless);
};
