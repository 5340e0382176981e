#include "battle/control/TimeManager.h"

#include "battle/control/Battle.h"
#include "engine/scene/World.h"

TimeManager::Request& TimeManager::Request::operator=(Request&& other) noexcept
{
    std::swap(_manager, other._manager);
    std::swap(_number, other._number);
    return *this;
}

void TimeManager::Request::End(float seconds)
{
    const int number = std::exchange(_number, 0);
    if (number && _manager)
        _manager->End(number, seconds);
}

float TimeManager::Held::Speed() const
{
    const float share = Seconds > 0 ? std::min(Passed / Seconds, 1.0f) : 1;
    return Lerp(From, To, share);
}

TimeManager::Request TimeManager::Hold(float speed, float seconds)
{
    Request request;
    if (TimeManager* manager = Instance())
    {
        request._manager = manager;
        request._number = ++manager->_lastNumber;
        manager->_held[request._number] = {1, speed, seconds};
        manager->Apply();
    }
    return request;
}

void TimeManager::End(int number, float seconds)
{
    Held& held = _held.at(number);
    held = {held.Speed(), 1, seconds, 0, true};
    if (seconds <= 0)
        _held.erase(number);
    Apply();
}

void TimeManager::Awake() { Claim(*this); }

void TimeManager::OnDestroy() { GetObject().GetWorld().Speed = 1; }

void TimeManager::LateUpdate()
{
    for (auto held = _held.begin(); held != _held.end();)
    {
        held->second.Passed += Time::Real.Delta;
        const bool isOver = held->second.IsEnding && held->second.Passed >= held->second.Seconds;
        held = isOver ? _held.erase(held) : std::next(held);
    }
    Apply();
}

void TimeManager::Apply()
{
    float share = 1;
    for (const auto& [number, held] : _held)
        share = std::min(share, held.Speed());
    const float speed = _gameSpeed * share;
    GetObject().GetWorld().Speed = speed;
    if (speed != std::exchange(_toldSpeed, speed))
        Battle::Tell(&BattleScreen::OnSpeedChanged, speed);
}

void TimeManager::SetGameSpeed(float speed)
{
    _gameSpeed = speed;
    Apply();
}

bool TimeManager::IsPaused() const { return GetObject().GetWorld().Speed == 0; }

void TimeManager::SetTacticalPause(bool isOn)
{
    if (isOn != IsTacticalPauseOn())
        _tacticalPause = isOn ? Hold(0) : Request();
}
