#include "engine/sprites/SerializedSprite.h"

#include "engine/core/Fields.h"

SerializedSprite::SerializedSprite(std::string_view path)
{
    if (path.empty())
        return;
    const auto slash = path.find('/');
    _collection = &Collection::Get(path.substr(0, slash));
    _id = _collection->Show(slash == path.npos ? path : path.substr(slash + 1));
}

void Read(const Json& json, SerializedSprite& sprite, Reading& reading)
{
    if (json.Is(Json::Type::Null))
        sprite = {};
    else if (!reading.Expect(json, Json::Type::Text))
        return;
    else if (!json.Text().empty() && json.Text().find('/') == std::string_view::npos)
        reading.Fail("needs its collection, as in \"UI/coin\"");
    else
        sprite = SerializedSprite(json.Text());
}

void Write(const SerializedSprite& sprite, JsonWriter& json)
{
    if (sprite.IsNonEmpty())
        json.Text((sprite.GetCollection()->Name() + '/') += sprite.Name());
    else
        json.Null();
}
