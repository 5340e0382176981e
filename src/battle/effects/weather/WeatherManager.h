// The weather over the battlefield. There is one at a time, as long as the player wants any.
#pragma once

#include "data/types/FieldTypes.h"

namespace WeatherManager
{
void SetWeather(WeatherEffectType type); // on the field that stands; None: fair
}
