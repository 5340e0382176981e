// Asks the ranking service what the best players of a stage have taken along. Where no service is
// set, or none answers, nothing comes.
#pragma once

#include "data/types/TrapTypes.h"
#include "engine/net/WebRequest.h"
#include "engine/scene/Component.h"

#include <functional>

class Json;

class TopRankers : public Component
{
public:
    using Build = std::vector<TrapType>;
    // One of the five best, by chance.
    void FetchStageTop5Ranker(std::string stage, std::function<void(const Build&)> tell);

    // A session names the traps on the belt, or else those that were trained. Strange ones are left
    // out.
    static Build ParseSession(const std::string& reply);

    static void Describe(Fields&) {}

private:
    Routine Coroutine_Fetch(std::string stage, std::function<void(const Build&)> tell);

    Running _fetching;
    WebRequest _ranking;
    std::vector<std::unique_ptr<WebRequest>> _sessions;
};
