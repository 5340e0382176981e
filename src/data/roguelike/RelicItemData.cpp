/*
 * Interprets the requirement texts of a relic, both to decide whether it may be offered or shown
 * and to find the trap it is for. A text is parsed anew into a Requirement whenever it is asked
 * about, and a relic passes only if none of its texts fails.
 */
#include "data/roguelike/RelicItemData.h"

#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Fields.h"
#include "engine/core/ParseNumber.h"

#include <algorithm>

namespace
{
// A condition in the table: "Spike", "Spike:3", "Golem:100", "roguelikeRunsCompleted:2",
// "ascensionLevel:5" or "clearWithKit:smith:1". Others ask for nothing.
struct Requirement
{
    // Views into the text given to the constructor, which must outlive the object.
    std::vector<std::string_view> Parts;
    std::optional<int> Number; // the last part, if it is one

    explicit Requirement(std::string_view text)
    {
        // Since begin may equal text.size(), an empty text still yields one empty part, so
        // Parts[0] can be read without a check.
        for (std::size_t begin = 0; begin <= text.size();)
        {
            const auto end = std::min(text.find(':', begin), text.size());
            Parts.push_back(text.substr(begin, end - begin));
            begin = end + 1;
        }
        if (Parts.size() > 1)
            Number = ParseNumber<int>(Parts.back());
    }

    bool Names(std::string_view word, std::size_t parts) const
    {
        return Parts.size() == parts && Parts[0] == word && Number;
    }

    bool IsMet(const PlayerProgress& progress, bool asksForDeck) const
    {
        const auto trap = Parts.size() <= 2 ? FindValue<TrapType>(Parts[0]) : std::nullopt;
        const auto unit = Parts.size() == 2 ? FindValue<UnitType>(Parts[0]) : std::nullopt;
        // "Golem:100" fails below 100 kills; "Golem" alone asks for nothing.
        if (unit && Number && progress.KillsOf(*unit) < *Number)
            return false;
        // "Spike:3" asks for three runs won with the trap in either mode, and for the trap in the
        // deck only if asksForDeck is set.
        if (trap && ((asksForDeck && !progress.IsInDeck(*trap)) ||
                     (Number && progress.RunsWonWith(*trap) < *Number)))
            return false;
        if (Names("roguelikeRunsCompleted", 2))
            return progress.RunsCompleted() >= *Number;
        if (Names("ascensionLevel", 2))
            return progress.BestRunAscension() >= *Number;
        if (Names("clearWithKit", 3))
            return progress.RunsWonWithKit(Parts[1]) >= *Number;
        return true;
    }
};
} // namespace

void RelicItemData::Describe(Fields& field)
{
    field("index", &RelicItemData::Index);
    field("rarity", &RelicItemData::RarityType);
    field("values", &RelicItemData::Values);
    field("requirements", &RelicItemData::Requirements);
    field("statusValue", &RelicItemData::StatusValue);
}

std::string RelicItemData::DescDetailed() const
{
    // Where no trap is found the result is a text key; otherwise it is text already localized,
    // with the trap's name in front.
    const TrapData* trap = DataManager::GetTrapData(IsRelicForSpecificTrap());
    if (!trap)
        return Desc();
    return "^C22B14CFF" + TextManager::GetLocalizedText(trap->Name) + "\n^CFFFFFFFF" +
           TextManager::GetLocalizedText(Desc());
}

TrapType RelicItemData::IsRelicForSpecificTrap() const
{
    for (const std::string& text : Requirements)
    {
        const Requirement requirement(text);
        const auto trap = FindValue<TrapType>(requirement.Parts[0]);
        // A trap named without a number, as in "Spike", doesn't count here; the first text that
        // has both decides.
        if (trap && requirement.Parts.size() == 2 && requirement.Number)
            return *trap;
    }
    return TrapType::Count;
}

bool RelicItemData::IsMet(const PlayerProgress& progress, bool asksForDeck) const
{
    return std::ranges::all_of(Requirements, [&](const std::string& text) {
        return Requirement(text).IsMet(progress, asksForDeck);
    });
}
