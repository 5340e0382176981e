/*
 * Works out how long a group takes and how many creatures it brings, figures that WaveData
 * combines over its groups. Write lists the members by hand so that kinds go out by name, and must
 * be kept in step with Describe.
 */
#include "data/levels/SpawnData.h"

#include "engine/core/Fields.h"

// With an Interval of 2, a TypeInterval of 0.5 and three Types, four releases take (2 + 1.5) * 4 =
// 14 seconds. A single release of them takes 1.5, as Interval then counts only where there are no
// Types.
float SpawnData::Length() const
{
    const float types = Types ? TypeInterval * static_cast<float>(Types->size()) : 0;
    if (Count > 1)
        return (Interval + types) * static_cast<float>(Count);
    return Types ? types : Interval;
}

// Three releases of two types on two routes make 12. A list that is present but empty makes it 0.
int SpawnData::SpawnCount() const
{
    const std::size_t routes = Routes ? Routes->size() : 1, types = Types ? Types->size() : 1;
    return ReleaseCount() * static_cast<int>(routes * types);
}

void SpawnData::Describe(Fields& field)
{
    field("interval", &SpawnData::Interval);
    field("timeOffset", &SpawnData::TimeOffset);
    field("type", &SpawnData::Type);
    field("types", &SpawnData::Types);
    field("typeInterval", &SpawnData::TypeInterval);
    field("route", &SpawnData::Route);
    field("routes", &SpawnData::Routes);
    field("count", &SpawnData::Count);
}

void Write(const SpawnData& spawn, JsonWriter& json)
{
    const auto member = [&json](std::string_view name, const auto& value) {
        json.Name(name);
        Write(value, json);
    };
    const auto writeKind = [&json](UnitType type) {
        json.Text(WriteNamed(static_cast<int>(type), &NamesOf(type)));
    };

    json.BeginMap();
    member("interval", spawn.Interval);
    member("timeOffset", spawn.TimeOffset);
    json.Name("type");
    writeKind(spawn.Type);
    json.Name("types");
    if (spawn.Types)
    {
        json.BeginList();
        for (UnitType type : *spawn.Types)
            writeKind(type);
        json.EndList();
    }
    else
        json.Null();
    member("typeInterval", spawn.TypeInterval);
    member("route", spawn.Route);
    member("routes", spawn.Routes);
    member("count", spawn.Count);
    json.EndMap();
}
