/*
 * Lays out a tooltip, fits it to the height of the screen and puts it beside an area. Show calls
 * Fill with one shape after another until the height will do, keeps the result in _size and lets
 * Place find the position from it. Each Show takes a new number, and Place and Hide ignore older
 * ones, so whoever showed an earlier tooltip can't move or hide the present one.
 */
#include "ui/framework/UITooltipPanel.h"

#include "engine/render/Camera.h"
#include "engine/render/TextureRenderer.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/OnInterface.h"
#include "ui/framework/widgets/PartedText.h"

COMPONENT(UITooltipPanel, Component, _frame, _title, _text, _picture, _width);

namespace
{
constexpr float Margin = 9, Gap = 3, Away = 5, ScreenMargin = 4; // base pixels
constexpr float Widest = 340;                                    // words, where they are many
constexpr float PixelOfPicture = 0.375f;
} // namespace

Vec2 UITooltipPanel::Fill(const std::string& title, const std::string& text,
                          std::shared_ptr<const Texture> picture, float width, bool isBeside)
{
    // The layout is in base pixels; only positions, the picture's size and the result are turned
    // into units. Empty words count as no size at all, so they add no gap either.
    const auto set = [width](TextMesh& mesh, const std::string& words) {
        mesh.ChangeStyle().WrapWidth = width;
        mesh.SetText(words);
        return mesh.Text().empty() ? Vec2{} : Vec2{mesh.Layout().Width(), mesh.Layout().Height()};
    };
    const Vec2 heading = set(*_title, title), body = set(*_text, text);
    const Vec2 view = picture ? picture->Size() * PixelOfPicture : Vec2{};
    _picture->SetTexture(std::move(picture));
    _picture->SetSize(view / PixelsPerUnit);

    // Below each other, or the picture beside the text; what is empty takes no room.
    Vec2 inner = heading;
    const auto add = [&inner](Vec2 part) {
        // The gap comes only between two parts that both have height: a heading of 20 and a body
        // of 50 make 20 + 50 + 3 = 73.
        inner = {std::max(inner.X, part.X),
                 inner.Y + part.Y + (part.Y > 0 && inner.Y > 0 ? Gap : 0)};
    };
    if (isBeside)
        add({body.X + Margin + view.X, std::max(body.Y, view.Y)});
    else
        add(view), add(body);
    // The panel's origin is its middle, so the parts are placed from half the height downwards.
    float top = inner.Y / 2;
    const auto place = [&](Component& part, float x, float height) {
        part.GetTransform().SetLocalPosition(Vec2{x, top} / PixelsPerUnit);
        top -= height > 0 ? height + Gap : 0;
    };
    place(*_title, -inner.X / 2, heading.Y);
    // Beside the text it is given no height, which leaves `top` where it is, and the text begins
    // on the same level.
    place(*_picture, isBeside ? (inner.X - view.X) / 2 : 0, isBeside ? 0 : view.Y);
    place(*_text, -inner.X / 2, body.Y);
    _text->DrawLines(isBeside ? body.X : inner.X);
    const Vec2 size = inner + Vec2{2 * Margin, 2 * Margin};
    _frame->SetSize(size);
    return size / PixelsPerUnit;
}

// What would be higher than the screen gets broader, then does without its picture, and at last is
// written smaller.
int UITooltipPanel::Show(const std::string& title, const std::string& text, const Rect& beside,
                         Side side, std::shared_ptr<const Texture> picture)
{
    GetObject().SetActive(true);
    const Camera* camera = Camera::Showing(GetObject());
    // Without a camera there is no limit, and the scale below comes out as 1.
    const float most = camera ? camera->VisibleArea().Size().Y - 2 * ScreenMargin / PixelsPerUnit
                              : std::numeric_limits<float>::infinity();
    float width = _width;
    _size = Fill(title, text, picture, width, false);
    if (_size.Y > most && picture)
        _size = Fill(title, text, picture, width, true);
    // From here on the picture is gone. A width of 240 grows to 288 and then to 340, where the cap
    // ends the loop even if the text is still too high.
    while (_size.Y > most && width < Widest)
        _size = Fill(title, text, {}, width = std::min(width * 1.2f, Widest), false);
    // Only shrinks: where 8 units are free, a height of 10 gives 0.8. _size has to shrink with it,
    // because Place reckons with what is seen.
    const float scale = std::min(most / _size.Y, 1.f);
    GetTransform().SetLocalScale(scale);
    _size *= scale;
    Place(++_lastNumber, beside, side);
    return _lastNumber;
}

void UITooltipPanel::Place(int number, const Rect& beside, Side side)
{
    if (number != _lastNumber)
        return;
    const Vec2 half = _size / 2;
    // From the edge of the area to the tooltip's middle: half its size and the distance kept
    // between them.
    const Vec2 away = half + Vec2{Away, Away} / PixelsPerUnit;
    const Vec2 middle = beside.Centre();
    const auto at = [&](Side where) {
        return where == Side::Above  ? Vec2{middle.X, beside.Max.Y + away.Y}
               : where == Side::Left ? Vec2{beside.Min.X - away.X, middle.Y}
                                     : Vec2{beside.Max.X + away.X, middle.Y};
    };
    Vec2 place = at(side);
    if (const Camera* camera = Camera::Showing(GetObject()))
    {
        const Vec2 margin = half + Vec2{ScreenMargin, ScreenMargin} / PixelsPerUnit;
        const Rect screen = camera->VisibleArea();
        // Where the middle of the tooltip may be, not its edges.
        const Rect room = {screen.Min + margin, screen.Max - margin};
        const auto fits = [&](Side where) {
            const Vec2 there = at(where);
            return where == Side::Above  ? there.Y <= room.Max.Y
                   : where == Side::Left ? there.X >= room.Min.X
                                         : there.X <= room.Max.X;
        };
        const float below = beside.Min.Y - away.Y;
        // Above gives way to below if there is room. Otherwise it goes to the right if that fits
        // and wasn't the side asked for, else to the left.
        if (side == Side::Above && !fits(side) && below >= room.Min.Y)
            place.Y = below;
        else if (!fits(side)) // long ones that find room neither above nor below go beside it
            place = at(side != Side::Right && fits(Side::Right) ? Side::Right : Side::Left);
        // A tooltip larger than the screen leaves `least` above `most`, which std::clamp doesn't
        // allow; it is centred instead.
        const auto keep = [](float value, float least, float most) {
            return least < most ? std::clamp(value, least, most) : (least + most) / 2;
        };
        place = {keep(place.X, room.Min.X, room.Max.X), keep(place.Y, room.Min.Y, room.Max.Y)};
    }
    GetTransform().SetPosition(place);
}

int UITooltipPanel::ShowBeside(const std::string& title, const std::string& text,
                               const Object& object, Side side)
{
    // The object may be shown by another camera, so its place on the interface is taken.
    return Show(title, text, OnInterface(object), side);
}

bool UITooltipPanel::IsVisible() const { return GetObject().IsSelfActive(); }

bool UITooltipPanel::Hide(int number) { return number == _lastNumber && ForceHide(); }

bool UITooltipPanel::ForceHide()
{
    // Read before it is switched off, so that the caller learns whether there was anything to
    // hide.
    const bool wasVisible = IsVisible();
    GetObject().SetActive(false);
    return wasVisible;
}
