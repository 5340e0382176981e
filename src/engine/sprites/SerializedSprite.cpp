/*
 * Ties a picture's written name to its collection and id, and back. The constructor splits the
 * path, Read and Write carry it through JSON with null for none, and ToPixels draws the picture on
 * the graphics side and reads the result back.
 */
#include "engine/sprites/SerializedSprite.h"

#include "engine/core/Fields.h"
#include "engine/render/gpu/Painter.h"

SerializedSprite::SerializedSprite(std::string_view path)
{
    if (path.empty())
        return;
    // Only the first slash divides. Without one, the whole text names both the collection and the
    // picture.
    const auto slash = path.find('/');
    _collection = &Collection::Get(path.substr(0, slash));
    _id = _collection->Show(slash == path.npos ? path : path.substr(slash + 1));
}

Pixels ToPixels(const SerializedSprite& sprite, int side)
{
    RenderTexture picture(side, side);
    Painter::Fill(&picture, {0, 0, 0, 0});
    if (sprite.IsNonEmpty())
    {
        const SpriteFrame& frame = sprite.Frame();
        // The view is a square as wide as the longer untrimmed side, so a picture of 20 by 40
        // fills the height and half the width, undistorted.
        const Vec2 size = frame.FullPlace.Size();
        const float longest = std::max(size.X, size.Y);
        const Look plain;
        Canvas canvas;
        canvas.Use(plain, *frame.Page);
        canvas.AddQuad({}, frame.Place, frame.Uv);
        Painter::Paint(canvas,
                       Painter::ViewOf(Rect::Around(frame.FullPlace.Centre(), {longest, longest})),
                       &picture);
    }
    return picture.Read();
}

// A value of the wrong type, or a text without a slash, leaves the sprite as it was.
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
