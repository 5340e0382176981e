/*
 * Turns pressing, releasing and pointing into signals and sounds. Press and Release belong
 * together through _isPressed, and the click comes with one or the other, as ClicksOnRelease says.
 * Switching the item off ends both press and hovering, without a click on release.
 */
#include "engine/ui/UIItem.h"

#include "engine/audio/Sound.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIPanel.h"

COMPONENT(UIItem);

void UIItem::Describe(Fields& field)
{
    field("hoverDisabled", &UIItem::HoverDisabled);
    field("mobileHoverDisabled", &UIItem::MobileHoverDisabled);
    field("reachedByKeys", &UIItem::IsReachedByKeys);
    field("isMain", &UIItem::IsMain);
    field("explainsFirst", &UIItem::ExplainsFirst);
    field("ring", &UIItem::_ring);
    field("pressSound", &UIItem::PressSound);
    field("hoverSound", &UIItem::HoverSound);
}

void UIItem::ShowRing(float alpha)
{
    if (_ring)
        _ring->SetAlpha(alpha);
}

void UIItem::Click()
{
    Press();
    // If Press refused, _isPressed is still false and this does nothing.
    Release(true);
}

void UIItem::OnDisable()
{
    Release(false);
    SetOver(false);
}

bool UIItem::HearsClicks() const
{
    const auto* panel = GetObject().GetInParents<UIPanel>();
    return !panel || panel->HearsClicks;
}

void UIItem::Press()
{
    if (!IsOn() || !CanBePressed() || !HearsClicks())
        return;
    _isPressed = true;
    Sound::Play(PressSound);
    Pressed.Raise();
    // Asked again, as a listener of Pressed may have ended the press.
    if (_isPressed && !ClicksOnRelease())
        Clicked.Raise();
}

// Any listener may switch the item off or end it; then the press is over already.
void UIItem::Release(bool isOver)
{
    if (!_isPressed)
        return;
    if (isOver)
        ReleasedOver.Raise();
    const bool isClick = isOver && _isPressed && ClicksOnRelease() && HearsClicks();
    // Cleared before Clicked is raised: if a listener switches the item off, the Release within
    // OnDisable returns at once.
    _isPressed = false;
    if (isClick)
        Clicked.Raise();
    Released.Raise();
}

void UIItem::SetOver(bool isOver)
{
    if (_isOver == isOver)
        return;
    _isOver = isOver;
    ShowRing(isOver ? 1.f : 0.f);
    // Hovering is signalled for an item that can't be pressed too, but without the sound.
    if (isOver && CanBePressed())
        Sound::Play(HoverSound);
    (isOver ? HoverBegan : HoverEnded).Raise();
}
