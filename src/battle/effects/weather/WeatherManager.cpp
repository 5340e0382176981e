/*
 * Replaces the weather object below the field by one of the wanted type, or by nothing if the
 * player has switched weather off.
 */
#include "battle/effects/weather/WeatherManager.h"

#include "battle/control/PrefabManager.h"
#include "battle/effects/weather/WeatherEffect.h"
#include "battle/grid/Field.h"
#include "data/options/OptionManager.h"
#include "engine/scene/Template.h"

void WeatherManager::SetWeather(WeatherEffectType type)
{
    Field* field = Field::Instance();
    if (!field)
        return;
    const Template* prefab = PrefabManager::GetWeatherEffectPrefab(type);
    // This comes before the old weather is destroyed, so a type without a template changes
    // nothing. None passes without one and clears the field.
    if (type != WeatherEffectType::None && !prefab)
    {
        LogWarning("Weather type {} is not assigned a prefab or is null.", NameOf(type));
        return;
    }
    if (WeatherEffect* before = field->GetObject().GetInChildren<WeatherEffect>())
        before->GetObject().Destroy();
    if (prefab && OptionManager::UseWeatherEffect())
        prefab->Spawn<WeatherEffect>(field->GetObject());
}
