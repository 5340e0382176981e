/*
 * Shows unlocked things one after another while the game's time is held. OnUnlocked queues them,
 * ShowNext takes the first and opens the window, and OnInitialize fills it. UnlockConsumable then
 * either closes it at once or starts Coroutine_Fly, which closes it on arrival. OnHideFinished
 * lets time go on or opens the window for the next in the queue.
 */
#include "ui/battle/panels/news/UnlockWindow.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "data/DataManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

COMPONENT(UnlockWindow, UIWindow, _icon, _iconSprite, _words, _board, _title, _name, _desc,
          _button);

void UnlockWindow::Awake()
{
    UIWindow::Awake();
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
    _button->Clicked.Add(this, [this] { UnlockConsumable(); });
    // The flight moves the icon, so its place is kept here for OnInitialize to restore.
    _iconPlace = _icon->GetTransform().LocalPosition();
}

void UnlockWindow::OnUnlocked(const std::string& key)
{
    const GameManager* battle = GameManager::Instance();
    const auto type = FindValue<ConsumableTrapType>(key);
    // Keys that name neither a consumable nor the second place are passed over, as is everything
    // once the battle is over.
    if (!battle || battle->IsOver() || (!type && key != "SecondConsumableSlot"))
        return;
    _waiting.push_back(type.value_or(ConsumableTrapType::Count));
    // Noted on queueing, so HasTold can be true before the window has shown it.
    _told.insert(_waiting.back());
    // If one is being shown, OnHideFinished will fetch this one.
    if (!IsWindowVisible())
        ShowNext();
}

void UnlockWindow::ShowNext()
{
    // The queue mustn't be empty here. The type has to be set before the window opens, since
    // OnInitialize reads it.
    _consumableType = _waiting.front();
    _waiting.pop_front();
    _pause = TimeManager::Hold(0);
    ShowWindow();
}

void UnlockWindow::OnInitialize(bool)
{
    // There is none for Count, and its absence picks the texts, picture and size of the second
    // place below.
    const ConsumableTrapData* data = DataManager::GetConsumableTrapData(_consumableType);
    // Lets the next confirmation through; the last flight has left it true.
    _isShowStarted = false;
    _words->SetActive(true);
    _words->FindChild("Rim")->SetActive(data); // places have their own
    _board->SetActive(true);
    _icon->GetTransform().SetLocalPosition(_iconPlace);
    _icon->GetTransform().SetLocalScale(data ? 2 : 1.5f);
    _iconSprite->SetSprite(
        SerializedSprite(data ? "UI/" + data->Icon : "UI/hud_bottommenu_consumableslot_dual"));
    _title->SetText(data ? "@UI_NewTrapUnlocked" : "@UI_UnlockedSecondConsumableSlot");
    _name->SetText(data ? data->Name : "");
    _desc->SetText(data ? data->Desc : "@UI_SecondConsumableSlot_Desc");
}

bool UnlockWindow::TryHandleBack()
{
    UnlockConsumable();
    // The key counts as used even during the flight, when UnlockConsumable does nothing.
    return true;
}

// It flies only where it will lie: to the first place if it has been put there, or with the second
// one.
void UnlockWindow::UnlockConsumable()
{
    // Button, cover and back key all end here; a second press mustn't start a second flight.
    if (_isShowStarted)
        return;
    const UserStageProfile* profile = UserProfile::StageProfile();
    const bool isFirst = profile && !profile->CurrentConsumableDeck().empty() &&
                         profile->CurrentConsumableDeck().front() == _consumableType;
    if (!isFirst && _consumableType != ConsumableTrapType::Count)
        return HideWindowWithoutTransition(true);
    _isShowStarted = true;
    Sound::Play("consumableunlock");
    StartRoutine(Coroutine_Fly());
}

Vec2 UnlockWindow::Target() const
{
    constexpr Vec2 FallbackConsumableButtonTargetPosition = {1.75f, -1.5f},
                   FallbackSecondConsumableSlotTargetPosition = {2.1f, -1.5f};
    const bool isSecond = _consumableType == ConsumableTrapType::Count;
    // Looked up when the flight starts. The fixed positions serve only if no such object is found.
    const Object* place = GetObject().GetWorld().Find(isSecond ? "Consumables/Consumable2"
                                                               : "Consumables/Consumable1");
    return place      ? place->GetTransform().Position()
           : isSecond ? FallbackSecondConsumableSlotTargetPosition
                      : FallbackConsumableButtonTargetPosition;
}

Routine UnlockWindow::Coroutine_Fly()
{
    constexpr float Approach = 4, Landing = 0.5f, Vanishing = 0.05f; // seconds
    constexpr Vec2 SocketApproachOffset = {0, 0.12f};
    Transform& icon = _icon->GetTransform();
    _words->SetActive(false);
    _board->SetActive(false);

    const Vec2 start = icon.Position(), target = Target();
    const Vec2 above = target + SocketApproachOffset;
    for (Passage way(Time::Real, Approach); way.GoesOn(); co_await NextFrame())
    {
        const float u = way;
        // Starts and ends gently: a quarter of the time brings a tenth of the way, half the time
        // half of it.
        icon.SetPosition(Lerp(start, above, u * u / (u * u + (1 - u) * (1 - u))));
    }
    const float scale = icon.LocalScale().X;
    for (float time = 0; time < Landing; co_await NextFrame())
    {
        constexpr float Quarter = 1.57f;
        time += Time::Real.Delta;
        // Quick at first, then settling: after half the time about 0.9 of the drop is done. The
        // same share brings the icon from its size in the window down to 1.
        const float a = std::sin(std::sin(std::min(time / Landing, 1.f) * Quarter) * Quarter);
        icon.SetPosition(Lerp(above, target, a));
        icon.SetLocalScale(Lerp(scale, 1, a));
    }
    Sound::Play("UI_GemImpact");
    Sound::Play("UI_Achievement");
    EffectManager::SpawnUISmoke(target, {.Count = 11, .Speed = 0.7f, .Spread = 0.24f}, 231, 0.6f);
    EffectManager::SpawnUIFlasher(target, "UI/hud_nextwavebutton_flash", 0.5f, 0.2f);
    for (Passage way(Time::Real, Vanishing); way.GoesOn(); co_await NextFrame())
        icon.SetLocalScale(1 - way);
    HideWindowWithoutTransition(true);
}

void UnlockWindow::OnHideFinished()
{
    // Released before ShowNext takes a hold of its own; the other way round, the new hold would be
    // dropped.
    _pause = {};
    if (!_waiting.empty())
        ShowNext();
}

void UnlockWindow::OnDisable()
{
    UIWindow::OnDisable();
    // Also when the window is switched off without having finished hiding, so that the battle
    // doesn't stay held.
    _pause = {};
}
