/*
 * Ties ambience, glow, fluids and weather to the stage and to the player's options, and answers
 * events of the battle with sounds and camera effects. Awake chooses what the place needs and
 * signs up with the battle and the options; Follow then applies the settings, at once and after
 * each change. Field and Battle have to stand before this component is added, since Awake uses
 * both unchecked.
 */
#include "scenes/battle/BattleMood.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/effects/weather/WeatherManager.h"
#include "battle/grid/Field.h"
#include "battle/scenery/Fluid.h"
#include "battle/scenery/PitFluidBackground.h"
#include "data/options/OptionManager.h"
#include "data/stages/TilesetData.h"
#include "engine/audio/Sound.h"
#include "engine/render/Camera.h"
#include "engine/render/gpu/Bloom.h"
#include "engine/scene/World.h"
#include "ui/framework/input/CameraManager.h"

static std::string_view AmbienceOf(const FieldData& level)
{
    // Weather goes before the place: rain in a jungle sounds of rain, and only without such
    // weather does the tileset decide.
    switch (level.WeatherEffectType)
    {
    case WeatherEffectType::Rain:
        return "ambience-rain";
    case WeatherEffectType::DustStorm:
        return "ambience-wind";
    case WeatherEffectType::Snow:
        return "ambience-heavywind";
    default:
        break;
    }
    const std::string& place = level.Tileset;
    return place == "prison" || place == "ash"  ? "ambience-dark"
           : place == "stone" || place == "ice" ? "ambience-drip"
           : place == "jungle"                  ? "ambience-jungle"
                                                : "";
}

void BattleMood::Awake()
{
    const Field& field = *Field::Instance();
    if (const std::string_view name = AmbienceOf(field.GetFieldData()); !name.empty())
        _ambience = LoopingSound(name);
    // Without this camera _glow stays empty, and Follow leaves the bloom out.
    if (Object* eye = GetObject().GetWorld().Find("BattleCamera"))
    {
        _glow = &eye->Add<Bloom>();
        _glow->SetThreshold(field.Tileset().BloomThreshold);
    }
    Battle::Instance()->AddScreen(*this);
    OptionManager::Changed.Add(this, [this] { Follow(); });
    // The settings of the moment are applied by hand, after sound and glow are there to receive
    // them.
    Follow();
}

void BattleMood::Follow()
{
    const Field& field = *Field::Instance();
    _ambience->SetMuted(OptionManager::IsMuteAmbient());
    if (_glow)
        _glow->SetEnabled(OptionManager::UseBloomFilter());
    for (auto* fluid : field.GetObject().GetAllInChildren<Fluid>(Object::Whose::All))
        fluid->GetObject().SetActive(OptionManager::ShowLiquid());
    for (auto* pits : field.GetObject().GetAllInChildren<PitFluidBackground>(Object::Whose::All))
        pits->GetObject().SetActive(OptionManager::ShowLiquid());
    if (std::exchange(_hasWeather, OptionManager::UseWeatherEffect()) != _hasWeather)
        WeatherManager::SetWeather(field.GetFieldData().WeatherEffectType);
}

// The first wave is rung in by whoever begins the battle.
void BattleMood::OnWaveStarted(int number, bool)
{
    if (number > 0)
        Sound::Play("wave_start");
}

void BattleMood::OnLifeLost(int) { Sound::Play("lifelost"); }

// Null when the present view is no CameraManager, so the callers test it.
static CameraManager* View() { return dynamic_cast<CameraManager*>(IBattleView::Present.Get()); }

void BattleMood::OnEnemyEntered(Unit&)
{
    if (CameraManager* camera = View())
        camera->RedFlash();
}

void BattleMood::OnBarricadeDestroyed(TileBase& tile)
{
    if (!OptionManager::PauseOnBarricadeDestruction())
        return;
    if (CameraManager* camera = View())
        camera->FocusPoint(tile.Position());
    const GameManager* manager = GameManager::Instance();
    TimeManager* time = TimeManager::Instance();
    // Only time is guarded here: in a battle that is over, not running or already paused, the
    // place is shown but nothing is interrupted.
    if (manager && !manager->IsOver() && Battle::IsRunning() && time && !time->IsPaused())
        time->Interrupt();
}
