/*
 * Finds out what one of the best players of a stage took along, through three requests to the
 * ranking service: the stage's ranking, then for each ranker his session, then that session's
 * details. The coroutine keeps one request for each ranker in _sessions and sends it twice. Builds
 * that ParseSession can read are gathered until the time is up, and one of them goes to the caller
 * by chance. If none came, the caller hears nothing.
 */
#include "ui/battle/panels/results/TopRankers.h"

#include "data/DataManager.h"
#include "data/ServiceSettings.h"
#include "engine/core/Json.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

COMPONENT(TopRankers);

// A reply that can't be read is as good as none.
template <class F> static void ReadReply(const std::string& reply, F read)
{
    try
    {
        read(JsonDocument(reply).Root());
    }
    catch (const std::exception&)
    {}
}

// Whole numbers become text as well, so that a score can go back to the service as a parameter. A
// missing member gives an empty string.
static std::string TextOf(const Json& json, std::string_view member)
{
    const Json* found = json.Find(member);
    if (found && found->Is(Json::Type::Whole))
        return std::to_string(found->Whole());
    return found ? std::string(found->Text()) : std::string();
}

TopRankers::Build TopRankers::ParseSession(const std::string& reply)
{
    Build build;
    // Types that DataManager has no data for are dropped here, whichever list they came from.
    const auto add = [&build](std::optional<TrapType> type) {
        if (type && DataManager::GetTrapData(*type))
            build.push_back(*type);
    };
    // Both lists are JSON written as text inside the JSON, so each is parsed a second time. If one
    // can't be read, the other still counts.
    ReadReply(reply, [&](const Json& session) {
        ReadReply(TextOf(session, "equippedTraps"), [&](const Json& traps) {
            for (const Json& trap : traps)
                if (trap.Is(Json::Type::Whole))
                    add(static_cast<TrapType>(trap.Whole()));
        });
        if (build.empty())
            ReadReply(TextOf(session, "masteryLevels"), [&](const Json& levels) {
                // Here the traps are the names of the members; the levels themselves don't matter.
                for (const Json& level : levels)
                    add(FindValue<TrapType>(level.Name()));
            });
    });
    return build;
}

void TopRankers::FetchStageTop5Ranker(std::string stage, std::function<void(const Build&)> tell)
{
    // A former fetch has to end first, as both would use the same _ranking and _sessions.
    StopRoutine(_fetching);
    if (!ServiceSettings::Get().RankingAddress.empty())
        _fetching = StartRoutine(Coroutine_Fetch(std::move(stage), std::move(tell)));
}

Routine TopRankers::Coroutine_Fetch(std::string stage, std::function<void(const Build&)> tell)
{
    constexpr std::size_t Best = 5;
    constexpr double Patience = 1; // seconds for their builds, once the ranking is known
    const std::string& address = ServiceSettings::Get().RankingAddress;
    const std::string& code = ServiceSettings::Get().RankingCode;

    _ranking.Get(
        address + "GetTopRankers",
        {{"stageId", stage}, {"page", "1"}, {"pageSize", std::to_string(Best)}, {"code", code}});
    co_await Until([this] { return !_ranking.IsRunning(); });
    // A fetch that was stopped midway may have left its requests here.
    _sessions.clear();
    ReadReply(_ranking.Text(), [&](const Json& reply) {
        const Json* rankers = reply.Find("rankers");
        if (!rankers)
            return;
        for (const Json& ranker : *rankers)
            if (_sessions.size() < Best)
                _sessions.emplace_back(std::make_unique<WebRequest>())
                    ->Get(address + "GetSessionByPlayerScore",
                          {{"profileUUID", TextOf(ranker, "profileUUID")},
                           {"score", TextOf(ranker, "maxExp")},
                           {"code", code}});
    });

    // First each one's best session is asked for, then what it was played with.
    std::vector<Build> builds;
    // False while a request is out for the session, true once it has gone out again for the
    // details.
    std::vector<bool> isKnown(_sessions.size());
    for (const double end = Time::Real.Now + Patience; !_sessions.empty() && Time::Real.Now < end;
         co_await NextFrame())
        for (std::size_t i = 0; i < _sessions.size(); ++i)
        {
            WebRequest& request = *_sessions[i];
            if (request.IsRunning() || !request.IsSuccess())
                continue;
            // A copy, as the same request is sent out again below while this reply is being read.
            const std::string reply = request.Text();
            if (isKnown[i])
            {
                if (Build build = ParseSession(reply); !build.empty())
                    builds.push_back(std::move(build));
                // Otherwise the finished request would be read again in the next frame and its
                // build counted twice.
                request.Stop();
                continue;
            }
            isKnown[i] = true;
            ReadReply(reply, [&](const Json& session) {
                request.Get(address + "GetSessionDetails",
                            {{"sessionId", TextOf(session, "sessionId")}, {"code", code}});
            });
        }
    _sessions.clear();
    if (!builds.empty())
        tell(Looks::Random().Item(builds));
}
