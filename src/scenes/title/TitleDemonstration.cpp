/*
 * Runs a row of small battles without a player and fades from one to the next. Coroutine_CycleMaps
 * leads: it builds a field, loads its traps, may fill the ways, starts a steady stream of
 * creatures, fades the picture in, waits, fades out and begins again with another map. Update
 * shares _skip and _shownFor with that wait, so keys and the clock end a map only through them.
 * Coroutine_Drift and the tilt in Update move the game screen independently of this cycle.
 */
#include "battle/control/Battle.h"
#include "battle/effects/weather/WeatherManager.h"
#include "battle/grid/Field.h"
#include "battle/level/LevelSource.h"
#include "battle/lighting/FieldLightController.h"
#include "battle/scenery/FieldScenery.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "data/GameConstants.h"
#include "data/options/OptionManager.h"
#include "engine/audio/Music.h"
#include "engine/core/Contains.h"
#include "engine/input/Input.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/particles/ParticleSystem.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/input/ControllerManager.h"

#include <algorithm>
#include <string>

// The battle behind the title: one small level after the other, in which traps show what they can
// do to an endless crowd. It belongs to no player.
class TitleDemonstration : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    struct MapProperties
    {
        std::string Level;
        bool RunRandomSpawn = true; // the ways are full of people from the beginning
        bool ShouldBuildTrapsWithDelay = false;
        float DisplayDuration = 10; // seconds
        float SpawnInterval = 0.1f; // seconds from one creature to the next
        float CameraZoom = 1;

        static void Describe(Fields& field);
    };

    void BuildField(const MapProperties& map);
    Routine Coroutine_CycleMaps();
    Routine Coroutine_RandomSpawn();
    Routine Coroutine_Spawn(float interval);
    Routine Coroutine_Fade(float from, float to);
    Routine Coroutine_ZoomIn();
    Routine Coroutine_Drift();

    std::vector<MapProperties> _maps;
    Ref<CameraManager> _cameraManager;
    Ref<Object> _gameScreen;                 // drifts and tilts
    Ref<Sprite> _fieldFadeSprite;            // black, over the battle
    Ref<ParticleSystem> _logoParticleSystem; // bursts with the first beat

    Ref<Object> _field;
    Running _spawning;
    std::size_t _currentMap = 0;
    int _skip = 0;       // 1: to the next level, -1: back to the last one
    float _shownFor = 0; // seconds
    bool _isCyclePaused = false;
};

COMPONENT(TitleDemonstration, Component, _maps, _cameraManager, _gameScreen, _fieldFadeSprite,
          _logoParticleSystem);

void TitleDemonstration::MapProperties::Describe(Fields& field)
{
    field("level", &MapProperties::Level);
    field("runRandomSpawn", &MapProperties::RunRandomSpawn);
    field("shouldBuildTrapsWithDelay", &MapProperties::ShouldBuildTrapsWithDelay);
    field("displayDuration", &MapProperties::DisplayDuration);
    field("spawnInterval", &MapProperties::SpawnInterval);
    field("cameraZoom", &MapProperties::CameraZoom);
}

void TitleDemonstration::Start()
{
    if (_maps.empty())
        return;
    // Static, as the hold on the effects is: both outlast this component, so OnDestroy has to take
    // them back or the scenes after the title would keep them.
    GameConstants::IsCinematicMode = true; // no numbers fly over the menu
    OptionManager::HoldEffects(true);
    _currentMap =
        static_cast<std::size_t>(Looks::Random().Next(static_cast<std::int32_t>(_maps.size())));
    StartRoutine(Coroutine_CycleMaps());
    StartRoutine(Coroutine_Drift());
}

void TitleDemonstration::OnDestroy()
{
    GameConstants::IsCinematicMode = false;
    OptionManager::HoldEffects(false);
}

void TitleDemonstration::BuildField(const MapProperties& map)
{
    Object& place = GetObject().GetWorld().Battle().AddChild("Field");
    _field = &place;
    // An audience sees traps appear one by one.
    GameConstants::IsCinematicMode = map.ShouldBuildTrapsWithDelay;
    Battle::Build(place, LevelSource::GetFieldData(map.Level), Looks::Random().Next(), map.Level);
    GameConstants::IsCinematicMode = true;
    Field& field = *Field::Instance();
    place.Add<FieldScenery>(field);
    place.Add<FieldLightController>();
    WeatherManager::SetWeather(field.GetFieldData().WeatherEffectType);
    _cameraManager->SetScreenSize(field.Width(), field.Height());
    _cameraManager->MoveToCenter();
    _cameraManager->SetZoom(map.CameraZoom);
}

// In turns. Lightning would take longer than most maps are shown, and begins with most of its
// charge.
static void Load(Trap& trap)
{
    constexpr float LeastCharge = 0.61f, MostCharge = 0.85f;
    Random& chance = Looks::Random();
    trap.ResetCooldown();
    // With a cooldown of 10 seconds, lightning gets a value from -3.9 to -1.5, since 15 to 39
    // percent of the charge are still to come. The other traps get one from -1 to 0, so that they
    // do not all go off in the same moment.
    trap.Rearm(-(trap.GetType() == TrapType::Lightning
                     ? (1 - chance.Range(LeastCharge, MostCharge)) * trap.AdjustedCooldown()
                     : chance.Range(0, 1)));
}

Routine TitleDemonstration::Coroutine_CycleMaps()
{
    // Going back adds the size less one, as an unsigned index cannot go below zero: of 5 maps, 0 +
    // 4 leads to 4. Both 0 and 1 in _skip lead forward. The modulo needs at least one map, which
    // Start has made sure of.
    const auto next = [this] { return _currentMap + (_skip < 0 ? _maps.size() - 1 : 1); };
    for (bool isFirst = true;; isFirst = false, _currentMap = next() % _maps.size())
    {
        const std::size_t map = _currentMap;
        if (_field)
        {
            // Battle code finds the field through Field::Instance(), so the old one gets a frame
            // to go before the next is built.
            _field->Destroy();
            co_await NextFrame();
        }
        BuildField(_maps[map]);
        co_await NextFrame(); // the ways are known now
        Traps::ForEach(Load);
        if (isFirst || _maps[map].RunRandomSpawn)
            co_await Coroutine_RandomSpawn();
        // While the level has types to spawn, this routine does not end by itself. Its handle is
        // kept so that it can be stopped before the next round destroys the field.
        _spawning = StartRoutine(Coroutine_Spawn(_maps[map].SpawnInterval));
        if (isFirst)
        {
            constexpr double FirstBar = 2.15, LongestWait = 4; // seconds; there may be no music
            co_await Until([end = Time::Real.Now + LongestWait] {
                return Music::PlaybackTime() >= FirstBar || Time::Real.Now >= end;
            });
            StartRoutine(Coroutine_ZoomIn());
        }
        co_await Coroutine_Fade(1, 0);
        // Keys pressed while the map was built or faded in are forgotten. One pressed during the
        // fade-out still counts, as next() reads _skip after it.
        _skip = 0;
        _shownFor = 0;
        // While the cycle is paused _shownFor stands still, and only a skip leads on.
        co_await Until(
            [this, map] { return _skip != 0 || _shownFor >= _maps[map].DisplayDuration; });
        co_await Coroutine_Fade(0, 1);
        StopRoutine(_spawning);
    }
}

// Where somebody treads who walks this route.
static std::vector<Vec2> WayOf(const FlowField& flow, const Field& field)
{
    // Each tile is in here once. The search for a known tile ends a circle, and also lets a second
    // start stop where it meets the way of an earlier one. The finish itself is left out.
    std::vector<const Tile*> way;
    for (const IPathfindingTile* start : flow.StartingPoints())
        for (const Tile* tile = field.GetTile(Cell{start->Col(), start->Row()});
             tile && !tile->IsFinishPoint() && !Contains(way, tile);)
        {
            way.push_back(tile);
            const auto direction = flow.GetFlowVector(false, tile->Position());
            // A direction beyond the table of steps means that there is none, and the null tile
            // ends the walk from this start.
            tile = direction < std::size(PathfindingLibrary::Steps)
                       ? field.GetTile(tile->GetCell() + PathfindingLibrary::Steps[direction])
                       : nullptr; // no way leads on
        }
    std::vector<Vec2> places;
    for (const Tile* tile : way)
        places.push_back(tile->Position());
    return places;
}

// As many as have come in during the last minute.
Routine TitleDemonstration::Coroutine_RandomSpawn()
{
    // Spreads the work over frames: 100 creatures are made as 42, 42 and 16. The count runs on
    // over all routes.
    constexpr int MostInFrame = 42;
    const Field& field = *Field::Instance();
    const auto types = field.GetFieldData().AllowedUnitTypes.value_or(std::vector<UnitType>{});
    const int routes = static_cast<int>(field.GetFieldData().Routes.size());
    for (int route = 0, spawned = 0; route < routes && !types.empty(); ++route)
    {
        const FlowField* flow = field.Paths().GetFlowField(route);
        const std::vector<Vec2> way = flow ? WayOf(*flow, field) : std::vector<Vec2>{};
        const float density = Looks::Random().Range(1.2f, 1.4f); // creatures a tile
        // A way of 50 tiles gets 60 to 70 creatures. An empty one gets none, so Item is not asked
        // to choose from an empty way.
        for (auto left = std::lround(density * static_cast<float>(way.size())); left > 0; --left)
        {
            constexpr float Aside = 0.45f * TileSize;
            const Vec2 offset = {Looks::Random().Range(-Aside, Aside),
                                 Looks::Random().Range(-Aside, Aside)};
            Units::Spawn(Looks::Random().Item(types), Looks::Random().Item(way) + offset, route);
            if (++spawned % MostInFrame == 0)
                co_await NextFrame();
        }
    }
}

Routine TitleDemonstration::Coroutine_Spawn(float interval)
{
    constexpr std::array Rare = {UnitType::Knight, UnitType::HeavyArmor, UnitType::Brute,
                                 UnitType::Vanguard, UnitType::Ram};
    const FieldData& level = Field::Instance()->GetFieldData();
    const std::vector<UnitType> types = level.AllowedUnitTypes.value_or(std::vector<UnitType>{});
    const int routes = static_cast<int>(level.Routes.size());
    while (!types.empty())
    {
        constexpr int Crowd = 250;
        UnitType type = Looks::Random().Item(types);
        // One more draw makes these types rare: if one of ten types is in the list, it comes up in
        // about 1 of 100 draws and not in 1 of 10. The draw is not repeated, so a level that has
        // only rare types works too.
        if (Contains(Rare, type))
            type = Looks::Random().Item(types);
        // A full field skips the spawn but not the wait, so the stream goes on as soon as the
        // crowd thins. With an interval of 0.1 that is about ten creatures in a second of game
        // time at most.
        if (Units::EnemyCount() < Crowd)
            Units::SpawnAtEntrance(type, Looks::Random().Next(routes), -1);
        co_await GameSeconds(interval);
    }
}

Routine TitleDemonstration::Coroutine_Fade(float from, float to)
{
    constexpr float Seconds = 0.2f;
    // A slow frame, as after building a level, counts for 0.05 seconds at most, so the fade has
    // four steps or more and is not skipped. The line after the loop sets the exact end.
    for (float passed = 0; passed < Seconds; passed += std::min(Time::Real.Delta, 0.05f))
    {
        _fieldFadeSprite->SetColor({0.05f, 0.04f, 0.1f, Lerp(from, to, passed / Seconds)});
        co_await NextFrame();
    }
    _fieldFadeSprite->SetColor({0.05f, 0.04f, 0.1f, to});
}

// The picture jumps at the player, and back into its place.
Routine TitleDemonstration::Coroutine_ZoomIn()
{
    constexpr float Near = 1.35f, Far = 0.95f, Seconds = 0.1f; // for each of the two ways
    constexpr int Sparks = 150;
    _cameraManager->SetZoom(Near);
    co_await NextFrame();
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        _cameraManager->SetZoom(Lerp(Near, Far, way));
    _logoParticleSystem->Play();
    _logoParticleSystem->Emit(Sparks);
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        _cameraManager->SetZoom(Lerp(Far, 1.0f, way));
}

Routine TitleDemonstration::Coroutine_Drift()
{
    constexpr float Farthest = 0.2f; // units
    const Vec2 centre = _gameScreen->GetTransform().LocalPosition();
    for (;;)
    {
        // Each leg starts where the last one ended, but its goal is measured from the fixed
        // centre. Measured from the current place, the screen could wander off step by step.
        const Vec2 from = _gameScreen->GetTransform().LocalPosition();
        const Vec2 to = centre + Looks::Random().InUnitDisc() * Farthest;
        const float seconds = Looks::Random().Range(20, 30);
        for (Passage way(Time::Real, seconds); way.GoesOn(); co_await NextFrame())
            _gameScreen->GetTransform().SetLocalPosition(Lerp(from, to, EaseInOut(way)));
    }
}

void TitleDemonstration::Update()
{
    constexpr float Tilt = 0.5f, TiltSpeed = 0.1f; // degrees, and how fast they change
    // The sine swings half a degree to either side, and takes 2 pi / 0.1, about 63 seconds, to
    // come round.
    _gameScreen->GetTransform().SetLocalRotation(
        Tilt * std::sin(static_cast<float>(Time::Real.Now) * TiltSpeed));
    const auto isPressed = [](KeyCode key) { // and not to be bound
        return Input::IsPressed(key) && !ControllerManager::IsWaitingForKey();
    };
    // The keys only leave a wish that Coroutine_CycleMaps picks up in its wait. With both pressed
    // in one frame, Backspace wins, as it is read last.
    if (isPressed(KeyCode::Space))
        _skip = 1;
    if (isPressed(KeyCode::Backspace))
        _skip = -1;
    if (isPressed(KeyCode::P))
        _cameraManager->TogglePixelPerfectMode();
    if (isPressed(KeyCode::T))
        _isCyclePaused = !_isCyclePaused;
    if (!_isCyclePaused)
        _shownFor += Time::Real.Delta;
}
