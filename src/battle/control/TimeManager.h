// Sets the speed of the game's time, and is the only one who does. Others hold requests.
#pragma once

#include "engine/scene/Single.h"

#include <map>

class TimeManager : public Component, public Single<TimeManager>
{
public:
    // Slows time down, or stops it, as long as somebody holds it. Of several the slowest counts,
    // however fast the player lets it run otherwise.
    class [[nodiscard]] Request
    {
    public:
        Request() = default;
        Request(Request&& other) noexcept { *this = std::move(other); }
        Request& operator=(Request&& other) noexcept;
        ~Request() { End(); }

        void End(float seconds = 0); // eased out in real time
        explicit operator bool() const { return _number != 0; }

    private:
        friend class TimeManager;
        Ref<TimeManager> _manager;
        int _number = 0;
    };
    // Eased in over as many seconds of real time. Menus and results hold 0, rings 0.2.
    static Request Hold(float speed, float seconds = 0);

    float GameSpeed() const { return _gameSpeed; } // as the player has chosen: 1, 2 or 4
    void SetGameSpeed(float speed);
    // By a button or a key: 0 is a pause. The one that is on already leads to another speed.
    void ChooseSpeed(int speed);
    bool IsPaused() const; // nothing moves at all
    // A pause in which the player goes on building.
    void SetTacticalPause(bool isOn);
    void Interrupt(); // the same, when he hasn't asked for it: it goes on as fast as before
    bool IsTacticalPauseOn() const { return static_cast<bool>(_tacticalPause); }

protected:
    void Awake() override;
    void OnDestroy() override;
    void LateUpdate() override;

private:
    // Where a request's speed stands, and where it is going.
    struct Held
    {
        float From = 1, To = 1, Seconds = 0, Passed = 0;
        bool IsEnding = false;

        float Speed() const;
    };
    void End(int number, float seconds);
    float Speed() const; // that whoever holds it leaves
    void Apply();

    float _gameSpeed = 1;
    std::map<int, Held> _held;
    int _lastNumber = 0;
    Request _tacticalPause;
    bool _isInterrupted = false;
    float _toldSpeed = 1;
};
