#include "scenes/title/TitleDemonstration.h"

#include "battle/control/Battle.h"
#include "battle/grid/Field.h"
#include "battle/level/LevelSource.h"
#include "battle/lighting/FieldLightController.h"
#include "battle/scenery/FieldScenery.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/GameConstants.h"
#include "data/options/OptionManager.h"
#include "engine/audio/Audio.h"
#include "engine/core/Looks.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "ui/framework/CameraManager.h"

#include <algorithm>

COMPONENT(TitleDemonstration);

void TitleDemonstration::MapProperties::Describe(Fields& field)
{
    field("level", &MapProperties::Level);
    field("runRandomSpawn", &MapProperties::RunRandomSpawn);
    field("displayDuration", &MapProperties::DisplayDuration);
    field("spawnInterval", &MapProperties::SpawnInterval);
    field("cameraZoom", &MapProperties::CameraZoom);
}

void TitleDemonstration::Describe(Fields& field)
{
    field("maps", &TitleDemonstration::_maps);
    field("cameraManager", &TitleDemonstration::_cameraManager);
    field("gameScreen", &TitleDemonstration::_gameScreen);
    field("fieldFadeSprite", &TitleDemonstration::_fieldFadeSprite);
}

void TitleDemonstration::Start()
{
    if (_maps.empty())
        return;
    GameConstants::IsCinematicMode = true; // no numbers fly over the menu
    Audio::SetMuted(SoundChannel::Effects, true);
    _currentMap =
        static_cast<std::size_t>(Looks::Random().Next(static_cast<std::int32_t>(_maps.size())));
    StartRoutine(Coroutine_CycleMaps());
    StartRoutine(Coroutine_Drift());
}

void TitleDemonstration::OnDestroy()
{
    GameConstants::IsCinematicMode = false;
    Audio::SetMuted(SoundChannel::Effects, OptionManager::IsMuteSFX());
}

void TitleDemonstration::BuildField(const MapProperties& map)
{
    Object& place = GetObject().GetWorld().Battle().AddChild("Field");
    _field = &place;
    Battle::Build(place, LevelSource::GetFieldData(map.Level), Looks::Random().Next(), map.Level);
    Field& field = *Field::Instance();
    place.Add<FieldScenery>(field);
    place.Add<FieldLightController>();
    _cameraManager->SetScreenSize(field.Width(), field.Height());
    _cameraManager->MoveToCenter();
    _cameraManager->SetZoom(map.CameraZoom);
}

// As many as have come in during the last minute.
void TitleDemonstration::FillRoutes() const
{
    Field& field = *Field::Instance();
    const auto& types = field.GetFieldData().AllowedUnitTypes;
    if (!types || types->empty())
        return;
    const int routes = static_cast<int>(field.GetFieldData().Routes.size());
    for (int route = 0; route < routes; ++route)
    {
        const FlowField* flow = field.Paths().GetFlowField(route);
        std::vector<Tile*> way;
        for (Tile* tile : field.Tiles())
            if (flow && tile->IsPassable() && !tile->IsFinishPoint() &&
                flow->GetIntegrationValue(false, tile->GetCell()) < FlowField::Unreached)
                way.push_back(tile);
        constexpr float Density = 0.35f; // creatures a tile
        for (int count = static_cast<int>(static_cast<float>(way.size()) * Density); count > 0;
             --count)
        {
            const Tile* tile = Looks::Random().Item(way);
            const Vec2 offset = Looks::Random().InUnitDisc() * (TileSize * 0.4f);
            Units::Spawn(Looks::Random().Item(*types), tile->Position() + offset, route);
        }
    }
}

Routine TitleDemonstration::Coroutine_CycleMaps()
{
    const auto next = [this] { return _currentMap + (_skip < 0 ? _maps.size() - 1 : 1); };
    for (;; _currentMap = next() % _maps.size())
    {
        const std::size_t map = _currentMap;
        if (_field)
        {
            _field->Destroy();
            co_await NextFrame();
        }
        BuildField(_maps[map]);
        co_await NextFrame(); // the ways are known now
        Traps::ForEach([](Trap& trap) { trap.Rearm(-Looks::Random().Range(0, 1)); }); // in turns
        if (_maps[map].RunRandomSpawn)
            FillRoutes();
        _spawning = StartRoutine(Coroutine_Spawn(_maps[map].SpawnInterval));
        co_await Coroutine_Fade(1, 0);
        _skip = 0;
        _shownFor = 0;
        co_await Until(
            [this, map] { return _skip != 0 || _shownFor >= _maps[map].DisplayDuration; });
        co_await Coroutine_Fade(0, 1);
        StopRoutine(_spawning);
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
        constexpr int Crowd = 160;
        UnitType type = Looks::Random().Item(types);
        if (GameConstants::Contains(Rare, type))
            type = Looks::Random().Item(types);
        if (Units::EnemyCount() < Crowd)
            Units::SpawnAtEntrance(type, Looks::Random().Next(routes), -1);
        co_await GameSeconds(interval);
    }
}

Routine TitleDemonstration::Coroutine_Fade(float from, float to)
{
    constexpr float Seconds = 0.4f;
    for (float passed = 0; passed < Seconds; passed += std::min(Time::Real.Delta, 0.05f))
    {
        _fieldFadeSprite->SetColor({0.05f, 0.04f, 0.1f, Lerp(from, to, passed / Seconds)});
        co_await NextFrame();
    }
    _fieldFadeSprite->SetColor({0.05f, 0.04f, 0.1f, to});
}

Routine TitleDemonstration::Coroutine_Drift()
{
    constexpr float Farthest = 0.2f; // units
    const Vec2 centre = _gameScreen->GetTransform().LocalPosition();
    for (;;)
    {
        const Vec2 from = _gameScreen->GetTransform().LocalPosition();
        const Vec2 to = centre + Looks::Random().InUnitDisc() * Farthest;
        const float seconds = Looks::Random().Range(20, 30);
        for (float passed = 0; passed < seconds; passed += Time::Real.Delta)
        {
            const float share = passed / seconds;
            _gameScreen->GetTransform().SetLocalPosition(
                Lerp(from, to, share * share * (3 - 2 * share)));
            co_await NextFrame();
        }
    }
}

void TitleDemonstration::Update()
{
    constexpr float Tilt = 0.5f, TiltSpeed = 0.1f; // degrees, and how fast they change
    _gameScreen->GetTransform().SetLocalRotation(
        Tilt * std::sin(static_cast<float>(Time::Real.Now) * TiltSpeed));
    if (Input::IsPressed(KeyCode::Space))
        _skip = 1;
    if (Input::IsPressed(KeyCode::Backspace))
        _skip = -1;
    if (Input::IsPressed(KeyCode::T))
        _isCyclePaused = !_isCyclePaused;
    if (!_isCyclePaused)
        _shownFor += Time::Real.Delta;
}
