/*
 * Reads and writes a StringSet as a list of texts; since the order is kept, a set that is saved
 * and loaded lists its texts as before.
 */
#include "data/SavedValues.h"

#include "engine/core/Fields.h"

// What is no text among them is skipped.
void Read(const Json& json, StringSet& texts, Reading& reading)
{
    // Emptied before the checks, so null or a value that is no list leaves an empty set, not the
    // old texts. Null is tested first and never reaches Expect.
    texts.Clear();
    if (json.Is(Json::Type::Null) || !reading.Expect(json, Json::Type::List))
        return;
    for (const Json& item : json)
        if (item.Is(Json::Type::Text))
            texts.Add(item.Text());
}
void Write(const StringSet& texts, JsonWriter& json) { Write(texts.All(), json); }
