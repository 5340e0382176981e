// What the player has achieved. It belongs to him and not to one of his save slots. Battles tell
// what happens in them; whatever else there is to achieve can be read from the profile.
#pragma once

#include "data/types/ProgressTypes.h"
#include "engine/core/OrderedMap.h"
#include "profile/parts/UserGameProfile.h"

#include <deque>
#include <optional>

struct UtcTime;

class AchievementManager
{
public:
    static void Init(); // before anybody asks
    // Signs in where achievements are collected, if the player wants that or is asked to.
    static void InitGameService(bool force);

    static void SetAchievement(AchievementType type); // if it can be had here and now
    static bool IsUnlocked(AchievementType type);
    static const AchievementUnlockInfo* GetAchievementUnlockInfo(AchievementType type);

    static void Check(); // whatever the profile tells of

    // Those that the player hasn't been told of, the next one first.
    static inline std::deque<AchievementType> News;

private:
    using Records = OrderedMap<AchievementType, std::optional<AchievementUnlockInfo>>;

    static Records& All();
    static void Load();
    static void Keep(AchievementType type, UtcTime since);
    static void Store();
    static void Merge();
};
