// The desktop store that the game was bought in, where one can compare oneself with others. The
// game comes without one: this store is never there, passes over all wishes and knows no ranks.
// Another is a class of its own.
#pragma once

#include "engine/core/Event.h"

#include <memory>
#include <optional>
#include <string>

class StoreWrapper
{
public:
    static StoreWrapper& Instance() { return *_instance; }
    static void Use(std::unique_ptr<StoreWrapper> store) { _instance = std::move(store); }

    virtual ~StoreWrapper() = default;
    virtual bool IsAvailable() const { return false; }

    // Leaderboards are called "Stage_" and the stage's id. An answer takes its time: ask for it,
    // wait until it isn't downloading any more, and read what has come, if anything has.
    struct RankData
    {
        int Rank = 0, TotalEntry = 0, Score = 0;
    };
    virtual void ReportLeaderboardScore(const std::string& /*leaderboard*/, std::int64_t /*score*/)
    {}
    virtual void DownloadUserRank(const std::string& /*leaderboard*/, std::int64_t /*lastBest*/) {}
    virtual bool IsDownloadingRank(const std::string&) const { return false; }
    virtual std::optional<RankData> GetRankData(const std::string&) const { return std::nullopt; }

    // The store has laid its own windows over the game: a battle waits meanwhile.
    static inline Event<> OverlayOpened;

private:
    static inline std::unique_ptr<StoreWrapper> _instance = std::make_unique<StoreWrapper>();
};
