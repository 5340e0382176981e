/*
 * Lets units of one chosen kind in at the entrance at a steady interval, steered by console
 * commands. Awake claims the single instance and registers the commands; these change the state
 * that Update reads each frame.
 */
#include "battle/attic/ManualSpawner.h"

#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "data/attic/DebugCommandRegistry.h"

void ManualSpawner::Awake()
{
    Claim(*this);
    const auto offer = [](std::string_view name, std::string (ManualSpawner::*command)(),
                          std::string_view description) {
        DebugCommandRegistry::RegisterCommand(
            name,
            [command](const std::vector<std::string>&) {
                // Looked up at each call and not captured, since a command may come when there is
                // no spawner.
                return Instance() ? (Instance()->*command)() : std::string("There is no battle.");
            },
            description);
    };
    offer("spawn", &ManualSpawner::ToggleManualSpawning, "lets creatures in, or stops it");
    offer("spawn_next", &ManualSpawner::NextUnitType, "those of the next kind");
    offer("spawn_previous", &ManualSpawner::PrevUnitType, "those of the kind before");
    offer("spawn_slower", &ManualSpawner::IncreaseSpawnInterval, "half a second more in between");
    offer("spawn_faster", &ManualSpawner::DecreaseSpawnInterval, "half a second less in between");
}

std::string ManualSpawner::ToggleManualSpawning()
{
    _isOn = !_isOn;
    _timer = 0;
    return _isOn ? "Manual spawning enabled." : "Manual spawning disabled.";
}

std::string ManualSpawner::ChooseType(int step)
{
    constexpr int Last = static_cast<int>(UnitType::Count) - 1;
    // Stops at both ends and doesn't wrap: a step of -1 from 0 stays at 0.
    _type = static_cast<UnitType>(std::clamp(static_cast<int>(_type) + step, 0, Last));
    return fmt::format("Manual spawning unit type set to {}.", NameOf(_type));
}

std::string ManualSpawner::ChangeInterval(float seconds)
{
    constexpr float Shortest = 0.5f;
    // From 0.5, a step of -0.5 would give 0 and a spawn in every frame; it stays at 0.5.
    _interval = std::max(_interval + seconds, Shortest);
    return fmt::format("Manual spawning interval between units set to {}.", _interval);
}

void ManualSpawner::Update()
{
    if (!_isOn || (_timer += static_cast<float>(Time::Game.Delta)) < _interval)
        return;
    _timer = 0;
    Units::SpawnAtEntrance(_type, 0, -1);
}
