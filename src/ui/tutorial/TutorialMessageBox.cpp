/*
 * Sizes the speech bubble to its text and finds it a spot away from the lit places. Init must come
 * first, as it fills the list of spots; Say changes the text and has FitBubble measure the whole
 * anew. KeepClearOf, called in each frame by the highlight, uses these measures to place it.
 */
#include "ui/tutorial/TutorialMessageBox.h"

#include "engine/audio/Sound.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIAnchor.h"
#include "engine/ui/UIButton.h"
#include "ui/framework/input/IBattleView.h"

#include <algorithm>

COMPONENT(TutorialMessageBox, Component, _text, _skip, _bubble, _lower, _upper);

void TutorialMessageBox::Init(const std::string& text, Vec2 spot, std::function<void()> skip,
                              bool isBesideBattle)
{
    _isBesideBattle = isBesideBattle;
    GetObject().SetActive(!text.empty());
    if (text.empty())
        return;
    // The spot the step asks for comes first, then six to fall back on, tried in this order.
    _spots = {spot, {0, 0.6f}, {1, 0.6f}, {0, 0.25f}, {1, 0.25f}, {0.5f, 0.2f}, {0.5f, 0.9f}};
    Say(text);
    // Asked before the callback is moved into the handler below; afterwards it could no longer
    // tell.
    _skip->GetObject().SetActive(static_cast<bool>(skip));
    _skip->Clicked.Add(this, [skip = std::move(skip)] {
        Sound::Play("metal_lock");
        skip();
    });
}

void TutorialMessageBox::Say(const std::string& text)
{
    Sound::Play("shaker");
    _text->SetText(text);
    FitBubble();
}

// As high as what is said in it, and the button stays close below.
void TutorialMessageBox::FitBubble()
{
    constexpr float Margins = 24, Least = 42, ToSkip = 15, HalfSkip = 12; // base pixels
    constexpr float HalfFamiliar = 36;
    // A text 50 high makes a bubble of 74: the button sits 52 below the middle, and the whole
    // reaches from -64 to 38. Short texts get the least height, and there the familiar sets the
    // upper edge at 24.
    const float height = std::max(_text->Layout().Height() + Margins, Least);
    _bubble->SetSize({_bubble->Size().X, height});
    _skip->GetTransform().SetLocalPosition(
        {_skip->GetTransform().LocalPosition().X, -(height / 2 + ToSkip) / PixelsPerUnit});
    _lower.Y = -std::max(height / 2 + ToSkip + HalfSkip, HalfFamiliar);
    _upper.Y = std::max(height / 2 + 1, HalfFamiliar - HalfSkip);
}

// It stays where it is as long as it is in nobody's way.
void TutorialMessageBox::KeepClearOf(std::span<const Rect> places)
{
    const Camera* camera = Camera::Showing(GetObject());
    if (!camera || !GetObject().IsActive())
        return;
    Rect room = camera->VisibleArea();
    room.Min.X += static_cast<float>(UIAnchor::CalcSafeZoneLeft()) / PixelsPerUnit;
    room.Max.X -= static_cast<float>(UIAnchor::CalcSafeZoneRight()) / PixelsPerUnit;
    const Rect own = {_lower / PixelsPerUnit, _upper / PixelsPerUnit};
    const auto placeOf = [&](std::size_t spot) {
        // Shares run over the places where the whole box fits, not over the bare screen. In a room
        // from -8 to 8, a box that reaches from -1 to 2 about its place may stand from -7 to 6,
        // and a share of 0.5 puts it at -0.5.
        const Vec2 least = room.Min - own.Min, most = room.Max - own.Max;
        const Vec2 place = {Lerp(least.X, most.X, _spots[spot].X),
                            Lerp(least.Y, most.Y, _spots[spot].Y)};
        const IBattleView* view = _isBesideBattle ? IBattleView::Present.Get() : nullptr;
        return view ? place + view->WayIntoView(own.Moved(place)) : place;
    };
    const auto isFree = [&](std::size_t spot) {
        const Rect area = own.Moved(placeOf(spot));
        return std::ranges::none_of(places, [&](const Rect& place) { return place.Meets(area); });
    };
    // The search starts only when the present spot is taken, and ends with the first free one. If
    // none is free, the box stays where it was.
    for (std::size_t spot = 0; !isFree(_spot) && spot < _spots.size(); ++spot)
        if (isFree(spot))
            _spot = spot;
    // Set even when the spot is kept, since the view it is measured by may have changed.
    GetTransform().SetPosition(placeOf(_spot));
}
