/*
 * Keeps a numbered entry for each request and sets the world's speed to the lowest of these and
 * the game speed. Hold adds an entry, and ending the request removes it, at once or after easing
 * out. LateUpdate moves the easing on, and Apply passes the result to the world, the sound and the
 * battle screen. The tactical pause is such a request too, held by the manager itself.
 */
#include "battle/control/TimeManager.h"

#include "battle/control/Battle.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Audio.h"
#include "engine/audio/Sound.h"
#include "engine/scene/World.h"

#include <numbers>

TimeManager::Request& TimeManager::Request::operator=(Request&& other) noexcept
{
    // The swap leaves the former request in the other object, which ends it when destroyed. So
    // assigning an empty Request lets go.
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

// Eased at both ends.
float TimeManager::Held::Speed() const
{
    constexpr float Quarter = std::numbers::pi_v<float> / 2; // of a circle
    // Half way through the time about 0.9 of the change is done: going from 1 to 0, the speed is
    // then near 0.1. Without seconds it is To at once.
    const float share = Seconds > 0 ? std::min(Passed / Seconds, 1.0f) : 1;
    return share < 1 ? Lerp(From, To, std::sin(Quarter * std::sin(Quarter * share))) : To;
}

TimeManager::Request TimeManager::Hold(float speed, float seconds)
{
    Request request;
    if (TimeManager* manager = Instance())
    {
        request._manager = manager;
        request._number = ++manager->_lastNumber;
        // From where it is: who holds it while another lets go sees no leap.
        const float present = manager->Speed();
        manager->_held[request._number] = {present, speed, seconds};
        manager->Apply();
    }
    return request;
}

void TimeManager::End(int number, float seconds)
{
    Held& held = _held.at(number);
    // Goes from its present speed back to the game's, and still counts until LateUpdate finds it
    // over.
    held = {held.Speed(), _gameSpeed, seconds, 0, true};
    if (seconds <= 0)
        _held.erase(number);
    Apply();
}

void TimeManager::Awake() { Claim(*this); }

void TimeManager::OnDestroy()
{
    GetObject().GetWorld().Speed = 1;
    Audio::SetEffectPitch(1);
}

void TimeManager::LateUpdate()
{
    for (auto held = _held.begin(); held != _held.end();)
    {
        // Real time, because an easing measured in the world's time would never end at speed 0.
        held->second.Passed += Time::Real.Delta;
        const bool isOver = held->second.IsEnding && held->second.Passed >= held->second.Seconds;
        held = isOver ? _held.erase(held) : std::next(held);
    }
    Apply();
}

float TimeManager::Speed() const
{
    float speed = _gameSpeed;
    for (const auto& [number, held] : _held)
        speed = std::min(speed, held.Speed());
    return speed;
}

void TimeManager::Apply()
{
    const float speed = Speed();
    GetObject().GetWorld().Speed = speed;
    // Only who slows down is heard, not who stops. While all stands still nothing gets deeper.
    constexpr float Deepest = 0.4f; // as much the pitch falls at the slowest
    // At a held speed of 0.2 the pitch is 1 - 0.4 * 0.8 = 0.68. Holds without easing are passed
    // over.
    float slowest = 1;
    for (const auto& [number, held] : _held)
        if (held.Seconds > 0)
            slowest = std::min(slowest, held.Speed());
    const float pitch = 1 - Deepest * (1 - slowest);
    if (speed > 0 || pitch > Audio::EffectPitch())
        Audio::SetEffectPitch(pitch);
    if (speed != std::exchange(_toldSpeed, speed))
        Battle::Tell(&BattleScreen::OnSpeedChanged, speed);
}

void TimeManager::SetGameSpeed(float speed)
{
    _gameSpeed = speed;
    // Requests that are letting go head for the game speed, so their goal moves along. As the
    // slowest counts, an old, lower goal would hold the new speed back.
    for (auto& [number, held] : _held)
        if (held.IsEnding)
            held.To = speed;
    Apply();
}

void TimeManager::ChooseSpeed(int speed)
{
    constexpr float ReadingTime = 3; // seconds
    const int present = IsTacticalPauseOn() ? 0 : static_cast<int>(_gameSpeed);
    // Choosing 2 at speed 2 gives 1, choosing 1 at speed 1 gives 2, and choosing 0 during the
    // pause ends it at speed 1.
    if (speed == present)
        speed = speed == 1 ? 2 : 1;
    SetTacticalPause(speed == 0);
    if (speed == 0)
        return;
    Sound::Play("UI_Speedtick", 1, speed == 1 ? 1 : speed == 2 ? 1.5f : 1.75f);
    Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Hint,
                 TextManager::GetLocalizedText("@UI_GameSpeed" + std::to_string(speed)),
                 ReadingTime);
    SetGameSpeed(static_cast<float>(speed));
}

bool TimeManager::IsPaused() const { return GetObject().GetWorld().Speed == 0; }

// Whoever was stopped goes on as fast as before, who has paused by himself only if he likes that.
void TimeManager::SetTacticalPause(bool isOn)
{
    if (isOn == IsTacticalPauseOn())
        return;
    // The exchange stands first so that each change clears the mark. The speed is set before the
    // request ends, and the Apply that follows from ending it puts it into force.
    if (!std::exchange(_isInterrupted, false) && !isOn && !OptionManager::KeepGameSpeedOnUnpause())
        _gameSpeed = 1;
    _tacticalPause = isOn ? Hold(0) : Request();
}

void TimeManager::Interrupt()
{
    if (IsTacticalPauseOn())
        return;
    SetTacticalPause(true);
    // Must come after SetTacticalPause, which clears the mark.
    _isInterrupted = true;
}
