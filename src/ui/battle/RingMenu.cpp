/*
 * Shows a ring of buttons around a place on the field, with the rest darkened. A menu clears the
 * buttons, adds its own and calls Open; taps and lost targets lead to Close. _isOpen says what is
 * wanted and _shown how far the ring has come, so after Close the object stays active until
 * LateUpdate has shrunk it. _reach and _extent are gathered while buttons are added, and decide
 * the size of the hole and the room needed on the screen.
 */
#include "ui/battle/RingMenu.h"

#include "data/options/OptionManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "ui/framework/CameraManager.h"
#include "ui/framework/UISlot.h"

#include <cmath>

void RingMenu::Describe(Fields& field)
{
    field("ring", &RingMenu::_ring);
    field("line", &RingMenu::_line);
    field("cover", &RingMenu::_cover);
}

void RingMenu::Open(Pace pace)
{
    constexpr float Slowness = 0.2f, EasedIn = 1; // seconds
    CloseOthers();
    if (!_isOpen)
        Sound::Play("swoosh");
    // Open may be called on a ring that is already open, so the sound and the slowness are each
    // started just once.
    if (pace == Pace::Slow && !_slowness)
        _slowness = TimeManager::Hold(Slowness, EasedIn);
    _isOpen = true;
    GetObject().SetActive(true);
    if (auto* camera = GetObject().GetInParents<CameraManager>();
        camera && OptionManager::FocusCameraOnBuild())
        camera->FocusPoint(Place());
    // Run at once, so that the ring is placed and scaled without waiting for the next frame. A
    // target already gone closes it again right here.
    LateUpdate();
}

void RingMenu::Close()
{
    constexpr float EasedOut = 0.3f; // seconds
    if (!_isOpen)
        return;
    _isOpen = false;
    _slowness.End(EasedOut);
    Sound::Play("swoosh");
    OnClosed();
}

void RingMenu::OnDisable()
{
    // A ring switched off while open never gets to Close, so the slowness has to end here too, or
    // the battle would stay slow. OnClosed isn't called on this way.
    _isOpen = false;
    _shown = 0;
    _slowness.End();
}

// A tap beside it closes it, and does nothing else.
bool RingMenu::TakeTap(Vec2, TileBase*)
{
    if (!_isOpen)
        return false;
    Close();
    return true;
}

// -------------------------------------------------------------------------------------- buttons

void RingMenu::ClearButtons()
{
    // Buttons are hidden and kept, and AddButton hands them out again in the same order.
    for (std::size_t i = 0; i < _used; ++i)
        _buttons[i]->GetObject().SetActive(false);
    _used = 0;
    _reach = 0;
    _extent = {};
}

UISlot& RingMenu::AddButton(Vec2 at, const std::string& icon)
{
    if (_used == _buttons.size())
    {
        UISlot& made = *Spawn<UISlot>("RingButton", *_ring);
        made.GetObject().SetName(Format("Choice{0}", _used + 1));
        // The index is copied when the slot is made and equals its place in _buttons. It stays
        // right for later menus, since slots are never moved or removed.
        made.Clicked.Add(this, [this, i = _used] { OnPressed(i); });
        made.HoverBegan.Add(this, [this, i = _used] { OnPointed(i, true); });
        made.HoverEnded.Add(this, [this, i = _used] { OnPointed(i, false); });
        _buttons.push_back(&made);
    }
    UISlot& button = *_buttons[_used++];
    // Callers give pixels; _reach, _extent and the position are in units.
    at = at / PixelsPerUnit;
    _reach = std::max(_reach, at.Length());
    _extent = _extent.Joined({at, at});
    button.GetTransform().SetLocalPosition(at);
    button.GetObject().SetActive(true);
    // A kept slot still wears what the last menu gave it, so price, key and lock are all reset.
    // Whoever adds the button sets them afterwards through the returned reference.
    button.SetIcon(SerializedSprite(icon));
    button.SetFace(SerializedSprite("UI/round_stone"));
    button.HidePrice();
    button.SetKey("");
    button.SetLocked(false);
    button.SetInteractable(true);
    return button;
}

// Unlike AddButton it takes units. It widens the extent but not the reach, so it affects the
// placing and Area, not the line or the hole.
void RingMenu::MakeRoom(Vec2 at) { _extent = _extent.Joined({at, at}); }

Rect RingMenu::Area() const
{
    constexpr Vec2 Button = {0.27f, 0.3f}; // units, with its price
    const Vec2 middle = GetTransform().Position();
    // The extent holds the middles of the buttons, so half a button is added on each side.
    return {middle + _extent.Min - Button, middle + _extent.Max + Button};
}

// ----------------------------------------------------------------------------------- each frame

// The ring moves aside where one couldn't press all of it, as at the screen's edge.
Vec2 RingMenu::KeepOnScreen(Vec2 middle) const
{
    constexpr float Button = 0.27f, Belt = 0.53f; // units
    const Camera* camera = Camera::Showing(GetObject());
    if (!camera)
        return middle;
    Rect room = camera->VisibleArea();
    // Limits for the ring's middle. With the screen's left edge at 0 and the outermost button at
    // -0.6, the middle can't go below 0.27 + 0.6 = 0.87. The lower side leaves room for the belt
    // as well.
    room.Min = room.Min + Vec2{Button, Button + Belt} - _extent.Min;
    room.Max = room.Max - Vec2{Button, Button} - _extent.Max;
    const auto keep = [](float value, float least, float most) {
        // If the ring is larger than the room, the limits cross; clamp must not be called then,
        // and the ring is centred instead.
        return least < most ? std::clamp(value, least, most) : (least + most) / 2;
    };
    return {keep(middle.X, room.Min.X, room.Max.X), keep(middle.Y, room.Min.Y, room.Max.Y)};
}

void RingMenu::LateUpdate()
{
    constexpr float Opening = 0.2f, Closing = 0.15f; // seconds
    constexpr float Bounce = 1.7f, Darkness = 0.6f, Glow = 0.3f;
    if (_isOpen && !HasTarget())
        Close();
    const auto seconds = static_cast<float>(Time::Real.Delta);
    _shown = std::clamp(_shown + (_isOpen ? seconds / Opening : -seconds / Closing), 0.0f, 1.0f);
    if (!_isOpen && _shown <= 0)
    {
        GetObject().SetActive(false);
        return;
    }
    // Without a target the ring stays where it last stood while it shrinks.
    if (const IBattleView* view = IBattleView::Present.Get(); view && HasTarget())
        GetTransform().SetPosition(KeepOnScreen(view->FieldToInterface(Place())));

    // It swings a little beyond its size when it comes.
    const float left = _shown - 1;
    // Opening runs from 0 past 1 and back: at a _shown of 0.5 it is already 1.0875. Closing is a
    // straight line down to 0.
    const float scale =
        _isOpen ? 1 + (Bounce + 1) * left * left * left + Bounce * left * left : _shown;
    _ring->GetTransform().SetLocalScale(std::max(scale, 0.01f));
    _line->GetTransform().SetLocalScale(
        std::max(_reach / 0.6f, 0.01f)); // it is drawn for this reach
    _cover->SetAlpha(Darkness * _shown);
    // The hole follows the place after KeepOnScreen and the swinging scale, so it fits the ring in
    // each frame. A reach of 0.6 gives a radius of 0.9 at full size.
    Look& hole = _cover->GetLook();
    hole.Set(ShaderInput("_CenterX"), GetTransform().Position().X);
    hole.Set(ShaderInput("_CenterY"), GetTransform().Position().Y);
    hole.Set(ShaderInput("_Radius"), (_reach + Glow) * scale);
}
