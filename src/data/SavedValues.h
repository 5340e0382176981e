// Members of saves that have a written form of their own.
#pragma once

#include "engine/core/OrderedMap.h"

class Json;
class JsonWriter;
class Reading;

// Texts that are there or not, in the order in which they came. Written as a list.
class StringSet
{
public:
    bool Contains(std::string_view text) const { return _texts.Contains(text); }
    void Add(std::string_view text) { _texts[text] = true; }
    void Remove(std::string_view text) { _texts.Remove(text); }
    void Clear() { _texts.Clear(); }
    std::size_t Size() const { return _texts.Size(); }
    std::vector<std::string> All() const { return _texts.Keys(); }

private:
    OrderedMap<std::string, bool> _texts;
};
void Read(const Json& json, StringSet& texts, Reading& reading);
void Write(const StringSet& texts, JsonWriter& json);
