// What the conditions of the catalog ask about a player. The profile answers; this one answers for
// somebody who has just begun.
#pragma once

#include "data/types/ProgressTypes.h"
#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"

#include <cstdint>
#include <optional>
#include <string_view>

class PlayerProgress
{
public:
    virtual ~PlayerProgress() = default;

    virtual int Level() const { return 1; }
    virtual bool HasClearedStage(std::string_view) const { return false; }
    virtual bool HasClearedMission(std::string_view /*stage*/, int /*mission*/) const
    {
        return false;
    }
    virtual bool HasAchieved(AchievementType) const { return false; }
    virtual bool HasPurchased(std::string_view /*shop item*/) const { return false; }

    // The highest level of a rune; none while it is locked.
    virtual std::optional<int> RuneMaxLevel(DifficultyType) const { return std::nullopt; }

    // A statistic of a trap or a stage in plain numbers; none if there is no such statistic.
    virtual std::optional<std::int64_t> Statistic(std::string_view /*trap or stage*/,
                                                  std::string_view /*key*/) const
    {
        return std::nullopt;
    }

    // Runs, as the lasting statistics count them.
    virtual std::int64_t KillsOf(UnitType) const { return 0; }
    virtual int RunsCompleted() const { return 0; }
    virtual int BestRunAscension() const { return 0; }
    virtual int RunsWonWith(TrapType) const { return 0; }
    virtual int RunsWonWithKit(std::string_view) const { return 0; }
    virtual bool IsInDeck(TrapType) const { return false; } // the deck of the run or the campaign

    // Runs, as this save slot remembers them.
    virtual int RunsCompletedInSlot() const { return 0; }
    virtual int BestRunAscensionInSlot() const { return 0; }
    virtual bool HasClearedKitInSlot(std::string_view) const { return false; }
};
