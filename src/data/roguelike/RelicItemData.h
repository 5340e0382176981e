// What is authored about a relic, which strengthens the player for the length of a run.
#pragma once

#include "data/PlayerProgress.h"
#include "data/types/StatTypes.h"

#include <vector>

class Fields;

struct RelicItemData
{
    std::string Index; // "Rare_QuietHorn"
    RuneRarityType RarityType = RuneRarityType::Common;
    std::vector<StatMap> Values; // by level
    std::vector<std::string> Requirements;
    float StatusValue = 0; // what a held one begins with

    std::string Name() const { return "@Relic_" + Index + "_Name"; }
    std::string Desc() const { return "@Relic_" + Index + "_Desc"; }
    std::string DescDetailed() const; // begins with the trap that it is for, if any
    std::string Icon() const { return "relic_" + Index; }
    std::string DisabledIcon() const { return "relic_" + Index + "_Disabled"; }

    // The trap that it is for, or Count.
    TrapType IsRelicForSpecificTrap() const;

    // Whether it may be offered; the collection shows it whatever is in the deck.
    bool IsObtainable(const PlayerProgress& progress) const { return IsMet(progress, true); }
    bool IsCollectionShow(const PlayerProgress& progress) const { return IsMet(progress, false); }

    static void Describe(Fields& field);

private:
    bool IsMet(const PlayerProgress& progress, bool asksForDeck) const;
};
