/*
 * Builds a held relic from the catalog or a save and gives its values by level. The constructor
 * demands a catalog entry, while Read lets the fields of the save overwrite the catalog's record,
 * so a relic that has left the catalog can live on from its saved Data.
 */
#include "data/roguelike/RelicItem.h"

#include "data/roguelike/RoguelikeDataManager.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"

#include <algorithm>

namespace
{
int LevelWithin(const RelicItemData& data, int level)
{
    // A relic without values has an upper bound of -1; taking the max last turns that into level
    // 0, for which Values gives null.
    return std::max(0, std::min(level, static_cast<int>(data.Values.size()) - 1));
}
} // namespace

void RelicItem::Describe(Fields& field)
{
    field("Data", &RelicItem::Data);
    field("Level", &RelicItem::Level);
    field("StatusValue", &RelicItem::StatusValue);
    field("Disabled", &RelicItem::Disabled);
    field.Computed<&RelicItem::Index>("Index");
    field.Computed<&RelicItem::Name>("Name");
    field.Computed<&RelicItem::Desc>("Desc");
    field.Computed<&RelicItem::Icon>("Icon");
    field.Computed<&RelicItem::DisabledIcon>("DisabledIcon");
    field.Computed<&RelicItem::RarityType>("RarityType");
    field.Computed<&RelicItem::WrittenValues>("Values");
}

RelicItem::RelicItem(std::string_view index, int level)
{
    const RelicItemData* data = RoguelikeDataManager::GetRelicItemData(index);
    if (!data)
        throw std::out_of_range("there is no relic " + std::string(index));
    Data = *data;
    StatusValue = data->StatusValue;
    Level = LevelWithin(*data, level);
}

const StatMap* RelicItem::Values() const
{
    return Level >= 0 && Level < std::ssize(Data.Values) ? &Data.Values[Level] : nullptr;
}

std::optional<StatMap> RelicItem::WrittenValues() const
{
    const StatMap* values = Values();
    return values ? std::optional(*values) : std::nullopt;
}

void Read(const Json& json, std::vector<RelicItem>& relics, Reading& reading)
{
    relics.clear();
    if (reading.Empties(json) || !reading.Expect(json, Json::Type::List))
        return;
    for (int number = 0; const Json& item : json)
    {
        // The number also advances for relics that are left out, so it stays the position in the
        // saved list.
        Reading::Step step(reading, number++);
        const Json* index = item.Is(Json::Type::Map) ? item.Find("Index") : nullptr;
        RelicItem relic;
        // The lookup comes first because the constructor throws for an unknown index. Level 0 is
        // only a start, which the save's fields may replace.
        if (index && RoguelikeDataManager::GetRelicItemData(index->Text()))
            relic = RelicItem(index->Text(), 0);
        if (item.Is(Json::Type::Map))
            FieldsOf<RelicItem>().Read(item, &relic, reading);
        if (relic.Data.Index.empty())
        {
            LogWarning("[RelicItem] the relic '{}' no longer exists and is left out",
                       index ? index->Text() : "");
            continue;
        }
        // Clamped only now, against the values that the save may have brought with it.
        relic.Level = LevelWithin(relic.Data, relic.Level);
        relics.push_back(std::move(relic));
    }
}
