// How the profile meets the floors above it: what it is handed, and what it tells.
#pragma once

#include "engine/core/Event.h"

#include <functional>
#include <string>

enum class AchievementType;

struct ProfileLinks
{
    static inline std::function<bool(AchievementType)> HasAchieved;

    enum class Purchase { Sigil, Charm, SigilSlot, Relic };
    static inline Event<Purchase> Bought; // achievements count them
    static inline Event<bool> CardPlayed; // on the map; whether it has taken land back
    static inline Event<> RelicsChanged;

    // A world map of an older layout was laid anew, of which the player should hear.
    static inline bool ShowDemoIncompatibleSaveWarning = false;
};
