// A single thing that a player may own, as the command line names it: "land:Forest=30",
// "sigil:Rage", "machine:Bolt". It is given to him whatever he has won, to see what it is worth.
#pragma once

#include "engine/core/Enum.h"

#include <string>
#include <vector>

class UserProfile;
struct StageData;

struct Possession
{
    MEMBER_ENUM(Kind, land, building, sigil, rune, skill, relic, machine);

    Kind What = Kind::land;
    std::string Name;
    int Count = 1; // of tiles, buildings and relics; the level of runes and skills

    static Possession Read(const std::string& text); // throws what there isn't
    // One thing, a kind or "all", in such numbers as one may come to own.
    static std::vector<Possession> ReadAll(const std::string& text);
    std::string Text() const;

    // Machines are his to build: he takes them along.
    void GiveTo(UserProfile& player, const StageData& stage) const;
};
