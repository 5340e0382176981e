// Names one picture of a collection, or none. In files it stands as "InGame/shadow_unit".
#pragma once

#include "engine/sprites/Collection.h"

class SerializedSprite
{
public:
    SerializedSprite() = default;
    SerializedSprite(Collection& collection, int id) : _collection(&collection), _id(id) {}
    SerializedSprite(Collection& collection, std::string_view name)
        : SerializedSprite(collection, collection.Show(name))
    {}
    explicit SerializedSprite(std::string_view path); // "UI/coin"; the empty text is none

    bool IsNonEmpty() const { return _collection && _id >= 0; }
    Collection* GetCollection() const { return _collection; }
    int Id() const { return _id; }
    std::string_view Name() const { return IsNonEmpty() ? Frame().Name : std::string_view(); }
    const SpriteFrame& Frame() const { return _collection->At(_id); } // only if there is one

    bool operator==(const SerializedSprite&) const = default;

private:
    Collection* _collection = nullptr;
    int _id = -1;
};

// Drawn into a square of so many pixels, for the system: mouse cursors, the window's icon.
Pixels ToPixels(const SerializedSprite& sprite, int side);

void Read(const Json& json, SerializedSprite& sprite, Reading& reading);
void Write(const SerializedSprite& sprite, JsonWriter& json);
