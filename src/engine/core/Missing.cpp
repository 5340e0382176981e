#include "engine/core/Missing.h"

#include "engine/core/Contains.h"
#include "engine/core/Log.h"

namespace
{
std::vector<std::string> Noted;
} // namespace

void Missing::Note(std::string_view kind, std::string_view name)
{
    std::string thing = fmt::format("{} {}", kind, name);
    if (Contains(Noted, thing))
        return;
    LogWarning("[Missing] there is no {}", thing);
    Noted.push_back(std::move(thing));
}

const std::vector<std::string>& Missing::All() { return Noted; }

void Missing::Forget() { Noted.clear(); }
