#include "ui/battle/menus/RingMenu.h"

#include "data/options/OptionManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "ui/battle/GameUIManager.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/widgets/UISlot.h"

#include <cmath>

void RingMenu::Describe(Fields& field)
{
    field("ring", &RingMenu::_ring);
    field("line", &RingMenu::_line);
    field("cover", &RingMenu::_cover);
}

void RingMenu::Awake()
{
    FieldTool::Awake();
    _tooltip = GameUIManager::Panel<UITooltipPanel>();
}

void RingMenu::Open(Uncover uncover)
{
    constexpr float Slowness = 0.2f, EasedIn = 1; // seconds
    CloseOthers();
    if (!_isOpen)
        Sound::Play("swoosh");
    if (!_slowness)
        _slowness = TimeManager::Hold(Slowness, EasedIn);
    _isOpen = true;
    _size = 0;
    _seen.clear();
    GetObject().SetActive(true);
    LateUpdate();
    BringIntoView(uncover);
}

void RingMenu::Close()
{
    constexpr float EasedOut = 0.3f; // seconds
    if (!_isOpen)
        return;
    _isOpen = false;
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

bool RingMenu::IsDoubleClick() const
{
    constexpr double Longest = 0.2; // seconds
    return _pressedAt >= 0 && Time::Real.Now - _pressedAt < Longest;
}

// A tap beside it closes it, and does nothing else.
bool RingMenu::TakeTap(Vec2, TileBase*)
{
    constexpr float Still = 0.02f; // units
    if (!_isOpen)
        return IsDoubleClick();
    _pressedAt = Time::Real.Now;
    if (_seen.empty() || Distance(_seen.front().Place, _seen.back().Place) < Still)
        Close();
    return true;
}

// -------------------------------------------------------------------------------------- buttons

void RingMenu::ClearButtons()
{
    for (std::size_t i = 0; i < _used; ++i)
        _buttons[i]->GetObject().SetActive(false);
    _used = 0;
    _reach = 0;
    _extent = {};
}

UISlot& RingMenu::AddButton(Vec2 at, const std::string& icon, Stand stand)
{
    if (_used == _buttons.size())
    {
        UISlot& made = *Spawn<UISlot>("RingButton", *_ring);
        made.GetObject().SetName(Format("Choice{0}", _used + 1));
        made.Clicked.Add(this, [this, i = _used] {
            OnPressed(i);
            _pressedAt = Time::Real.Now;
        });
        made.HoverBegan.Add(this, [this, i = _used] { OnPointed(i, true); });
        made.HoverEnded.Add(this, [this, i = _used] { OnPointed(i, false); });
        _buttons.push_back(&made);
    }
    UISlot& button = *_buttons[_used++];
    at = at / PixelsPerUnit;
    if (stand == Stand::OnRing)
        _reach = std::max(_reach, at.Length());
    _extent = _extent.Joined({at, at}).Joined({{-_reach, -_reach}, {_reach, _reach}});
    button.GetTransform().SetLocalPosition(at);
    button.GetObject().SetActive(true);
    button.SetIcon(SerializedSprite(icon));
    button.SetFace(SerializedSprite("UI/round_stone"));
    button.HidePrice();
    button.SetKey("");
    button.SetLocked(false);
    button.SetInteractable(true);
    return button;
}

void RingMenu::MakeRoom(Vec2 at) { _extent = _extent.Joined({at, at}); }

Rect RingMenu::Area() const
{
    constexpr Vec2 Button = {0.27f, 0.3f}; // units, with its price
    const Vec2 middle = GetTransform().Position();
    return {middle + _extent.Min - Button, middle + _extent.Max + Button};
}

// ------------------------------------------------------------------------------------- the words

// Not where the companions stand.
UITooltipPanel::Side RingMenu::SideOfWords() const
{
    const bool isTaken = _extent.Centre().X > 0.01f;
    return _wantedSide.value_or(isTaken ? UITooltipPanel::Side::Left : UITooltipPanel::Side::Right);
}

void RingMenu::Explain(const TooltipText& words, std::optional<UITooltipPanel::Side> side)
{
    _wantedSide = side;
    _tooltipNumber = _tooltip->Show(words.Title, words.Text, Area(), SideOfWords());
}

void RingMenu::StopExplaining()
{
    _tooltip->Hide(_tooltipNumber);
    _tooltipNumber = -1;
}

// ----------------------------------------------------------------------------------- its place

// Where it fits, nothing moves. Otherwise the view goes as far as it must, if the player likes
// that. Whoever has taken a trap in hand may not have looked there yet.
void RingMenu::BringIntoView(Uncover uncover) const
{
    const auto* view = GetObject().GetInParents<CameraManager>();
    if (!view || (uncover == Uncover::IfLiked && !OptionManager::FocusCameraOnBuild()))
        return;
    const Vec2 middle = view->FieldToInterface(Place());
    UncoverOnScreen(Area().Moved(middle - GetTransform().Position()));
}

void RingMenu::Follow()
{
    const IBattleView* view = IBattleView::Present.Get();
    if (!view || !HasTarget())
        return;
    const Vec2 place = view->FieldToInterface(Place());
    if (place == GetTransform().Position())
        return;
    GetTransform().SetPosition(place);
    if (_tooltipNumber >= 0)
        _tooltip->Place(_tooltipNumber, Area(), SideOfWords());
}

// Puts the second area of each button where it was seen a moment ago.
void RingMenu::Trail()
{
    constexpr double Moment = 0.25; // seconds from seeing to pressing
    const Vec2 place = GetTransform().Position();
    _seen.push_back({Time::Real.Now, place});
    while (_seen.front().Time < Time::Real.Now - Moment)
        _seen.pop_front();
    for (const UISlot* button : _ring->GetAllInChildren<UISlot>())
        if (Object* trail = button->GetObject().FindChild("Trail"))
            trail->GetTransform().SetPosition(button->GetTransform().Position() +
                                              _seen.front().Place - place);
}

// ----------------------------------------------------------------------------------- each frame

void RingMenu::LateUpdate()
{
    if (_isOpen && !HasTarget())
        Close();
    Follow();
    Trail();
    Animate();
    if (!_isOpen && _size <= 0)
        GetObject().SetActive(false);
}

void RingMenu::Animate()
{
    constexpr float Opening = 0.2f, Closing = 0.15f; // seconds
    constexpr float Bounce = 1.7f, Darkness = 0.6f, Glow = 0.3f;
    const auto seconds = static_cast<float>(Time::Real.Delta);
    const float step = _isOpen ? seconds / Opening : -seconds / Closing;
    _darkness = std::clamp(_darkness + step, 0.0f, 1.0f);
    _size = std::clamp(_size + step, 0.0f, 1.0f);

    // It swings a little beyond its size when it comes.
    const float left = _size - 1;
    const float scale =
        _isOpen ? 1 + (Bounce + 1) * left * left * left + Bounce * left * left : _size;
    _ring->GetTransform().SetLocalScale(std::max(scale, 0.01f));
    _line->GetTransform().SetLocalScale(
        std::max(_reach / 0.6f, 0.01f)); // it is drawn for this reach
    _cover->SetAlpha(Darkness * _darkness);
    Look& hole = _cover->GetLook();
    hole.Set(ShaderInput("_CenterX"), GetTransform().Position().X);
    hole.Set(ShaderInput("_CenterY"), GetTransform().Position().Y);
    hole.Set(ShaderInput("_Radius"), (_reach + Glow) * scale);
}
