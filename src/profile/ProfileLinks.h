// How the profile meets the floors above it: what it is handed, and what it tells.
#pragma once

#include "data/levels/StageWaveData.h"
#include "engine/core/Event.h"

#include <functional>
#include <optional>
#include <string>

enum class AchievementType;
enum class ConsumableTrapType;
struct RoguelikeStageInfo;

struct ProfileLinks
{
    // Makes the waves of a run's stage; the same stage gets the same ones.
    static inline std::function<std::optional<StageWaveData>(const RoguelikeStageInfo&)>
        CreateRoguelikeWaves;
    static inline std::function<bool(AchievementType)> HasAchieved;

    enum class Purchase { Sigil, Charm, SigilSlot, Relic };
    static inline Event<Purchase> Bought; // achievements count them
    static inline Event<bool> CardPlayed; // on the map; whether it has taken land back
    static inline Event<> RelicsChanged;
    // Into this place of the run's deck.
    static inline Event<int, ConsumableTrapType> ConsumableGiven;
    static inline Event<> Ascended; // the maps show every stage as new

    // A world map of an older layout was laid anew, of which the player should hear.
    static inline bool ShowDemoIncompatibleSaveWarning = false;
};
