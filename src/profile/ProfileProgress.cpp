/*
 * Answers questions about a player by looking them up in the parts of his profile, and changes
 * nothing there. Most answers pass straight through. Achievements come by way of a function in
 * ProfileLinks instead, and statistics are found by the names of their row and column.
 */
#include "profile/ProfileProgress.h"

#include "data/DataManager.h"
#include "engine/core/Contains.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserWorldProfile.h"

int ProfileProgress::Level() const { return _profile.Game.Level(); }

bool ProfileProgress::HasClearedStage(std::string_view stageID) const
{
    const StageClearInfo* info = _profile.Game.GetStageClearInfo(stageID);
    // A record alone is no victory: it takes a gem, or the mark of a first clear.
    return info && (info->Gem > 0 || info->FirstCleared);
}
bool ProfileProgress::HasClearedMission(std::string_view stageID, int mission) const
{
    const StageClearInfo* info = _profile.Game.GetStageClearInfo(stageID);
    return info && info->HasEverClearedMission(mission);
}
bool ProfileProgress::HasAchieved(AchievementType type) const
{
    // As long as nobody has set the function, nothing counts as achieved; calling an empty one
    // would throw.
    return ProfileLinks::HasAchieved && ProfileLinks::HasAchieved(type);
}
bool ProfileProgress::HasPurchased(std::string_view itemType) const
{
    return _profile.World.IsShopItemPurchased(itemType);
}

std::optional<int> ProfileProgress::RuneMaxLevel(DifficultyType type) const
{
    const RuneItem* rune = _profile.Game.GetDifficultyRuneItem(type);
    // A rune that is still locked has no highest level here, even if its item exists.
    return rune && _profile.Game.IsDifficultyRuneUnlocked(type) ? std::optional(rune->MaxLevel())
                                                                : std::nullopt;
}

std::optional<std::int64_t> ProfileProgress::Statistic(std::string_view owner,
                                                       std::string_view key) const
{
    const UserStatProfile& stat = _profile.Stat;
    // The owner is tried as a trap first, and as a stage only if no trap has that name. Count is
    // an entry of the enum like the others, so it has to be turned away by hand.
    if (const auto trap = FindValue<TrapType>(owner); trap && trap != TrapType::Count)
    {
        const auto column = FindValue<TrapCommonStatKey>(key);
        if (!column || column == TrapCommonStatKey::Count)
            return std::nullopt;
        // Whole division drops the rest: 123400 gives 12340, and 1239 gives 123.
        return stat.GetTrapCommonStat(*trap, *column) / 10;
    }
    const auto column = FindValue<StageCommonStatKey>(key);
    if (!column || !DataManager::GetStageData(owner))
        return std::nullopt;
    return stat.GetStageCommonStat(owner, *column) / 10;
}

std::int64_t ProfileProgress::KillsOf(UnitType type) const
{
    constexpr bool ExceptNaturalDeath = true; // who reached the goal got away
    return _profile.Stat.GetUnitTotalDeathCount(type, ExceptNaturalDeath);
}
int ProfileProgress::RunsCompleted() const { return _profile.Stat.RoguelikeRunsCompleted; }
int ProfileProgress::BestRunAscension() const
{
    return _profile.Stat.RoguelikeMaxAscensionCompleted;
}
int ProfileProgress::RunsWonWith(TrapType type) const
{
    return _profile.Stat.GetRoguelikeTrapClearCounts(type);
}
int ProfileProgress::RunsWonWithKit(std::string_view kitIndex) const
{
    return _profile.Stat.GetRoguelikeKitClearCounts(kitIndex);
}
bool ProfileProgress::IsInDeck(TrapType type) const
{
    return Contains(_profile.Stage.Deck(), type);
}

// These three read the Game part, whereas RunsCompleted() and BestRunAscension() read the
// statistics.
int ProfileProgress::RunsCompletedInSlot() const { return _profile.Game.RoguelikeRunsCompleted; }
int ProfileProgress::BestRunAscensionInSlot() const { return _profile.Game.RoguelikeMaxAscension; }
bool ProfileProgress::HasClearedKitInSlot(std::string_view kitIndex) const
{
    return _profile.Game.RoguelikeClearedKits.Contains(kitIndex);
}
