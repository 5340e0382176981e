/*
 * Runs the life of a ring of buttons: filling it from a pool, placing it on the screen, animating
 * it and closing it. A subclass calls ClearButtons, AddButton for its choices and then Open;
 * presses and hovering come back to it through OnPressed and OnPointed with the button's index.
 * Follow and Animate run from LateUpdate, which also closes the ring when HasTarget fails. _reach
 * sizes the circle and the hole in the cover, while _extent, which also holds what stands beside
 * the ring, decides how far it is pushed onto the screen.
 */
#include "ui/battle/menus/RingMenu.h"

#include "battle/grid/TileBase.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "engine/ui/HitArea.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/companions/MoveCommandButtons.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/input/IBattleView.h"
#include "ui/framework/widgets/UISlot.h"

#include <cmath>

void RingMenu::Describe(Fields& field)
{
    field("ring", &RingMenu::_ring);
    field("line", &RingMenu::_line);
    field("cover", &RingMenu::_cover);
    field("company", &RingMenu::_company);
}

void RingMenu::Awake()
{
    FieldTool::Awake();
    _tooltip = GameUIManager::Panel<UITooltipPanel>();
    if (auto* view = GetObject().GetInParents<CameraManager>())
        view->HandsLeft.Add(this, [this] { Close(); });
}

// May be called while already open, as for a second set of buttons: the sound is skipped and the
// running slowness is kept, but the ring grows again from nothing.
void RingMenu::Open(View view)
{
    constexpr float Slowness = 0.2f, EasedIn = 1; // seconds
    CloseOthers();
    if (!_isOpen)
        Sound::Play("swoosh");
    if (!_slowness)
        _slowness = TimeManager::Hold(Slowness, EasedIn);
    SetOpen(true);
    _size = 0;
    GetObject().SetActive(true);
    // Run at once so that the ring is in place in this very frame, and because MoveView below
    // needs the push that Follow has worked out. SetOpen must come before it, or a ring of size 0
    // would be switched off again.
    LateUpdate();
    const bool isMoving = view == View::MovesIfLiked && OptionManager::FocusCameraOnBuild();
    MoveView(isMoving ? _ring->GetTransform().LocalPosition() : Vec2{});
}

void RingMenu::Close()
{
    constexpr float EasedOut = 0.3f; // seconds
    // Asks _isOpen and not IsOpen(), which is already false when the target is lost, though there
    // is still everything to close. The object stays active until LateUpdate has seen it shrink.
    if (!_isOpen)
        return;
    SetOpen(false);
    _slowness.End(EasedOut);
    Sound::Play("swoosh");
    StopExplaining();
    GiveViewBack();
    OnClosed();
}

void RingMenu::OnDisable()
{
    _isOpen = false;
    _darkness = _size = 0;
    _slowness.End();
}

// Buttons that shrink neither take the next click nor hide from it what lies behind.
void RingMenu::SetOpen(bool isOpen)
{
    _isOpen = isOpen;
    // Real time, since the battle's own is slowed. Closing is recorded as well as opening, for
    // IsDoubleClick.
    _changeTime = Time::Real.Now;
    _changedAt = Input::PointerPosition();
    for (UISlot* button : _ring->GetAllInChildren<UISlot>(Object::Whose::All))
    {
        button->SetEnabled(isOpen);
        button->GetObject().GetComponent<HitArea>()->SetEnabled(isOpen);
    }
}

// Its second half doesn't mean what the first one has opened or uncovered.
bool RingMenu::IsDoubleClick() const
{
    constexpr double Longest = 0.2; // seconds
    constexpr float SamePlace = 8;  // pixels
    const auto pixel = Input::PointerPosition();
    // Opened at 10.00 s, a press at 10.15 s and 5 pixels away is swallowed; at 10.25 s it counts.
    // Without a pointer position, then or now, nothing is taken for a double click.
    return pixel && _changedAt && Distance(*pixel, *_changedAt) < SamePlace &&
           Time::Real.Now - _changeTime < Longest;
}

// A tap beside it closes it, and does nothing else.
bool RingMenu::TakeTap(Vec2, TileBase*)
{
    // Reported as taken though nothing is done, so that it neither closes the ring nor acts on the
    // field.
    if (IsDoubleClick())
        return true;
    const bool wasOpen = _isOpen;
    Close();
    return wasOpen;
}

// From farther away one sees more than a ring shows.
bool RingMenu::TakeCommand(const GameInputManager::Command& command)
{
    if (command.What == BattleCommand::ToggleZoom)
        Close();
    return false;
}

// -------------------------------------------------------------------------------------- buttons

void RingMenu::ClearButtons()
{
    // The buttons stay in the pool. The face of a pressed one needn't be restored here, as
    // AddButton sets it anew.
    for (std::size_t i = 0; i < _used; ++i)
        _buttons[i]->GetObject().SetActive(false);
    _used = 0;
    _pressed.reset();
    _reach = 0;
    _extent = {};
}

UISlot& RingMenu::AddButton(Vec2 at, const std::string& icon, Stand stand)
{
    if (_used == _buttons.size())
    {
        UISlot& made = *Spawn<UISlot>("RingButton", *_ring);
        made.GetObject().SetName(Format("Choice{0}", _used + 1));
        // The index is captured by value and stays right, because the pool grows at its end and
        // isn't reordered. The handlers are added once, when the button is made.
        made.Clicked.Add(this, [this, i = _used] {
            if (!IsDoubleClick())
                OnPressed(i);
        });
        made.HoverBegan.Add(this, [this, i = _used] { OnPointed(i, true); });
        made.HoverEnded.Add(this, [this, i = _used] { OnPointed(i, false); });
        _buttons.push_back(&made);
    }
    UISlot& button = *_buttons[_used++];
    at = at / PixelsPerUnit;
    // A button beside the ring widens _extent, and so is kept on the screen, but leaves the circle
    // as it is.
    if (stand == Stand::OnRing)
        _reach = std::max(_reach, at.Length());
    _extent = _extent.Joined({at, at});
    button.GetTransform().SetLocalPosition(at);
    button.GetObject().SetActive(true);
    button.SetIcon(SerializedSprite(icon));
    button.SetFace(SerializedSprite("UI/round_stone"));
    // A button from the pool may still carry the price, key or lock of its last use.
    button.HidePrice();
    button.SetKey("");
    button.SetLocked(false);
    button.SetInteractable(true);
    return button;
}

void RingMenu::MakeRoom(Vec2 at) { _extent = _extent.Joined({at, at}); }

float RingMenu::ShowCompany(TileBase& tile, float distance)
{
    const auto* view = GetObject().GetInParents<CameraManager>();
    // On a tile right of the view's middle they stand to the left, otherwise, or without a view,
    // to the right.
    const float away = view && tile.Position().X > view->RealPosition().X ? -distance : distance;
    _company->Show(tile, away);
    if (MoveCommandButtons::CanShow(tile))
        for (const float side : {-1.f, 1.f}) // base pixels: one stands over the other
            MakeRoom(Vec2{away, 32 * side} / PixelsPerUnit + Vec2{_company->Overhang() * side, 0});
    return away;
}

void RingMenu::HideCompany() { _company->Hide(); }

static Rect WithButtons(const Rect& middles)
{
    constexpr Vec2 Lower = {0.22f, 0.3f}, Upper = {0.22f, 0.2f}; // units; its price hangs below
    return {middles.Min - Lower, middles.Max + Upper};
}

Rect RingMenu::Area() const
{
    // The size is twice the reach, so the square holds the full circle even where no button
    // stands.
    const Rect ring = Rect::Around({}, Vec2{2, 2} * _reach);
    return WithButtons(_extent.Joined(ring)).Moved(_ring->GetTransform().Position());
}

Vec2 RingMenu::WayOntoScreen(const Rect& middles) const
{
    const IBattleView* view = IBattleView::Present.Get();
    const Camera* camera = Camera::Showing(GetObject());
    if (!view || !camera)
        return {};
    Rect room = camera->VisibleArea();
    if (const auto* belt = GameUIManager::Panel<UI_TrapSlot>())
        room.Min.Y = std::max(room.Min.Y, belt->UpperEdge());
    // Measured from where the place on the field is seen, not from where the ring is now, so a
    // push already made doesn't count twice. Without a view or camera there is no push.
    return WithButtons(middles).Moved(view->FieldToInterface(Place())).WayInto(room);
}

// ------------------------------------------------------------------------------ the second press

bool RingMenu::IsPressedAgain(std::size_t button, bool canBeDone)
{
    if (_pressed == button)
        return true;
    if (_pressed)
        Button(*_pressed).SetFace(_faceBefore);
    _pressed = button;
    _canBeDone = canBeDone;
    _faceBefore = Button(button).UpFace();
    if (canBeDone)
        Button(button).SetFace(SerializedSprite("UI/round_gold"));
    // Comes after _pressed and _canBeDone are set, since ExplainChoice reads them to add that the
    // next press does it.
    OnPointed(button, true);
    return false;
}

void RingMenu::ExplainChoice(std::size_t button, TooltipText words,
                             std::optional<UITooltipPanel::Side> side)
{
    if (button == _pressed && _canBeDone)
        words.Text += "\n\n^CFFCF5CFF" + TextManager::GetLocalizedText("@UI_PressAgain") + "^R";
    Explain(words, side);
}

// ------------------------------------------------------------------------------------- the words

// Not where the companions stand.
UITooltipPanel::Side RingMenu::SideOfWords() const
{
    // If _extent reaches farther to the right, its centre lies there and the words go left. An
    // even ring has its centre at 0 and gets them on the right.
    const bool isTaken = _extent.Centre().X > 0.01f;
    return _wantedSide.value_or(isTaken ? UITooltipPanel::Side::Left : UITooltipPanel::Side::Right);
}

void RingMenu::Explain(const TooltipText& words, std::optional<UITooltipPanel::Side> side)
{
    // Kept, so that Follow puts the words on the same side when the ring moves.
    _wantedSide = side;
    _tooltipNumber = _tooltip->Show(words.Title, words.Text, AreaBesideWords(), SideOfWords());
}

void RingMenu::StopExplaining()
{
    _tooltip->Hide(_tooltipNumber);
    _tooltipNumber = -1;
}

// ----------------------------------------------------------------------------------- its place

void RingMenu::Follow()
{
    const IBattleView* view = IBattleView::Present.Get();
    // Without a target Place may have nothing to ask, so the ring shrinks where it last stood.
    if (!view || !HasTarget())
        return;
    const Vec2 place = view->FieldToInterface(Place());
    const Vec2 inwards = WayOntoScreen(_extent);
    if (place == GetTransform().Position() && inwards == _ring->GetTransform().LocalPosition())
        return;
    GetTransform().SetPosition(place);
    _ring->GetTransform().SetLocalPosition(inwards);
    if (_tooltipNumber >= 0)
        _tooltip->Place(_tooltipNumber, AreaBesideWords(), SideOfWords());
}

// ----------------------------------------------------------------------------------- each frame

void RingMenu::LateUpdate()
{
    // Does nothing if it is closed already; what it catches is a target that has gone.
    if (!IsOpen())
        Close();
    Follow();
    Animate();
    if (!_isOpen && _size <= 0)
        GetObject().SetActive(false);
}

void RingMenu::Animate()
{
    constexpr float Opening = 0.2f, Closing = 0.15f; // seconds
    constexpr float Bounce = 1.7f, Darkness = 0.6f, Glow = 0.3f;
    const auto seconds = static_cast<float>(Time::Real.Delta);
    // A frame of 0.05 s adds 0.25 when opening. Open sets _size back but not _darkness, so the
    // cover doesn't flicker when the ring is opened anew.
    const float step = _isOpen ? seconds / Opening : -seconds / Closing;
    _darkness = std::clamp(_darkness + step, 0.0f, 1.0f);
    _size = std::clamp(_size + step, 0.0f, 1.0f);

    // It swings a little beyond its size when it comes.
    const float left = _size - 1;
    // At _size 0 this gives 0, at 0.5 about 1.09 and at 1 exactly 1. Closing is linear, without a
    // swing.
    const float scale =
        _isOpen ? 1 + (Bounce + 1) * left * left * left + Bounce * left * left : _size;
    _ring->GetTransform().SetLocalScale(std::max(scale, 0.01f));
    _line->GetTransform().SetLocalScale(
        std::max(_reach / 0.6f, 0.01f)); // it is drawn for this reach
    _cover->SetAlpha(Darkness * _darkness);
    Look& hole = _cover->GetLook();
    // The hole grows with the ring: at a reach of 0.6 its radius ends at 0.9.
    hole.Set(ShaderInput("_CenterX"), GetTransform().Position().X);
    hole.Set(ShaderInput("_CenterY"), GetTransform().Position().Y);
    hole.Set(ShaderInput("_Radius"), (_reach + Glow) * scale);
}
