// Answers what the conditions of the catalog ask about a player, out of his slot.
#pragma once

#include "data/PlayerProgress.h"

class UserProfile;

// Keeps only a reference, so each answer shows the profile as it is at the time of the call.
class ProfileProgress final : public PlayerProgress
{
public:
    // The profile must outlive this object.
    explicit ProfileProgress(const UserProfile& profile) : _profile(profile) {}

    int Level() const override;
    bool HasClearedStage(std::string_view stageID) const override;
    bool HasClearedMission(std::string_view stageID, int mission) const override;
    bool HasAchieved(AchievementType type) const override;
    bool HasPurchased(std::string_view itemType) const override;
    std::optional<int> RuneMaxLevel(DifficultyType type) const override;
    // Without a value if the owner is neither a trap nor a stage, or if it has no such column.
    // That differs from a statistic that is known and stands at 0.
    std::optional<std::int64_t> Statistic(std::string_view owner,
                                          std::string_view key) const override;

    // Leaves out the deaths that count as natural.
    std::int64_t KillsOf(UnitType type) const override;
    int RunsCompleted() const override;
    int BestRunAscension() const override;
    int RunsWonWith(TrapType type) const override;
    int RunsWonWithKit(std::string_view kitIndex) const override;
    bool IsInDeck(TrapType type) const override;

    int RunsCompletedInSlot() const override;
    int BestRunAscensionInSlot() const override;
    bool HasClearedKitInSlot(std::string_view kitIndex) const override;

private:
    const UserProfile& _profile;
};
