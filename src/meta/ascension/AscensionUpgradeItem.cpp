/*
 * Changes the look of one trap's slot and plays its motions. The drop and the punch both write the
 * scale, so they share _motion and the later one stops the earlier; the flash writes the overlay's
 * alpha alone and runs beside them. The PlayPurchaseFX and PlayResetFX methods set the upgraded
 * look at once, before their motion has run.
 */
#include "meta/ascension/AscensionUpgradeItem.h"

#include "engine/math/Ease.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "ui/framework/UIBase.h"

COMPONENT(AscensionUpgradeItem, ItemSlot, _flashOverlay);

void AscensionUpgradeItem::SetUpgraded(bool upgraded)
{
    _isUpgraded = upgraded;
    SetRarity(upgraded ? "legendary" : "common");
    SetChecked(upgraded);
}

void AscensionUpgradeItem::SetOpen(bool isOpen)
{
    SetChosen(isOpen);
    GetObject().GetComponent<UIBase>()->HoverDisabled = isOpen;
}

void AscensionUpgradeItem::PlayDropAnimation(float delay)
{
    StopRoutine(_motion);
    _motion = StartRoutine(Coroutine_Drop(delay));
}

void AscensionUpgradeItem::PlayPurchaseFX()
{
    SetUpgraded(true);
    StopRoutine(_motion);
    _motion = StartRoutine(Coroutine_Punch());
    StartRoutine(Coroutine_Flash());
}

void AscensionUpgradeItem::PlayResetFX()
{
    SetUpgraded(false);
    StartRoutine(Coroutine_Flash());
}

Routine AscensionUpgradeItem::Coroutine_Drop(float delay)
{
    constexpr float Seconds = 0.16f, Height = 2; // its size, where it begins
    // Scale 0 keeps the item out of sight while its delay runs; then it shrinks from 2 to 1, as if
    // it fell onto the board from above.
    GetTransform().SetLocalScale(0);
    co_await RealSeconds(delay);
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        GetTransform().SetLocalScale(Height + (1 - Height) * EaseOutTwice(way));
    GetTransform().SetLocalScale(1);
    StartRoutine(Coroutine_Flash());
}

Routine AscensionUpgradeItem::Coroutine_Punch()
{
    // From 1 up to 1.18 in 0.06 seconds, then back to 1 in twice that time.
    constexpr float Rise = 0.06f, Fall = 0.12f, Larger = 0.18f;
    for (Passage way(Time::Real, Rise); way.GoesOn(); co_await NextFrame())
        GetTransform().SetLocalScale(1 + Larger * EaseOutTwice(way));
    for (Passage way(Time::Real, Fall); way.GoesOn(); co_await NextFrame())
        GetTransform().SetLocalScale(1 + Larger * (1 - EaseOut(way)));
}

Routine AscensionUpgradeItem::Coroutine_Flash()
{
    constexpr float Seconds = 0.25f, Brightness = 0.8f;
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        _flashOverlay->SetAlpha(Brightness * (1 - way));
}
