// What a vault holds in a run: a relic, or soul fragments for its shop. The same stage always holds
// the same.
#pragma once

#include <string>

class UserProfile;

struct RunVault
{
    int SoulFragments = 0;
    std::string Relic; // both empty: nothing is left to be found

    // No relic is offered twice in a battle, which must have its rules already.
    static RunVault Draw(const UserProfile& profile);
};
