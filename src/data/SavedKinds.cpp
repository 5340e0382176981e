/*
 * Turns traps, consumables and creatures into the numbers that files hold, and back. Each pair of
 * Read and Write hands its kind to the shared templates ReadKind and WriteKind, along with the
 * SavedKinds constant that says which file number means none. Both directions of a kind must use
 * the same constant, or what was written comes back as another kind.
 */
#include "data/SavedKinds.h"

#include "data/Creatures.h"
#include "data/types/TrapTypes.h"
#include "engine/core/Fields.h"

namespace
{
constexpr SavedKinds Traps = {42, static_cast<int>(TrapType::Count)};
constexpr SavedKinds Consumables = {12, static_cast<int>(ConsumableTrapType::Count)};
// UnitType has 74 kinds before Count, so none is 74 on both sides for now. With one more kind,
// Count becomes 75: none is still written as 74, and the new kind, 74 in the program, as 75. Thus
// the first number must stay as it is.
constexpr SavedKinds Units = {74, static_cast<int>(UnitType::Count)};

template <class T> void ReadKind(const Json& json, T& type, Reading& reading, SavedKinds saved)
{
    int kind = static_cast<int>(type);
    // A name that is not known leaves the type as it was.
    if (json.Is(Json::Type::Text))
        kind = ReadNamed(json.Text(), &NamesOf(type), reading).value_or(kind);
    else
    {
        // Starts from the present kind in file numbering, so that a number which Read leaves
        // untouched turns back into that same kind.
        int number = saved.ToFile(kind);
        Read(json, number, reading);
        kind = number < 0 ? saved.Count : saved.FromFile(number); // no game writes such numbers
    }
    type = static_cast<T>(kind);
}
template <class T> void WriteKind(T type, JsonWriter& json, SavedKinds saved)
{
    json.Whole(saved.ToFile(static_cast<int>(type)));
}
} // namespace

void Read(const Json& json, TrapType& type, Reading& reading)
{
    ReadKind(json, type, reading, Traps);
}
void Write(TrapType type, JsonWriter& json) { WriteKind(type, json, Traps); }

void Read(const Json& json, ConsumableTrapType& type, Reading& reading)
{
    ReadKind(json, type, reading, Consumables);
}
void Write(ConsumableTrapType type, JsonWriter& json) { WriteKind(type, json, Consumables); }

void Read(const Json& json, UnitType& type, Reading& reading)
{
    ReadKind(json, type, reading, Units);
}
void Write(UnitType type, JsonWriter& json) { WriteKind(type, json, Units); }
