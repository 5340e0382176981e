#include "scenes/effects/EffectShow.h"

#include "battle/effects/EffectManager.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "ui/framework/CameraManager.h"

COMPONENT(EffectShow);

namespace
{
void Hit(Vec2 place)
{
    EffectManager::SpawnImpact(place);
    EffectManager::SpawnTextEffect("35", place, {}, 0.5f, EffectManager::Text::Damage);
    EffectManager::SpawnTextEffect("128", place + Vec2{0.4f, 0}, Color::FromBytes(0xFFD23FFF), 0.5f,
                                   EffectManager::Text::Damage);
}
void Earn(Vec2 place)
{
    EffectManager::SpawnTextEffect("+12", place, Color::FromBytes(0xA6E05BFF), 0.8f);
    EffectManager::SpawnRadialSmoke(place, 16, 0.13f);
}
void Burst(Vec2 place)
{
    EffectManager::SpawnDistortionRing(place, {0.2f, 1.5f, 0.4f, 7, 2});
    EffectManager::SpawnStoneFragments(place, 20);
    EffectManager::SpawnFieldLight(place, 1, {0.1f, 0, 0.2f}, {{}, 0.3f});
    EffectManager::ShakeCamera(0.1f, 0.006f);
}
constexpr void (*Effects[])(Vec2) = {EffectManager::SpawnWallFall, Hit, Earn, Burst,
                                     EffectManager::SpawnPortalOpening};
} // namespace

void EffectShow::Describe(Fields& field)
{
    field("cameraManager", &EffectShow::_cameraManager);
    field("interval", &EffectShow::_interval);
}

void EffectShow::Start() { StartRoutine(Coroutine_Show()); }

void EffectShow::ShowNext(Vec2 place) { Effects[_next++ % std::size(Effects)](place); }

Routine EffectShow::Coroutine_Show()
{
    for (;;)
    {
        const double end = Time::Real.Now + _interval;
        co_await Until(
            [end] { return Time::Real.Now >= end || Input::IsPressed(PointerButton::Left); });
        const auto pointer = Input::PointerPosition();
        ShowNext(pointer && Input::IsPressed(PointerButton::Left)
                     ? _cameraManager->ScreenToField(*pointer)
                     : _cameraManager->RealPosition());
    }
}
