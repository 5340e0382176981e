// What a won stage of a run gives: a new trap, a charm, a relic, and a second relic if it was hard.
// The player opens these parcels in any order, and takes one thing out of each. What lies in them
// follows from the stage's seed and waits there while he empties others; for soul fragments it is
// other things.
#pragma once

#include "profile/run/RoguelikeStageInfo.h"
#include "ui/tooltips/ItemFace.h"

class RoguelikeRun;
class UserProfile;

class RoguelikeRewards
{
public:
    using CheckType = RoguelikeStageInfo::CheckType;

    explicit RoguelikeRewards(UserProfile& profile);

    struct Option
    {
        TrapType Trap = TrapType::Count; // the new one, or that of the charm
        int Charm = -1;
        std::string Relic = {};

        ItemFace Face() const;
        bool operator==(const Option&) const = default;
    };
    std::vector<CheckType> Parcels() const; // none: no stage is won
    Option Taken(CheckType parcel) const;   // nothing yet: an empty face
    std::vector<Option> Options(CheckType parcel) const;
    bool IsOpen(CheckType parcel) const; // something is left to be taken
    bool HasPendingRewards() const;

    void Take(CheckType parcel, const Option& option); // at once, and saved
    int RerollCost(CheckType parcel) const;
    int OthersFor(CheckType parcel) const;  // that paying would bring; some may come again
    bool CanReroll(CheckType parcel) const; // he can pay, and there is something else
    bool Reroll(CheckType parcel);          // false: he can't

    int Gems() const; // that the stage has brought

private:
    std::vector<Option> OptionsAfter(CheckType parcel, int rerolls) const;
    std::vector<Option> Draw(CheckType parcel, int number) const;
    std::vector<Option> Traps(int seed) const;
    std::vector<Option> Charms(int seed) const;
    std::vector<Option> Relics(int seed, RuneRarityType rarity) const;

    UserProfile& _profile;
    RoguelikeRun& _run;
    RoguelikeStageInfo* _stage = nullptr; // the last one that was won
};
